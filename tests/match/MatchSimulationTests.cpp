/*
 * Drives matches through their phases and checks turn order, shot refusals, passes, goals, the
 * ways a match ends, and play under a server's clock. A shot moves the match from Aiming to
 * Resolving, and CompleteTurn then decides between another shot, the next turn and the end; goals
 * pass through a celebration and a pitch reset first. Listeners on the events record what happens
 * or call back into the match. With externalClock set, SyncTurn brings the turn, side and clocks,
 * and local ticking can't begin a turn.
 */
#include <gmock/gmock.h>

#include <limits>

#include "SimulationFixture.h"

namespace Vorlane::Match {
namespace {

using testing::ElementsAre;

constexpr float Infinity = std::numeric_limits<float>::infinity();
constexpr float NotANumber = std::numeric_limits<float>::quiet_NaN();

TEST(MatchTurns, BeginWithSlotZeroAfterTheCountdown) {
    SimulationFixture match;
    std::vector<std::string> events;
    match.PhaseChanged.Add([&](MatchPhase phase) { events.push_back("phase " + std::to_string(int(phase))); });
    match.TurnStarted.Add([&](int slot) { events.push_back("turn of " + std::to_string(slot)); });
    match.StartMatch();
    match.Tick(1.4f);
    EXPECT_EQ(match.State().phase, MatchPhase::Countdown);
    match.Tick(0.2f);
    // The phase is announced before the turn, so a TurnStarted listener already finds the match
    // aiming.
    EXPECT_THAT(events, ElementsAre("phase 1", "phase 2", "turn of 0"));
    EXPECT_EQ(match.State().turnIndex, 1);
    EXPECT_EQ(match.State().turnTimeRemaining, 15);
}

TEST(MatchTurns, FollowFoulsAndKickOffs) {
    SimulationFixture match;
    std::vector<int> sides;
    match.TurnStarted.Add([&](int slot) { sides.push_back(slot); });
    match.Kickoff();
    match.Shoot();
    match.RegisterFoul(0);
    match.CompleteTurn({.foulSlot = 0});  // reports the same foul a second time
    match.PlayUntil(5);
    // The foul in turn 1 gives slot 1 turns 2 and 3. Counting its second report as well would give
    // it turn 4 too.
    EXPECT_THAT(sides, ElementsAre(0, 1, 1, 0, 1)) << "the victim plays twice, once";

    match.Shoot();
    match.RegisterFoul(0);
    match.RegisterGoal(1, 5);
    // The reset must be reported after the celebration: the next turn begins with that call.
    match.SkipGoalCelebration();
    match.NotifyResetCompleted();
    EXPECT_EQ(sides.back(), 0) << "whoever conceded kicks off, whatever is owed";
}

TEST(MatchTurns, PassToTheOtherSideWhenGivenUpOrTimedOut) {
    SimulationFixture match;
    match.Kickoff();
    EXPECT_FALSE(match.PassTurn(1));
    EXPECT_TRUE(match.PassTurn(0));
    EXPECT_EQ(match.State().activeSlot, 1);
    match.Tick(15);
    EXPECT_EQ(match.State().activeSlot, 0);
    EXPECT_EQ(match.State().turnIndex, 3);
}

TEST(Shots, AreRefusedWithTheFirstReason) {
    SimulationFixture match;
    match.Kickoff();
    match.Shoot();
    match.CompleteTurn(PassTo(1, 0));
    match.State().boundPions = {{3, 1}};

    // These lambdas capture nothing, so they convert to plain function pointers.
    struct Case {
        const char* what;
        void (*change)(ShotCommand&);
        ShotRejection expected;
    };
    // One pass has been played, so shot 2 is due and 3 is ahead. The next row breaks both turn and
    // side to show that the turn is checked first.
    const Case cases[] = {
        {"number ahead", [](ShotCommand& s) { s.shotIndex = 3; }, ShotRejection::StaleTurn},
        {"other turn, other side", [](ShotCommand& s) { s.turnIndex = 9, s.playerSlot = 1; }, ShotRejection::StaleTurn},
        {"other side", [](ShotCommand& s) { s.playerSlot = 1; }, ShotRejection::NotYourTurn},
        {"no power", [](ShotCommand& s) { s.power = 0; }, ShotRejection::InvalidShot},
        {"too much power", [](ShotCommand& s) { s.power = 1.01f; }, ShotRejection::InvalidShot},
        {"unknown power", [](ShotCommand& s) { s.power = NotANumber; }, ShotRejection::InvalidShot},
        {"no direction", [](ShotCommand& s) { s.dirX = 0.0001f; }, ShotRejection::InvalidShot},
        {"endless direction", [](ShotCommand& s) { s.dirX = Infinity; }, ShotRejection::InvalidShot},
        {"unknown direction", [](ShotCommand& s) { s.dirZ = NotANumber; }, ShotRejection::InvalidShot},
        {"their piece", [](ShotCommand& s) { s.pionId = 7; }, ShotRejection::ForeignPion},
        {"bound piece", [](ShotCommand& s) { s.pionId = 3; }, ShotRejection::BoundPion},
    };
    for (const Case& c : cases) EXPECT_EQ(match.Try(c.change), c.expected) << c.what;
    // The refused shots above share one match and must leave it aiming, or the valid shot below
    // would fail.
    EXPECT_EQ(match.State().phase, MatchPhase::Aiming);
    EXPECT_EQ(match.Try([](ShotCommand& s) { s.shotIndex = 2, s.pionId = 77; }), ShotRejection::None)
        << "a piece nobody registered may play";
    EXPECT_EQ(match.Shoot(0), ShotRejection::WrongPhase);
}

TEST(Passes, LetTheSideShootAgainWhileItHasTime) {
    SimulationFixture match;
    match.Kickoff();
    int numbered = 0, continued = 0;
    match.ShotAccepted.Add([&](const ShotCommand& shot) { numbered = shot.shotIndex; });
    match.PassContinued.Add([&](int) { ++continued; });
    match.Shoot();
    match.Tick(10);
    match.CompleteTurn(PassTo(1, 0));
    EXPECT_EQ(match.State().turnIndex, 1);
    EXPECT_EQ(match.State().turnTimeRemaining, 5);
    match.Shoot();
    EXPECT_EQ(numbered, 2);
    // Of the 15 seconds, 10 went on the first shot and 5 were left, so 6 more run out the clock
    // and the second pass can't continue.
    match.Tick(6);
    match.CompleteTurn(PassTo(0, 1));
    EXPECT_EQ(match.State().turnIndex, 2) << "no time left";
    EXPECT_EQ(continued, 1);

    // The unary plus turns both lambdas into function pointers; without it they'd have different
    // types and couldn't share a braced list. Either report outweighs the pass and moves the turn
    // on by one.
    for (auto spoil : {+[](TurnResult& r) { r.scoringSlot = 1; }, +[](TurnResult& r) { r.foulSlot = 1; }}) {
        TurnResult result = PassTo(6, 5);
        spoil(result);
        const int turn = match.State().turnIndex;
        match.Shoot();
        match.CompleteTurn(result);
        EXPECT_EQ(match.State().turnIndex, turn + 1);
    }
}

TEST(Goals, CountForTheScorerOrAgainstThem) {
    MatchContext context;
    context.lineupSlot0.players = {{.pionId = 2, .playerId = 20}};
    context.lineupSlot1.players = {{.pionId = 7, .playerId = 70}};
    context.teamIdSlot0 = 11, context.teamIdSlot1 = 12;
    SimulationFixture match({}, context);
    match.RegisterGoal(0, 2);
    match.StartMatch();
    match.RegisterGoal(0, 2);
    EXPECT_EQ(match.State().GetScore(0), 0) << "no ball in play yet";
    match.Tick(2);
    match.Score(0, 2);
    // Piece 7 plays for slot 1, so this goal counts for slot 0 and as an own goal for player 70.
    // With the later goal at the other end, that player has one of each.
    match.Score(0, 7);
    match.Shoot();
    match.RegisterGoal(1, 7);
    match.RegisterGoal(1, 7);  // the ball bounces in the net: the same goal again
    match.EndMatch();

    const MatchOutcome outcome = match.BuildOutcome();
    EXPECT_EQ(outcome.goalsFor, 2);
    EXPECT_EQ(outcome.goalsAgainst, 1);
    EXPECT_EQ(outcome.result, MatchResult::Win);
    EXPECT_EQ(outcome.pointsEarned, 3);
    EXPECT_EQ(outcome.teamIdAgainst, 12);
    EXPECT_THAT(outcome.contributions,
                ElementsAre(PlayerContribution{20, 2, 0, 1, 0}, PlayerContribution{70, 7, 1, 1, 1}));
    EXPECT_THAT(outcome.ContributionsFor(1), ElementsAre(PlayerContribution{70, 7, 1, 1, 1}));
}

TEST(Goals, AreCelebratedAndThenThePitchIsReset) {
    SimulationFixture match;
    match.Kickoff();
    // The call comes back into the match during its own event, so the new phase must be in place
    // before listeners hear of it.
    match.PhaseChanged.Add([&](MatchPhase phase) {  // the scene may reset the pitch inside the event
        if (phase == MatchPhase::Resetting) match.NotifyResetCompleted();
    });
    match.Shoot();
    match.RegisterGoal(0, 1);
    match.Tick(MatchConfig().goalCelebrationDuration - 0.1f);
    EXPECT_EQ(match.State().phase, MatchPhase::Goal);
    match.Tick(0.2f);
    EXPECT_EQ(match.State().phase, MatchPhase::Aiming);
    EXPECT_EQ(match.State().activeSlot, 1);
}

TEST(MatchEnd, ComesWithTheClock) {
    SimulationFixture aiming({.matchDuration = 10});
    aiming.Kickoff().Tick(10);
    EXPECT_EQ(aiming.State().phase, MatchPhase::Finished);

    SimulationFixture resolving({.matchDuration = 10});
    resolving.Kickoff().Shoot();
    resolving.Tick(10);
    EXPECT_EQ(resolving.State().phase, MatchPhase::Resolving) << "the shot is played out";
    resolving.CompleteTurn(PassTo(1, 0));
    EXPECT_EQ(resolving.State().phase, MatchPhase::Finished) << "but a pass earns no other";
}

TEST(MatchEnd, LeavesEachSideALastPossession) {
    SimulationFixture match({.matchDuration = 20, .fairFinalPossessions = true});
    int started = 0;
    match.FinalPossessionsStarted.Add([&] { ++started; });
    match.Kickoff().PlayTurn();
    // Turn 2 has used 10 of its 15 seconds when the shot leaves. The next 10 empty the match
    // clock, and slot 1 gets a fresh 6 seconds instead of the 5 it had.
    match.Tick(10);
    match.Shoot();
    match.Tick(10);
    EXPECT_EQ(started, 1);
    EXPECT_TRUE(match.InFinalPossessions());
    EXPECT_EQ(match.State().turnTimeRemaining, 6) << "slot 1's turn becomes its last";
    match.Tick(1);
    match.CompleteTurn(PassTo(6, 5));
    EXPECT_EQ(match.State().activeSlot, 1) << "a pass prolongs it";
    match.Shoot();
    // Slot 1 concedes and would normally kick off. It has had its last possession, though, so slot
    // 0 plays the one still owed, and the match ends when those 6 seconds are over.
    match.RegisterGoal(0, -1);
    match.SkipGoalCelebration();
    match.NotifyResetCompleted();
    EXPECT_EQ(match.State().activeSlot, 0) << "no kick-off comes before the possession still owed";
    EXPECT_EQ(match.State().turnTimeRemaining, 6);
    match.Tick(6);
    EXPECT_EQ(match.State().phase, MatchPhase::Finished);
    EXPECT_EQ(started, 1);
}

TEST(MatchEnd, ComesWithTheLastTurnOrTheLastGoal) {
    SimulationFixture turns({.endCondition = MatchEndCondition::TurnCount, .maxTurns = 4});
    turns.Kickoff().PlayUntil(4);
    turns.Shoot();
    // The limit counts turns, not shots: the pass stays within turn 4, and the match ends once
    // that turn is over.
    turns.CompleteTurn(PassTo(6, 5));
    EXPECT_EQ(turns.State().phase, MatchPhase::Aiming) << "a pass still lets the side shoot again";
    turns.PlayTurn();
    EXPECT_EQ(turns.State().phase, MatchPhase::Finished);

    SimulationFixture goals({.endCondition = MatchEndCondition::FirstToGoals, .goalsToWin = 2});
    goals.Kickoff().Score(1);
    EXPECT_EQ(goals.State().phase, MatchPhase::Aiming);
    goals.Score(1);
    EXPECT_EQ(goals.State().phase, MatchPhase::Finished);
}

TEST(MatchEnd, AwardsAForfeitThreeNil) {
    struct Case {
        int score0, score1, quitter;
        std::array<int, 2> expected;
    };
    // The score stands if the side that stays leads by three or more, as at 0-4 and 4-1. At 4-2
    // the lead is two, so it becomes 3-0, and a quitter who was ahead loses 0-3.
    for (const Case& c :
         {Case{1, 2, 0, {0, 3}}, {0, 4, 0, {0, 4}}, {5, 3, 0, {0, 3}}, {4, 1, 1, {4, 1}}, {4, 2, 1, {3, 0}}}) {
        SimulationFixture match;
        int ends = 0;
        match.MatchEnded.Add([&](const MatchOutcome&) { ++ends; });
        match.Kickoff().SetScores(c.score0, c.score1);
        // There is no slot 2, so this does nothing. The forfeit after the real one finds the match
        // over and mustn't change the score or announce a second end.
        match.Forfeit(2);
        match.Forfeit(c.quitter);
        match.Forfeit(1 - c.quitter);
        EXPECT_EQ(match.State().scores, c.expected) << c.score0 << "-" << c.score1;
        EXPECT_EQ(ends, 1);
    }
}

TEST(MatchEnd, IsFinalWhereverItHappens) {
    // Each round ends the match from inside a different event, while the simulation is still in
    // the middle of a step. After raising an event it must notice the end and stop.
    for (int at = 0; at < 4; ++at) {
        SimulationFixture match;
        match.Kickoff();
        if (at == 0) match.FoulCommitted.Add([&](int) { match.EndMatch(); });
        if (at == 1) match.GoalScored.Add([&](int, int) { match.EndMatch(); });
        if (at == 2) match.TurnPassed.Add([&](int, int) { match.EndMatch(); });
        if (at == 3) match.PhaseChanged.Add([&](MatchPhase) { match.EndMatch(); });
        int after = 0;
        // These listeners are added at the end itself, so they count just what is raised
        // afterwards.
        match.MatchEnded.Add([&](const MatchOutcome&) {
            match.TurnStarted.Add([&](int) { ++after; });
            match.ShotAccepted.Add([&](const ShotCommand&) { ++after; });
        });
        if (at == 2) match.PassTurn(0);
        match.Try([](ShotCommand&) {});
        if (at == 1) match.RegisterGoal(0, 0);
        match.CompleteTurn({.foulSlot = 0});
        EXPECT_EQ(match.State().phase, MatchPhase::Finished) << at;
        EXPECT_EQ(after, 0) << at;
    }
}

TEST(ServerClock, OnlyCountsDownHere) {
    SimulationFixture match({.matchDuration = 5});
    match.externalClock = true;
    match.Kickoff().Tick(20);
    EXPECT_EQ(match.State().turnTimeRemaining, match.Config().turnDuration) << "the server hasn't begun it yet";
    // The first sync starts the server's turn. From here the local clock runs down to 0 but
    // neither begins a new turn nor refuses a shot, since the server decides both.
    match.SyncTurn(1, 0, 15, 5);
    match.Tick(20);
    EXPECT_EQ(match.State().turnIndex, 1);
    EXPECT_EQ(match.State().turnTimeRemaining, 0);
    EXPECT_TRUE(match.InFinalPossessions());
    match.Shoot();  // shot in time on the other phone
    match.CompleteTurn(PassTo(1, 0));
    EXPECT_EQ(match.State().turnIndex, 1) << "the pass continues without time left";
    match.Shoot();
    match.RegisterGoal(0, 0);
    EXPECT_FALSE(match.SkipGoalCelebration());
    // The final score comes from the server, and its -4 is raised to 0.
    match.ForceFinish(1, -4);
    EXPECT_THAT(match.State().scores, ElementsAre(1, 0));
}

TEST(ServerClock, SaysWhoseTurnItIs) {
    SimulationFixture match;
    match.externalClock = true;
    int started = 0;
    match.TurnStarted.Add([&](int) { ++started; });
    match.StartMatch();
    EXPECT_TRUE(match.SyncTurn(3, 2, 9, 9));
    EXPECT_EQ(match.State().phase, MatchPhase::Countdown) << "no such side";
    // The fifth number counts shots already taken in the turn. The next message has 0 where 1 is
    // known, so it's outdated and its clocks are ignored; the sixth number, further down, names
    // the piece that must shoot.
    EXPECT_TRUE(match.SyncTurn(3, 1, 12, 40, 1));
    EXPECT_TRUE(match.SyncTurn(3, 1, 11, NotANumber, 0));  // an outdated message that arrives late
    EXPECT_EQ(match.State().turnTimeRemaining, 12);
    EXPECT_TRUE(match.SyncTurn(3, 1, 10, 38, 1, 6));
    EXPECT_EQ(started, 1) << "the same turn only refreshes its clocks";
    EXPECT_EQ(match.State().matchTimeRemaining, 38);
    EXPECT_EQ(match.RequiredShooter(), 6);
    EXPECT_EQ(match.Shoot(5), ShotRejection::InvalidShot);
    EXPECT_EQ(match.Shoot(6), ShotRejection::None);
    EXPECT_EQ(match.ShotIndex(), 2);
    // False asks the caller to try again later: the match clock is taken over at once, but the new
    // turn has to wait for the shot to end.
    EXPECT_FALSE(match.SyncTurn(4, 0, 15, 30)) << "the shot is still under way";
    EXPECT_EQ(match.State().matchTimeRemaining, 30);
    EXPECT_EQ(match.State().turnIndex, 3);
    match.CompleteTurn({});
    // Turn 4 was predicted for slot 0, which arms a power. The server then gives the same turn to
    // slot 1, so the power must go, or it would tie the shot to a piece of the wrong side.
    match.Cast(match.Power(PowerId::FernVeil));
    EXPECT_TRUE(match.SyncTurn(4, 1, 15, 30));
    EXPECT_EQ(match.State().activeSlot, 1) << "the server knows better whose turn it is";
    EXPECT_EQ(match.Shoot(6), ShotRejection::None) << "the power armed meanwhile was the other side's";
    match.CompleteTurn({});
    // Completing turn 4 predicts a fifth that the server never began, so it isn't counted.
    EXPECT_EQ(match.BuildOutcome().turnsPlayed, 4) << "the server ended the match in place of a fifth turn";
}

/// Even a short turn for the wrong side would raise stones, so the phone must predict the server's choice.
TEST(ServerClock, IsPredictedForTheNextSide) {
    for (const auto& [matchTime, next] : {std::pair{30.0f, 1}, {0.0f, 0}}) {
        SimulationFixture match;
        match.externalClock = true;
        match.StartMatch();
        match.SyncTurn(3, 1, 6, matchTime);
        // Slot 1 is owed a turn. With 30 seconds left it plays on after turn 3, but with the clock
        // at 0 the turn goes to slot 0.
        match.SetOwedTurns({0, 1});
        match.PlayTurn();
        EXPECT_EQ(match.State().activeSlot, next) << "no turn is owed in the last possessions";
    }
}

TEST(ServerClock, StandsForASecondWhenATurnRunsOut) {
    SimulationFixture match;
    match.externalClock = true;
    match.StartMatch();
    match.SyncTurn(3, 1, 2, 30);
    // The turn's 2 seconds bring the match clock to 28. It then stands for 0.9, and the step of 5
    // that goes past the wait is counted whole, giving 23.
    for (const auto& [seconds, left] : {std::pair{2.0f, 28.0f}, {0.9f, 28}, {5.0f, 23}}) {
        match.Tick(seconds);
        EXPECT_EQ(match.State().matchTimeRemaining, left) << "the connection may be lost: count on";
    }
}

TEST(ServerClock, StandsAtHalfTime) {
    SimulationFixture match;
    match.externalClock = true;
    match.StartMatch();
    match.SyncTurn(3, 1, 15, 30);
    match.ChangeEnds();
    match.Tick(4);
    EXPECT_EQ(match.State().matchTimeRemaining, 30);
    EXPECT_EQ(match.Shoot(6), ShotRejection::WrongPhase);
    // Syncing a turn already in play just refreshes its clocks. After the change of ends the same
    // message has to bring back aiming as well.
    EXPECT_TRUE(match.SyncTurn(3, 1, 15, 30)) << "the same turn again, from its beginning";
    EXPECT_EQ(match.Shoot(6), ShotRejection::None);
}

}  // namespace
}  // namespace Vorlane::Match
