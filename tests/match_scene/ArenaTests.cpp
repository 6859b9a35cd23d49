/*
 * Puts the arena through its paces on a real pitch: who stands where in a side, formations,
 * changing ends, clearing the goals, finding free spots, and replaying results or frames. The
 * tests place pieces by hand, call an arena method, and compare positions or a whole captured pose
 * list. Ids 0 to 4 are the left side and 5 to 9 the right, while -1 stands for the ball in a pose.
 * A formation is read back after ResetTeam, and frames and glides are applied between Freeze and
 * Unfreeze.
 */
#include <algorithm>
#include <limits>

#include "match_scene/PitchFixture.h"
#include "match_scene/PowerTargets.h"

namespace Vorlane::Match::Runtime {
namespace {

using Arena = PitchTest;

std::vector<int> Ids(const std::vector<PionView*>& pieces) {
    std::vector<int> ids;
    for (const PionView* piece : pieces) ids.push_back(piece->pionId);
    return ids;
}

Formation Of(int defenders, int attackers, std::string variant = "") {
    return {defenders, attackers, std::move(variant)};
}

// By x alone piece 4 (-5.606) would come before piece 1 (-5.6). Such a tiny gap must not decide:
// the expected order puts piece 1 (z -2.8) before piece 4 (z 0), so nearly level pieces are
// ordered across the pitch.
TEST_F(Arena, SidesAreOrderedFromTheirOwnGoal) {
    Piece(4).Object().SetPosition({-5.606f, Height, 0});  // practically level with pieces 1 and 2
    arena.SetTeamSize(5);
    arena.SyncSpawnPointsToCurrentPositions();
    EXPECT_EQ(Ids(arena.OrderedTeam(Left)), (std::vector{0, 1, 4, 2, 3}));
    EXPECT_EQ(Ids(arena.OrderedTeam(Right)), (std::vector{5, 6, 7, 8, 9}));
    // An index that is no side gives an empty list instead of an error.
    EXPECT_TRUE(arena.OrderedTeam(2).empty());
}

// SetTeamSize returns the pieces it has just benched, from both sides. A size of 0 is refused
// without benching anyone, which is why size 3 still finds five a side and benches two of each.
TEST_F(Arena, SmallerSidesBenchTheirMostAdvancedPieces) {
    EXPECT_TRUE(arena.SetTeamSize(0).empty());
    EXPECT_EQ(Ids(arena.SetTeamSize(3)), (std::vector{3, 4, 8, 9}));
    EXPECT_EQ(arena.FindPion(3), nullptr);
    // Sets a formation while only three of the side are on the pitch; growing back to five must
    // still give the order 0 to 4.
    arena.ApplyFormation(Left, Of(1, 1));
    EXPECT_TRUE(arena.SetTeamSize(5).empty());
    EXPECT_TRUE(Piece(9).Object().Active());
    EXPECT_EQ(Ids(arena.OrderedTeam(Left)), (std::vector{0, 1, 2, 3, 4}));
}

TEST_F(Arena, FormationsSpreadASideOverTheWidthItWasGiven) {
    // Places are those of pieces 1 to 4, in that order; the keeper is checked apart. The x values
    // are 0.55, 0.18 and 0.06 times the keeper's 9.2. Of(1, 1) names only two of the four outfield
    // pieces, so the two left over go to the third line at -0.552, on the flanks.
    const struct {
        Formation formation;
        std::vector<Vec3> places;
    } cases[] = {
        {Of(2, 2), {{-5.06f, Height, -0.8f}, {-5.06f, Height, 0.8f}, {-1.656f, Height, -3}, {-1.656f, Height, 3}}},
        {Of(0, 4), {{-1.656f, Height, -3}, {-1.656f, Height, -0.8f}, {-1.656f, Height, 0.8f}, {-1.656f, Height, 3}}},
        {Of(1, 1), {{-5.06f, Height, 0}, {-1.656f, Height, 0}, {-0.552f, Height, -3}, {-0.552f, Height, 3}}},
        {Of(3, 1), {{-5.06f, Height, -3}, {-5.06f, Height, 0}, {-5.06f, Height, 3}, {-1.656f, Height, 0}}},
    };
    for (const auto& [formation, places] : cases) {
        arena.ApplyFormation(Left, formation);
        arena.ResetTeam(Left);
        ExpectNear(PlaceOf(Piece(0)), {-9.2f, Height, 0});
        for (int i = 0; i < 4; ++i) ExpectNear(PlaceOf(Piece(i + 1)), places[size_t(i)]);
    }
}

// The number of earlier line-ups may differ between phones, but the positions must be the same.
TEST_F(Arena, AFormationDoesNotDependOnThoseBefore) {
    for (const char* variant : {"B", "C"}) {
        arena.ApplyFormation(Left, Of(2, 2, variant));
        arena.ResetTeam(Left);
        const TurnResult once = arena.CaptureTurnResult(1, -1, -1);
        // Ends with the variant under test, so that the same formation is in force as for `once`
        // and only the history differs.
        for (const char* other : {"B", "C", variant}) arena.ApplyFormation(Left, Of(2, 2, other));
        arena.ResetTeam(Left);
        // Compared exactly, without a tolerance: a rounding error that grew with each formation
        // would show here.
        EXPECT_EQ(arena.CaptureTurnResult(1, -1, -1).poses, once.poses) << variant;
    }
}

// Changing ends flips x and leaves z alone: piece 1 goes from (-5.6, -2.8) to (5.6, -2.8).
// DefendedSide is the sign of x at the defended goal. The order still starts at the side's own
// goal, so piece 0 stays first, and a second swap must restore the poses exactly.
TEST_F(Arena, ChangingEndsMirrorsPiecesAndGoals) {
    const TurnResult before = arena.CaptureTurnResult(1, -1, -1);
    arena.SwapSides();
    ExpectNear(PlaceOf(Piece(1)), {5.6f, Height, -2.8f});
    EXPECT_EQ(PowerTargets::DefendedSide(&arena, Left), 1);
    EXPECT_EQ(Ids(arena.OrderedTeam(Left)).front(), 0);
    arena.SwapSides();
    EXPECT_EQ(arena.CaptureTurnResult(1, -1, -1).poses, before.poses);
    EXPECT_EQ(PowerTargets::DefendedSide(&arena, Left), -1);
}

TEST_F(Arena, PiecesLeaveTheGoalForAFreeSpot) {
    Piece(0).Place({-10.2f, Height, 1});
    // The return value is the number of pieces moved. The second call gives 0, because the spot
    // chosen by the first is itself outside the goal zone.
    EXPECT_EQ(arena.EvictPionsFromGoals(0.7f), 1);
    ExpectNear(PlaceOf(Piece(0)), {-2.65f + PionModel::Radius, Height, 1}, 0.01f);
    EXPECT_EQ(arena.EvictPionsFromGoals(0.7f), 0);

    Piece(1).Place({-10.2f, Height, 1});  // its free spot is taken by the first piece
    EXPECT_EQ(arena.EvictPionsFromGoals(0.7f), 1);
    EXPECT_GE(Distance(PlaceOf(Piece(0)), PlaceOf(Piece(1))), 1);
    EXPECT_TRUE(arena.Inside(PlaceOf(Piece(1)), 0.5f));
}

TEST_F(Arena, KeepersGuardTheirGoalAfterASave) {
    Piece(0).role = PlayerRole::Gardien;
    // At -9.8 the keeper may stay. At -10.3 he is too deep and is put at -9.2 before his goal;
    // found in the opponent's goal at 10.3, he goes to that same place at his own end.
    const struct { float keeper, after; } cases[] = {{-9.8f, -9.8f}, {-10.3f, -9.2f}, {10.3f, -9.2f}};
    for (const auto& [keeper, after] : cases) {
        Piece(0).Place({keeper, Height, 0.4f});
        // A case whose place doesn't change must also count nobody as moved.
        EXPECT_EQ(arena.EvictPionsFromGoals(0.7f), int(keeper != after));
        EXPECT_NEAR(PlaceOf(Piece(0)).x, after, 0.01f);
    }
}

/// Outside the pitch, in a round corner, and far away.
TEST_F(Arena, NobodyIsPutOnASpotThatWasRefused) {
    const Collider& shape = *ball.Get<Collider>();
    for (Vec3 wanted : {Vec3(-11, Height, 6.8f), Vec3(-9.9f, Height, 5.9f), Vec3(40, Height, 0)})
        for (bool far : {false, true}) {
            // With `far`, every spot within 6 of the wanted one is refused, so the search can't
            // settle for the nearest free place and has to go on until the caller agrees.
            const auto allowed = [&](Vec3 spot) { return !far || Distance(spot, wanted) > 6; };
            const Vec3 spot = arena.FreeSpotOnPitch(shape, wanted, allowed);
            EXPECT_TRUE(allowed(spot));
            EXPECT_TRUE(arena.Inside(spot, 0.3f)) << spot.x << ' ' << spot.z;
        }
}

TEST_F(Arena, StraysComeBackWhereThereIsRoom) {
    Piece(6).Place({0.2f, Height, 0});
    // The ball has fallen through the ground at the centre, where piece 6 nearly stands. It has to
    // come back at the right height, but at least 0.8 from that piece.
    ball.Object().SetPosition({0, -6, 0});
    Piece(1).Object().SetPosition({10.8f, Height, 3});  // pushed through the end wall
    arena.ReturnStrayPiecesInside();
    ExpectNear(PlaceOf(Piece(1)), {-5.6f, Height, -2.8f});
    EXPECT_GE(Distance(PlaceOf(ball), PlaceOf(Piece(6))), 0.8f);
    EXPECT_EQ(PlaceOf(ball).y, Height);
}

TEST_F(Arena, ResultsMoveOnlyWhoIsOnThePitch) {
    arena.SetTeamSize(4);
    TurnResult result;
    const float nowhere = std::numeric_limits<float>::quiet_NaN();
    // Only the first two poses may have an effect: the ball's and piece 0's. Piece 1 has a
    // coordinate that is not a number, piece 4 is on the bench, and 77 is nobody's id; each is
    // skipped without spoiling the others.
    result.poses = {{-1, 1, Height, 1}, {0, -8, Height, 2}, {1, nowhere, Height, 0}, {4, 0, Height, 0}, {77, 0, 0, 0}};
    // A benched piece is inactive and FindPion doesn't return it, so it is looked up among the
    // inactive ones too.
    PionView* benched = Scenes::FindAll<PionView>(Include::Inactive)[4];
    // The result must also stop a piece that was still moving, not just relocate it.
    Piece(0).Body()->SetVelocity({3, 0, 0});
    arena.ApplyTurnResult(result);
    ExpectNear(PlaceOf(ball), {1, Height, 1});
    ExpectNear(PlaceOf(Piece(0)), {-8, Height, 2});
    EXPECT_TRUE(arena.AreAllPiecesStopped(0));
    ExpectNear(PlaceOf(Piece(1)), {-5.6f, Height, -2.8f});
    ExpectNear(PlaceOf(*benched), {-2.2f, Height, 3});
}

TEST_F(Arena, AFrozenPitchIsMovedByHandAndComesBackToLife) {
    Piece(0).Body()->SetVelocity({3, 0, 0});
    ball.HoldIfStopped({BallOutcome::Stopped, {0, Height, 1}});  // the ball is held now, but has to roll again later
    arena.Freeze();
    // Freezing twice must still be undone by a single Unfreeze. If the second call took the frozen
    // state for the normal one, the bodies would stay kinematic.
    arena.Freeze();
    phone.Run(0.1f);
    ExpectNear(PlaceOf(Piece(0)), {-9.2f, Height, 0});

    TurnFrame from, to;
    from.poses = {{0, 0, Height, 0}};
    // Piece 0 is in both frames and is blended: a quarter of the way from (0, 0) to (4, 2) is (1,
    // 0.5). The ball is only in the later frame, so there is nothing to blend from and it goes
    // straight to (5, 5).
    to.poses = {{0, 4, Height, 2}, {-1, 5, Height, 5}};
    arena.ApplyFrames(&from, to, 0.25f);
    ExpectNear(PlaceOf(Piece(0)), {1, Height, 0.5f});
    ExpectNear(PlaceOf(ball), {5, Height, 5});
    arena.ApplyFrames(&from, to, 1);
    ExpectNear(PlaceOf(Piece(0)), {4, Height, 2});

    TurnResult result;
    result.poses = {{0, 8, Height, 2}};
    // The glide starts where the last frame left the piece, at x = 4. Half of the way to 8 is 6,
    // and a value past the end stops at the target.
    arena.BeginGlide(result);
    arena.UpdateGlide(0.5f);
    ExpectNear(PlaceOf(Piece(0)), {6, Height, 2});
    arena.UpdateGlide(7);
    ExpectNear(PlaceOf(Piece(0)), {8, Height, 2});
    arena.Unfreeze();

    EXPECT_FALSE(arena.IsFrozen());
    for (const RigidBody* body : {Piece(0).Body(), ball.Body()}) {
        EXPECT_FALSE(body->Kinematic());
        EXPECT_EQ(body->Detection(), CollisionDetection::Discrete);
        // The speed of 3 that piece 0 had before the freeze is not given back.
        EXPECT_EQ(Length(body->Velocity()), 0);
    }
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
