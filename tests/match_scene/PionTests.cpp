/*
 * Plays short scenes on a real pitch to check how pieces collide, how large their bodies are and
 * how they are drawn. The contact tests clear the pitch except for chosen pieces, place them, set
 * a velocity or shoot, and then step the world until something measurable happens. Stability and
 * mass decide those outcomes, so the tests mostly compare results with one another instead of
 * expecting exact speeds. The remaining tests check sizes, portraits, visible movement and texture
 * mapping, the last as plain arithmetic without a world.
 */
#include "match_scene/PionView.h"

#include <set>

#include "match_scene/MatchFixture.h"
#include "match_scene/PionModel.h"
#include "match_scene/PionPaint.h"
#include "match_scene/SmoothMotion.h"

namespace Vorlane::Match::Runtime {

/// The results for both pieces after the left one hits the other at 10 units per second.
static std::pair<float, float> Collide(int strikerStability, int struckStability) {
    Phone phone;
    phone.StartPlay();
    phone.ClearPitch({2, 7});
    phone.Put(2, {-1, 0});
    phone.Put(7, {0.2f, 0});
    // The ball is moved well off the line between the two pieces so that it can't take part in the
    // collision.
    phone.PutBall({5, 5});
    phone.Piece(2).ratings.stability = strikerStability;
    phone.Piece(7).ratings.stability = struckStability;
    phone.Piece(2).Body()->SetVelocity({10, 0, 0});
    // The run ends at the first frame in which the struck piece moves. Running longer would let
    // friction and further contacts change the speeds.
    phone.RunUntil([&] { return phone.Piece(7).IsMoving(0.1f); }, 1);
    return {phone.Piece(2).Body()->Velocity().x, phone.Piece(7).Body()->Velocity().x};
}

TEST(PieceContacts, FirmPiecesPushOnAndLightOnesBounceOff) {
    const auto [evenStriker, evenStruck] = Collide(50, 50);
    const auto [firmStriker, firmStruck] = Collide(99, 50);
    const auto [lightStriker, lightStruck] = Collide(10, 99);
    EXPECT_GT(evenStriker, 0);
    EXPECT_GT(firmStriker, evenStriker + 1);
    EXPECT_NEAR(firmStruck, 10, 2);
    // A negative speed means that the light striker has turned back towards where it came from.
    EXPECT_LT(lightStriker, 0);
    EXPECT_LT(lightStruck, evenStruck - 1);
}

TEST(PieceContacts, AShooterThatStopsDeadOnTheBallHasPlayedIt) {
    Phone phone;
    phone.StartPlay();
    phone.GiveTurnTo(0);
    phone.ClearPitch({2, 7});
    phone.Put(2, {-2, 0});
    phone.PutBall({0, 0});
    PionView& shooter = phone.Piece(2);
    int fouls = 0;
    phone.Rules().FoulCommitted.Add([&](int) { ++fouls; });
    // The shooter has 0.6 times the ball's mass: with a shooter of 3, the ball would weigh 5.
    phone.Ball().Body()->SetMass(shooter.Body()->Mass() / 0.6f);  // heavy enough to stop the shooter
    phone.Shoot(2, {1, 0}, 0.3f);
    ASSERT_TRUE(phone.RunUntil([&] { return !shooter.IsMoving(0.1f); }, 2));
    // The other piece is put in place only after the ball has been played. The shooter is then
    // pushed towards it by hand, along world z, which is y on the pitch.
    phone.Put(7, phone.At(2) + Vec2(0, 1.5f));
    const float before = phone.At(7).y;
    shooter.Body()->SetVelocity({0, 0, 8});
    phone.Settle();
    // The contact must really have happened, or the missing foul below would mean nothing.
    EXPECT_GT(phone.At(7).y, before + 0.1f);
    EXPECT_EQ(fouls, 0);
}

TEST(PieceBody, IsAsWideAsItLooks) {
    World world;
    for (float scale : {1.0f, 2.0f}) {
        SceneObject& object = Scenes::NewObject("Pion");
        object.SetPosition({0, PionModel::CentreHeight, 0});
        object.SetLocalScale(scale);
        const PionView& pion = PionModel::Build(object, 0, 0);
        EXPECT_NEAR(pion.VisualRadius(), PionModel::Radius * scale, 0.01f);
        EXPECT_NEAR(pion.Bounds().extents.x, pion.VisualRadius(), 0.01f);
    }
    SceneObject& object = Scenes::NewObject("Pion");
    object.SetPosition({0, PionModel::CentreHeight, 0});
    // With half its height equal to the height of its centre, the piece stands exactly on the
    // ground.
    EXPECT_NEAR(PionModel::Build(object, 0, 0).VisualHalfHeight(), PionModel::CentreHeight, 0.001f);
}

TEST(PieceLook, NoTwoPiecesOfAMatchShareAFace) {
    Phone phone;
    phone.StartPlay();
    for (int id = 0; id < Phone::Pieces; ++id) {
        LineupSlot slot;
        slot.playerId = id % 2;  // only two different players for all pieces
        phone.Piece(id).ApplyLineup(slot);
    }
    std::set<int> faces;
    // A set drops duplicates, so its size equals the number of pieces only if all portraits
    // differ.
    for (int id = 0; id < Phone::Pieces; ++id) faces.insert(phone.Piece(id).Portrait());
    EXPECT_EQ(faces.size(), size_t(Phone::Pieces));
}

/// After a goal, stones may push a piece that is still on its way to the kick-off.
TEST(PieceLook, SlidesOnFromWhereItIsSeen) {
    Phone phone;
    phone.StartPlay();
    phone.ClearPitch({2});
    phone.Put(2, {-3, 0});
    World::Use here(phone.world);
    SceneObject& piece = phone.Piece(2).Object();
    const Vec3 start = piece.Position();
    phone.Piece(2).Travel(start + Right * 6.0f, 0.5f);
    phone.Run(0.2f);
    // The drawn position is smoothed and can differ from the object's own. The second journey must
    // begin from the drawn one, or the piece would visibly jump.
    const Vec3 seen = SmoothMotion::VisiblePosition(piece);
    phone.Piece(2).Travel(start + Right * 5.0f, 0.5f);
    phone.Step();
    EXPECT_NEAR(SmoothMotion::VisiblePosition(piece).x, seen.x, 0.1f);
}

TEST(PieceLook, SpreadsTheFaceOfAMeshOverThePicture) {
    const Area area{0.25f, 0.5f, 0.5f, 0.25f};
    // The scale is 1 / 0.5 = 2 and 1 / 0.25 = 4, and the offset is -0.25 * 2 = -0.5 and -0.5 * 4 =
    // -2. This maps 0.25 to 0 and 0.75 to 1 across the width.
    EXPECT_EQ(PionPaint::TextureTransform({area}), Vec4(2, 4, -0.5f, -2));
    // Mirroring turns each result u into 1 - u. The scale changes its sign, and the offsets become
    // 1 + 0.5 = 1.5 and 1 + 2 = 3.
    EXPECT_EQ(PionPaint::TextureTransform({area, true, true}), Vec4(-2, -4, 1.5f, 3));
}

}  // namespace Vorlane::Match::Runtime
