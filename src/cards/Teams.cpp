/*
 * Builds the fixed list of clubs and finds one by its id. All makes the list at its first call and
 * returns the same one from then on, so pointers from Find stay valid while the program runs.
 */
#include "cards/Teams.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"

namespace Vorlane {

std::string JoueurData::DisplayName() const {
    // A name of blanks alone counts as none.
    return Trim(nom).empty() ? CollectionCatalog::RoleName(poste) : nom;
}

/// Each kingdom has one club, which is also its opponent in the campaign: they share their name.
std::string EquipeData::Name() const {
    return Texts::Get("Adventure_Opponent_" + std::string(CollectionCatalog::WordOf(royaume)), NomEquipe);
}

const std::vector<EquipeData>& Teams::All() {
    static const std::vector<EquipeData> teams = [] {
        std::vector<EquipeData> clubs;
        for (const char* name :
             {"Cornes de Ngowoun", "Soleil d'Ongola", "Sève de Djalonde", "Lances de Saokoto", "Marée de BellAkwa",
              "Sabots de Gwa-Rwe", "Brumes d'Abakwa", "Cloches de Fussep", "Sages d'Ébolo", "Braises de Fako"}) {
            // Read before the push: the first club gets Id 1, crest_00 and Kingdom(1). The order
            // of the names therefore decides ids, crests and kingdoms.
            const int index = int(clubs.size());
            clubs.push_back({.Id = index + 1,
                             .NomEquipe = name,
                             .TeamSprite = "Crests/crest_0" + std::to_string(index),
                             .royaume = Kingdom(index + 1)});
        }
        return clubs;
    }();
    return teams;
}

const EquipeData* Teams::Find(int id) {
    const auto found = std::ranges::find(All(), id, &EquipeData::Id);
    return found == All().end() ? nullptr : &*found;
}

}  // namespace Vorlane
