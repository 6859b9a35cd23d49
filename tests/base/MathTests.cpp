/*
 * Checks rounding, vectors, smoothing, rotations and boxes, mostly at their edges: halves, zero
 * lengths, directions along the up axis and boxes that just touch.
 */
#include "base/Math.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace Vorlane;

namespace {

void ExpectNear(Vec3 a, Vec3 b) {
    EXPECT_LT(Distance(a, b), 1e-5f) << a.x << ' ' << a.y << ' ' << a.z;
}

}  // namespace

TEST(Rounding, RoundsHalvesAsNamed) {
    struct Case {
        double value;
        int even, away;
    };
    // 0.49999999999999994 is the last double below 0.5; adding 0.5 and rounding down would wrongly
    // give 1. Huge values stop at INT_MAX, and NaN gives 0.
    for (auto [value, even, away] : {Case{0.5, 0, 1},
                                     {1.5, 2, 2},
                                     {2.5, 2, 3},
                                     {-0.5, 0, -1},
                                     {-2.5, -2, -3},
                                     {0.49999999999999994, 0, 0},
                                     {1e300, INT_MAX, INT_MAX},
                                     {std::nan(""), 0, 0}}) {
        EXPECT_EQ(RoundHalfEven(value), even) << value;
        EXPECT_EQ(RoundHalfAway(value), away) << value;
    }
}

TEST(Vectors, TooShortToHaveADirectionBecomeZero) {
    EXPECT_EQ(Normalize(Vec3(0.9e-5f, 0, 0)), Vec3(0));
    EXPECT_EQ(Normalize(Vec3(0, 2e-5f, 0)), Up);
}

TEST(Numbers, AreApproximatelyEqualWithinAMillionth) {
    // The tolerance grows with the values: at 1000 it is about 0.001, so 0.0005 passes and 0.002
    // does not. Near zero almost nothing is left of it.
    EXPECT_TRUE(Approximately(1000, 1000.0005f));
    EXPECT_FALSE(Approximately(1000, 1000.002f));
    EXPECT_TRUE(Approximately(0, 0));
    EXPECT_FALSE(Approximately(0, 1e-30f));
}

TEST(Repeat, StaysBelowItsLength) {
    EXPECT_FLOAT_EQ(Repeat(-0.25f, 1), 0.75f);
    // -1e-9 + 1 rounds to exactly 1 as a float, which would no longer be below the length.
    EXPECT_EQ(Repeat(-1e-9f, 1), 0);
    EXPECT_EQ(Repeat(3, 0), 0);
}

TEST(SmoothDamp, ArrivesWithoutPassingItsTarget) {
    for (float target : {3.0f, -3.0f}) {
        float value = 0, velocity = target * 100;  // starts much too fast
        for (int frame = 0; frame < 200; ++frame) {
            value = SmoothDamp(value, target, velocity, 0.2f, 0.02f);
            // Together with the equality below, this shows that the value stops at the target
            // despite its excessive speed.
            ASSERT_LE(std::abs(value), 3);
        }
        EXPECT_FLOAT_EQ(value, target);
    }
    float velocity = 0;
    // Here x = 2 * 0.1 / 0.2 = 1, and the polynomial 1 + x + 0.48x² + 0.235x³, used in place of
    // e^x, gives 2.715.
    EXPECT_NEAR(SmoothDamp(0, 1, velocity, 0.2f, 0.1f), 1 - 2 / 2.715f, 1e-6f);
    EXPECT_EQ(SmoothDamp(5, 1, velocity, 0.2f, 0), 5);
    velocity = 0;
    // A top speed of 10 over 0.1 seconds allows a way of at most 1.
    EXPECT_LE(SmoothDamp(0, 1000, velocity, 0.5f, 0.1f, 10), 1.0f);
}

TEST(Turns, AreLeftHanded) {
    ExpectNear(TurnAboutY(Forward, 90), Right);
    // The axis has length 7, which must not affect the turn.
    ExpectNear(AngleAxis(90, Up * 7.0f) * Forward, Right);
    ExpectNear(Euler(0, 90, 0) * Forward, Right);
    ExpectNear(Euler(90, 0, 90) * Right, Forward);  // z takes x to y, then x takes y to z
    EXPECT_EQ(AngleAxis(90, Vec3(0)), NoTurn);
}

TEST(LookAlong, FacesEveryDirectionUpright) {
    EXPECT_EQ(LookAlong(Vec3(0)), NoTurn);
    // Up and -Up are the hard cases, because they are parallel to the usual up direction and leave
    // the sideways axis open.
    for (Vec3 way : {Forward, -Forward, Right, -Right, Up, -Up, Vec3(1, 2, -3)}) {
        const Quat turn = LookAlong(way);
        ExpectNear(turn * Forward, Normalize(way));
        EXPECT_GE((turn * Up).y, -1e-5f);
        EXPECT_NEAR((turn * Right).y, 0, 1e-5f);
    }
    ExpectNear(LookAlong(Right, Right) * Forward, Right);
}

TEST(Bounds, TouchAndGrow) {
    Bounds box{Vec3(0), Vec3(1)};
    // The second value is half the size, so these boxes meet exactly at x = 1, and touching
    // counts.
    EXPECT_TRUE(box.Intersects({{2, 0, 0}, Vec3(1)}));
    EXPECT_FALSE(box.Intersects({{2.01f, 0, 0}, Vec3(1)}));
    box.Encapsulate(Vec3(5, 0, 0));
    // Along x the box now reaches from -1 to 5, hence centre 2 and half size 3.
    EXPECT_EQ(box.centre, Vec3(2, 0, 0));
    EXPECT_EQ(box.extents, Vec3(3, 1, 1));
}
