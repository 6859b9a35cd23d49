/*
 * Checks how what arrives from the other phone is queued until this phone is ready for it. Frames
 * are sorted by time within a shot, powers and shots wait for their turn, and results are matched
 * by turn and shot. KeepFramesOf and OnTurnStarted tell the source where this phone is.
 */
#include "match_scene/RemoteShotSource.h"

#include <gtest/gtest.h>

namespace Vorlane::Match::Runtime {

// The mark goes into the x of the only pose, so a test can recognise a frame after sorting.
static TurnFrame Frame(int turn, int shot, float t, float mark = 0) {
    TurnFrame frame;
    frame.turnIndex = turn;
    frame.shotIndex = shot;
    frame.t = t;
    frame.poses = {{.pieceId = 0, .x = mark}};
    return frame;
}

TEST(RemoteShotSource, KeepsTheFramesOfOneShotInOrder) {
    RemoteShotSource source;
    for (const auto& [t, mark] : {std::pair{0.3f, 1.0f}, {0.1f, 2.0f}, {0.2f, 3.0f}, {0.1f, 4.0f}})
        source.EnqueueFrame(Frame(5, 1, t, mark));
    source.EnqueueFrame(Frame(6, 0, 0.1f, 9));
    source.EnqueueFrame({});  // empty
    EXPECT_TRUE(source.Frames().empty());

    // Brings out the frames of this shot that came too early; those of turn 6 stay stored.
    source.KeepFramesOf(5, 1);
    source.EnqueueFrame(Frame(5, 0, 0.4f, 8));  // the shot is already over
    source.EnqueueFrame(Frame(5, 1, 0.25f, 5));
    std::vector<float> marks;
    for (const TurnFrame& frame : source.Frames()) marks.push_back(frame.poses[0].x);
    // Sorted by time: 0.1, 0.1, 0.2, 0.25, 0.3. Frames 2 and 4 share a time and keep their order
    // of arrival.
    EXPECT_EQ(marks, (std::vector<float>{2, 4, 3, 5, 1}));

    source.KeepFramesOf(6, 0);
    ASSERT_EQ(source.Frames().size(), 1u);
    EXPECT_EQ(source.Frames()[0].poses[0].x, 9);
}

TEST(RemoteShotSource, MovesWaitForTheirTurnAndKeepTheirOrder) {
    RemoteShotSource source;
    source.OnTurnStarted(4);
    source.EnqueuePower({.turnIndex = 6});
    source.EnqueueShot({.turnIndex = 6});
    PowerCommand power;
    ShotCommand shot;
    EXPECT_FALSE(source.TryTakePower(power)) << "this phone is still in turn 4";
    source.OnTurnStarted(6);
    EXPECT_FALSE(source.TryTakeShot(shot)) << "the power comes first";
    EXPECT_TRUE(source.TryTakePower(power));
    EXPECT_TRUE(source.TryTakeShot(shot));
}

TEST(RemoteShotSource, AShotIsEndedByItsOwnResultAlone) {
    RemoteShotSource source;
    for (const auto& [turn, shot] : {std::pair{4, 1}, {5, 2}, {5, 1}, {6, 1}}) {
        TurnResult result;
        result.turnIndex = turn;
        result.shotIndex = shot;
        source.EnqueueTurnResult(result);
    }
    TurnResult taken;
    EXPECT_FALSE(source.HasTurnResult(5, 3));
    // The result of turn 4 lies before this one in the queue and must not block it.
    ASSERT_TRUE(source.TryTakeTurnResult(5, 2, taken));
    EXPECT_EQ(taken.shotIndex, 2);
    EXPECT_FALSE(source.HasTurnResult(5, 1));  // older than the one taken: dropped
    EXPECT_TRUE(source.HasTurnResult(6, 1));
    source.Clear();
    EXPECT_FALSE(source.HasTurnResult(6, 1));
}

}  // namespace Vorlane::Match::Runtime
