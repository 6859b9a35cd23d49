/*
 * Checks squads of five cards from choosing them to the lineup of a match, then the squads of
 * computer teams, the growth of cards and the collection sent by the server. The fixture owns one
 * of each player card and keeps the ids of the starter squad, keeper first. SquadRules judges
 * lists of ids, while CardSquadSource turns such a list and the requested places into a lineup.
 * The last test replaces the static catalogue with two items; the fixture loads the real one again
 * for its own tests.
 */
#include "CatalogueFixture.h"
#include "base/Texts.h"
#include "cards/BotSquad.h"
#include "cards/CardProgression.h"
#include "cards/SquadRules.h"

using namespace Vorlane;
using Match::PionSlotRequest;
using Match::PlayerRole;
using Verdict = SquadRules::Verdict;
using enum Match::PlayerRole;

namespace {

// The attackers come before the defenders here, the other way round than in the starter squad, so
// a test can tell whether a role came from the card or from the place. Ids start at 10, so id
// minus 10 is the index.
const std::vector<PionSlotRequest> FivePlaces = {
    {10, Gardien}, {11, Attaquant}, {12, Attaquant}, {13, Defenseur}, {14, Defenseur}};

class Squads : public WithCatalogue {
protected:
    void SetUp() override {
        // Has to come first: the loops below read the catalogue it loads.
        WithCatalogue::SetUp();
        for (const PlayerCard* card : CollectionCatalog::Players()) mine.SetQuantity(card->id, 1);
        for (const PlayerCard* card : CollectionCatalog::StarterSquad()) starters.push_back(card->id);
    }

    Verdict CanAdd(const std::vector<std::string>& squad, const char* card) {
        return SquadRules::CanAdd(mine, squad, CollectionCatalog::FindPlayer(card));
    }

    PlayerCollection mine;
    std::vector<std::string> starters;
};

std::vector<std::string> CardsOf(const Match::MatchLineup& lineup) {
    std::vector<std::string> cards;
    for (const auto& slot : lineup.players) cards.push_back(slot.cardId);
    return cards;
}

}  // namespace

TEST_F(Squads, ExplainWhyACardCantBeAdded) {
    // The four starters without the keeper. One place is left and it is the keeper's, so Zibi is
    // refused and Moudo fits.
    const std::vector<std::string> field(starters.begin() + 1, starters.end());
    EXPECT_EQ(CanAdd({}, "player_leko"), Verdict::Ok);
    EXPECT_EQ(CanAdd(field, "player_zibi"), Verdict::OnlyKeeperLeft);
    EXPECT_EQ(CanAdd(field, "player_moudo"), Verdict::Ok);
    EXPECT_EQ(CanAdd({starters[0]}, "player_moudo"), Verdict::KeeperTaken);
    EXPECT_EQ(CanAdd(starters, "player_zibi"), Verdict::Full);
    // The squad is full as well, so being in it already is checked before the number of cards.
    EXPECT_EQ(CanAdd(starters, "player_leko"), Verdict::AlreadyIn);
    EXPECT_EQ(CanAdd({}, "stadium_ongola"), Verdict::NotPlayer);
    // The same call gave AlreadyIn a line ago; ownership is checked before that.
    mine.SetQuantity("player_leko", 0);
    EXPECT_EQ(CanAdd(starters, "player_leko"), Verdict::NotOwned);
}

TEST_F(Squads, AreCompleteWithOneKeeperAndFourOthers) {
    EXPECT_TRUE(SquadRules::IsComplete(starters));
    EXPECT_EQ(SquadRules::Missing(starters), "");
    auto squad = starters;
    // An unknown id keeps its place in the list but counts as nobody, so one outfield player is
    // missing.
    squad[2] = "nobody";
    EXPECT_FALSE(SquadRules::IsComplete(squad));
    EXPECT_EQ(SquadRules::Missing(squad), "Il manque 1 joueur de champ.");
    EXPECT_EQ(SquadRules::Missing({}), "Il manque le gardien et 4 joueurs de champ.");
    const std::vector<std::string> mixed = {"player_leko", starters[0], "nobody", "player_nayo"};
    // The keeper moves to the front and the others keep their order, the unknown id included.
    EXPECT_EQ(SquadRules::Arrange(mixed),
              (std::vector<std::string>{starters[0], "player_leko", "nobody", "player_nayo"}));
}

TEST_F(Squads, KeepTheirOrderIfTheKeeperIsFirst) {
    const auto lineup = CardSquadSource::BuildLineup(mine, starters, {}, FivePlaces);
    ASSERT_TRUE(lineup);
    EXPECT_EQ(CardsOf(*lineup), starters);
    // Place 11 asks for an attacker, but with the keeper in front the order of the cards wins: the
    // second starter keeps his own role and takes over the place's id.
    EXPECT_EQ(lineup->players[1].role, Defenseur);
    EXPECT_EQ(lineup->players[1].pionId, 11);
    EXPECT_EQ(CardSquadSource::CardOf(lineup->players[4].playerId, starters), starters[4]);

    auto shuffled = starters;
    // With the keeper last, the cards are dealt out by role instead, and each place gets the role
    // it asked for.
    std::swap(shuffled[0], shuffled[4]);
    const auto sorted = CardSquadSource::BuildLineup(mine, shuffled, {}, FivePlaces);
    ASSERT_TRUE(sorted);
    for (const auto& slot : sorted->players) EXPECT_EQ(slot.role, FivePlaces[slot.pionId - 10].role);
    EXPECT_FALSE(CardSquadSource::BuildLineup(mine, std::span(starters).first(4), {}, FivePlaces));
}

TEST_F(Squads, FollowTheLimitsOfAMatch) {
    mine.SetXp("player_leko", CardProgression::MaxXp);
    // Gives an empty slot if the limits refuse the squad, which the kingdom check below relies on.
    // The search is dereferenced unchecked, so Leko must be among the starters.
    auto lekoIn = [&](CardLimits limits) {
        const auto lineup = CardSquadSource::BuildLineup(mine, starters, limits, FivePlaces);
        return lineup ? *std::ranges::find(lineup->players, "player_leko", &Match::LineupSlot::cardId)
                      : Match::LineupSlot();
    };
    EXPECT_EQ(lekoIn({}).level, 100);
    EXPECT_EQ(lekoIn({.maxLevel = 10}).level, 10);
    // A fixed level above 100 counts as 100, which this card has already reached.
    EXPECT_EQ(lekoIn({.fixedLevel = 150}).ratings, lekoIn({}).ratings);
    EXPECT_LT(lekoIn({.maxLevel = 10}).ratings.power, lekoIn({}).ratings.power);
    EXPECT_EQ(lekoIn({.kingdom = Kingdom::Ongola}).cardId, "");

    auto withEpic = starters;
    withEpic[4] = "player_sanaya";
    // "mythic" is no known rarity and therefore sets no limit.
    for (const auto& [rarity, allowed] :
         {std::pair("common", false), {"rare", false}, {"epic", true}, {"mythic", true}}) {
        const CardLimits limits = CardLimits::Of({.max_rarity = rarity});
        EXPECT_EQ(CardSquadSource::BuildLineup(mine, withEpic, limits, FivePlaces).has_value(), allowed) << rarity;
    }
}

TEST(CardSquadSource, GivesACardTheSameNumberEverywhere) {
    // A fixed result makes any change to the formula show up here.
    EXPECT_EQ(CardSquadSource::PlayerId(""), 916261);
}

TEST_F(Squads, OfComputerTeamsDependOnlyOnTheirId) {
    std::set<std::vector<std::string>> different;
    for (int club = 1; club <= 10; ++club) {
        const BotSquad bot = BotSquad::OfClub(club);
        const auto generic = *CardSquadSource::BuildLineup(mine, starters, {}, FivePlaces);
        const auto lineup = bot.Build(generic);
        ASSERT_TRUE(lineup);
        // Built twice from the same places, the squad must come out the same, with no chance
        // involved.
        EXPECT_EQ(lineup, bot.Build(generic));
        const auto cards = CardsOf(*lineup);
        different.insert(cards);

        std::set<std::string> seen;
        int powers = 0, compatriots = 0;
        for (const std::string& id : cards) {
            const PlayerCard& card = *CollectionCatalog::FindPlayer(id);
            EXPECT_TRUE(seen.insert(id).second) << id << " plays twice for club " << club;
            EXPECT_FALSE(card.starter) << "a new player would meet his own " << id;
            powers += card.power != Match::PowerId::None;
            compatriots += card.origin == bot.home;
        }
        EXPECT_EQ(powers, 1);
        EXPECT_GE(compatriots, 1) << club;
        std::set<std::string> shown;
        for (const auto& member : bot.Preview()) shown.insert(member.card->id);
        // The roles of the places change with the formation, and so may the cards that are picked.
        // Whatever the formation, they must come from those in Preview().
        for (const Match::Formation& formation : Match::Formation::All()) {
            auto places = generic;
            for (int i = 0; i < places.Count(); ++i) places.players[size_t(i)].role = formation.RoleAt(i);
            for (const std::string& id : CardsOf(*bot.Build(places)))
                EXPECT_TRUE(shown.contains(id)) << "the poster shows somebody else than " << id;
        }
    }
    EXPECT_EQ(different.size(), 10u);
}

TEST_F(Squads, OfComputerTeamsImproveWithTheirGames) {
    // A negative number of games counts as a beginner's, and the level stops at 100. The second
    // power arrives between 19 games, level 14, and 20 games, level 15.
    for (auto [games, level, powers] : {std::tuple{-3, 1, 1}, {1, 3, 1}, {19, 14, 1}, {20, 15, 2}, {900, 100, 2}}) {
        const BotSquad bot{"somebody", games};
        EXPECT_EQ(bot.Level(), level) << games;
        EXPECT_EQ(std::ranges::count_if(bot.Cards(), [](auto* card) { return card->power != Match::PowerId::None; }),
                  powers)
            << games;
    }
    // The values add up to 250 after 100 games and to 3 after a single one.
    EXPECT_EQ((BotSquad{"", 100}.TrainingFor(Defenseur)), (Match::PionTraining{25, 100, 75, 25, 25}));
    EXPECT_EQ((BotSquad{"", 1}.TrainingFor(Gardien)), (Match::PionTraining{0, 0, 2, 1, 0}));
}

TEST_F(Squads, GrowWithExperience) {
    // Level 2 starts at exactly 20 points and level 100 at 99000. Fewer than 0 still give level 1,
    // and more than 99000 change nothing.
    for (auto [xp, level] : {std::pair{-5, 1}, {19, 1}, {20, 2}, {60, 3}, {98999, 99}, {99000, 100}, {150000, 100}})
        EXPECT_EQ(CardProgression::LevelFor(xp), level) << xp;
    const PlayerCard& leko = *CollectionCatalog::FindPlayer("player_leko");
    // Taken while the card has no experience, and compared again at full experience below: the
    // potential is what the ratings reach at the end.
    const auto potential = CardProgression::PotentialOf(mine, leko);
    EXPECT_LT(CardProgression::RatingsOf(mine, leko).power, potential.power);
    mine.SetXp(leko.id, CardProgression::MaxXp - 1);
    EXPECT_FALSE(CardProgression::IsMaxed(mine, leko));
    mine.SetXp(leko.id, CardProgression::MaxXp);
    EXPECT_TRUE(CardProgression::IsMaxed(mine, leko));
    EXPECT_EQ(CardProgression::RatingsOf(mine, leko), potential);
    EXPECT_EQ(CardProgression::TemperamentEffect(Match::PionTemperament::Frappeur), "+ frappe, − glisse");
    // The language is static and would stay German for the tests that follow.
    const std::string before = Texts::Language();
    Texts::SetLanguage("DE");
    EXPECT_EQ(CardProgression::TemperamentEffect(Match::PionTemperament::Frappeur), "+ Frappe, − Glisse");
    Texts::SetLanguage(before);
}

TEST_F(Squads, ReadTheServersCollection) {
    const auto sent = FromJson<PlayerCollection>(
        R"({"items":[{"id":"xp_small","qty":1},{"id":"xp_small","qty":4},{"id":"ball_cuir","qty":0}],
            "talents":[{"id":"player_leko","iv":[1,2,3,4]},{"id":"player_wilo","iv":[1,2,3,4,5],"t":6}]})");
    ASSERT_TRUE(sent);
    // The last entry of a repeated id wins, 4 and not 5. An item that is listed with 0 still
    // counts as one.
    EXPECT_EQ(sent->QuantityOf("xp_small"), 4);
    EXPECT_EQ(sent->QuantityOf("ball_cuir"), 1);
    EXPECT_EQ(sent->QuantityOf("ball_lune"), 0);
    // Four values are too few, so the talent is dropped without refusing the rest. The fifth value
    // is the strike.
    EXPECT_FALSE(sent->TalentOf("player_leko"));
    EXPECT_EQ(sent->TalentOf("player_wilo")->strike, 5);
}

TEST(Shelves, ShowUnreleasedItemsOnlyToTheirOwners) {
    CollectionCatalog::Load(R"({"items": [{"id": "new", "draft": true}, {"id": "old"}]})");
    PlayerCollection mine;
    // "old" is on the shelf without being owned; the draft joins it once the player has one.
    EXPECT_EQ(mine.Shelf(CollectionSpace::Consumables).size(), 1u);
    mine.SetQuantity("new", 1);
    EXPECT_EQ(mine.Shelf(CollectionSpace::Consumables).size(), 2u);
}
