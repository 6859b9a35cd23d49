// Random actions of players, phones and scenes, in any order: the match state must stay valid.

#include <limits>

#include "AllocationCount.h"
#include "SimulationFixture.h"
#include "base/Random.h"

namespace Vorlane::Match {
namespace {

// Plays matches from one seed, so a failing seed can be played again. It keeps its own scores and
// counts of endings and turns, fed by the match's events, and compares them with the match state
// after each step.
class RandomPlay {
public:
    explicit RandomPlay(int seed) : random(seed), match(Rules()) {
        match.externalClock = OneIn(4);
        match.GoalScored.Add([this](int slot, int) { ++scores[slot]; });
        match.MatchEnded.Add([this](const MatchOutcome&) { ++ends; });
        match.TurnStarted.Add([this](int) { ++turns; });
        // In a third of the runs the reset is confirmed from inside the phase event, while the
        // match is still changing phase. In the others it waits until Act happens to draw
        // NotifyResetCompleted.
        if (OneIn(3))
            match.PhaseChanged.Add([this](MatchPhase phase) {
                if (phase == MatchPhase::Resetting) match.NotifyResetCompleted();
            });
        Restart();
    }

    void Step() {
        // A finished match usually stays so for a while, so that many actions hit it. The restart
        // comes before the copy is taken; otherwise the new match would be compared with the old
        // one.
        if (match.State().phase == MatchPhase::Finished && OneIn(12)) Restart();
        const MatchState before = match.State();
        const int turnsBefore = turns;
        Act();
        Check(before);
        // After the end no action may change phase, scores or turns. The comparison with the
        // earlier scores is needed because Interfere copies the scores after a forfeit, which
        // Check alone would then accept.
        if (before.phase == MatchPhase::Finished && ends == 1) {
            EXPECT_EQ(match.State().phase, MatchPhase::Finished);
            EXPECT_EQ(match.State().scores, before.scores);
            EXPECT_EQ(turns, turnsBefore);
        }
    }
    int turns = 0, shots = 0, powers = 0, goals = 0, finished = 0;

private:
    bool OneIn(int n) { return random.Range(0, n) == 0; }
    // Range leaves out its upper end, so this is usually 0 or 1 and now and then a number from -2
    // to 3. Pion does the same for 0 to 9.
    int Slot() { return OneIn(20) ? random.Range(-2, 4) : random.Range(0, 2); }
    int Pion() { return OneIn(20) ? random.Range(-2, 14) : random.Range(0, 10); }
    // Mostly a piece that may shoot: the required one, or else one of the active side. Purely
    // random pieces would get too many shots refused and leave later rules untested.
    int Shooter() {
        if (OneIn(6)) return Pion();
        return match.RequiredShooter() >= 0 ? match.RequiredShooter()
                                            : match.State().activeSlot * 5 + random.Range(0, 5);
    }
    float Number(float from, float to) {
        // Infinity, NaN, a huge negative number and zero stand in for one number in twenty.
        constexpr float Strange[] = {std::numeric_limits<float>::infinity(), std::numeric_limits<float>::quiet_NaN(),
                                     -1e30f, 0};
        return OneIn(20) ? Strange[random.Range(0, 4)] : random.Range(from, to);
    }

    MatchConfig Rules() {
        MatchConfig config;
        config.endCondition = MatchEndCondition(random.Range(0, 3));
        config.fairFinalPossessions = OneIn(2);
        config.foulEnabled = !OneIn(4);
        return config;
    }

    void Restart() {
        match.StartMatch();
        scores = {};
        // The old match is counted here, before its ending is cleared. A match that has ended but
        // is not restarted within the steps of its run is not counted.
        finished += ends;
        ends = 0;
    }

    void Act() {
        // Sixteen equally likely draws: ticks, shots and completed turns get three each, and
        // Interfere gets the one that is left. The phase is not looked at, so most actions can
        // also come at the wrong time.
        switch (random.Range(0, 16)) {
            case 0:
            case 1:
            case 2: match.Tick(Number(-0.1f, 2)); break;
            case 3:
            case 4:
            case 5: Shoot(); break;
            case 6:
            case 7:
            case 8: match.CompleteTurn(Result()); break;
            case 9: Cast(); break;
            case 10:
                if (!OneIn(3)) break;
                match.RegisterGoal(Slot(), Pion());
                goals += match.State().phase == MatchPhase::Goal;
                break;
            case 11: match.SkipGoalCelebration(); break;
            case 12: match.NotifyResetCompleted(); break;
            case 13: match.RegisterFoul(Slot()); break;
            // Both branches of ?: need the same type, hence the cast to void.
            case 14: OneIn(2) ? void(match.PassTurn(Slot())) : match.ForfeitTurn(); break;
            default: Interfere();
        }
    }

    void Shoot() {
        ShotCommand shot{match.State().turnIndex, 0, match.State().activeSlot, Shooter(), Number(-1, 1), Number(-1, 1),
                         Number(0.01f, 1)};
        // Each of these changes makes the shot stale, early or foreign in some of the runs, while
        // the majority stay acceptable.
        if (OneIn(10)) shot.turnIndex += random.Range(-1, 2);
        if (OneIn(10)) shot.shotIndex = random.Range(-1, 4);
        if (OneIn(10)) shot.playerSlot = Slot();
        const MatchPhase before = match.State().phase;
        ShotRejection rejection;
        if (match.TryApplyShot(shot, rejection))
            ++shots;
        else
            EXPECT_EQ(match.State().phase, before);
    }

    TurnResult Result() {
        TurnResult result = PassTo(Pion(), Pion(), OneIn(2));
        // Drawn apart from the action list, so a result may list a pass that was not received.
        result.passReceived = OneIn(2);
        result.foulSlot = OneIn(4) ? Slot() : -1;
        return result;
    }

    void Cast() {
        std::vector<int> affected;
        while (affected.size() < 4 && !OneIn(2)) affected.push_back(Pion());
        // Power also hands the card to the caster, so the command is not refused merely for a
        // missing card. A negative piece becomes the active side's first one.
        PowerCommand command = match.Power(PowerId(random.Range(0, 12)), std::move(affected), Pion());
        for (int pion : command.affected)
            if (!OneIn(4)) command.displaced.push_back({pion, Number(-12, 12), 0, Number(-7, 7)});
        if (command.power == PowerId::RockPrison) command.displaced.clear();
        // Asks for up to 999.9 seconds, whereas Check allows a freeze of at most 1.8.
        command.freezeTenths = random.Range(-5, 10000);
        PowerRejection rejection;
        if (match.TryArmPower(command, rejection)) ++powers;
    }

    void Interfere() {
        MatchState& state = match.State();
        state.BreakSanctuaryShields(random.Range(-1, 5));
        match.TriggerMoabiWalls(random.Range(-1, 5));
        if (match.externalClock)
            match.SyncTurn(state.turnIndex + random.Range(0, 2), Slot(), Number(-1, 15), Number(-1, 60),
                           random.Range(-1, 3));
        if (OneIn(30)) match.EndMatch();
        if (OneIn(30)) {
            match.Forfeit(Slot());
            // A forfeit may set the scores without any goal event, so the own count is taken over
            // from the match. Without this, Check would report a score that no goal explains.
            scores = state.scores;
        }
    }

    void Check(const MatchState& before) {
        const MatchState& state = match.State();
        EXPECT_TRUE(state.activeSlot == 0 || state.activeSlot == 1);
        EXPECT_GE(state.turnIndex, before.turnIndex);
        // A comparison with NaN is false, so these limits also catch a clock that has become NaN.
        EXPECT_GE(state.turnTimeRemaining, 0);
        EXPECT_GE(state.matchTimeRemaining, 0);
        EXPECT_GE(state.freezeRemaining, 0);
        EXPECT_LE(state.freezeRemaining, 1.8f);
        EXPECT_EQ(state.scores, scores) << "only goals score";
        // The end has to be announced exactly once, and only while the match is finished: true
        // compares as 1.
        EXPECT_EQ(ends, state.phase == MatchPhase::Finished);
        for (int slot : {0, 1}) {
            EXPECT_GE(state.stoneOpponentTurnsLeft[slot], 0);
            EXPECT_TRUE(!state.sanctuaries[slot] || state.sanctuaries[slot]->remaining >= 0);
        }
        EXPECT_GE(state.rockPrisonOpponentTurnsLeft, 0);
    }

    // Has to stand before match: members are built in this order, and Rules() already draws from
    // it to build the match.
    Random random;
    SimulationFixture match;
    std::array<int, 2> scores{};
    int ends = 0;
};

TEST(RandomPlay, KeepsTheMatchStateValid) {
    int shots = 0, powers = 0, goals = 0, finished = 0;
    // Stops at the first failure, because an invalid state would make the following steps fail
    // too. The trace names the seed.
    for (int seed = 1; seed <= 100 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        RandomPlay play(seed);
        for (int step = 0; step < 1000 && !testing::Test::HasFailure(); ++step) play.Step();
        shots += play.shots, powers += play.powers, goals += play.goals, finished += play.finished;
    }
    // If these fail, the random play no longer reaches the rules that it should test.
    EXPECT_GT(shots, 3000);
    EXPECT_GT(powers, 200);
    EXPECT_GT(goals, 500);
    EXPECT_GT(finished, 200);
}

TEST(MatchClocks, TickWithoutHeapAllocations) {
    SimulationFixture match;
    match.Kickoff();
    const size_t before = AllocationCount();
    // Proves that the counter works. If it stayed at 0, the comparison at the end would hold
    // whatever Tick does.
    ASSERT_GT(before, 0u);
    // Ten seconds of play at 60 frames a second.
    for (int frame = 0; frame < 600; ++frame) match.Tick(1.0f / 60);
    EXPECT_EQ(AllocationCount(), before);
}

}  // namespace
}  // namespace Vorlane::Match
