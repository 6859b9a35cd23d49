/*
 * Runs the wallet service against a scripted backend. The fixture's state plays the account on the
 * server and is turned into JSON at the moment of a wallet_read, so a test changes state, finishes
 * a Refresh and then checks what the service believes. Draws are answered separately, by Deal or
 * by a fixed refusal. A draw without a final answer is noted in Preferences under a key that ends
 * in the account's name.
 */
#include "../backend/BackendFixture.h"
#include "engine/Preferences.h"
#include "player/WalletService.h"

using namespace Vorlane;

namespace {

class Wallet : public BackendFixture {
protected:
    Wallet() {
        // A draw still noted from an earlier test would make other draws end in draw_pending.
        Preferences::Remove("wallet.draw.pending.ada");
        state.ok = true;
        state.pieces = 10000, state.billets = 90, state.jetons = 10;
        // The four odds add up to 100, which the tests below disturb on purpose.
        state.draw_odds = DrawOdds{70, 22, 6.5f, 1.5f};
        state.draw_pool = {{"player_leko", "common", 1}};
        state.draw_rules = DrawRules{.pity_limit = 50, .batch_size = 10, .rare_guarantee = true, .enabled = true};
        door->answers["wallet_read"] = [this](auto&) { return Answer(state); };
        Finish(Mine().Refresh());
    }
    static ServerAnswer Answer(const WalletState& state) { return {200, ToJson(state)}; }
    WalletService& Mine() { return The<WalletService>(); }
    /// Answers draws with that many cards, and keeps what was asked.
    void Deal(int cards) {
        door->answers["wallet_draw"] = [this, cards](const ServerCall& call) {
            asked.push_back(*FromJson<DrawRequest>(call.body));
            // The cards go into a copy, so that later wallet_read answers don't carry them.
            WalletState answer = state;
            answer.draws = std::vector<DrawnCard>(size_t(cards));
            return Answer(answer);
        };
    }

    World::Use here{world};
    WalletState state;
    std::vector<DrawRequest> asked;
};

}  // namespace

TEST_F(Wallet, DrawsOnlyByTheRulesThatTheWindowStates) {
    EXPECT_TRUE(Mine().CanDraw(Pay::Pieces, 10));
    EXPECT_FALSE(Mine().CanDraw(Pay::Billets, 1));
    EXPECT_FALSE(Mine().CanDraw(Pay::Ads, 1));
    const std::function<void(WalletState&)> faults[] = {
        [](auto& s) { s.draw_rules->pity_limit = 40; }, [](auto& s) { s.draw_rules->enabled = false; },
        [](auto& s) { s.draw_odds->common = 70.02f; },  [](auto& s) { s.draw_odds->rare = -1; },
        [](auto& s) { s.draw_pool->clear(); },          [](auto& s) { s.draw_rules.reset(); },
    };
    const WalletState sound = state;
    // Starting from the sound state again keeps the faults apart. With common at 70.02, for
    // instance, the odds add up to 100.02 and nothing else is wrong.
    for (const auto& fault : faults) {
        state = sound;
        fault(state);
        Finish(Mine().Refresh());
        EXPECT_FALSE(Mine().CanDraw(Pay::Pieces, 1));
        EXPECT_EQ(Finish(Mine().Draw(Pay::Pieces, 1)).outcome, Outcome::Refusal("draw_rules_unavailable"));
    }
}

TEST_F(Wallet, AsksForALostDrawAgainAndForNoOther) {
    door->answers["wallet_draw"] = [](auto&) { return ServerAnswer{200, R"({"ok":false,"error":"retry"})"}; };
    EXPECT_EQ(Finish(Mine().Draw(Pay::Pieces, 10)).outcome.code, "retry");
    // The first request met the fixed reply and isn't in asked, so its id is taken from the note.
    const std::string id = Mine().PendingDraw()->request_id;
    EXPECT_EQ(Finish(Mine().Draw(Pay::Pieces, 1)).outcome.code, "draw_pending");
    Deal(9);
    // Nine cards for a draw of ten count as an error, and the draw stays pending under its id.
    EXPECT_EQ(Finish(Mine().Draw(Pay::Pieces, 10)).outcome.code, "error");
    Deal(10);
    EXPECT_EQ(Finish(Mine().Draw(Pay::Pieces, 10))->size(), 10u);
    for (const DrawRequest& request : asked) EXPECT_EQ(request.request_id, id);
    EXPECT_FALSE(Mine().PendingDraw());
}

TEST_F(Wallet, ForgetsARefusedDrawAndNotesThatCannotBeMeant) {
    door->answers["wallet_draw"] = [](auto&) { return ServerAnswer{200, R"({"ok":false,"error":"not_enough"})"}; };
    Finish(Mine().Draw(Pay::Pieces, 1));
    EXPECT_FALSE(Mine().PendingDraw());
    const std::string id(32, 'a');
    // Each note has one wrong field: the way to pay, the count, the way to pay again, and the id.
    for (const DrawRequest& noted :
         {DrawRequest{"ads", 10, id}, {"pieces", 5, id}, {"gold", 1, id}, {"pieces", 1, "7"}}) {
        Preferences::Set("wallet.draw.pending.ada", ToJson(noted));
        EXPECT_FALSE(Mine().PendingDraw()) << ToJson(noted);
    }
}

TEST_F(Wallet, KeepsPricesThatAnAnswerLeavesOut) {
    state.prices = DrawPrices{.pieces = 800};
    state.pieces_per_day = 700;
    Finish(Mine().Refresh());
    state.prices.reset();
    // A zero here counts as left out, just like the missing prices.
    state.pieces_per_day = 0;
    Finish(Mine().Refresh());
    EXPECT_EQ(Mine().PriceOf(Pay::Pieces), 800);
    EXPECT_EQ(Mine().PiecesPerDay(), 700);
    Mine().SetAfterMatch(-5, 20);
    EXPECT_EQ(Mine().BalanceOf(Pay::Pieces), 0);
    EXPECT_EQ(Mine().BalanceOf(Pay::Billets), 20);
}
