// The clocks that a player sees, compared with those of the server.

#include "MatchOnPhones.h"
#include "match_hud/MatchFinale.h"

namespace Vorlane {
namespace {

class OnlineClocks : public MatchOnPhones {
protected:
    OnlineClocks() { transport->terms.config = LongMatch; }
    /// Both phones aim, and side 0 has just got the turn.
    void BeginTurn() {
        Begin();
        ASSERT_TRUE(StepUntil([&] { return AreInSync() && Of(0).State().activeSlot == 0; }, 30));
    }
    void ExpectRightClock(int slot, double slept) {
        StepUntil([&] { return !Asleep(slot) && leads[size_t(slot)]->MayAct(slot); }, 30);
        Wait(0.4);
        ASSERT_TRUE(ClockError(slot)) << "after " << slept << " s";
        EXPECT_NEAR(*ClockError(slot), 0, 0.15) << "after " << slept << " s";
    }
};

TEST_F(OnlineClocks, AreRightAfterASleepInTheOwnTurn) {
    BeginTurn();
    Wait(1);
    for (double seconds : {3.0, 7.0}) {
        Sleep(0, seconds);
        ExpectRightClock(0, seconds);
    }
}

/// Several messages wait for the phone: the opponent's shot, and the own turn, which began a while ago.
TEST_F(OnlineClocks, AreRightAfterASleepInTheOpponentsTurn) {
    BeginTurn();
    for (double seconds : {4.0, 8.0, 12.0}) {
        const int turn = Of(0).State().turnIndex;
        Of(0).Shoot(2, {1, 0}, 0.3f);
        Sleep(1, seconds);
        ExpectRightClock(1, seconds);
        Of(1).Runner().PassTurn();
        ASSERT_TRUE(StepUntil([&] { return AreInSync() && Of(0).State().turnIndex > turn + 1; }, 30));
    }
}

/// The phones begin their countdown a moment before the server's first turn.
TEST_F(OnlineClocks, StandStillUntilTheServerBeginsTheTurn) {
    Begin();
    float least = LongMatch.match_duration;
    StepUntil(
        [&] {
            if (Of(0).State().IsRunning()) least = std::min(least, Of(0).State().matchTimeRemaining);
            return transport->clock && leads[0]->MayAct(0);
        },
        30);
    EXPECT_GT(least, LongMatch.match_duration - 0.1f);
}

/// The server gets the shot just in time, the other phone only after its own clock has run out.
TEST_F(OnlineClocks, LeaveItToTheServerWhetherAShotRolledAtTheEnd) {
    transport->terms.config.match_duration = 10;
    phoneStarted = [this](int slot) { Of(slot).Runner().AddSibling<Match::Runtime::MatchFinale>(); };
    BeginTurn();
    ASSERT_TRUE(StepUntil([&] { return Of(0).State().matchTimeRemaining < 0.3f; }, 15));
    transport->delay = [] { return 0.2; };
    Of(0).Shoot(2, {0, 1}, 0.2f);
    ASSERT_TRUE(StepUntil([&] { return leads[1]->MayAct(1); }, 10));
    Wait(0.1);
    World::Use here(Of(1).world);
    EXPECT_EQ(Scenes::Find("Annonce")->Get<Label>()->Text(), "DERNIÈRE POSSESSION · 6 S");
}

/// The shot ends in time, but the other phone's clock runs out while it still shows it.
TEST_F(OnlineClocks, TakeBackNoNoticeOfTheLastPossession) {
    transport->terms.config.match_duration = 10;
    phoneStarted = [this](int slot) { Of(slot).Runner().AddSibling<Match::Runtime::MatchFinale>(); };
    BeginTurn();
    transport->delay = [] { return 0.2; };
    ASSERT_TRUE(StepUntil([&] { return Of(0).State().matchTimeRemaining < 1.2f; }, 15));
    Of(0).Shoot(2, {0, 1}, 0.2f);
    std::string notice;
    const auto changes = [&] {
        World::Use here(Of(1).world);
        notice = Scenes::Find("Annonce")->Get<Label>()->Text();
        return notice.find("POSSESSION") != notice.npos;
    };
    ASSERT_TRUE(StepUntil(changes, 10));
    EXPECT_EQ(notice, "DERNIÈRES POSSESSIONS · 6 S PAR CAMP");
}

}  // namespace
}  // namespace Vorlane
