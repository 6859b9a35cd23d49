/*
 * Checks that a seed fixes the sequence, that ranges keep to their bounds, and that random
 * directions favour no side. The seeds are fixed, so the statistical limits cannot fail by chance.
 */
#include "base/Random.h"

#include <gtest/gtest.h>

#include <array>
#include <climits>

using namespace Vorlane;

TEST(Random, GivesTheSameNumbersOnEveryMachine) {
    Random random(1);
    // Any change to the algorithm breaks these values, and with them whatever relies on equal
    // seeds giving equal results.
    EXPECT_EQ(random.Next(), 0x910a2decu);
    EXPECT_EQ(random.Next(), 0xbeeb8da1u);
    Random::SeedShared(7);
    const uint32_t first = Random::Shared().Next();
    Random::SeedShared(7);
    EXPECT_EQ(Random::Shared().Next(), first);
}

TEST(Random, RangesKeepTheirBounds) {
    Random random(3);
    std::array<int, 3> seen{};
    for (int i = 0; i < 3000; ++i) {
        const int n = random.Range(-1, 2);
        // The upper bound is excluded, so only -1, 0 and 1 may appear, each about 1000 times in
        // 3000 draws.
        ASSERT_TRUE(n >= -1 && n < 2);
        ++seen[size_t(n + 1)];
        const float f = random.Value();
        ASSERT_TRUE(f >= 0 && f < 1);
        random.Range(INT_MIN, INT_MAX);  // the largest range must not overflow
    }
    for (int count : seen) EXPECT_NEAR(count, 1000, 150);
    EXPECT_EQ(random.Range(4, 4), 4);
    // An empty or reversed range gives its first bound.
    EXPECT_EQ(random.Range(4, -4), 4);
}

TEST(Random, DirectionsAreUniform) {
    Random random(5);
    Vec3 onSphere(0), inSphere(0), turned(0);
    constexpr int draws = 4000;
    for (int i = 0; i < draws; ++i) {
        const Vec3 on = random.OnUnitSphere(), in = random.InUnitSphere();
        const Quat turn = random.Rotation();
        ASSERT_NEAR(Length(on), 1, 1e-5f);
        ASSERT_LE(Length(in), 1.0f);
        ASSERT_NEAR(glm::length(turn), 1, 1e-5f);
        onSphere += on, inSphere += in, turned += turn * Forward;
    }
    // Even directions cancel out: the mean of 4000 has a length of about 0.016, well below the
    // limit.
    for (Vec3 sum : {onSphere, inSphere, turned}) EXPECT_LT(Length(sum) / draws, 0.05f);
}
