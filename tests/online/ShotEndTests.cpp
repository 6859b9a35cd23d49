// The result of a shot must reach the referee exactly once, on bad connections and when the referee refuses it.

#include "MatchOnPhones.h"
#include "match/FrameCodec.h"
#include "match_hud/MatchEndScreen.h"

namespace Vorlane {
namespace {

using namespace Match;

/// The parameter is true for a match against the computer.
class ShotEnds : public MatchOnPhones, public testing::WithParamInterface<bool> {
protected:
    ShotEnds() {
        transport->terms.config = LongMatch;
        transport->terms.seats[1].player.bot = GetParam();
    }

    bool Aims(int side) { return Of(0).State().phase == MatchPhase::Aiming && leads[0]->MayAct(side); }
    /// Piece 2 is placed behind the ball, and with `pass` piece 3 in front of it, ready to receive.
    void LineUp(float ballX, bool pass = false) {
        Begin();
        ASSERT_TRUE(StepUntil([this] { return Aims(0); }, 10));
        for (auto& phone : phones) {
            if (!phone) continue;
            phone->ClearPitch({});
            phone->Put(2, {ballX - 1.1f, 0});
            phone->PutBall({ballX, 0});
            if (pass) phone->Put(3, {ballX + 2.3f, 0});
        }
        Wait(2);
    }
    void ExpectNextTurnAt(std::array<int, 2> scores, double within) {
        ASSERT_TRUE(StepUntil([this] { return Aims(1); }, within));
        if (!GetParam()) {
            ASSERT_TRUE(StepUntil([this] { return AreInSync(); }, 5));
            ExpectSamePitch();
        }
        EXPECT_EQ(Of(0).State().scores, scores);
        EXPECT_FALSE(transport->referee->Result());
    }
};

TEST_P(ShotEnds, CountAfterAStall) {
    LineUp(8.9f);
    transport->stalledUntil[0] = transport->now + 1;
    Of(0).Shoot(2, {1, 0}, 0.8f);
    ExpectNextTurnAt({1, 0}, 5);
}

/// The referee sends the turn again when the match time runs out during the shot.
TEST_P(ShotEnds, CountWhenTimeRunsOut) {
    transport->terms.config.match_duration = 5;
    LineUp(8.9f);
    StepUntil([this] { return Of(0).State().matchTimeRemaining <= 0; }, 5);
    Of(0).Shoot(2, {1, 0}, 0.8f);
    ExpectNextTurnAt({1, 0}, 5);
}

TEST_P(ShotEnds, ArentResentWhenRefused) {
    int sentGoals = 0;
    transport->changeMessage = [&](OnlineOp op, std::string& body) {
        if (op == OnlineOp::Goal) ++sentGoals, body = "[";
    };
    bool wasDisconnected = false;  // an earlier reconnect must make no difference
    transport->disconnectsAt = [&](int slot, OnlineOp op) {
        return slot == 0 && op == OnlineOp::Turn && !std::exchange(wasDisconnected, true);
    };
    LineUp(8.9f);
    Of(0).Shoot(2, {1, 0}, 0.8f);
    Wait(1);
    EXPECT_EQ(Of(0).State().scores, (std::array{0, 0})) << "it is taken back at once";
    ExpectNextTurnAt({0, 0}, 25);
    EXPECT_EQ(sentGoals, 1);
}

/// A pass and a goal are played on a dead connection; after the reconnect, both are sent again.
TEST_P(ShotEnds, AreResentAfterAReconnectWithLaterActions) {
    LineUp(4, true);
    Of(0).Shoot(2, {1, 0}, 0.3f);
    Wait(0.1);
    transport->losesEverything[0] = true;
    ASSERT_TRUE(StepUntil([this] { return Aims(0); }, 5));
    Of(0).Shoot(3, {1, 0}, 0.8f);
    ASSERT_TRUE(StepUntil([this] { return Of(0).State().phase == MatchPhase::Goal; }, 2));
    transport->Disconnect(0);
    ExpectNextTurnAt({1, 0}, 6);
}

/// Only sending is broken. The phone still receives messages, so silence alone can't reveal the fault.
TEST_P(ShotEnds, AreUndoneWhenTheServerNeverGotThem) {
    transport->terms.config.turn_duration = 3;
    LineUp(8.9f);
    if (phones[1]) {
        World::Use here(Of(1).world);
        Of(1).Arena().ResetAll();  // the positions that the referee has stored
    }
    transport->losesSent[0] = true;
    Of(0).Shoot(2, {1, 0}, 0.8f);
    ExpectNextTurnAt({0, 0}, 5);
}

/// The shooter can't send, so the other phone finishes the shot. Its result tells the shooter that its own was lost.
TEST_P(ShotEnds, AreReplacedByTheOtherPhonesResult) {
    if (GetParam()) return;  // there is no other phone
    LineUp(0);
    Of(0).Shoot(2, {0, 1}, 0.3f);
    Wait(0.1);
    transport->losesSent[0] = true;
    EXPECT_TRUE(StepUntil([this] { return !transport->losesSent[0]; }, 15)) << "the phone reconnects";
    ExpectNextTurnAt({0, 0}, 5);
}

/// The server's essence counts. At the start of the last quarter, the phone may have calculated less.
TEST_P(ShotEnds, EarnTheServersEssence) {
    LineUp(0);
    Of(0).Runner().Powers().SetEssence(1, 93);
    Of(0).Shoot(2, {0, 1}, 0.1f);
    ExpectNextTurnAt({0, 0}, 5);
    EXPECT_EQ(Of(0).Runner().Powers().Essence(1), 100);
}

/// In a match against the computer, this phone has to finish the computer's shot.
TEST_P(ShotEnds, ComeAfterADisconnectInTheOtherSidesShot) {
    LineUp(0);
    {
        World::Use here(Of(0).world);
        Of(0).Runner().PassTurn();
    }
    Wait(0.5);
    Of(GetParam() ? 0 : 1).Shoot(7, {0, 1}, 0.5f);
    Wait(0.1);
    transport->Disconnect(0);
    EXPECT_TRUE(StepUntil([this] { return Aims(0); }, 5));
    EXPECT_GT(Of(0).At(7).y, -5);
}

INSTANTIATE_TEST_SUITE_P(Against, ShotEnds, testing::Bool(),
                         [](auto& info) { return info.param ? "TheComputer" : "AnotherPhone"; });

class FriendlyMatch : public MatchOnPhones {};

TEST_F(FriendlyMatch, ShowsWhoGaveUp) {
    transport->terms.mode = "friendly";
    std::array<Ref<Match::Runtime::MatchEndScreen>, 2> screens;
    phoneStarted = [&](int slot) {
        screens[size_t(slot)] = Scenes::Active().Add("Fin du match").Add<Match::Runtime::MatchEndScreen>();
    };
    Begin();
    ASSERT_TRUE(StepUntil([this] { return AreInSync(); }, 20));
    {
        World::Use here(Of(0).world);
        leads[0]->Leave(Of(0).Runner());
    }
    Wait(4);
    EXPECT_EQ(screens[1]->Look().rewardLine, "Victoire par forfait");
    EXPECT_EQ(screens[0]->Look().rewardLine, "Défaite par forfait");
}

class CheatingPhone : public MatchOnPhones {};

/// A cheating phone sends three shots whose frames claim to last very long, to use up the opponent's turn.
TEST_F(CheatingPhone, LeavesItsOpponentTimeToPlay) {
    transport->terms.config = LongMatch;
    Begin();
    const auto send = [this](OnlineOp op, const auto& record) { transport->referee->Receive(0, op, ToJson(record)); };
    for (const auto& [waits, milliseconds] : {std::pair{0, 8000}, {14, 8000}, {14, 4500}}) {
        ASSERT_TRUE(StepUntil([this] { return AreInSync() && Of(1).State().activeSlot == 0; }, 20));
        Wait(waits);
        const int turn = Of(1).State().turnIndex;
        for (int shot : {1, 2, 3}) {
            send(OnlineOp::Shot, ShotCommand{turn, shot, 0, 1, 1, 0, 0.3f});
            for (int time : {0, milliseconds})
                send(OnlineOp::Frame, CompactFrame{.i = turn, .s = shot, .t = time, .k = 1, .p = {-1, 0, 300, 0}});
            send(OnlineOp::Result, TurnResult{.actions = {{MatchAction::Pass, 2, 1}},
                                              .passReceived = shot < 3,
                                              .shotIndex = shot,
                                              .turnIndex = turn,
                                              .poses = Of(1).Arena().CapturePoses()});
        }
        ASSERT_TRUE(StepUntil([this] { return leads[1]->MayAct(1); }, 5)) << waits << " s, " << milliseconds << " ms";
        World::Use here(Of(1).world);
        EXPECT_TRUE(Of(1).Runner().PassTurn());
    }
}

}  // namespace
}  // namespace Vorlane
