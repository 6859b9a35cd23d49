/*
 * Decides whether a card may join a squad, whether a squad is complete, and what the player is
 * told about it. Nothing is stored here: callers pass the list of ids, and a verdict from CanAdd
 * becomes a text through Explain. CanAdd, IsComplete and Missing all count with Headcount, so they
 * agree on who is a keeper and who isn't.
 */
#include "cards/SquadRules.h"

#include <algorithm>

#include "base/Texts.h"

namespace Vorlane {

namespace {

// Ids unknown to the catalogue join neither group, so the two counts can add up to less than the
// squad's size.
struct Headcount {
    int keepers = 0, fieldPlayers = 0;

    explicit Headcount(SquadRules::Squad squad) {
        for (const std::string& id : squad)
            if (CollectionCatalog::FindPlayer(id)) ++(SquadRules::IsKeeper(id) ? keepers : fieldPlayers);
    }
};

}  // namespace

bool SquadRules::IsKeeper(const std::string& id) {
    const PlayerCard* card = CollectionCatalog::FindPlayer(id);
    return card && card->role == Match::PlayerRole::Gardien;
}

// The first reason that applies wins: a card that is already in a full squad gives AlreadyIn, not
// Full.
SquadRules::Verdict SquadRules::CanAdd(const PlayerCollection& owner, Squad squad, const PlayerCard* card) {
    if (!card) return Verdict::NotPlayer;
    if (!owner.Has(card->id)) return Verdict::NotOwned;
    if (std::ranges::find(squad, card->id) != squad.end()) return Verdict::AlreadyIn;
    if (squad.size() >= Size) return Verdict::Full;
    const Headcount count(squad);
    if (card->role == Match::PlayerRole::Gardien) return count.keepers < Keepers ? Verdict::Ok : Verdict::KeeperTaken;
    // With four field players and no keeper the squad isn't Full yet, but a fifth field player
    // gets OnlyKeeperLeft.
    return count.fieldPlayers < FieldPlayers ? Verdict::Ok : Verdict::OnlyKeeperLeft;
}

bool SquadRules::IsComplete(Squad squad) {
    if (squad.size() != Size) return false;
    const Headcount count(squad);
    // The size alone isn't enough: five ids with an unknown one among them count as four cards.
    return count.keepers == Keepers && count.fieldPlayers == FieldPlayers;
}

std::vector<std::string> SquadRules::Arrange(Squad squad) {
    std::vector<std::string> arranged(squad.begin(), squad.end());
    // Stable, so both groups keep their order: field player A, keeper, field player B becomes
    // keeper, A, B.
    std::ranges::stable_partition(arranged, IsKeeper);
    return arranged;
}

std::string SquadRules::Missing(Squad squad) {
    const Headcount count(squad);
    // Below zero with too many field players, hence the tests for more than 0.
    const int fieldPlayers = FieldPlayers - count.fieldPlayers;
    const bool keeper = count.keepers < Keepers;
    if (keeper && fieldPlayers > 0)
        return Texts::ChoosePlural(
            Texts::Get("Squad_MissingBoth", "Il manque le gardien et {0} joueur(s) de champ.", {fieldPlayers}));
    if (keeper) return Texts::Get("Squad_MissingKeeper", "Il manque le gardien.");
    if (fieldPlayers > 0)
        return Texts::ChoosePlural(
            Texts::Get("Squad_MissingField", "Il manque {0} joueur(s) de champ.", {fieldPlayers}));
    return {};
}

std::string SquadRules::Explain(Verdict verdict) {
    switch (verdict) {
        case Verdict::NotPlayer:
            return Texts::Get("Squad_NotPlayer", "Seules les cartes de joueurs entrent dans l'équipe.");
        case Verdict::NotOwned: return Texts::Get("Squad_NotOwned", "Tu ne possèdes pas encore cette carte.");
        case Verdict::AlreadyIn: return Texts::Get("Squad_AlreadyIn", "Cette carte est déjà dans ton équipe.");
        case Verdict::Full: return Texts::Get("Squad_Full", "Ton équipe est complète : retire d'abord un joueur.");
        case Verdict::KeeperTaken:
            return Texts::Get("Squad_KeeperTaken", "Ton équipe a déjà son gardien : retire-le d'abord.");
        case Verdict::OnlyKeeperLeft:
            return Texts::Get("Squad_OnlyKeeperLeftCount",
                              "Tes {0} joueurs de champ sont choisis : la dernière place revient au gardien.",
                              {FieldPlayers});
        default: return {};
    }
}

}  // namespace Vorlane
