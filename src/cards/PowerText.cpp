/*
 * Writes the French texts that explain the powers, filling in numbers from the match rules so that
 * the two agree. Description fetches the power's values, builds the duration phrase with During
 * and the rewards with Earned, and passes them as numbered arguments. Of adds the cost to that
 * description, and Title stands apart with just the name. A power needs a case in both switches;
 * without one, its title or description is empty.
 */
#include "cards/PowerText.h"

#include "base/Texts.h"
#include "match/EssenceLedger.h"
#include "match/Powers.h"

namespace Vorlane {

using Match::MatchAction;
using Match::PowerId;

/// How long a power lasts, in the middle of a sentence.
static std::string During(int turns) {
    // A separate key for one turn, because the wording changes and not just the number: "le
    // prochain tour adverse" against "2 tours adverses".
    return turns == 1 ? Texts::Get("Power_DuringTurn", "pendant le prochain tour adverse")
                      : Texts::Get("Power_DuringTurns", "pendant {0} tours adverses", {turns});
}

/// The essences that such an action earns.
static int Earned(int action) {
    // Rules count in points, texts in whole essences; a remainder is dropped. With 10 points per
    // essence, 25 points would show as 2.
    return Match::EssenceLedger::PointsFor(action, false) / Match::PowerEssenceCosts::PointsPerEssence;
}

std::string PowerText::Title(PowerId power) {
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
        // Named instead of a default, so that a compiler that checks enum switches can report a
        // new power that has no title.
        case PowerId::None: break;
    }
    return {};
}

std::string PowerText::Description(PowerId id) {
    // Fetched before the switch, so this also runs for PowerId::None.
    const auto power = Match::PionPower::For(id);
    // A finished phrase rather than a number: the texts place it in mid-sentence, and those that
    // don't mention a duration ignore it.
    const std::string during = During(power.turns);
    switch (id) {
        case PowerId::Roots:
            return Texts::Get(
                "Power_Roots",
                "Racines : des lianes enserrent les pions adverses entrés dans ton camp. Ils ne peuvent pas jouer"
                " {0}.",
                {during});
        case PowerId::Eruption:
            return Texts::Get("Power_Eruption", "Éruption : le ballon part comme un boulet au contact.");
        case PowerId::RockPrison:
            // Arguments are numbered by their place in the list: {0} is the reach, {1} the
            // duration phrase. A translation may reorder them in the sentence, but the list must
            // keep its order.
            return Texts::Get(
                "Power_RockPrison",
                "Prison de roches : enferme immédiatement le pion adverse le plus proche. La prison fait {0:0.##}"
                " fois le diamètre du pion et repousse les autres joueurs. Elle reste {1} et disparaît après un "
                "but ou quand l'adversaire dresse la sienne.",
                {power.reach, during});
        case PowerId::StoneField:
            // Only the duration and the percentage follow the rules. The four obstacles of four
            // rocks are fixed words, so a change to those numbers in the match must be made here
            // and in the text tables too.
            return Texts::Get(
                "Power_StoneField",
                "Domaine de Fussep : le terrain prend un aspect rocheux {0}. Au début de chaque tour, quatre "
                "obstacles formés de quatre rochers alignés surgissent à de nouvelles positions aléatoires et "
                "bloquent les déplacements. Ils disparaissent à la fin du tour adverse. Les statistiques adverses "
                "diminuent de {1} % pendant le domaine. Yindé pare les ballons adverses qui atteignent sa zone "
                "proche et neutralise leur pouvoir de tir. Les fissures du sol sont uniquement visuelles.",
                {during, power.magnitude});
        case PowerId::RockSphere:
            // No arguments: this text holds no number that could drift from the rules, but it
            // names the character, as several others do.
            return Texts::Get(
                "Power_RockSphere",
                "Sphère de roche : la prochaine frappe de Grumbo enveloppe le ballon de pierres. Si le tir part "
                "déjà vers le but adverse, une légère aide le guide. Le ballon écarte les pions d'un petit choc "
                "de côté, sans les emporter ; Grumbo continue sur sa lancée. Un pouvoir actif sur sa route, ou "
                "l'arrêt du ballon, dissipe la sphère.");
        case PowerId::ForestSanctuary:
            // Same argument order as StoneField, though the percentage is a gain for the own side
            // here and a loss for the opponents there.
            return Texts::Get(
                "Power_ForestSanctuary",
                "Sanctuaire : choisis un coéquipier à protéger. Le stade prend un aspect forestier {0} et les "
                "statistiques des coéquipiers de Jengi augmentent de {1} %. À l'approche du premier ballon "
                "adverse sur le joueur protégé, le bouclier pare, arrête le ballon et neutralise son pouvoir, "
                "puis se brise.",
                {during, power.magnitude});
        case PowerId::RattanWeave:
            // The reward is what the match pays for a pass, so the text follows a change of the
            // points table by itself.
            return Texts::Get(
                "Power_RattanWeave",
                "Tressage de rotin : prépare la prochaine passe de Tissa. Le premier coéquipier touché contrôle "
                "le ballon et gagne un tir de {0} s, sans pouvoir. Un contact adverse rompt la tresse. Passe "
                "réussie : +{1} essences.",
                {power.bonusSeconds, Earned(MatchAction::Pass)});
        case PowerId::MoabiWall:
            // Here {1} is the reward for a save, not the power's magnitude.
            return Texts::Get(
                "Power_MoabiWall",
                "Mur de moabi : arrête net, {0}, le premier ballon adverse qui entre dans ton tiers défensif et "
                "dissipe ses pouvoirs. Un seul arrêt, +{1} essences.",
                {during, Earned(MatchAction::Save)});
        case PowerId::BambooBurst:
            // The reach is measured in piece diameters, as for RockPrison, but as a distance and
            // not as a size.
            return Texts::Get(
                "Power_BambooBurst",
                "Poussée de bambou : repousse les adversaires proches jusqu'à {0:0.##} diamètres de pion. Le "
                "ballon reste en place. Le gardien dans sa surface est protégé. Joue ensuite ton tir normalement.",
                {power.reach});
        case PowerId::FernVeil:
            return Texts::Get(
                "Power_FernVeil",
                "Voile de fougères : Fenui traverse les pions adverses jusqu'à son premier contact avec le "
                "ballon, puis frappe normalement. Coéquipiers, bordures et obstacles des pouvoirs restent "
                "solides. Ce tir ne peut pas être une passe.");
        // Empty for None and for a power without a text; Of relies on this to leave out the cost.
        default: return {};
    }
}

std::string PowerText::Of(PowerId power) {
    const std::string text = Description(power);
    // Stops before the cost is added, so that no power doesn't read as a lone price.
    if (text.empty()) return text;
    const int cost = Match::PionPower::For(power).EssenceCost();
    // A cost of 3 adds "Coût : 3 essences." after a space. The no-break spaces keep the number
    // with its words when the line wraps.
    return text + " " + Texts::Get("Power_EssenceCost", "Coût\u00a0:\u00a0{0}\u00a0essences.", {cost});
}

}  // namespace Vorlane
