/*
 * Checks how the ball rolls, bounces, is laid beside a receiver, gets trapped, and dissolves to
 * form again elsewhere. The rolling and bouncing tests set the body's velocity and look after one
 * physics step, so that the exact loss can be compared. The pass test plays real shots through the
 * phone, and the last two run the dissolve on a host object that may vanish before it ends.
 */
#include <cmath>
#include <optional>

#include "engine/Renderers.h"
#include "match_scene/BallDissolve.h"
#include "match_scene/BallTrapProbe.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/PitchFixture.h"

namespace Vorlane::Match::Runtime {
namespace {

constexpr float OneStep = 0.02f;

using Ball = PitchTest;

TEST_F(Ball, RollsToADeadStopAndNeverTooFast) {
    // One step costs 0.1521 of speed. 40 is first cut to 32.5 and leaves 32.3479; 10 leaves
    // 9.8479. 0.3 would leave 0.1479, but that is slow enough to be set to zero, or the ball would
    // creep on.
    for (auto [speed, after] : {std::pair{40.0f, 32.5f - 0.1521f}, {10.0f, 10 - 0.1521f}, {0.3f, 0.0f}}) {
        ball.Place({0, Height, 0});
        ball.Body()->SetVelocity({0, 0, speed});
        phone.Step(OneStep);
        EXPECT_NEAR(Length(ball.Body()->Velocity()), after, 0.001f) << speed;
    }
}

TEST_F(Ball, OnlyThePitchsEdgeCountsAsARebound) {
    // The ball loses its rolling share before it bounces: 0.6 * 9.8479 is about 5.91. The surface
    // then keeps its own part, so the border returns about 4.73 and the others 5.44.
    constexpr float Bounced = 0.6f * (10 - 0.1521f);
    // The untagged wall and the rock keep the same speed and differ only in length, 11 against 2.
    // So an untagged obstacle has to be long to count as the pitch's edge, while every hit is
    // still reported as an impact.
    const struct {
        const char* what;
        Vec3 size;
        const char* tag;
        float kept;
        bool rebound;
    } cases[] = {
        {"border", {2, 2, 1}, "Border", 0.8f, true},
        {"long side wall", {11, 2, 1}, "", 0.92f, true},
        {"rock", {2, 2, 1}, "", 0.92f, false},
    };
    int rebounds = 0, impacts = 0;
    phone.Runner().Shot().BallRebounded.Add([&](Vec3) { ++rebounds; });
    phone.Runner().Shot().Impacted.Add([&](const MatchImpact&) { ++impacts; });
    for (const auto& [what, size, tag, kept, rebound] : cases) {
        rebounds = impacts = 0;
        BoxCollider& wall = AddWall({0, 0, 2}, size);
        wall.Object().tag = tag;
        // The wall's face is at z = 1.5, close enough for the ball, which covers about 0.2 in a
        // step, to hit it within the single step below.
        ball.Place({0, Height, 1.1f});
        ball.Body()->SetVelocity({0, 0, 10});
        phone.Step(OneStep);
        EXPECT_NEAR(ball.Body()->Velocity().z, -Bounced * kept, 0.05f) << what;
        EXPECT_EQ(rebounds, int(rebound)) << what;
        EXPECT_EQ(impacts, 1) << what;
        wall.Object().Destroy();
        phone.Step(OneStep);
    }
}

TEST_F(Ball, IsLaidBesideItsReceiverOnAFreeSpotTowardsTheGoal) {
    // The left side attacks towards positive x, so 0 degrees is straight at the goal. A spot that
    // is taken or too near the goal line turns the ball round its receiver, by 30 and 60 degrees
    // here.
    const struct {
        const char* what;
        Vec2 receiver;
        std::optional<Vec2> blocker;
        float degrees;
    } cases[] = {
        {"free", {1, 0}, {}, 0},
        {"an opponent ahead", {1, 0}, Vec2{2.5f, 0.3f}, 30},
        {"the goal line ahead", {9.1f, 3}, {}, 60},
    };
    phone.StartPlay();
    for (const auto& [what, receiver, blocker, degrees] : cases) {
        phone.GiveTurnTo(Left);
        phone.ClearPitch({2, 3});
        phone.Put(3, receiver);
        phone.Put(2, receiver - Vec2{4, 0});
        phone.PutBall(receiver - Vec2{3, 0});
        ASSERT_TRUE(phone.Shoot(2, {1, 0}, 0.4f));
        ASSERT_TRUE(phone.RunUntil([&] { return ball.PassReceived(); }, 3)) << what;
        EXPECT_EQ(Length(ball.Body()->Velocity()), 0);
        // The opponent steps in after the pass has arrived but before Settle, in which the ball
        // gets its final place.
        if (blocker) phone.Put(7, *blocker);
        const TurnResult pass = phone.Settle();
        ASSERT_TRUE(pass.passReceived) << what;
        EXPECT_EQ(pass.actions, (std::vector<MatchAction>{{MatchAction::Pass, 3, 2}})) << what;

        const Vec2 at = phone.At(-1) - phone.At(3);
        EXPECT_NEAR(Length(at), PionModel::Radius + 0.335f, 0.02f) << what;
        // The sign is turned so that positive angles lead to negative z: away from the opponent at
        // 0.3, and from the receiver at z = 3 back towards the middle.
        EXPECT_NEAR(std::atan2(-at.y, at.x) * RadToDeg, degrees, 1) << what;
        phone.Step();
        EXPECT_FALSE(ball.Body()->Kinematic()) << "free for the next shot";
        phone.GiveTurnTo(Right);
    }
}

TEST_F(Ball, IsTrappedWhenEveryWayIsBarred) {
    auto enclosed = [this] { return BallTrapProbe::IsEnclosed(ball.Get<Collider>()); };
    AddWall({0, -0.5f, 0}, {20, 1, 12});  // the ground doesn't count as a wall
    EXPECT_FALSE(enclosed());
    AddWall({0, 0, 0.9f}, {4, 2, 1});
    AddWall({0.9f, 0, 0}, {1, 2, 4});
    AddWall({0, 0, -0.9f}, {4, 2, 1});
    EXPECT_FALSE(enclosed());
    // Three walls leave only the way to negative x. A piece closes it just as a wall would, and
    // opens it again by standing 2 away.
    phone.Put(2, {-0.85f, 0});
    EXPECT_TRUE(enclosed());
    phone.Put(2, {-2, 0});
    EXPECT_FALSE(enclosed());
}

bool Visible(const BallView& ball) {
    return ball.visualRoot->GetInChildren<MeshRenderer>()->Enabled();
}

TEST_F(Ball, DissolvesAndFormsAgainElsewhere) {
    SceneObject& host = Scenes::NewObject("Match");
    ball.Place({9, Height, 5});
    BallDissolve::Play(host.Add<Component>(), ball, {0, Height, 0});
    EXPECT_TRUE(BallDissolve::InProgress());
    // The ball is hidden in the middle of the animation. By 1.4 s it must be visible, free to roll
    // and at its target, with no splinters left in the scene.
    phone.Run(0.3f);
    EXPECT_FALSE(Visible(ball));
    phone.Run(1.1f);
    EXPECT_FALSE(BallDissolve::InProgress());
    EXPECT_TRUE(Visible(ball));
    EXPECT_FALSE(ball.Body()->Kinematic());
    EXPECT_EQ(Scenes::Find("Eclat"), nullptr);
    ExpectNear(PlaceOf(ball), {0, Height, 0});
}

// Shots wait until the ball has reappeared, so an interrupted animation must not block them.
TEST_F(Ball, AnInterruptedDissolveLeavesAPlayableBall) {
    SceneObject& host = Scenes::NewObject("Match");
    BallDissolve::Play(host.Add<Component>(), ball, {0, Height, 2});
    phone.Run(0.3f);
    // The animation dies with its host, 0.3 s in, while the ball is hidden. Cleaning up has to
    // finish the job at once: the ball is shown, released and put at the target.
    host.Destroy();
    phone.Step();
    EXPECT_FALSE(BallDissolve::InProgress());
    EXPECT_TRUE(Visible(ball));
    EXPECT_FALSE(ball.Body()->Kinematic());
    ExpectNear(PlaceOf(ball), {0, Height, 2});
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
