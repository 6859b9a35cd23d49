/*
 * Builds line-ups for the player and for a bot club, with and without collection cards, and
 * follows the experience of players who have no card. The fixture loads the real catalogue, lets a
 * scripted server own the starter cards, then creates a profile and reads the collection.
 * MatchSquads draws on these services, so that order has to be kept.
 */
#include <algorithm>

#include "../backend/BackendFixture.h"
#include "base/Files.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "player/MatchSquads.h"

using namespace Vorlane;
using namespace Match;

namespace {

const std::vector<PionSlotRequest> FivePlaces = {{1, PlayerRole::Gardien},
                                                 {2, PlayerRole::Defenseur},
                                                 {3, PlayerRole::Defenseur},
                                                 {4, PlayerRole::Attaquant},
                                                 {5, PlayerRole::Attaquant}};

/// A player with club 2 and the five starter cards.
class Lineups : public BackendFixture {
protected:
    Lineups() {
        // Comes first, because the starter squad and its card ids are taken from the catalogue.
        CollectionCatalog::Load(Files::ReadText("content/Collection/Catalogue.json").value_or(""));
        PlayerCollection server;
        for (const PlayerCard* card : CollectionCatalog::StarterSquad()) {
            server.squad.push_back(card->id);
            server.SetQuantity(card->id, 1);
        }
        server.formation = "3-1";
        // Captured by copy: the answer is used after this constructor has returned.
        transport->answers["collection_read"] = [server](auto&) { return ServerAnswer{200, ToJson(server)}; };
        The<DataManager>().CreateProfile("Ada", 2);
        Finish(The<CollectionService>().Refresh());
    }

    // A player without a card has an empty cardId.
    static int CardsIn(const MatchLineup& lineup) {
        return int(std::ranges::count_if(lineup.players, [](auto& player) { return !player.cardId.empty(); }));
    }

    World::Use here{world};
    SquadTerms terms;
};

}  // namespace

TEST_F(Lineups, UseCardsForThePlayerAndForClubs) {
    EXPECT_EQ(CardsIn(MatchSquads::Own(terms, FivePlaces)), 5);
    EXPECT_EQ(CardsIn(MatchSquads::OfBot(BotSquad::OfClub(7), 7, FivePlaces)), 5);
    EXPECT_EQ(MatchSquads::OwnFormation(terms).Label(), "3-1");

    The<CollectionService>().SetSquad(The<CollectionService>().Squad(), "0-4");
    EXPECT_EQ(MatchSquads::OwnFormation(terms).Label(), "0-4")
        << "as the screen shows it, though nobody has answered yet";

    // Fewer than five of the cards fit this limit, so none is used. The places are still filled,
    // and the next test reads one of those players.
    terms.limits.kingdom = Kingdom::Ongola;
    EXPECT_EQ(CardsIn(MatchSquads::Own(terms, FivePlaces)), 0) << "too few of them: anybody plays rather than nobody";
}

TEST_F(Lineups, WithoutCardsLevelUpWithExperience) {
    terms.limits.kingdom = Kingdom::Ongola;
    // A copy, so it keeps the strike rating from before the matches.
    const auto young = MatchSquads::Own(terms, FivePlaces).players[4];
    ProfileData& profile = *The<DataManager>().ProfilActu();
    MatchOutcome outcome{.result = MatchResult::Win};
    // Slot 0 is the player's side. Player 8 in slot 1 belongs to the opponent and must gain
    // nothing in this profile.
    outcome.contributions = {{.playerId = young.playerId, .slot = 0, .goalsScored = 9}, {.playerId = 8, .slot = 1}};
    for (int match = 0; match < 20; ++match) MatchSquads::AwardExperience(profile, outcome);
    EXPECT_EQ(profile.squad.GetXp(young.playerId), 20000);
    EXPECT_EQ(profile.squad.GetXp(8), 0);
    EXPECT_GT(MatchSquads::Own(terms, FivePlaces).players[4].ratings.strike, young.ratings.strike);
}
