/*
 * Checks the phone's copy of a player's cards, squad and equipment against a simulated server.
 * `server` holds that server's state: a test changes it, lets the service read again, and compares
 * what the phone shows. Calls with an entry in `transport->answers` are answered by it; the others
 * stay open until `transport->Answer`, which lets a test choose the order of answers. Much of this
 * concerns answers that are late, lost or refused, where the phone must neither count an item
 * twice nor bring back an older squad.
 */
#include "../backend/BackendFixture.h"
#include "base/Files.h"
#include "engine/Preferences.h"
#include "player/CollectionService.h"
#include "player/EmoteChoice.h"
#include "player/SquadDraft.h"

using namespace Vorlane;

namespace {

class Collection : public BackendFixture {
protected:
    Collection() {
        CollectionCatalog::Load(Files::ReadText("content/Collection/Catalogue.json").value_or(""));
        for (const PlayerCard* card : CollectionCatalog::StarterSquad()) starters.push_back(card->id);
        server.squad = starters;
        server.formation = "3-1";
        for (const std::string& id : starters) server.SetQuantity(id, 1);
        server.SetQuantity("xp_small", 2);
        // The answer is built from `server` at the time of the call, so a later change shows up at
        // the next read.
        transport->answers["collection_read"] = [this](auto&) { return ServerAnswer{200, ToJson(server)}; };
    }

    CollectionService& Mine() { return The<CollectionService>(); }

    // Makes `world` current before the constructor's body runs and keeps it so for the whole test.
    World::Use here{world};
    PlayerCollection server;
    std::vector<std::string> starters;
};

}  // namespace

TEST_F(Collection, IsReadOnceAndStoredForTheNextStart) {
    EXPECT_TRUE(Finish(Mine().EnsureLoaded()));
    EXPECT_TRUE(Finish(Mine().EnsureLoaded()));
    // The second `EnsureLoaded` must be content with the first reading.
    EXPECT_EQ(transport->Count("collection_read"), 1u);
    EXPECT_EQ(Mine().Progress(CollectionSpace::Players).owned, 5);
    EXPECT_GE(Mine().Progress(CollectionSpace::Players).all, 50);
    EXPECT_EQ(Mine().Progress(CollectionSpace::Consumables).all, 0) << "what is there to be spent";

    server.SetXp("player_leko", 400);
    Finish(Mine().Refresh());

    World later;
    World::Use there(later);
    EXPECT_EQ(Mine().Squad(), starters);
    EXPECT_EQ(Mine().Progress(CollectionSpace::Players).owned, 5);
    EXPECT_EQ(Mine().Current().XpOf("player_leko"), 400);
    EXPECT_EQ(Mine().Formation(), "3-1");
    // The stored copy can be shown, but it does not count as a reading from the server.
    EXPECT_FALSE(Mine().Loaded());
}

/// Another phone may have a newer version of the game, and a card may be withdrawn.
TEST_F(Collection, LeavesUnknownCardsOutOfTheTeam) {
    server.squad[4] = "player_of_tomorrow";
    server.SetQuantity(server.squad[4], 1);
    Finish(Mine().Refresh());
    // The unknown fifth card is left out, which leaves a free place in the team.
    EXPECT_EQ(Mine().Squad().size(), 4u);
    transport->answers["squad_set"] = [](const ServerCall& call) {
        const auto request = FromJson<SquadRequest>(call.body);
        return ServerAnswer{200, ToJson(CollectionReply{.ok = true, .squad = request->cards})};
    };
    // The missing fifth card completes the draft, and that alone sends the squad; nothing here
    // calls `SetSquad`.
    The<SquadDraft>().Add(*CollectionCatalog::FindPlayer(starters[4]));
    Pass(1);
    EXPECT_EQ(Mine().Squad(), starters);
}

TEST_F(Collection, StartsWithTheStarterCardsOffline) {
    Mine().BeginWithStarters();
    {
        World later;
        World::Use there(later);
        EXPECT_EQ(Mine().Squad(), starters);
        EXPECT_EQ(Mine().Formation(), "2-2");
        EXPECT_TRUE(Mine().Current().Has(starters[0]));
    }
    Finish(Mine().Refresh());
    // After a reading this must change nothing, or the default "2-2" would replace the formation
    // from the server.
    Mine().BeginWithStarters();
    EXPECT_EQ(Mine().Formation(), "3-1") << "the server knows better";
}

TEST_F(Collection, IsForgottenWithItsAccount) {
    Finish(Mine().Refresh());
    SignIn("bob");
    EXPECT_TRUE(Mine().Squad().empty());
    EXPECT_EQ(Mine().Formation(), "2-2");
    EXPECT_EQ(Mine().Progress(CollectionSpace::Players).owned, 0);
    // The stored copy has to go as well, or the next start would show Bob the squad of the
    // previous player.
    EXPECT_EQ(Preferences::Text("collection.squad"), "");
}

TEST_F(Collection, EquipsTheDefaultByAnEmptyId) {
    Finish(Mine().Refresh());
    std::string asked;
    transport->answers["equip_set"] = [&](const ServerCall& call) {
        asked = call.body;
        return ServerAnswer{200, R"({"ok":true,"equipped":{"ball":"ball_lune"}})"};
    };
    EXPECT_TRUE(Finish(Mine().Equip(CollectionSpace::Balls, "ball_lune")));
    EXPECT_EQ(Mine().EquippedOf(CollectionSpace::Balls), "ball_lune");
    // Nothing is equipped in this space, so the default is reported.
    EXPECT_EQ(Mine().EquippedOf(CollectionSpace::Goals), "goal_bois");
    // The leather ball is the default and is sent as an empty id.
    Finish(Mine().Equip(CollectionSpace::Balls, "ball_cuir"));
    EXPECT_EQ(asked, R"({"kind":"ball","id":""})");
    // Players are chosen through the squad, so this space can't be equipped.
    EXPECT_EQ(Finish(Mine().Equip(CollectionSpace::Players, "player_leko")).end, Outcome::Refused);
}

TEST_F(Collection, KeepsTheOldSquadWhenTheNewOneIsRefused) {
    Finish(Mine().Refresh());
    auto other = starters;
    std::swap(other[1], other[4]);
    transport->answers["squad_set"] = [](auto&) {
        return ServerAnswer{200, R"({"ok":false,"error":"invalid_squad"})"};
    };
    EXPECT_EQ(Finish(Mine().SetSquad(other, "2-2")), Outcome::Refusal("invalid_squad"));
    EXPECT_EQ(Mine().Squad(), starters);

    // This reply names no squad, so the phone must take over the one it asked for.
    transport->answers["squad_set"] = [](auto&) { return ServerAnswer{200, R"({"ok":true})"}; };
    EXPECT_TRUE(Finish(Mine().SetSquad(other, "0-4")));
    EXPECT_EQ(Mine().Squad(), other);
    EXPECT_EQ(Preferences::Text("collection.formation"), "0-4");
}

TEST_F(Collection, KeepsTheNewSquadWhenAnOlderAnswerComesLate) {
    Finish(Mine().Refresh());
    // Without a prepared answer the next read stays open until the test answers it.
    transport->answers.erase("collection_read");
    const auto read = Mine().Refresh();
    Pass(0.1f);
    auto other = starters;
    std::swap(other[1], other[4]);
    transport->answers["squad_set"] = [](auto&) { return ServerAnswer{200, R"({"ok":true})"}; };
    EXPECT_TRUE(Finish(Mine().SetSquad(other, "2-2")));
    ASSERT_EQ(transport->open.size(), 1u);
    // This answer still carries the squad from before the change. It must be dropped and the
    // collection read once more.
    transport->Answer(200, ToJson(server));
    Pass(0.1f);
    EXPECT_EQ(Mine().Squad(), other);
    server.squad = other;
    transport->Answer(200, ToJson(server));  // the answer to the repeated read
    EXPECT_TRUE(Finish(read));
    EXPECT_EQ(Mine().Squad(), other);
}

TEST_F(Collection, UsesTheLatestSquadWhileItIsBeingSaved) {
    Finish(Mine().Refresh());
    auto first = starters, last = starters;
    std::swap(first[1], first[4]);
    std::swap(last[2], last[3]);
    // No answer to `squad_set` is prepared, so this save stays open. The new squad and formation
    // are shown at once all the same.
    auto saving = Mine().SetSquad(first, "2-2 C");
    EXPECT_EQ(Mine().Squad(), first);
    EXPECT_EQ(Mine().Formation(), "2-2 C");
    // Without a formation, the one asked for last stays: "2-2 C".
    auto savingLast = Mine().SetSquad(last);
    Pass(1);
    EXPECT_EQ(transport->Count("squad_set"), 1u) << "one after the other, or the older could arrive last";

    // Confirms whatever the latest request asked for, as the server would.
    const auto accept = [&] {
        const auto asked = FromJson<SquadRequest>(transport->asked.back().body);
        transport->Answer(200,
                          ToJson(CollectionReply{.ok = true, .squad = asked->cards, .formation = asked->formation}));
    };
    accept();
    EXPECT_TRUE(Finish(saving));
    // The first save is confirmed, but the newer wish is still waiting and must stay visible.
    EXPECT_EQ(Mine().Squad(), last);
    Pass(0.1f);
    accept();
    EXPECT_TRUE(Finish(savingLast));
    EXPECT_EQ(Mine().Current().squad, last);
    EXPECT_EQ(Mine().Current().formation, "2-2 C");

    saving = Mine().SetSquad(starters, "4-0");
    SignIn("bob");
    EXPECT_TRUE(Mine().Squad().empty()) << "another player's wish";
    // The task must still end for its caller, with an outcome that says the account has changed.
    EXPECT_EQ(Finish(saving).end, Outcome::Stale);
}

TEST_F(Collection, SpendsAnItemOnceDespiteOtherChanges) {
    Finish(Mine().Refresh());
    // Three are more than the two owned, and zero is no use at all. Both are refused on the phone,
    // without a call.
    EXPECT_EQ(Finish(Mine().Use("xp_small", 3, "player_leko")).end, Outcome::Refused);
    EXPECT_EQ(Finish(Mine().Use("xp_small", 0, "player_leko")).end, Outcome::Refused);
    EXPECT_EQ(transport->Count("collection_use"), 0u);

    auto use = Mine().Use("xp_small", 1, "player_leko");
    server.SetQuantity("xp_small", 1);  // the server has used the item, but its answer comes after the next read
    server.SetXp("player_leko", 400);
    Finish(Mine().Refresh());
    // The read in between already contains this use: 1 item left and 400 XP. Applying the answer
    // on top would give 0 and 800.
    transport->Answer(200, R"({"ok":true,"target":"player_leko","gained_xp":400})");
    EXPECT_TRUE(Finish(use));
    EXPECT_EQ(Mine().Current().QuantityOf("xp_small"), 1);
    EXPECT_EQ(Mine().Current().XpOf("player_leko"), 400);

    // With no read in between, the phone applies the answer itself: 1 - 1 = 0 items and 400 + 400
    // = 800 XP.
    transport->answers["collection_use"] = [](auto&) {
        return ServerAnswer{200, R"({"ok":true,"target":"player_leko","gained_xp":400})"};
    };
    Finish(Mine().Use("xp_small", 1, "player_leko"));
    EXPECT_EQ(Mine().Current().QuantityOf("xp_small"), 0);
    EXPECT_EQ(Mine().Current().XpOf("player_leko"), 800);
}

TEST_F(Collection, SpendsAnItemOnceWhenTheAnswerWasLost) {
    Finish(Mine().Refresh());
    std::vector<std::string> ids;
    // Status 0 by default, which stands for no answer at all.
    ServerAnswer answer;
    transport->answers["collection_use"] = [&](const ServerCall& call) {
        ids.push_back(FromJson<UseRequest>(call.body)->request_id);
        return answer;
    };
    transport->answers["healthcheck"] = [](auto&) { return ServerAnswer{200}; };
    transport->answers.erase("collection_read");  // the result of the first request stays unknown
    EXPECT_EQ(Finish(Mine().Use("xp_small", 1, "player_leko")).end, Outcome::Offline);
    while (!The<ServerLink>().Available()) Pass(0.1f);

    answer = {200, R"({"ok":true,"target":"player_leko","gained_xp":400})"};
    EXPECT_TRUE(Finish(Mine().Use("xp_small", 1, "player_leko")));
    // The unsettled use is repeated under its old id, so that a server which had already carried
    // it out can recognise it. Once it is settled, the next use gets a new id.
    EXPECT_EQ(ids.back(), ids.front());
    EXPECT_TRUE(Finish(Mine().Use("xp_small", 1, "player_leko")));
    EXPECT_NE(ids.back(), ids.front());
    EXPECT_EQ(Mine().Current().XpOf("player_leko"), 800);
}

TEST_F(Collection, IsReadAgainWhenAnItemIsRefused) {
    Finish(Mine().Refresh());
    transport->answers["collection_use"] = [](auto&) {
        return ServerAnswer{200, R"({"ok":false,"error":"not_owned"})"};
    };
    server.SetQuantity("xp_small", 0);  // already used on another phone
    // The refusal shows that the phone's count is out of date. The service must read again by
    // itself, since the test doesn't ask for it.
    EXPECT_EQ(Finish(Mine().Use("xp_small", 1, "player_leko")).end, Outcome::Refused);
    EXPECT_EQ(Mine().Current().QuantityOf("xp_small"), 0);
}

/// Another phone has replaced a player since this one read the squad.
TEST_F(Collection, ShowsTheNewestSquadInsteadOfUndoingAChange) {
    Finish(Mine().Refresh());
    auto& draft = The<SquadDraft>();
    // Leaves an unfinished draft behind, which must not survive the refusal below.
    draft.Remove(*CollectionCatalog::FindPlayer(starters[1]));
    server.squad[2] = "player_zibi";
    server.SetQuantity("player_zibi", 1);
    transport->answers["squad_set"] = [&](const ServerCall& call) {
        // The request names the squad that the phone last read, which lets the server notice a
        // change made elsewhere.
        EXPECT_EQ(FromJson<SquadRequest>(call.body)->old_cards, starters);
        return ServerAnswer{200, ToJson(CollectionReply{.error = SquadChanged})};
    };
    auto swapped = starters;
    std::swap(swapped[3], swapped[4]);
    EXPECT_EQ(Finish(Mine().SetSquad(swapped)), Outcome::Refusal(SquadChanged));
    EXPECT_EQ(Mine().Squad(), server.squad);
    EXPECT_EQ(draft.Cards(), server.squad) << "not half of the old one";
}

TEST_F(Collection, ShowsTheFreeEmotesUntilOthersAreOwned) {
    EXPECT_FALSE(EmoteChoice::Select("emotepack_masques"));
    server.SetQuantity("emotepack_masques", 1);
    Finish(Mine().Refresh());
    // Counting starts after the reading, so the single change is the one made by `Equip`.
    int told = 0;
    Mine().Changed.Add([&] { ++told; });
    EXPECT_TRUE(Finish(Mine().Equip(CollectionSpace::Emotes, "emotepack_masques")));
    EXPECT_EQ(told, 1) << "shelves mark what is worn";
    EXPECT_EQ(Mine().EquippedOf(CollectionSpace::Emotes), "emotepack_masques");
    SignIn("bob");
    EXPECT_EQ(EmoteChoice::Selected(), "emotepackfree");
}

TEST_F(Collection, SavesASquadDraftWhenItIsComplete) {
    Finish(Mine().Refresh());
    auto& draft = The<SquadDraft>();
    const PlayerCard& leaving = *CollectionCatalog::FindPlayer(starters[2]);
    const PlayerCard& coming = *CollectionCatalog::FindPlayer("player_zibi");
    draft.Remove(leaving);
    draft.Add(coming);
    EXPECT_FALSE(draft.Contains(coming.id)) << "not owned";
    // Four cards are not a squad, so nothing is sent yet.
    EXPECT_EQ(transport->Count("squad_set"), 0u);

    server.SetQuantity(coming.id, 1);
    Finish(Mine().Refresh());
    EXPECT_TRUE(draft.Unsaved()) << "half a squad survives a new reading";
    // Now owned, the card takes the free place 2. The draft is complete again and starts saving.
    draft.Add(coming);
    auto expected = starters;
    expected[2] = coming.id;
    EXPECT_EQ(draft.Cards(), expected);
    EXPECT_TRUE(draft.Saving());
    draft.Remove(coming);
    EXPECT_EQ(draft.Cards(), expected) << "nothing moves while it is saved";

    Outcome told;
    Mine().SquadSaved.Add([&](Outcome outcome) { told = outcome; });
    // Refuses the first attempt and then the repeated ones, until no request is open.
    transport->Answer(503);
    Pass(30);
    while (!transport->open.empty()) transport->Answer(503), Pass(5);
    EXPECT_FALSE(draft.Saving());
    EXPECT_EQ(told.end, Outcome::Offline);
    // After the failed save the draft goes back to the last squad that was saved.
    EXPECT_EQ(draft.Cards(), starters);
}

TEST_F(Collection, KeepsTheRolesWhenSeveralPlayersAreExchanged) {
    for (const PlayerCard* card : CollectionCatalog::Players()) server.SetQuantity(card->id, 1);
    Finish(Mine().Refresh());
    auto& draft = The<SquadDraft>();
    const auto roles = [](const std::vector<std::string>& squad) {
        std::vector<Match::PlayerRole> all;
        for (const std::string& id : squad) all.push_back(CollectionCatalog::FindPlayer(id)->role);
        return all;
    };
    // The numbers are places in the starter squad, in the order of leaving. {1, 3} and {3, 1} free
    // the same places, so the order must not decide who lands where.
    for (const auto& leaving : {std::vector<size_t>{1, 2}, {1, 3}, {3, 1}, {0, 4, 2}}) {
        draft.Reset();
        for (size_t place : leaving) draft.Remove(*CollectionCatalog::FindPlayer(starters[place]));
        for (size_t place : leaving) {
            // Looks for a card of the leaving player's role that is neither a starter nor already
            // in the draft. The catalogue must have enough of them, as the result is used without
            // a check.
            const auto newcomer = std::ranges::find_if(CollectionCatalog::Players(), [&](const PlayerCard* card) {
                return card->role == roles(starters)[place] &&
                       std::ranges::find(starters, card->id) == starters.end() && !draft.Contains(card->id);
            });
            draft.Add(**newcomer);
        }
        EXPECT_TRUE(draft.Complete());
        EXPECT_EQ(roles(draft.Cards()), roles(starters)) << leaving.front() << leaving.back();
        while (!transport->open.empty()) transport->Answer(503), Pass(5);  // not saved: each case starts alike
        // Gives the link time to recover before the next case sends its squad.
        Pass(30);
    }
}

TEST_F(Collection, IsReadAgainWhenTheServerIsBack) {
    Finish(Mine().Refresh());
    transport->answers["collection_use"] = [](auto&) { return ServerAnswer{0}; };
    transport->answers["healthcheck"] = [](auto&) { return ServerAnswer{200}; };
    EXPECT_EQ(Finish(Mine().Use("xp_small", 1, "player_leko")).end, Outcome::Offline);
    server.SetQuantity("xp_small", 1);  // the server had used the item
    // Long enough for the health check to find the server again. That must trigger a new reading,
    // which shows the item spent by the request whose answer was lost.
    Pass(10);
    EXPECT_EQ(Mine().Current().QuantityOf("xp_small"), 1);
}
