/*
 * Tests the geometry of three powers without running a match: the ring of the rock prison, the
 * walls of the stone field and the curve of growing roots. The push functions take a position and
 * return the nearest allowed one, or the same position if it is already outside. Stone centres
 * follow from the numbers in the command alone, and a command that fails Valid yields no centres.
 */
#include "match/PowerGeometry.h"

#include <gtest/gtest.h>

#include <limits>

using namespace Vorlane::Match;

// A valid command. The refusal test spoils a copy of it, so the fields here have to stay within
// the limits.
static PowerCommand StoneField() {
    return {.power = PowerId::StoneField, .stoneSeed = 12345, .stoneHalfX = 10, .stoneHalfZ = 6, .stoneDiameter = 1};
}

TEST(RockPrison, PushesPiecesOutOfItsRing) {
    // The second result is 2.89 times 0.5. The first is 2.89 times 0.05, not 0.02, which agrees
    // with a smallest radius of 0.05.
    EXPECT_FLOAT_EQ(RockPrisonGeometry::OuterRadius(0.02f), 0.1445f);
    EXPECT_FLOAT_EQ(RockPrisonGeometry::OuterRadius(0.5f), 1.445f);
    const AiPoint outside{3, 0};
    EXPECT_EQ(RockPrisonGeometry::PushOutside(outside, {0, 0}, 1, 0.5f, 4), outside);
    // The piece stands straight above the centre, so it moves along z alone, to 1 + 0.5 + 0.08 =
    // 1.58 from the centre.
    const AiPoint pushed = RockPrisonGeometry::PushOutside({1, 0.5f}, {1, 0}, 1, 0.5f, 4);
    EXPECT_FLOAT_EQ(pushed.x, 1);
    EXPECT_FLOAT_EQ(pushed.z, 1.58f);
    // At the very centre there is no direction to push in, so the last argument picks one: 0 gives
    // +x, and each step turns it further. Pieces with different numbers are thus spread out.
    EXPECT_FLOAT_EQ(RockPrisonGeometry::PushOutside({0, 0}, {0, 0}, 1, 0.5f, 0).x, 1.58f);
    EXPECT_LT(RockPrisonGeometry::PushOutside({0, 0}, {0, 0}, 1, 0.5f, 1).x, 0);  // turned by 137.5 degrees
}

TEST(RockPrison, FindsTheNearestFreeSpotAroundIt) {
    const AiPiece piece{.id = 1, .position = {1, 0}};
    auto find = [&](std::vector<AiPiece> others, float half) {
        return RockPrisonGeometry::FindFreeOutside(piece, {0, 0}, 1, others, -half, half, -half, half);
    };
    EXPECT_NEAR(find({}, 6)->x, 1.58f, 1e-5);
    EXPECT_NEAR(find({piece, {.id = 2, .position = {0.5f, 0}}}, 6)->x, 1.58f, 1e-5);  // itself, and one inside the ring
    const AiPiece blocker{.id = 3, .position = {1.6f, 0}};
    const auto beside = find({blocker}, 6);
    ASSERT_TRUE(beside);
    // Two radii of 0.5 and a gap of 0.08. The blocker stands 0.02 from the spot that would
    // otherwise be chosen.
    EXPECT_GE((*beside - blocker.position).Length(), 1.08f);
    // On a pitch that reaches 1 unit each way even the corners are only 1.41 from the centre, less
    // than the 1.58 needed.
    EXPECT_FALSE(find({}, 1));
}

TEST(RockPrison, OfOpponentsEquallyNearTakesTheLowerId) {
    const AiPiece caster{.id = 0, .slot = 0};
    // Piece 1 is nearest but on the caster's side, and piece 6 has the lowest opposing id but is
    // farther away. Pieces 8 and 7 are both 2 units off; 8 comes first in the list, so taking the
    // first one found would fail.
    const std::vector<AiPiece> pieces{caster,
                                      {.id = 1, .slot = 0, .position = {0.5f, 0}},
                                      {.id = 8, .slot = 1, .position = {2, 0}},
                                      {.id = 7, .slot = 1, .position = {0, 2}},
                                      {.id = 6, .slot = 1, .position = {3, 0}}};
    EXPECT_EQ(RockPrisonGeometry::NearestOpponent(pieces, caster)->id, 7);
    EXPECT_EQ(RockPrisonGeometry::NearestOpponent({}, caster), nullptr);
}

// Both phones calculate these numbers themselves: if they differ, the pitches differ.
TEST(StoneField, IsTheSameOnEveryPhone) {
    // Nine significant digits name a float exactly, and the comparison allows no tolerance: a
    // changed order of random draws or of float operations shows up here.
    const std::vector<AiPoint> first{{-0.612201214f, -1.43601048f},
                                     {4.76808834f, -3.40444469f},
                                     {-7.68473387f, 1.74133611f},
                                     {4.39232016f, 3.12891054f}};
    const std::vector<AiPoint> second{{-1.16097116f, -2.33726406f},
                                      {6.39631701f, -3.82655954f},
                                      {-5.66778135f, 2.13083768f},
                                      {7.43127584f, 3.17762923f}};
    EXPECT_EQ(StoneFieldGeometry::Centres(StoneField(), 4), first);
    // The second argument is not the number of stones: 3 also gives four of them, at other places.
    EXPECT_EQ(StoneFieldGeometry::Centres(StoneField(), 3), second);
}

TEST(StoneField, RefusesWhatCannotBeBuilt) {
    // Without this check the refusals below could pass because of some other field.
    EXPECT_TRUE(StoneFieldGeometry::Valid(StoneField()));
    const auto refused = [](auto change) {
        PowerCommand command = StoneField();
        change(command);
        return !StoneFieldGeometry::Valid(command) && StoneFieldGeometry::Centres(command, 4).empty();
    };
    const float nan = std::numeric_limits<float>::quiet_NaN();
    EXPECT_TRUE(refused([](PowerCommand& c) { c.stoneSeed = 0; }));
    EXPECT_TRUE(refused([](PowerCommand& c) { c.stoneHalfX = 2.9f; }));
    EXPECT_TRUE(refused([](PowerCommand& c) { c.stoneDiameter = 1.1f, c.stoneHalfZ = 3; }));
    // A test such as "smaller than the minimum" is false for NaN, so NaN needs to be refused by
    // its own check or by a test for the allowed range.
    EXPECT_TRUE(refused([&](PowerCommand& c) { c.stoneY = nan; }));
    EXPECT_TRUE(refused([&](PowerCommand& c) { c.stoneHalfX = nan; }));
}

TEST(StoneField, PushesPiecesOutOfAWallTheShortWay) {
    const AiPoint outside{1, 0};
    EXPECT_EQ(StoneFieldGeometry::PushOutside(outside, {0, 0}, 1, 0.5f), outside);
    // Half the wall's thickness, the piece's radius and a small gap: 0.805. From the exact middle
    // the push goes to +x, from x = -0.1 to the other side.
    EXPECT_EQ(StoneFieldGeometry::PushOutside({0, 0}, {0, 0}, 1, 0.5f), (AiPoint{0.275f + 0.5f + 0.03f, 0}));
    EXPECT_LT(StoneFieldGeometry::PushOutside({-0.1f, 0}, {0, 0}, 1, 0.5f).x, -0.8f);
    // Near the end of the wall the way out along z is about 0.06, against 0.805 sideways, so the
    // piece leaves past the end.
    EXPECT_NEAR(StoneFieldGeometry::PushOutside({0, -1.8f}, {0, 0}, 1, 0.5f).z, -1.863333f, 1e-5);
}

TEST(Roots, GrowFromTheFeet) {
    const RootGrowthPoint seed = RootGrowthGeometry::Sample(0, 1, 0, 0.5f, 0.2f, 3);
    EXPECT_EQ(seed.thickness, 0);
    EXPECT_FLOAT_EQ(seed.x, 1.68f * 0.5f);
    EXPECT_FLOAT_EQ(seed.y, 0.015f * 0.5f);
    EXPECT_FLOAT_EQ(seed.z, 0);
    // The third argument runs from 0 at the start of the root to 1 at its tip. The tip's height is
    // 0.0075 + 0.0425 + 0.248 = 0.298.
    const RootGrowthPoint tip = RootGrowthGeometry::Sample(0, 1, 1, 0.5f, 0.2f, 0);
    EXPECT_NEAR(tip.y, 0.015f * 0.5f + 0.085f * 0.5f + 1.24f * 0.2f, 1e-5);
}
