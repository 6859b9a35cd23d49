/*
 * Plays whole shots on a simulated phone and checks the rules that follow from them: passes,
 * saves, fouls, goals, turns and line-ups. A typical test starts play, clears the pitch, places a
 * few pieces and the ball, shoots, and lets the physics settle. Settle returns the result of the
 * shot, while scores, phase and active slot are read from the state. The order matters, because a
 * shot is judged from the contacts that happen after the pieces have been placed. Calls that go
 * straight to the runner or to a scene object are mostly made with the phone's world entered.
 */
#include "match_scene/MatchRunner.h"

#include <algorithm>

#include "base/Log.h"
#include "match/AllocationCount.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/PionModel.h"
#include "match_scene/SmoothMotion.h"

namespace Vorlane::Match::Runtime {

// Slot 0 attacks towards positive x, so a shot Back by one of its pieces goes towards its own
// goal.
static constexpr Vec2 Ahead{1, 0}, Back{-1, 0};

// The order and any repeats are kept, so comparing with a list of one kind also checks that
// nothing else happened.
static std::vector<int> Kinds(const TurnResult& result) {
    std::vector<int> kinds;
    for (const MatchAction& action : result.actions) kinds.push_back(action.kind);
    return kinds;
}

// ---- Shots

TEST(Shots, LeaveWithTheirPowerAndEndWhenAllIsStill) {
    Phone phone;
    phone.StartPlay();
    phone.ClearPitch({2});
    phone.Put(2, {-4, 3});
    ASSERT_TRUE(phone.Shoot(2, Ahead, 0.5f));
    // The speed is read before the first step, since friction would slow the piece at once. With a
    // multiplier of 1 it would be 0.5 * 20 * 1.3 = 13.
    const float launched = Length(phone.Piece(2).Body()->Velocity());
    EXPECT_NEAR(launched, 0.5f * 20 * phone.Piece(2).ShotSpeedMultiplier() * 1.3f, 0.01f);

    const TurnResult result = phone.Settle();
    EXPECT_EQ(result.shotIndex, 1);
    // There is one pose for each piece and one for the ball.
    EXPECT_EQ(result.poses.size(), size_t(Phone::Pieces + 1));
    // The piece slides along y = 3, past the ball, so the shot ends without a pass and the turn
    // goes to the other side.
    EXPECT_FALSE(result.ballMovedEnough);
    EXPECT_GT(phone.At(2).x, -2);
    EXPECT_EQ(phone.State().activeSlot, 1);
}

TEST(Shots, StrayTheSameWayOnEveryPhone) {
    auto launch = [] {
        Phone phone;
        phone.StartPlay();
        // The lowered control makes the shot stray from its aim.
        phone.Piece(2).ratings.control = 1;
        phone.Shoot(2, Ahead, 0.5f);
        return phone.Piece(2).Body()->Velocity();
    };
    const Vec3 first = launch();
    // The aim was exactly along x, so any speed along z is the straying. At a speed of 13 along x,
    // 5 degrees allow about 1.14 along z.
    EXPECT_NE(first.z, 0);
    EXPECT_LT(std::abs(first.z / first.x), std::tan(5 * DegToRad));
    // The velocities must be equal to the last bit: two phones that play the same shot would
    // otherwise drift apart.
    EXPECT_EQ(first, launch());
}

TEST(Shots, BringBackWhoeverWasSqueezedOffThePitch) {
    Phone phone;
    phone.StartPlay();
    phone.ClearPitch({2});
    World::Use here(phone.world);
    // The piece is moved directly to z = 9, beyond the side wall, as if it had been pushed
    // through.
    phone.Piece(4).Object().SetPosition({0, PionModel::CentreHeight, 9});
    phone.Shoot(2, Back, 0.2f);
    phone.Settle();
    EXPECT_TRUE(phone.Arena().Inside(phone.Piece(4).Object().Position(), 0));
}

TEST(Shots, ThatNeverEndAreStoppedOnce) {
    Phone phone;
    phone.StartPlay();
    phone.ClearPitch({2});
    int warnings = 0;
    // The former listener is kept and put back below, since this one refers to a local counter and
    // must not outlive it.
    auto before = ListenToLog([&](LogLevel, std::string_view line) {
        warnings += line.find("Tour clos d'autorité") != std::string_view::npos;
    });
    phone.Shoot(2, Ahead, 0.2f);
    float seconds = 0;
    for (; phone.State().phase == MatchPhase::Resolving && seconds < 12; seconds += Phone::Frame) {
        World::Use here(phone.world);
        // Setting the velocity anew in each frame keeps the pitch from coming to rest. The piece
        // goes 4 units one way in the first 4 seconds and then turns round, so it stays on the
        // pitch until the shot is cut off at about 8 seconds.
        phone.Piece(9).Body()->SetVelocity({0, 0, seconds > 4 ? -1.0f : 1.0f});
        phone.Step();
    }
    ListenToLog(before);
    EXPECT_NEAR(seconds, 8, 0.1f);
    EXPECT_EQ(warnings, 1);
}

// ---- Passes

TEST(Passes, AreReceivedUpToHalfPower) {
    // Half power still counts as a pass and the smallest step above it doesn't.
    for (auto [power, received] : {std::pair{0.5f, true}, {0.51f, false}}) {
        Phone phone;
        phone.StartPlay();
        phone.ClearPitch({2, 3});
        phone.Put(2, {-4, 0});
        phone.PutBall({-3, 0});
        phone.Put(3, {0, 0});
        phone.Shoot(2, Ahead, power);
        EXPECT_EQ(phone.Settle().passReceived, received) << power;
        // A received pass keeps the turn with the same side, while a shot without one hands it
        // over.
        EXPECT_EQ(phone.State().activeSlot, received ? 0 : 1);
        EXPECT_EQ(phone.Runner().Powers().HasPassBonus(3), received);
        if (!received) continue;
        EXPECT_EQ(phone.State().turnIndex, 1);
        EXPECT_EQ(phone.Runner().Powers().PassesInARow(0), 1);
        EXPECT_TRUE(phone.Shoot(3, Ahead, 1)) << "the ball lies free before its receiver";
        phone.Settle();
        // A goal ends a shot without adding a result, so results.back() would then still be the
        // pass. Adding the score covers both outcomes: either the shot scored or its own result
        // says that the ball moved.
        EXPECT_GT(phone.Runner().State().scores[0] + phone.results.back().ballMovedEnough, 0);
    }
}

TEST(Passes, GoOnlyToWhomTheBallReachesFirst) {
    Phone phone;
    phone.StartPlay();
    phone.ClearPitch({2, 3, 9});
    phone.Put(2, {-4, 0});
    phone.PutBall({-3, 0});
    // The ball rolls from -3 towards the team-mate at 2 and meets this opponent at -1 first, which
    // ends the chance of a pass.
    phone.Put(9, {-1, 0});  // an opponent in between
    phone.Put(3, {2, 0});
    phone.Shoot(2, Ahead, 0.5f);
    const TurnResult result = phone.Settle();
    EXPECT_FALSE(result.passReceived);
    EXPECT_EQ(Kinds(result), std::vector{MatchAction::Interception});
}

TEST(Contacts, ThatExistBeforeAShotCountForIt) {
    // Two pieces touch at twice the radius. Being 0.002 closer makes them overlap slightly, so
    // they are in contact before anything moves.
    const float touching = PionModel::Radius + 0.298f, besideOpponent = 2 * PionModel::Radius - 0.002f;
    const struct {
        const char* what;
        Vec2 ball, opponent;
        bool received, foul;
    } cases[] = {
        {"the ball", {touching, 0}, {5, -5}, true, false},
        {"an opponent in the way", {3, 0}, {besideOpponent, 0}, false, true},
        {"the ball, and an opponent stands beside it", {touching, 0}, {0.9f, 1.1f}, true, false},
    };
    for (const auto& [what, ball, opponent, received, foul] : cases) {
        Phone phone;
        phone.StartPlay();
        phone.ClearPitch({2, 3, 7});
        const Vec2 shooter{-4, 0};
        phone.Put(2, shooter);
        phone.Put(3, {2, 0});
        phone.PutBall(shooter + ball);
        phone.Put(7, shooter + opponent);
        // This time lets the contacts begin before the shot. The physics then reports no new touch
        // when the piece is launched, and the shot has to take account of those that already
        // exist.
        phone.Run(0.3f);
        phone.Shoot(2, Ahead, 0.35f);
        const TurnResult result = phone.Settle();
        EXPECT_EQ(result.passReceived, received) << what;
        EXPECT_EQ(result.HasFoul(), foul) << what;
    }
}

// ---- Defence

TEST(Defence, SavesFlyTowardsTheOwnGoal) {
    struct Case {
        int defender;
        float shooterX, ballX, defenderX;
        Vec2 direction;
        int kind;
    };
    // The first two cases differ in the defender alone: from the same place, piece 5 makes a save
    // and piece 6 an interception. In the third, piece 5 stops a ball that flies away from its own
    // goal, which is no save.
    for (const Case& c : {Case{5, 3, 4, 8, Ahead, MatchAction::Save},
                          {6, 3, 4, 8, Ahead, MatchAction::Interception},
                          {5, 9.2f, 8.2f, 5, Back, MatchAction::Interception}}) {
        Phone phone;
        phone.StartPlay();
        // Known values are restored after the start of play, so that the gain can be checked
        // exactly.
        phone.Runner().Powers().Restore(std::vector<PowerProgression>{{0, 10, 0}, {5, 10, 0}}, {}, {}, 1, false, -1);
        phone.ClearPitch({2, c.defender});
        phone.Put(2, {c.shooterX, 0});
        phone.PutBall({c.ballX, 0});
        phone.Put(c.defender, {c.defenderX, 0});
        phone.Shoot(2, c.direction, 0.8f);
        EXPECT_EQ(Kinds(phone.Settle()), std::vector{c.kind}) << c.defender << " at " << c.defenderX;
        // Starting from 10, a save leads to 50 and an interception to 35.
        EXPECT_EQ(phone.Runner().Powers().Essence(1), 10 + (c.kind == MatchAction::Save ? 40 : 25));
        EXPECT_EQ(phone.feedback.size(), 1u);
    }
}

// ---- Fouls

static void Foul(Phone& phone) {
    phone.ClearPitch({2, 7});
    phone.Put(2, {-4, 0});
    // The opponent stands between the shooter at -4 and the ball at 5, so the shooter hits the
    // opponent first, which is a foul.
    phone.Put(7, {-2, 0});
    phone.PutBall({5, 0});
    // The shot is left running so that the caller can choose when to settle it or break it off.
    phone.Shoot(2, Ahead, 0.6f);
}

TEST(Fouls, GiveTheOtherSideAnExtraTurn) {
    Phone phone;
    phone.StartPlay();
    Foul(phone);
    EXPECT_EQ(phone.Settle().foulSlot, 0);
    EXPECT_EQ(phone.State().activeSlot, 1);
    // The first pass of the turn uses up the extra one and leaves slot 1 active. The second hands
    // over as usual.
    phone.Rules().PassTurn(1);
    EXPECT_EQ(phone.State().activeSlot, 1);
    phone.Rules().PassTurn(1);
    EXPECT_EQ(phone.State().activeSlot, 0);
}

TEST(Fouls, EndWithTheirMatch) {
    Phone phone;
    phone.StartPlay();
    bool fouled = false;
    phone.Rules().FoulCommitted.Add([&](int) { fouled = true; });
    Foul(phone);
    // The foul has been noted, but its shot hasn't ended. Restarting here checks that the new
    // match doesn't inherit it.
    ASSERT_TRUE(phone.RunUntil([&] { return fouled; }, 2));
    {
        World::Use here(phone.world);
        phone.Runner().StartMatch();
    }
    phone.StartPlay();
    phone.ClearPitch({2});
    phone.Shoot(2, Ahead, 0.2f);
    // A foul slot of -1 means that nobody committed one.
    EXPECT_EQ(phone.Settle().foulSlot, -1);
}

// ---- Goals

TEST(Goals, CountOnceAndBringEverybodyBack) {
    Phone phone;
    phone.StartPlay();
    // The place is remembered before the pitch is cleared, for the exact comparison after the
    // goal.
    const Vec2 kickoff = phone.At(2);
    phone.ClearPitch({2});
    phone.Put(2, {7, 0});
    phone.PutBall({8, 0});
    phone.Shoot(2, Ahead, 0.7f);
    phone.Settle();
    EXPECT_TRUE(phone.results.empty()) << "the goal ended the shot";
    EXPECT_EQ(phone.State().phase, MatchPhase::Goal);
    EXPECT_EQ(phone.State().scores[0], 1);
    EXPECT_EQ(phone.Runner().GoalScorerId(), 2);

    {
        World::Use here(phone.world);
        phone.Runner().Shot().ReportGoal(0);  // the ball bounces in the net: the same goal again
    }
    EXPECT_EQ(phone.State().scores[0], 1);
    // This runs on through the celebration until the next turn can be played.
    phone.StartPlay();
    EXPECT_EQ(phone.At(2), kickoff);
    EXPECT_EQ(phone.At(-1), Vec2(0));
    EXPECT_EQ(phone.State().activeSlot, 1) << "who conceded kicks off";
}

/// A shot from close by takes the ball over the line in the step in which it is hit.
TEST(Goals, BelongToWhoeverSentTheBallOverTheLine) {
    struct Piece {
        int id;
        Vec2 place;
    };
    const struct {
        const char* what;
        Piece shooter;
        Vec2 ball, direction;
        std::optional<Piece> other;
        int scorer;
    } cases[] = {
        {"from two metres", {2, {7, 0}}, {8.2f, 0}, Ahead, {}, 2},
        {"from close by", {2, {8.65f, 0}}, {9.6f, 0}, Ahead, {}, 2},
        {"own goal from close by", {2, {-8.65f, 0}}, {-9.6f, 0}, Back, {}, 2},
        {"pushed by a team-mate", {2, {7, 0}}, {9.7f, 0}, Ahead, Piece{3, {8.8f, 0}}, 3},
    };
    // The scorer is the piece that sent the ball in, not always the one that was shot. In the last
    // case, piece 2 pushes piece 3, which pushes the ball, so 3 scores. An own goal goes to the
    // piece that hit it in.
    for (const auto& [what, shooter, ball, direction, other, scorer] : cases) {
        Phone phone;
        phone.StartPlay();
        // Without a second piece, the shooter is named twice, which keeps the list at a fixed
        // length.
        phone.ClearPitch({shooter.id, other ? other->id : shooter.id});
        phone.Put(shooter.id, shooter.place);
        if (other) phone.Put(other->id, other->place);
        phone.PutBall(ball);
        phone.Run(0.1f);
        phone.Shoot(shooter.id, direction, 1);
        phone.Settle();
        ASSERT_EQ(phone.State().phase, MatchPhase::Goal) << what;
        EXPECT_EQ(phone.Runner().GoalScorerId(), scorer) << what;
    }
}

/// A fast ball enters the wall a little for a moment, close to the inside of the goal.
TEST(Goals, AreNotScoredOffTheWallBesideThem) {
    Phone phone;
    phone.StartPlay();
    phone.ClearPitch({2});
    // Forty starts, from 7.6 to 8.38 in steps of 0.02, make the ball meet the wall at different
    // moments within a physics step, since it goes in deep at just some of them.
    for (int i = 0; i < 40; ++i) {
        // The previous shot may have passed the turn on, and piece 2 can shoot only for slot 0.
        phone.GiveTurnTo(0);
        const float from = 7.6f + 0.02f * float(i);
        phone.Put(2, {from - 1.1f, 2.04f});
        phone.PutBall({from, 2.04f});
        phone.Shoot(2, Ahead, 0.9f);
        phone.Run(0.3f);
        ASSERT_EQ(phone.State().scores[0], 0) << "from " << from;
        phone.Settle();
    }
}

TEST(Goals, AreNotScoredAlongTheWall) {
    Phone phone;
    phone.StartPlay();
    phone.ClearPitch({2});
    // This weak shot away from the ball opens the phase in which goals can count. The ball is then
    // sent along the end wall by hand.
    phone.Shoot(2, Back, 0.1f);
    phone.PutBall({9.7f, -3.5f});
    phone.Ball().Body()->SetVelocity({0, 0, 20});
    phone.Run(0.5f);
    // At() gives pitch coordinates, whose y is the world's z. From -3.5 the ball must get beyond
    // 3, so it really has crossed the whole goal mouth.
    EXPECT_GT(phone.At(-1).y, 3) << "it rolls past the goal";
    EXPECT_EQ(phone.State().scores[0], 0);
}

/// The visible ball rolls around the receiver to the place where the pass is held, without jumping or touching it.
TEST(Passes, RollRoundTheirReceiver) {
    Phone phone;
    phone.StartPlay();
    phone.ClearPitch({2, 3});
    phone.Put(2, {-4, 0});
    phone.PutBall({-3, 0});
    phone.Put(3, {0, 0});
    phone.Shoot(2, Ahead, 0.4f);
    const auto seen = [&] {
        // The drawn position is smoothed and may lag behind the physical one. It is what a player
        // sees, so it is the one measured here.
        const Vec3 at = SmoothMotion::VisiblePosition(phone.Ball().Object());
        return Vec2(at.x, at.z);
    };
    ASSERT_TRUE(phone.RunUntil([&] { return phone.Ball().PassReceived(); }, 3));
    Vec2 last = seen();
    for (int frame = 0; frame < 60; ++frame) {
        phone.Step();
        // The path is checked from frame to frame: a long step would be a jump, and too small a
        // distance to the receiver would mean rolling through it.
        EXPECT_LT(Length(seen() - last), 0.4f) << "frame " << frame;
        EXPECT_GT(Length(seen() - phone.At(3)), PionModel::Radius + 0.28f) << "frame " << frame;
        last = seen();
    }
    // After 60 frames the drawn ball must have caught up with the real one, in front of the
    // receiver.
    EXPECT_LT(Length(last - phone.At(-1)), 0.01f);
    EXPECT_GT(last.x, phone.At(3).x);
}

// ---- A trapped ball

TEST(TrappedBall, IsPutBackAfterSomeTurns) {
    Phone phone({.tune = [](MatchRunner& runner) { runner.trappedBallTurns = 2; }});
    phone.StartPlay();
    phone.ClearPitch({7, 8});
    const Vec2 corner{-9.69f, 5.69f};
    phone.PutBall(corner);
    // The walls close two sides of the corner and these two pieces the others. At 1.02 from the
    // ball and 60 degrees apart, they also stand 1.02 from each other, which leaves the ball no
    // gap.
    phone.Put(7, corner + 1.02f * Vec2(std::cos(-15 * DegToRad), std::sin(-15 * DegToRad)));
    phone.Put(8, corner + 1.02f * Vec2(std::cos(-75 * DegToRad), std::sin(-75 * DegToRad)));
    // Three turns are needed for a limit of two, because counting begins with the second.
    for (int turn = 0; turn < 3; ++turn) {  // the first turn doesn't count: the ball was moved in it
        phone.GiveTurnTo(0);
        phone.Shoot(2, Ahead, 0.1f);
        phone.Settle();
    }
    phone.Run(2);
    EXPECT_EQ(phone.At(-1), Vec2(0));
}

// ---- Heap allocations

TEST(SteadyMatch, AllocatesNothing) {
    Phone phone;
    phone.StartPlay();
    // The first second may still allocate while things are set up, so counting starts after it.
    phone.Run(1);
    size_t before = AllocationCount();
    phone.Run(2);
    EXPECT_EQ(AllocationCount() - before, 0u) << "while a player aims";

    auto shoot = [&](float power) {
        // This picks piece 2 for slot 0 and piece 7 for slot 1, whoever has the turn, and aims at
        // the ball.
        const int shooter = phone.State().activeSlot * 5 + 2;
        phone.Shoot(shooter, phone.At(-1) - phone.At(shooter), power);
    };
    for (int shot = 0; shot < 4; ++shot) {  // the physics buffers reach their final size in the first shots
        shoot(1);
        phone.Settle();
        // A hard shot may score, so play has to be resumed before the next one.
        phone.StartPlay();
    }
    phone.ClearPitch({});
    phone.PutBall({0, 0});
    shoot(0.8f);
    // The launch itself is left out of the count. What is measured is the rolling.
    phone.Run(0.1f);
    before = AllocationCount();
    phone.Run(0.3f);
    // If the shot had already ended, the count would say nothing about rolling, so this stops the
    // test.
    ASSERT_EQ(phone.State().phase, MatchPhase::Resolving);
    EXPECT_EQ(AllocationCount() - before, 0u) << "while a shot rolls";
}

// ---- Before the match

TEST(MatchStart, LinesUpBothSidesAsAsked) {
    const Side side{.formation = Formation{.defenders = 3, .attackers = 1}};
    Phone phone({.opponent = OpponentKind::Ai, .plan = {.sides = {side, side}}});
    phone.StartPlay();
    for (int slot : {0, 1}) {
        const auto team = phone.Arena().OrderedTeam(slot);
        ASSERT_EQ(team.size(), 5u);
        // The goalkeeper comes first in the ordered team and isn't part of the formation numbers:
        // 1 + 3 + 1 makes 5.
        EXPECT_EQ(team[0]->role, PlayerRole::Gardien);
        EXPECT_EQ(std::ranges::count(team, PlayerRole::Attaquant, &PionView::role), 1);
    }
    World::Use here(phone.world);
    // The line-up may change while play has started but nobody has shot. The first shot closes
    // that chance.
    EXPECT_TRUE(phone.Runner().ApplyFormation(0, {.defenders = 1, .attackers = 3}));
    phone.Shoot(2, Ahead, 0.2f);
    EXPECT_FALSE(phone.Runner().ApplyFormation(0, {.defenders = 3, .attackers = 1})) << "the match is under way";
}

TEST(MatchStart, PlaysSmallerSides) {
    Phone phone;
    // The size has to be set before play starts, when the pieces are lined up from it.
    phone.Runner().Config().pionsPerSide = 3;
    phone.StartPlay();
    EXPECT_EQ(phone.Arena().pions.size(), 6u);
    // The total includes the goalkeeper.
    EXPECT_EQ(phone.Runner().Context().GetFormation(0).TotalPlayers(), 3);
}

TEST(Emotes, AreSentBySidesThatPlayHere) {
    class TestTransport : public Emotes::IEmoteTransport {
    public:
        std::vector<Emotes::EmoteMessage> sent;
        // Sending just records the message. Arrivals are played by the test, which calls Received
        // itself.
        void Send(const Emotes::EmoteMessage& message) override { sent.push_back(message); }
    };
    Phone phone({.opponent = OpponentKind::Remote, .localSlot = 1});
    phone.StartPlay();
    World::Use here(phone.world);
    auto transport = std::make_shared<TestTransport>();
    phone.Runner().SetEmoteTransport(transport);
    int shown = 0;
    phone.Runner().Emotes().Delivered.Add([&](const Emotes::EmoteMessage&) { ++shown; });
    EXPECT_TRUE(phone.Runner().SendEmote("bravo"));
    EXPECT_FALSE(phone.Runner().SendEmote("bravo")) << "too soon";
    transport->Received({1, "bravo"});  // an echo of our own emote
    transport->Received({0, "merci"});
    EXPECT_EQ(transport->sent, (std::vector<Emotes::EmoteMessage>{{1, "bravo"}}));
    // The two shown are our own emote, displayed when it was sent, and the one from slot 0. The
    // echo must not display ours twice.
    EXPECT_EQ(shown, 2);
    phone.Rules().EndMatch();
    EXPECT_FALSE(phone.Runner().SendEmote("bravo"));
}

}  // namespace Vorlane::Match::Runtime
