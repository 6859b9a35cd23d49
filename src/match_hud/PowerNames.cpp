/*
 * Looks up the display name of a power in the text table: each id is paired with its own key and a
 * French wording passed along with it.
 */
#include "match_hud/PowerNames.h"

#include "base/Texts.h"

namespace Vorlane::Match::Runtime {

std::string PowerNames::Of(PowerId power) {
    switch (power) {
        case PowerId::Roots: return Texts::Get("OpponentPower_Roots", "Racines");
        case PowerId::Eruption: return Texts::Get("OpponentPower_Eruption", "Éruption");
        case PowerId::RockPrison: return Texts::Get("OpponentPower_RockPrison", "Prison de roches");
        case PowerId::StoneField: return Texts::Get("OpponentPower_StoneField", "Domaine de Fussep");
        case PowerId::RockSphere: return Texts::Get("OpponentPower_RockSphere", "Sphère de roche");
        case PowerId::ForestSanctuary: return Texts::Get("OpponentPower_ForestSanctuary", "Sanctuaire");
        case PowerId::RattanWeave: return Texts::Get("OpponentPower_RattanWeave", "Tressage de rotin");
        case PowerId::MoabiWall: return Texts::Get("OpponentPower_MoabiWall", "Mur de moabi");
        case PowerId::BambooBurst: return Texts::Get("OpponentPower_BambooBurst", "Poussée de bambou");
        case PowerId::FernVeil: return Texts::Get("OpponentPower_FernVeil", "Voile de fougères");
        // Shares the empty result below with a value that matches no case, so a caller that shows
        // the name has to expect an empty string.
        case PowerId::None: break;
    }
    return "";
}

}  // namespace Vorlane::Match::Runtime
