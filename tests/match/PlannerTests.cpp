/*
 * Tests which shot the planner picks for a computer player and how the goal assist bends a ball
 * that is already on target. Most planner tests start from the board that KickOff builds, change a
 * few pieces or fields and call TryPlan, which gives no plan when no piece can shoot. A score
 * above 1000 marks a shot with a free way into the goal in these tests.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "match/GoalShotAssist.h"
#include "match/TacticalShotPlanner.h"

using namespace Vorlane::Match;

// Ids equal positions in the list, so pieces[3] is piece 3 in the tests that keep this line-up.
// Slot 0 attacks towards +x and slot 1 towards -x; the own goal is the mirror image.
static AiBoard KickOff(AiPoint ball, int slot) {
    const AiPoint places[] = {{-9.2f, 0},   {-5, -3}, {-5, 3}, {-2, -2}, {-2, 2},
                              {9.2f, 0.3f}, {5, -3},  {5, 3},  {2, -2},  {2, 2}};
    AiBoard board;
    for (int i = 0; i < 10; ++i) board.pieces.push_back({.id = i, .slot = i / 5, .position = places[i]});
    board.ball = ball;
    board.slot = slot;
    board.goal = {slot ? -10.0f : 10.0f, 0};
    board.ownGoal = {-board.goal.x, 0};
    return board;
}

// The expected shots were calculated independently of this code, in double precision.
TEST(Planner, ChoosesTheBestShot) {
    struct Case {
        AiPoint ball;
        int slot, seed, pion;
        AiPoint direction;
        float score;
    };
    for (const Case& c : {Case{{0, 0}, 0, 0, 4, {0.529909f, -0.848055f}, 1046.5687f},
                          {{0, 0}, 1, 3, 5, {-0.999656f, -0.026243f}, 1046.5813f},
                          {{-6, 1.5f}, 0, 7, 0, {0.895274f, 0.445517f}, 160.2112f},
                          {{-8, -4}, 1, 2, 6, {-0.993251f, -0.115987f}, 30.8800f}}) {
        AiBoard board = KickOff(c.ball, c.slot);
        board.variation = 0.8f;
        // The seed belongs to the expected values: with variation switched on, the same seed has
        // to lead to the same shot each time.
        board.variationSeed = c.seed;
        const auto plan = TacticalShotPlanner::TryPlan(board);
        ASSERT_TRUE(plan);
        EXPECT_EQ(plan->pionId, c.pion);
        EXPECT_NEAR(plan->direction.x, c.direction.x, 1e-4);
        EXPECT_NEAR(plan->direction.z, c.direction.z, 1e-4);
        EXPECT_NEAR(plan->score, c.score, 0.01);
        EXPECT_EQ(plan->power, 1);
        EXPECT_TRUE(plan->hitsBall);
    }
}

TEST(Planner, FindsNothingWithoutAFreePiece) {
    AiBoard board = KickOff({0, 0}, 0);
    // Opponents are bound as well, which leaves piece 3 as the one candidate. Taking its speed
    // away then leaves none.
    for (AiPiece& piece : board.pieces) piece.bound = piece.id != 3;
    EXPECT_EQ(TacticalShotPlanner::TryPlan(board)->pionId, 3);
    board.pieces[3].speed = 0;
    EXPECT_FALSE(TacticalShotPlanner::TryPlan(board));
    board = KickOff({0, 0}, 0);
    board.slot = -1;
    EXPECT_FALSE(TacticalShotPlanner::TryPlan(board));
}

TEST(Planner, KnowsThatABlockedBallIsNoGoal) {
    AiBoard board = KickOff({7, 0}, 0);
    board.pieces = {{.id = 1, .slot = 0, .position = {5, 0}}};
    EXPECT_GT(TacticalShotPlanner::TryPlan(board)->score, 1000);
    // The obstacle belongs to neither side and cannot move, so it is never a shooter. It covers z
    // from -1.6 to 1.6 between the ball and the goal centre.
    board.pieces.push_back({.id = -5, .slot = -1, .position = {9, 0}, .radius = 1.6f, .speed = 0});
    EXPECT_LT(TacticalShotPlanner::TryPlan(board)->score, 1000);
}

TEST(Planner, GoesBesideABlockedBallOnTheGoalLine) {
    AiBoard board = KickOff({-9.9f, 1.2f}, 1);
    // Piece 1 blocks the direct way: on the line from piece 5 at (-4, 4) to the ball, z is about
    // 2.72 where x is -6.7.
    board.pieces = {{.id = 0, .slot = 0, .position = {-8.5f, 1}},
                    {.id = 1, .slot = 0, .position = {-6.7f, 2.7f}},
                    {.id = 5, .slot = 1, .position = {-4, 4}}};
    const auto plan = TacticalShotPlanner::TryPlan(board);
    ASSERT_TRUE(plan);
    const AiPiece& piece = board.pieces[2];
    const float speed = piece.speed * plan->power;
    // Stopping distance under constant braking, v² / 2a, gives the place where the piece comes to
    // rest if it meets nothing.
    const AiPoint end = piece.position + plan->direction * (speed * speed / (2 * piece.braking));
    EXPECT_FALSE(plan->hitsBall);
    EXPECT_LT(end.x, -9) << "from there it can strike the ball along the line";
}

TEST(GoalShotAssist, TurnsABallThatIsOnTargetByTwoDegreesAtMost) {
    const AiPoint goal{10, 0};
    auto degrees = [](AiPoint v) { return std::atan2(v.z, v.x) * 180 / 3.14159265f; };
    // The ball is one unit from the goal line and would need a large turn, so the limit of two
    // degrees applies. It turns towards the middle, here to positive z.
    const AiPoint near = GoalShotAssist::CorrectVelocity({9, -1.4f}, {10, 0}, goal, 1.5f, 0.3f);
    EXPECT_NEAR(degrees(near), 2, 1e-3);  // not a fifth of the 22.3 degrees, which would be more
    EXPECT_NEAR(near.Length(), 10, 1e-4);
    const AiPoint far = GoalShotAssist::CorrectVelocity({0, 1}, {10, 0}, goal, 1.5f, 0.3f);
    // From ten units away the full turn is atan(0.01), about 0.57 degrees. A fifth of it, 0.11
    // degrees, stays far below the limit and is applied as it is.
    EXPECT_NEAR(degrees(far), -0.2 * std::atan(0.01) * 180 / 3.14159265, 1e-4);
    // Wide of the goal, away from it, parallel to its line and at rest: these velocities have to
    // come back exactly unchanged.
    for (AiPoint missing : {AiPoint{10, 5}, {-10, 0}, {0, 10}, {0, 0}})
        EXPECT_EQ(GoalShotAssist::CorrectVelocity({0, 0}, missing, goal, 1.5f, 0.3f), missing);
}
