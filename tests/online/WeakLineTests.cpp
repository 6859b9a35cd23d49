// Two phones play against each other over unreliable connections.

#include "MatchOnPhones.h"
#include "engine/Input.h"
#include "engine/InputSource.h"
#include "engine/Time.h"
#include "online/OnlineDriver.h"

namespace Vorlane {
namespace {

class BadConnections : public MatchOnPhones {
protected:
    void ExpectSameEnd() {
        EXPECT_EQ(Of(0).State().scores, Of(1).State().scores);
        EXPECT_EQ(transport->referee->Result()->scores, Of(0).State().scores);
        EXPECT_EQ(transport->referee->Result()->reason, "time");
    }
};

TEST_F(BadConnections, GoodOnesCarryAWholeMatch) {
    Begin();
    ASSERT_TRUE(PlayToTheEnd(150));
    ExpectSameEnd();
    EXPECT_GT(compared, 4);
    ExpectSamePitch();  // the other phone has also seen the last shot
}

/// Each run disconnects one phone at every seventh message, each from a different first message. Together, the runs
/// disconnect it at every message of a match.
constexpr int Every = 7;
class InterruptedConnections : public BadConnections, public testing::WithParamInterface<int> {};

TEST_P(InterruptedConnections, ResumeTheMatch) {
    const int phone = GetParam() / Every;
    int messages = GetParam() % Every, disconnectsAt = 0;
    transport->disconnectsAt = [&](int slot, OnlineOp op) {
        // Before the start message, there is no match to come back to.
        return slot == phone && op != OnlineOp::Start && ++messages % Every == 0 && ++disconnectsAt;
    };
    Begin();
    ASSERT_TRUE(PlayToTheEnd(240)) << "turn " << Of(0).State().turnIndex << " and " << Of(1).State().turnIndex;
    ExpectSameEnd();
    EXPECT_GT(disconnectsAt, 4);
    EXPECT_GT(compared, 1);
}

INSTANTIATE_TEST_SUITE_P(Messages, InterruptedConnections, testing::Range(0, 2 * Every));

/// Connections that pause and then deliver everything at once, here at every seventh message.
class StalledConnections : public BadConnections, public testing::WithParamInterface<int> {};

TEST_P(StalledConnections, LoseNoShot) {
    const int phone = GetParam() / Every;
    int messages = GetParam() % Every, stalls = 0;
    transport->disconnectsAt = [&](int slot, OnlineOp) {
        if (slot != phone || ++messages % Every) return false;
        transport->stalledUntil[size_t(slot)] = transport->now + random.Range(1.5f, 4.0f);
        ++stalls;
        return false;
    };
    Begin();
    ASSERT_TRUE(PlayToTheEnd(240)) << "turn " << Of(0).State().turnIndex << " and " << Of(1).State().turnIndex;
    ExpectSameEnd();
    EXPECT_EQ(shots[0], shots[1]);
    EXPECT_GT(stalls, 4);
    EXPECT_GT(compared, 1);
}

INSTANTIATE_TEST_SUITE_P(Messages, StalledConnections, testing::Range(0, 2 * Every));

TEST_F(BadConnections, MayBreakOnBothSidesAtOnce) {
    Begin();
    for (int frame = 0; frame < 60 * 8; ++frame) Step();
    for (int slot : {0, 1}) transport->Disconnect(slot, 12);
    ASSERT_TRUE(PlayToTheEnd(240));
    ExpectSameEnd();
}

/// The join is answered, but the connection closes before the next message.
TEST_F(BadConnections, MayCloseAgainAsSoonAsTheMatchIsJoined) {
    Begin();
    while (transport->now < 10) Step();
    transport->Disconnect(1);
    int more = 3;
    transport->disconnectsAt = [&](int slot, OnlineOp) { return slot == 1 && more-- > 0; };
    const double from = transport->now;
    ASSERT_TRUE(StepUntil([&] { return more <= 0 && leads[1]->MayAct(Of(1).State().activeSlot); }, 30));
    EXPECT_LT(transport->now - from, 5);
    ASSERT_TRUE(PlayToTheEnd(150));
    ExpectSameEnd();
}

/// The last turns arrive all at once and are never shown, because the connection breaks right afterwards.
TEST_F(BadConnections, MayBreakBeforeTheEnd) {
    transport->terms.config = LongMatch;
    Begin();
    ASSERT_TRUE(StepUntil([&] { return AreInSync() && Of(0).State().activeSlot == 0; }, 30));
    transport->stalledUntil[1] = transport->now + 7;
    Of(0).Shoot(2, {1, 0}, 0.2f);
    while (transport->now < transport->stalledUntil[1]) Step();
    Step();
    transport->Disconnect(1, 2);
    transport->referee->Leave(0);
    ASSERT_TRUE(StepUntil([&] { return Of(1).State().phase == Match::MatchPhase::Finished; }, 5));
    EXPECT_EQ(Of(1).State().scores, (std::array{0, 3}));
}

/// While the pitch is loading, the match has no lead yet that could handle the disconnect.
TEST_F(BadConnections, MayBreakWhileThePitchIsLoading) {
    JoinMatch();
    transport->Disconnect(1, 0.3);
    for (int frame = 0; frame < 6; ++frame) Step();
    EnterPitch();
    ASSERT_TRUE(PlayToTheEnd(150));
    ExpectSameEnd();
}

/// While the reconnect notice is shown, the back key must not open the match menu underneath.
TEST_F(BadConnections, BlockTheBackKeyWhileBroken) {
    Begin();
    int backPresses = 0;
    const auto isDown = [this] {
        World::Use here(Of(1).world);
        return Scenes::Find("Connexion perdue") != nullptr;
    };
    const auto pressBack = [this] {
        World::Use here(Of(1).world);
        InputSource::Back();
        Step();
    };
    {
        World::Use here(Of(1).world);
        Input::ListenToBack(&Of(1).Runner(), 0, [&backPresses] { return ++backPresses > 0; });
    }
    transport->Disconnect(1, 2);
    ASSERT_TRUE(StepUntil(isDown, 3));
    pressBack();
    EXPECT_EQ(backPresses, 0);
    ASSERT_TRUE(StepUntil([&] { return !isDown(); }, 10));
    pressBack();
    EXPECT_EQ(backPresses, 1);
}

/// Nothing closes this connection: only the missing answers show that it is dead.
TEST_F(BadConnections, ThatLoseEverythingAreReplaced) {
    Begin();
    while (transport->now < 10) Step();
    transport->losesEverything[1] = true;
    const double from = transport->now;
    while (transport->losesEverything[1] && transport->now < from + 40) Step();
    EXPECT_NEAR(transport->now - from, 7.5, 1.5);
    ASSERT_TRUE(PlayToTheEnd(150));
    ExpectSameEnd();
}

/// Random faults as on a phone in a train: pauses, disconnects, and connections that lose everything that is sent
/// before the phone notices.
class RandomFaults : public BadConnections, public testing::WithParamInterface<int> {
protected:
    RandomFaults() {
        random = Random(uint64_t(GetParam()));
        hurry = true;
        usePower = 0.7f;
    }

    void CauseFaults(int slot) {
        double& next = due[size_t(slot)];
        if (!transport->Connected(slot) || transport->losesEverything[size_t(slot)]) NoteMissedTurns();
        if (transport->now < next || !transport->referee) return;
        next = transport->now + random.Range(2.0f, 8.0f);
        if (transport->losesEverything[size_t(slot)] || random.Value() < 0.3f)
            return transport->Disconnect(slot, random.Range(0.1f, 2.5f));
        if (random.Value() < 0.3f) {
            transport->losesEverything[size_t(slot)] = true;
            next = transport->now + random.Range(0.2f, 3.0f);
        } else {
            transport->stalledUntil[size_t(slot)] = transport->now + random.Range(0.3f, 4.0f);
        }
    }

    /// A phone may miss shots while it is offline: it gets the current state when it is back.
    void NoteMissedTurns() {
        const auto [first, last] = std::minmax(Of(0).State().turnIndex, Of(1).State().turnIndex);
        for (int turn = first; turn <= last + 1; ++turn) missedTurns.insert(turn);
    }

    void ExpectNoShotLost() {
        for (int slot : {0, 1})
            for (const auto& shot : shots[size_t(slot)])
                EXPECT_TRUE(shots[size_t(1 - slot)].contains(shot) || missedTurns.contains(shot.first))
                    << "shot " << shot.second << " of turn " << shot.first << " was seen by phone " << slot << " alone";
    }

    std::array<double, 2> due{};
    std::set<int> missedTurns;
};

TEST_P(RandomFaults, LeaveAWholeMatchPlayable) {
    Begin();
    eachFrame = [this] {
        for (int slot : {0, 1}) CauseFaults(slot);
    };
    ASSERT_TRUE(PlayToTheEnd(300)) << "turn " << Of(0).State().turnIndex << " and " << Of(1).State().turnIndex;
    ExpectSameEnd();
    ExpectNoShotLost();
    EXPECT_GT(compared, 0);
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomFaults, testing::Range(1, 31));

/// Half a second of delay, and sometimes a pause of up to a tenth of a second.
TEST_F(BadConnections, SlowOnesShowWholeShots) {
    constexpr double Slice = 0.1, Way = 0.5;
    transport->delay = [this] {
        const int slice = int(transport->now / Slice);
        const bool lost = Random(uint64_t(slice)).Value() < 0.05f;
        return Way + (lost ? (slice + 1) * Slice - transport->now : 0);
    };
    transport->terms.config.goal_eviction = false;  // moves pieces by a jump, which this test would report
    Begin();
    std::array<Vec2, Phone::Pieces + 1> before{};
    float furthest = 0, stalled = 0, shown = 0, all = 0;
    Of(1).Runner().Remote().PlaybackStalled.Add([&](float seconds) { stalled += seconds; });
    eachFrame = [&] {
        const bool plays = Of(1).Runner().Remote().PlaysShot();
        for (int id = -1; id < Phone::Pieces; ++id) {
            const Vec2 now = Of(1).At(id);
            if (plays && shown > 0) furthest = std::max(furthest, Length(now - before[size_t(id + 1)]));
            before[size_t(id + 1)] = now;
        }
        shown = plays ? shown + Phone::Frame : 0;
        all += plays ? Phone::Frame : 0;
    };
    ASSERT_TRUE(PlayToTheEnd(240));
    ExpectSameEnd();
    EXPECT_LT(furthest, 0.9f) << "units in one frame: somebody jumped";
    EXPECT_LT(stalled, 0.05f * all);
}

/// Mobile networks delay each message differently, so frames arrive unevenly.
TEST_F(BadConnections, MobileOnesShowShotsWithoutHalts) {
    transport->delay = [this] { return random.Range(0.15f, 0.3f); };
    Begin();
    int halts = 0;
    for (int slot : {0, 1}) Of(slot).Runner().Remote().PlaybackStalled.Add([&](float) { ++halts; });
    ASSERT_TRUE(PlayToTheEnd(150));
    ExpectSameEnd();
    EXPECT_GT(shots[1].size(), 4u);
    EXPECT_EQ(halts, 0);
}

}  // namespace
}  // namespace Vorlane
