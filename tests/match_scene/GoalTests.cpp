/*
 * Checks how goals push pieces out, when they count the ball and how their nets ripple. Some tests
 * question the fixture's arena directly, others place or shoot the ball in a match of their own
 * and read the score. The net test sets the score by hand and reads the ripple from a material
 * property.
 */
#include <algorithm>

#include "engine/Renderers.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/PitchFixture.h"

namespace Vorlane::Match::Runtime {
namespace {

class GoalMouth : public PitchTest {
protected:
    // The mesh name decides what a net is: below, "Plane.002" gets a material when play starts and
    // "Plane.001" does not. The material is null here so that the difference shows.
    static MeshRenderer& AddNet(std::string meshName, float x) {
        auto mesh = Mesh::Box({1, 2, 3});
        mesh->name = std::move(meshName);
        SceneObject& object = Scenes::NewObject("Filet");
        object.SetPosition({x, 1, 0});
        return object.Add<MeshRenderer>(mesh, nullptr);
    }
    static float Pulse(MeshRenderer& net) {
        const MaterialValue* width = net.Properties().Find("_NetWidth");
        return width ? std::get<Vec4>(*width).w : 0;
    }
    GoalTrigger& RightGoal() {
        return **std::ranges::find_if(arena.goals, [](GoalTrigger* goal) { return goal->scoringSlot == Left; });
    }
};

TEST_F(GoalMouth, SendPiecesAShareOfTheWayToTheCentre) {
    const Bounds piece{{10.2f, Height, 0}, Vec3(0.4f)};
    // The right edge moves from 10 towards -0.5 by the share: 10 - 0.7 * 10.5 = 2.65. Shares
    // outside 0 to 1 are clamped, so -3 gives 10 and 9 gives -0.5.
    for (auto [share, nearEdge] : {std::pair{0.7f, 2.65f}, {0.0f, 10.0f}, {-3.0f, 10.0f}, {9.0f, -0.5f}})
        EXPECT_NEAR(10.2f + 0.4f + RightGoal().EvictionOffset(piece, share).x, nearEdge, 0.001f) << share;
    // With a half size of 0.5 this edge lies at 10.0, which just touches; the next one ends at 9.9
    // and does not.
    EXPECT_TRUE(RightGoal().Touches({{9.5f, Height, 0}, Vec3(0.5f)}));
    EXPECT_FALSE(RightGoal().Touches({{9.4f, Height, 0}, Vec3(0.5f)}));
}

TEST_F(GoalMouth, CountABallWhoseCentreIsBehindTheLine) {
    const struct {
        Vec2 place;
        std::array<int, 2> scores;
    } cases[] = {{{9.98f, 0}, {0, 0}}, {{10.02f, 0}, {1, 0}}, {{10.02f, -1.5f}, {1, 0}}, {{-10.02f, 1.5f}, {0, 1}}};
    for (const auto& [place, scores] : cases) {
        Phone match;
        match.StartPlay();
        match.ClearPitch({});
        match.PutBall(place);
        match.Run(0.1f);
        EXPECT_EQ(match.State().scores, scores) << place.x << ' ' << place.y;
    }
}

/// Off the post and back, and along the end wall across the mouth.
TEST_F(GoalMouth, StayWithoutAGoalWhenTheBallOnlyTouchesTheLine) {
    const struct {
        Vec2 ball, shooter, direction;
        float power;
    } cases[] = {{{7.5f, -0.4f}, {5.824f, -1.823f}, {0.762f, 0.647f}, 1}, {{9.6f, -3.2f}, {9.4f, -4.4f}, {0, 1}, 0.8f}};
    for (const auto& c : cases) {
        Phone match;
        match.StartPlay();
        match.ClearPitch({2});
        match.Put(2, c.shooter);
        match.PutBall(c.ball);
        match.Shoot(2, c.direction, c.power);
        // Keeps the ball's greatest x, because a shot that never came near the line would also
        // leave the score at 0.
        float farthest = 0;
        while (match.State().phase == MatchPhase::Resolving) {
            match.Step();
            farthest = std::max(farthest, match.At(-1).x);
        }
        EXPECT_EQ(match.State().scores[0], 0);
        EXPECT_GT(farthest, 9.65f) << "it was at the line";
    }
}

TEST_F(GoalMouth, RippleTheirOwnNetWhenTheScoreGoesUp) {
    MeshRenderer &net = AddNet("Plane.002", 10.5f), &farNet = AddNet("Plane", -10.5f),
                 &post = AddNet("Plane.001", 10.5f);
    phone.StartPlay();
    EXPECT_TRUE(net.MainMaterial());
    EXPECT_FALSE(post.MainMaterial());

    phone.Runner().Simulation().SetScores(1, 0);
    phone.Run(0.1f);
    EXPECT_NE(Pulse(net), 0);
    EXPECT_EQ(Pulse(farNet), 0);
    phone.Run(1.4f);
    EXPECT_EQ(Pulse(net), 0);

    arena.SwapSides();  // the scores are swapped, but nobody has scored
    // The swap turns 1-0 into 0-1, so a net that went by any rise of one slot's score would ripple
    // now.
    phone.Run(0.1f);
    EXPECT_EQ(Pulse(net), 0);
    EXPECT_EQ(Pulse(farNet), 0);
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
