/*
 * Checks which pieces the power commands pick and where they send the displaced ones. A test puts
 * pieces down, asks PowerTargets or BambooThrow for an answer and compares ids, sides and poses. A
 * command carries its displacements as poses, which ExpectRoomForAll puts into effect before it
 * measures.
 */
#include <algorithm>
#include <cmath>

#include "match/PowerGeometry.h"
#include "match_scene/BambooThrow.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/PitchFixture.h"
#include "match_scene/PowerTargets.h"

namespace Vorlane::Match::Runtime {
namespace {

class Targeting : public PitchTest {
protected:
    /// Moves the pieces as the command says, and checks that none overlap or leave the pitch.
    void ExpectRoomForAll(const PowerCommand& command) {
        // The poses are applied before the first check, since a piece may go where another
        // displaced piece has just left.
        for (const PiecePose& pose : command.displaced) phone.Put(pose.pieceId, {pose.x, pose.z});
        for (int a = 0; a < Phone::Pieces; ++a) {
            EXPECT_TRUE(arena.Inside(PlaceOf(Piece(a)), 0.499f)) << a;
            for (int b = 0; b < a; ++b) EXPECT_GE(Distance(PlaceOf(Piece(a)), PlaceOf(Piece(b))), 0.999f) << a << b;
        }
    }
};

TEST_F(Targeting, FindsTheNearestAndTheIntruders) {
    phone.Put(2, {0, 0});
    phone.Put(1, {0, -2});
    phone.Put(3, {0, 2});  // as close as piece 1
    phone.Put(9, {-1, 3});
    // Squared, the offset adds 1e-10 to 9, too little for a float: pieces 7 and 8 tie, as 1 and 3
    // do, and the lower id is expected.
    phone.Put(7, {3, 0.00001f});
    phone.Put(8, {-3, 0});
    EXPECT_EQ(PowerTargets::NearestAlly(&arena, &Piece(2))->pionId, 1);
    EXPECT_EQ(PowerTargets::NearestOpponent(&arena, &Piece(2))->pionId, 7);
    EXPECT_EQ(PowerTargets::DefendedSide(&arena, Left), -1);
    EXPECT_EQ(PowerTargets::DefendedSide(&arena, Right), 1);
    EXPECT_EQ(PowerTargets::OpponentsInOwnHalf(&arena, Left), (std::vector{8, 9}));

    // Sides are read from where the goals stand: at x = 0 there is no side left to defend, and
    // nothing counts as a target.
    for (GoalTrigger* goal : arena.goals) goal->Object().SetPosition({0, Height, 0});
    EXPECT_EQ(PowerTargets::DefendedSide(&arena, Left), 0);
    EXPECT_FALSE(PowerTargets::HasTargets(&arena, &Piece(2)));
    EXPECT_FALSE(PowerTargets::HasTargets(nullptr, nullptr));
}

TEST_F(Targeting, APrisonPushesEverybodyElseOut) {
    phone.Put(9, {8.9f, 5.4f});  // in the corner: half of the ring lies outside
    // The caster and piece 6 both stand 1.1 from piece 9, so both must move, yet only the prisoner
    // is listed as affected.
    phone.Put(2, {8.9f, 4.3f});
    phone.Put(6, {7.8f, 5.4f});
    const PowerCommand command = PowerTargets::PrisonCommand(&arena, &Piece(2), 7);
    ASSERT_EQ(command.power, PowerId::RockPrison);
    EXPECT_EQ(command.turnIndex, 7);
    EXPECT_EQ(command.affected, std::vector{9});
    ASSERT_EQ(command.displaced.size(), 2u);
    for (const PiecePose& pose : command.displaced)
        EXPECT_GE(std::hypot(pose.x - 8.9f, pose.z - 5.4f), command.prisonRadius + 0.5f);
    ExpectRoomForAll(command);
}

TEST_F(Targeting, BambooThrowsNearbyOpponentsToFreeSpots) {
    phone.Put(2, {0, 0});
    phone.Put(6, {0, 0.005f});  // almost exactly on the caster
    phone.Put(7, {1, 0});
    phone.Put(8, {1.9f, 0.6f});
    phone.Put(9, {-1, -1});
    phone.Put(5, {0, 1.2f});  // the keeper, far from its goal
    phone.Put(3, {3.5f, 0});  // a team-mate, where piece 7 would land
    // Thrown straight away from the caster, piece 9 would land 3.5 / √2 = 2.47 out on both axes,
    // inside this wall.
    AddWall({-2.5f, 0, -2.5f}, {1, 2, 1});
    const PowerCommand command = BambooThrow::Command(&arena, &Piece(2), 1);
    ASSERT_EQ(command.power, PowerId::BambooBurst);
    EXPECT_EQ(command.affected, (std::vector{5, 6, 7, 8, 9}));
    for (const PiecePose& pose : command.displaced) {
        EXPECT_GE(std::hypot(pose.x, pose.z), 3.499f);
        EXPECT_FALSE(std::abs(pose.x + 2.5f) < 0.9f && std::abs(pose.z + 2.5f) < 0.9f) << "in the wall";
    }
    ExpectRoomForAll(command);
}

TEST_F(Targeting, BambooSparesAKeeperBeforeItsGoal) {
    Piece(5).role = PlayerRole::Gardien;
    phone.ClearPitch({2, 5});
    phone.Put(2, {8, 0});
    EXPECT_TRUE(BambooThrow::Targets(&arena, &Piece(2)).empty());
    EXPECT_EQ(BambooThrow::Command(&arena, &Piece(2), 1), PowerCommand{});
    // Now 2.1 from the caster and away from its goal, the keeper becomes a target.
    phone.Put(5, {5.9f, 0});
    EXPECT_EQ(BambooThrow::Targets(&arena, &Piece(2)).size(), 1u);
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
