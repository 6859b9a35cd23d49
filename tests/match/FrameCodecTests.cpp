/*
 * Checks the codec that sends the poses and impacts of a shot as whole millimetres. Encoder and
 * decoder each remember the shot in progress, because frames between keyframes carry only the
 * pieces that moved. Both must therefore see the same frames in order, and a refused frame must
 * leave that memory as it was.
 */
#include "match/FrameCodec.h"

#include <gtest/gtest.h>

#include <limits>

using namespace Vorlane;
using namespace Vorlane::Match;

static TurnFrame Frame(int shot, std::vector<PiecePose> poses) {
    return {.shotIndex = shot, .turnIndex = 4, .poses = std::move(poses)};
}

TEST(FrameCodec, RoundsHalfToEven) {
    // 0.0625 and 0.1875 are exact in binary, so they give true halves: 62.5 goes down to 62 and
    // 187.5 up to 188.
    for (auto [units, mm] : {std::pair{0.0625f, 62}, {0.1875f, 188}, {-0.0625f, -62}, {1.234f, 1234}})
        EXPECT_EQ(FrameQuantizer::Mm(units), mm) << units;
    EXPECT_EQ(FrameQuantizer::FromMm(1234), 1.234f);
}

TEST(FrameCodec, AFrameComesThroughTheWireWhole) {
    // These values have at most three decimals, so rounding to millimetres loses nothing and the
    // frames can be compared exactly.
    TurnFrame sent = Frame(2, {{-1, 0.125f, 0.3f, -4.5f}, {3, 9.999f, 0, 6}});
    sent.t = 1.25f;
    sent.moabiTriggeredMask = 2;
    sent.sanctuaryBrokenMask = 1;
    sent.rockSphere = sent.rockSphereBroken = true;
    sent.impacts = {{3, 1.2f, 1, 2, 3, 0, -1, 0.5f, 0.75f, true, false}};

    const auto wire = FromJson<CompactFrame>(ToJson(*FrameEncoder().Encode(sent)));
    ASSERT_TRUE(wire);
    EXPECT_EQ(FrameDecoder().Decode(*wire), sent);

    sent.impacts[0].involvesBall = false;
    sent.impacts[0].involvesScenery = true;  // never sent
    const auto received = FrameDecoder().Decode(*FrameEncoder().Encode(sent));
    EXPECT_FALSE(received->impacts[0].involvesBall || received->impacts[0].involvesScenery);
}

TEST(FrameCodec, BetweenKeyframesOnlyMovedPiecesTravel) {
    FrameEncoder encoder;
    FrameDecoder decoder;
    for (int n = 0; n <= 20; ++n) {
        // Piece 0 stands still, piece 1 moves 250 mm a frame, and piece -1 trembles by 0.1 mm,
        // which rounds to no movement.
        const TurnFrame sent =
            Frame(1, {{0, 1, 0, 0}, {1, 0.25f * float(n), 0, 0}, {-1, 0.0001f * float(n % 2), 0, 0}});
        const CompactFrame wire = *encoder.Encode(sent);
        EXPECT_EQ(wire.k, n % 10 == 0) << n;
        // A pose takes four numbers: three poses make 12 in a keyframe, and the one that moved
        // makes 4 in between.
        EXPECT_EQ(wire.p.size(), n % 10 == 0 ? 12u : 4u) << n;
        const auto received = decoder.Decode(wire);
        ASSERT_EQ(received->poses.size(), 3u);
        EXPECT_EQ(received->poses[1], sent.poses[1]);
    }
    // A new shot starts with a keyframe, whatever the count, and the decoder then forgets the
    // pieces of the shot before.
    EXPECT_EQ(encoder.Encode(Frame(2, {{0, 1, 0, 0}}))->k, 1);
    EXPECT_EQ(decoder.Decode(*encoder.Encode(Frame(3, {{0, 1, 0, 0}})))->poses.size(), 1u);
}

TEST(FrameCodec, IncompleteGroupsAreIgnored) {
    CompactFrame wire;
    // Seven numbers hold one whole pose and three left over, which are dropped.
    wire.p = {1, 1000, 0, 0, 2, 1000, 0};
    wire.h.assign(19, 1);
    const auto frame = FrameDecoder().Decode(wire);
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->poses, (std::vector<PiecePose>{{1, 1, 0, 0}}));
    EXPECT_EQ(frame->impacts.size(), 1u);
}

TEST(FrameCodec, RefusesImpossibleNumbersWithoutSideEffects) {
    FrameEncoder encoder;
    FrameDecoder decoder;
    ASSERT_TRUE(decoder.Decode(*encoder.Encode(Frame(1, {{0, 1, 0, 0}, {1, 2, 0, 0}}))));
    // 1e9 units would be 1e12 mm, far beyond a 32-bit int.
    for (float bad : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), 1e9f})
        EXPECT_FALSE(encoder.Encode(Frame(2, {{0, 0, bad, 0}}))) << bad;
    for (std::vector<int> bad : {std::vector{0, 2000000000, 0, 0}, {-2, 0, 0, 0}, {70000, 0, 0, 0}}) {
        EXPECT_FALSE(decoder.Decode({.i = 9, .p = bad})) << bad[0];
    }
    EXPECT_FALSE(decoder.Decode({.m = 4})) << "a third side";
    const CompactFrame next = *encoder.Encode(Frame(1, {{0, 1, 0, 0}, {1, 3, 0, 0}}));
    // Still not a keyframe: the refused frames of shot 2 did not make the encoder leave shot 1,
    // and the decoder can still apply the difference.
    EXPECT_EQ(next.k, 0);
    EXPECT_EQ(decoder.Decode(next)->poses, (std::vector<PiecePose>{{0, 1, 0, 0}, {1, 3, 0, 0}}));
}
