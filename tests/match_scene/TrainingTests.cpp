// The drills of the training ground, played on a bare pitch.

#include "engine/InputSource.h"
#include "match_hud/DrillLead.h"
#include "match_hud/TrainingOverlay.h"
#include "match_hud/TrainingSession.h"
#include "match_hud/TurnHud.h"
#include "match_scene/MatchFixture.h"
#include "scenes/MatchHudScene.h"

namespace Vorlane::Match::Runtime {
namespace {

constexpr int Keeper = 0, Player = 1, Mate = 2, Opponent = 6;

// Plays a drill as slot 0 against the opponent in slot 1. Begin opens the drill, starts an attempt
// and waits for the turn; then Strike or PassTurn acts, and Outcome waits for the session's
// verdict.
class TrainingTest : public testing::Test {
protected:
    static Phone::Setup Lesson(TrainingDrill drill) {
        return {.opponent = OpponentKind::Ai, .plan = DrillLead::Plan(drill, ""), .tune = [](MatchRunner& runner) {
                    runner.autoStart = true;
                }};
    }
    void Open(TrainingDrill drill) {
        here.reset();  // must be destroyed before its world
        phone.reset();
        phone = std::make_unique<Phone>(Lesson(drill));
        here.emplace(phone->world);
        phone->Run(0.1f);
        session = phone->Runner().Get<TrainingSession>();
    }
    // Builds a new phone each time, so a test can call it in a loop without carrying anything over
    // from the last round.
    void Begin(TrainingDrill drill) {
        Open(drill);
        session->BeginAttempt();
        ASSERT_TRUE(AwaitTurnOf(0));
    }
    bool AwaitTurnOf(int slot) {
        return phone->RunUntil(
            [&] { return phone->State().phase == MatchPhase::Aiming && phone->State().activeSlot == slot; }, 8);
    }
    /// Shoots at the ball, `aside` degrees beside its centre.
    bool Strike(int pion, float power, float aside = 0) {
        // Id -1 is the ball. With `aside` at 0 the shot goes straight through both centres.
        const Vec2 way = phone->At(-1) - phone->At(pion);
        const Vec3 turned = TurnAboutY({way.x, 0, way.y}, aside);
        return phone->Shoot(pion, {turned.x, turned.z}, power);
    }
    /// Whether the drill succeeded; the test fails if the attempt doesn't end.
    bool Outcome(float seconds = 10) {
        EXPECT_TRUE(phone->RunUntil([&] { return !session->IsRunning(); }, seconds)) << "the attempt goes on";
        return session->Succeeded();
    }

    // Members are destroyed in reverse order, so `here` is released before the phone that owns its
    // world.
    std::unique_ptr<Phone> phone;
    std::optional<World::Use> here;
    Ref<TrainingSession> session;
};

TEST_F(TrainingTest, BeginsWithTheChosenDrillAndGoesRound) {
    Open(TrainingDrill::BypassShield);
    EXPECT_EQ(session->CurrentDrill(), TrainingDrill::BypassShield);
    EXPECT_FALSE(phone->Runner().Config().fairFinalPossessions);
    // Next wraps round from this drill to PassAndScore.
    session->Next();
    EXPECT_EQ(session->CurrentDrill(), TrainingDrill::PassAndScore);
}

TEST_F(TrainingTest, WaitsForThePlayerAndCountsOnlyTheirTime) {
    Open(TrainingDrill::Intercept);
    // No attempt has begun, so neither the drill's clock nor the turn's may move.
    phone->Run(2);
    EXPECT_EQ(session->RemainingSeconds(), TrainingSession::SecondsAnAttempt);
    EXPECT_NEAR(phone->State().turnTimeRemaining, phone->Runner().Config().turnDuration, 0.1f);
    session->BeginAttempt();
    phone->Run(1);
    phone->Rules().State().freezeRemaining = 2;  // a power's animation stops the clocks
    const float before = session->RemainingSeconds();
    // Runs 1.5 of the 2 frozen seconds, so the freeze still holds when the clock is read again.
    phone->Run(1.5f);
    EXPECT_EQ(session->RemainingSeconds(), before);
}

TEST_F(TrainingTest, AGoalNeedsAPassInTheSameTurn) {
    Begin(TrainingDrill::PassAndScore);
    phone->PutBall({9, 0});
    phone->Put(Player, {7.8f, 0});
    // A goal shot straight away, with no pass before it, ends the attempt as a failure.
    Strike(Player, 0.9f);
    EXPECT_FALSE(Outcome());

    session->Retry();
    ASSERT_TRUE(AwaitTurnOf(0));
    // From the starting positions a softer strike brings the ball to a team-mate. Mate and ball
    // are then set up before the goal without a change of turn, so the pass still counts.
    Strike(Player, 0.45f);
    ASSERT_TRUE(phone->Settle().passReceived);
    phone->Put(Mate, {7.8f, 0});
    phone->PutBall({9, 0});
    Strike(Mate, 0.9f);
    EXPECT_TRUE(Outcome());

    session->Retry();
    ASSERT_TRUE(AwaitTurnOf(0));
    Strike(Player, 0.45f);
    ASSERT_TRUE(phone->Settle().passReceived);
    // Gives the turn away between pass and goal. When the goal falls in the next own turn, the
    // earlier pass must no longer count.
    phone->Runner().PassTurn();
    ASSERT_TRUE(AwaitTurnOf(1));
    ASSERT_TRUE(AwaitTurnOf(0)) << "the opponent gives the turn back";
    phone->Put(Mate, {7.8f, 0});
    phone->PutBall({9, 0});
    Strike(Mate, 0.9f);
    EXPECT_FALSE(Outcome());
}

TEST_F(TrainingTest, TheBallMustBounceOffTheBorder) {
    Begin(TrainingDrill::BankShot);
    for (float power : {0.7f, 0.8f, 0.9f, 1.0f})
        for (float aside : {-3.0f, -2.0f, -1.0f, 0.0f, 1.0f, 2.0f, 3.0f}) {
            // Retry puts the pieces back, so the 28 combinations of 4 strengths and 7 angles start
            // alike.
            session->Retry();
            ASSERT_TRUE(AwaitTurnOf(0));
            Strike(Player, power, aside);  // from the starting positions
            EXPECT_TRUE(Outcome(46)) << power << " strong, " << aside << " degrees aside";
        }

    session->Retry();
    ASSERT_TRUE(AwaitTurnOf(0));
    phone->PutBall({7.2f, 0});  // would roll straight through the target
    phone->Put(Player, {7.2f, -1.2f});
    Strike(Player, 0.3f);
    phone->Settle();
    EXPECT_GT(phone->At(-1).y, 1) << "it should have reached the target";
    EXPECT_TRUE(session->IsRunning()) << "it hasn't touched the border";
}

TEST_F(TrainingTest, SomebodyMustStandInTheWay) {
    for (bool defends : {false, true}) {
        Begin(TrainingDrill::Intercept);
        if (defends) phone->Put(Mate, {-5, 0});
        phone->Runner().PassTurn();
        ASSERT_TRUE(AwaitTurnOf(1));
        // Stops 0.1 seconds before the opponent has finished thinking, when it must not have shot
        // yet. Outcome then waits for the shot, which fails to score only with the mate in its way
        // at (-5, 0).
        phone->Run(PracticeOpponent::ThinkingSeconds - 0.1f);
        EXPECT_EQ(phone->State().phase, MatchPhase::Aiming) << "it thinks first";
        EXPECT_EQ(Outcome(), defends);
    }
}

TEST_F(TrainingTest, TheSanctuaryStopsTheShot) {
    for (bool shielded : {false, true}) {
        Begin(TrainingDrill::Parry);
        if (shielded) ASSERT_TRUE(phone->Runner().Powers().Use(Player, Keeper));
        // Using the power freezes play for a while; the turn is passed once that is over.
        phone->RunUntil([&] { return !phone->State().Frozen(); }, 5);
        // Without the shield the keeper is moved aside, so that it doesn't stop the shot with its
        // body.
        if (!shielded) phone->Put(Keeper, {-8, 5});
        phone->Runner().PassTurn();
        EXPECT_EQ(Outcome(), shielded);
    }
}

TEST_F(TrainingTest, TheShieldMustStayWhole) {
    for (bool broken : {false, true}) {
        Begin(TrainingDrill::BypassShield);
        // Both rounds play the same strike at the goal; the broken shields alone turn it into a
        // failure.
        if (broken) phone->Rules().State().BreakSanctuaryShields(2);
        phone->PutBall({9, 0});
        phone->Put(Player, {7.8f, 0});
        phone->Put(Opponent, {0, 5});
        Strike(Player, 0.9f);
        EXPECT_EQ(Outcome(), !broken);
    }
}

TEST_F(TrainingTest, ShowsTheTurnsClockAndNothingOfTheLastAttempt) {
    Open(TrainingDrill::PassAndScore);
    BuildMatchHud(Scenes::Active());
    TurnHud::Ensure(phone->Runner());
    session->BeginAttempt();
    ASSERT_TRUE(AwaitTurnOf(0));
    phone->Step();
    const auto seen = [](const char* name) { return Scenes::Find(name) != nullptr; };
    EXPECT_TRUE(seen("Temps du joueur"));
    phone->PutBall({9, 0});
    phone->Put(Player, {7.8f, 0});
    // This goal has no pass before it, so the drill ends, yet the goal is still announced. The
    // short run below gives the announcement time to appear, and Retry must take it away within
    // one step.
    Strike(Player, 0.9f);
    Outcome();
    phone->Run(0.3f);
    EXPECT_TRUE(seen("Annonce de but"));
    EXPECT_FALSE(Scenes::Find("Passer mon tour")->Get<CanvasGroup>()->Interactable()) << "there is nothing to resume";
    session->Retry();
    phone->Step();
    EXPECT_FALSE(seen("Annonce de but"));
}

TEST_F(TrainingTest, EndsWithItsTimeButNotWhileThePlayerIsElsewhere) {
    Begin(TrainingDrill::BypassShield);
    InputSource::Focus(false);
    // Longer than a whole attempt, so the attempt survives only if its clock stands still while
    // the focus is away.
    phone->Run(TrainingSession::SecondsAnAttempt + 1);
    EXPECT_TRUE(session->IsRunning());
    InputSource::Focus(true);
    EXPECT_FALSE(Outcome(TrainingSession::SecondsAnAttempt + 1));
    // The finished attempt leaves time stopped. Retry must start a new one with the full
    // allowance, not with what was left.
    EXPECT_EQ(Time::Scale(), 0);
    session->Retry();
    EXPECT_TRUE(session->IsRunning());
    EXPECT_EQ(session->RemainingSeconds(), TrainingSession::SecondsAnAttempt);
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
