/*
 * Tests how the wallet pays for draws and shop items, with a transport whose answers are scripted.
 * The member server is the account as the backend knows it, and wallet_read sends its current
 * content. The main concern is paying once: a request whose answer is lost is sent again with the
 * same id, and a new id comes only after a final answer. Draws are also remembered in Preferences,
 * so they outlast the World that holds the services. Tests that change server must finish a
 * Refresh, or another call that reads it, before they check the wallet.
 */
#include "../backend/BackendFixture.h"
#include "engine/Preferences.h"
#include "player/CollectionService.h"
#include "player/Wallet.h"
#include "protocol/ShopPrices.h"

using namespace Vorlane;

namespace {

class Money : public BackendFixture {
protected:
    Money() {
        server.ok = true;
        server.pieces = 12000;
        server.billets = 100;
        server.prices = DrawPrices();
        server.draw_odds = DrawOdds{70, 22, 6.5f, 1.5f};
        server.draw_pool = {{"player_leko", "common", 70}};
        server.draw_rules = DrawRules{3, 50, 10, true, true};
        transport->answers["wallet_read"] = [this](auto&) { return ServerAnswer{200, ToJson(server)}; };
        transport->answers["collection_read"] = [](auto&) {
            return ServerAnswer{200, R"({"ok":true,"items":[{"id":"player_leko","qty":1}]})"};
        };
        // Answered for the tests that lose the connection through a status of 0 and call again
        // after Pass(5).
        transport->answers["healthcheck"] = [](auto&) { return ServerAnswer{200, "{}"}; };
        Finish(Mine().Refresh());
    }

    static Wallet& Mine() { return The<Wallet>(); }
    // Builds the answer from a copy of server, so the cards don't show up in later wallet_read
    // answers. All cards are the same common one; a test changes just their number, such as 9 for
    // a draw of 10.
    std::string Drawn(int cards) {
        WalletState answer = server;
        answer.draws.emplace(size_t(cards), DrawnCard{.id = "player_leko", .rarity = "common", .card = true});
        return ToJson(answer);
    }
    // Picks a draw request out of all calls, counted from the newest: 0 is the last one, 1 the one
    // before. If there are too few draws, at() throws and the test fails.
    DrawRequest Asked(size_t fromTheEnd = 0) {
        std::vector<ServerCall> draws;
        for (const ServerCall& call : transport->asked)
            if (call.procedure == "wallet_draw") draws.push_back(call);
        return *FromJson<DrawRequest>(draws.at(draws.size() - 1 - fromTheEnd).body);
    }
    // A status of 0 stands for an answer that never arrived. Status and body are copied into the
    // answer, so callers may pass temporaries.
    void AnswerDraws(int status, std::string body) {
        transport->answers["wallet_draw"] = [=](auto&) { return ServerAnswer{status, body}; };
    }

    World::Use here{world};
    WalletState server;
};

}  // namespace

TEST_F(Money, IsSpentOnDrawsOnlyUnderTheKnownRules) {
    EXPECT_TRUE(Mine().CanDraw(Pay::Pieces, 10));
    EXPECT_TRUE(Mine().CanDraw(Pay::Billets, 1));
    EXPECT_FALSE(Mine().CanDraw(Pay::Billets, 10));
    EXPECT_FALSE(Mine().CanDraw(Pay::Jetons, 1));
    // Draws come singly or in the batch of 10 that the rules name, so 5 is refused although the
    // pieces would do.
    EXPECT_FALSE(Mine().CanDraw(Pay::Pieces, 5));
    EXPECT_FALSE(Mine().CanDraw(Pay::Ads, 1));

    // The odds 101 and -1 add up to 100, so checking the sum isn't enough: each value must be
    // possible too. The last change shows that a price of 0 also stops draws.
    const std::function<void(WalletState&)> changes[] = {
        [](WalletState& s) { s.draw_rules->pity_limit = 40; }, [](WalletState& s) { s.draw_rules->batch_size = 5; },
        [](WalletState& s) { s.draw_rules->enabled = false; }, [](WalletState& s) { s.draw_rules.reset(); },
        [](WalletState& s) { s.draw_odds->common = 70.02f; },  [](WalletState& s) { s.draw_odds = DrawOdds{101, -1}; },
        [](WalletState& s) { s.draw_pool->clear(); },          [](WalletState& s) { s.prices->pieces = 0; }};
    const WalletState good = server;
    for (const auto& change : changes) {
        server = good;
        change(server);
        Finish(Mine().Refresh());
        EXPECT_FALSE(Mine().CanDraw(Pay::Pieces, 1)) << ToJson(server);
    }
}

// A missing prices record and a pieces_per_day of 0 both mean that the answer says nothing about
// them, so the values of the first Refresh stay. Balances differ: -5 pieces after a match is taken
// as 0.
TEST_F(Money, KeepsFieldsThatAnAnswerLeavesOut) {
    server.prices = DrawPrices{2000, 100, 10};
    server.pieces_per_day = 700;
    Finish(Mine().Refresh());
    server.prices.reset();
    server.pieces_per_day = 0;
    Finish(Mine().Refresh());
    EXPECT_EQ(Mine().PriceOf(Pay::Pieces), 2000);
    EXPECT_EQ(Mine().PiecesPerDay(), 700);
    Mine().SetAfterMatch(-5, 20);
    EXPECT_EQ(Mine().BalanceOf(Pay::Pieces), 0);
    EXPECT_EQ(Mine().BalanceOf(Pay::Billets), 20);
}

TEST_F(Money, PaysOnceForADrawWithALostAnswer) {
    AnswerDraws(0, "");
    EXPECT_EQ(Finish(Mine().Draw(Pay::Pieces, 10)).outcome.end, Outcome::Offline);
    const std::string id = Asked().request_id;

    // A second World stands for the game after a restart. Its wallet starts empty, so whatever it
    // knows about the lost draw comes from Preferences. The transport is shared, which lets Asked
    // compare requests from before and after.
    World later;
    World::Use there(later);
    Backend::Use(transport);
    // The note is kept per account, so the same player has to sign in before Pending can find it.
    SignIn("ada");
    FinishOn(later, Mine().Refresh());
    EXPECT_EQ(Mine().Pending(), (Wallet::PendingDraw{Pay::Pieces, 10}));
    // Another count or another way to pay would be a different purchase under the old id, so both
    // are refused until the first draw is settled.
    EXPECT_EQ(FinishOn(later, Mine().Draw(Pay::Pieces, 1)).outcome, Outcome::Refusal("draw_pending"));
    EXPECT_EQ(FinishOn(later, Mine().Draw(Pay::Billets, 10)).outcome, Outcome::Refusal("draw_pending"));

    AnswerDraws(200, Drawn(10));
    EXPECT_EQ(FinishOn(later, Mine().Draw(Pay::Pieces, 10))->size(), 10u);
    EXPECT_EQ(Asked().request_id, id);
    EXPECT_FALSE(Mine().Pending());
    EXPECT_TRUE(The<CollectionService>().Current().Has("player_leko"));
    // The draw before this one got its ten cards, which ends it; the next draw is a new payment
    // and needs its own id.
    FinishOn(later, Mine().Draw(Pay::Pieces, 10));
    EXPECT_NE(Asked().request_id, id);
}

// After retry, error or no_session the server may still carry out the draw, so it is kept for
// another attempt. Other codes, even an empty or unknown one, are final and clear it.
TEST_F(Money, ForgetsADrawOnlyAfterAFinalRefusal) {
    const std::pair<const char*, bool> refusals[] = {{"retry", true},       {"error", true}, {"no_session", true},
                                                     {"not_enough", false}, {"", false},     {"bad_request", false}};
    for (const auto& [code, kept] : refusals) {
        AnswerDraws(200, std::string(R"({"ok":false,"error":")") + code + "\"}");
        // The rounds all ask for the same draw. One that was kept in the round before is therefore
        // sent again and not refused with draw_pending.
        EXPECT_EQ(Finish(Mine().Draw(Pay::Billets, 1)).outcome, Outcome::Refusal(code));
        EXPECT_EQ(Mine().Pending().has_value(), kept) << code;
    }
}

// A request states the price that the player saw. If the server's price differs, it refuses and
// sends the new one, the wallet shows that, and the player's next attempt states it: first 1000,
// then 2000.
TEST_F(Money, ShowsANewPriceBeforePaying) {
    server.error = "price_changed", server.ok = false;
    server.prices->pieces = 2000;
    server.price = 2000;
    AnswerDraws(200, ToJson(server));
    EXPECT_EQ(Finish(Mine().Draw(Pay::Pieces, 1)).outcome, Outcome::Refusal("price_changed"));
    EXPECT_EQ(Asked().price, 1000);
    EXPECT_FALSE(Mine().Pending());
    EXPECT_EQ(Mine().PriceOf(Pay::Pieces), 2000);
    AnswerDraws(0, "");
    Finish(Mine().Draw(Pay::Pieces, 1));
    EXPECT_EQ(Asked().price, 2000);

    const CollectionItem& moon = *CollectionCatalog::Find("ball_lune");
    std::vector<std::optional<int>> shown;
    transport->answers["shop_buy"] = [&](const ServerCall& call) {
        shown.push_back(FromJson<BuyRequest>(call.body)->price);
        server.price = 700;
        return ServerAnswer{200, ToJson(server)};
    };
    // The last draw got no answer, so the phone needs a few seconds before it calls the server
    // again.
    Pass(5);
    for (int time = 0; time < 2; ++time) Finish(Mine().Buy(moon.id, Pay::Pieces));
    // The refusal of the first purchase brought 700, which the second one states in place of the
    // catalogue's price.
    EXPECT_EQ(shown, (std::vector<std::optional<int>>{moon.shopPrice, 700}));
    EXPECT_EQ(Mine().PriceOf(moon, Pay::Pieces), 700);
}

TEST_F(Money, ShowsTheNewBalanceWhenAnotherPhoneHasSpentSome) {
    AnswerDraws(200, R"({"ok":false,"error":"not_enough"})");
    transport->answers["shop_buy"] = transport->answers["wallet_draw"];
    server.pieces = 400;
    // This refusal carries no balance. The wallet can learn of the 400 pieces only from another
    // wallet_read, which must be over when Draw finishes.
    EXPECT_FALSE(Finish(Mine().Draw(Pay::Pieces, 1)));
    EXPECT_EQ(Mine().BalanceOf(Pay::Pieces), 400);
    server.pieces = 300;
    EXPECT_FALSE(Finish(Mine().Buy("ball_lune")));
    EXPECT_EQ(Mine().BalanceOf(Pay::Pieces), 300);
}

TEST_F(Money, KnowsThePricesOfAShopThatHasOpened) {
    const CollectionItem& moon = *CollectionCatalog::Find("ball_lune");
    ShopPrices shop{.ok = true, .prices = {{moon.id, 500, 40}}};
    // The answer refers to shop itself, so later changes to shop reach the next reading.
    transport->answers["shop_prices"] = [&](auto&) { return ServerAnswer{200, ToJson(shop)}; };
    int changes = 0;
    Mine().Changed.Add([&] { ++changes; });
    Finish(Mine().ReadShopPrices());
    EXPECT_EQ(Mine().PriceOf(moon, Pay::Pieces), 500);
    EXPECT_EQ(Mine().PriceOf(moon, Pay::Billets), 40);
    // One signal covers the whole list of prices.
    EXPECT_EQ(changes, 1);

    // The server has dropped the price in coins since.
    shop.prices = {{moon.id, 0, 44}};
    server.error = "price_changed", server.ok = false, server.price = 0;
    transport->answers["shop_buy"] = [this](auto&) { return ServerAnswer{200, ToJson(server)}; };
    EXPECT_EQ(Finish(Mine().Buy(moon.id, Pay::Pieces)), Outcome::Refusal("price_changed"));
    // A price of 0 means that the item isn't sold for pieces, so billets become the first way to
    // pay. The 44 stands nowhere but in the shop's list, so the refusal must have led to a new
    // reading.
    EXPECT_EQ(Mine().FirstPayFor(moon), Pay::Billets);
    EXPECT_EQ(Mine().PriceOf(moon, Pay::Billets), 44);
    EXPECT_FALSE(Mine().Sells(*CollectionCatalog::Find("ball_soleil")));
}

TEST_F(Money, ForgetsADrawWhoseAnswerStaysIncomplete) {
    AnswerDraws(200, Drawn(9));
    EXPECT_EQ(Finish(Mine().Draw(Pay::Pieces, 10)).outcome, Outcome::Refusal("error"));
    EXPECT_TRUE(Mine().Pending());
    // The first short answer may be an accident, so the draw is repeated with the same id. After
    // the second one it is dropped, or the player could never make another draw.
    EXPECT_EQ(Finish(Mine().Draw(Pay::Pieces, 10)).outcome, Outcome::Refusal("error"));
    EXPECT_EQ(Asked(0).request_id, Asked(1).request_id);
    EXPECT_FALSE(Mine().Pending());
}

TEST_F(Money, IgnoresInvalidStoredDraws) {
    const std::string id(32, 'a');
    for (const DrawRequest& stored : {DrawRequest{"pieces", 5, id}, DrawRequest{"ads", 10, id},
                                      DrawRequest{"gold", 1, id}, DrawRequest{"pieces", 1, "abc"}}) {
        // The notes are written past the wallet, as if left by another game version. Each differs
        // from a possible draw in one field, and Pending must check it when reading.
        Preferences::Set("wallet.draw.pending.ada", ToJson(stored));
        EXPECT_FALSE(Mine().Pending()) << ToJson(stored);
    }
}

TEST_F(Money, PaysOnceForAPurchaseWithALostAnswer) {
    std::vector<std::string> ids;
    bool lost = true;
    transport->answers["shop_buy"] = [&](const ServerCall& call) {
        ids.push_back(FromJson<BuyRequest>(call.body)->request_id);
        return lost ? ServerAnswer{0, ""} : ServerAnswer{200, ToJson(server)};
    };
    EXPECT_EQ(Finish(Mine().Buy("ball_lune", Pay::Pieces)).end, Outcome::Offline);
    lost = false;
    Pass(5);  // until the phone notices that the server is back
    EXPECT_TRUE(Finish(Mine().Buy("ball_lune", Pay::Pieces)));
    // The second purchase repeats the id of the lost one, so the server can tell that it is the
    // same. After that success, the third purchase gets a new id.
    EXPECT_EQ(ids.front(), ids.back());
    Finish(Mine().Buy("ball_lune", Pay::Pieces));
    EXPECT_NE(ids.front(), ids.back());
}
