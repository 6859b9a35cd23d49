/*
 * Builds the playable pitch from colliders: straight and rounded walls, two goals with trigger and
 * net, then the pieces, their kick-off markers and the ball. The origin is the centre, x runs from
 * goal to goal and z along the goal mouths, so factors of -1 and 1 mirror one half or corner onto
 * the others. AddPieces and AddBall hand what they create to the ArenaSetup. Goals and arena are
 * filled while inactive and switched on last, so they don't become active half built.
 */
#include "match_scene/PitchModel.h"

#include <cmath>

#include "engine/Physics.h"
#include "match/Pieces.h"
#include "match/Pitch.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallModel.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/PionModel.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

namespace {

// Higher than anything that moves, and deep enough that a piece pressed into a wall is pushed back to its own side.
constexpr float WallHeight = 2, WallDepth = 2;

/// A ball in the net stays there: the net takes most of its speed.
class NetCatch : public Component {
    void OnContact(const Contact& contact) override {
        constexpr float Kept = 0.2f;
        // Pieces that touch the net keep their speed, as they have no BallView. A ball arriving at
        // 10 units a second leaves the contact at 2, and a further contact takes the same share
        // again.
        if (contact.Object().GetInParents<BallView>())
            if (RigidBody* ball = contact.Body()) ball->SetVelocity(ball->Velocity() * Kept);
    }
};

SceneObject& AddWall(SceneObject& borders, Vec3 centre, Vec3 size) {
    SceneObject& wall = borders.AddChild("Bande");
    // PitchCameraFramer finds the walls by this tag, its default, and measures their whole boxes.
    wall.tag = "Border";
    wall.SetLocalPosition(centre);
    wall.Add<BoxCollider>(size);
    return wall;
}

/// A quarter of a circle in short straight walls.
void AddCorner(SceneObject& borders, float side, float end) {
    constexpr int Walls = 6;
    constexpr float Radius = Pitch::CornerRadius, Turn = Pi / 2 / Walls;
    const Vec3 middle{side * (Pitch::HalfLength - Radius), 0, end * (Pitch::HalfWidth - Radius)};
    for (int i = 0; i < Walls; ++i) {
        // A wall covers 90 / 6 = 15 degrees and faces the middle of its share, hence the half:
        // 7.5, 22.5 and so on up to 82.5 degrees.
        const float angle = Turn * (float(i) + 0.5f);
        const Vec3 out{side * std::cos(angle), 0, end * std::sin(angle)};
        // Measured at the outer face, so neighbours meet there without a gap and overlap further
        // in. If Radius + WallDepth were 4, the length would be 8 * tan(7.5°), about 1.05.
        const float length = 2 * (Radius + WallDepth) * std::tan(Turn / 2);
        // Half the depth is added to the radius so that the inner face, not the wall's centre,
        // touches the circle.
        AddWall(borders, middle + out * (Radius + WallDepth / 2), {length, WallHeight, WallDepth})
            .SetLocalRotation(LookAlong(out));
    }
}

void AddBorders(Scene& scene) {
    SceneObject& borders = scene.Add("Bandes");
    constexpr float Half = WallDepth / 2;
    constexpr float Beside = Pitch::HalfWidth - Pitch::GoalHalfWidth;  // the end wall on one side of a goal
    for (float side : {-1.0f, 1.0f}) {
        // One wall depth longer at both ends, which fills the outer corners where it meets the end
        // walls.
        AddWall(borders, {0, 0, side * (Pitch::HalfWidth + Half)},
                {2 * (Pitch::HalfLength + WallDepth), WallHeight, WallDepth});
        for (float end : {-1.0f, 1.0f}) {
            // Leaves the goal mouth open. With a half width of 5 and a goal half width of 2,
            // `Beside` is 3 and the centre 3.5, so the wall reaches from 2 to 5.
            AddWall(borders, {side * (Pitch::HalfLength + Half), 0, end * (Pitch::GoalHalfWidth + Beside / 2)},
                    {WallDepth, WallHeight, Beside});
            AddCorner(borders, side, end);
        }
    }
}

/// The goal that `scoringSlot` attacks.
void AddGoal(Scene& scene, int scoringSlot) {
    constexpr float Depth = Pitch::GoalDepth, HalfMouth = Pitch::GoalHalfWidth, NetWall = 0.5f;
    // Slot 0 attacks towards positive x; its own pieces start at negative x.
    const float side = scoringSlot == 0 ? 1 : -1;
    SceneObject& goal = scene.AddInactive(scoringSlot == 0 ? "But droit" : "But gauche");
    // Half a depth beyond the goal line, so the trigger starts exactly on the line and ends at the
    // back net.
    goal.SetPosition({side * (Pitch::HalfLength + Depth / 2), PionModel::CentreHeight, 0});
    goal.Add<BoxCollider>(Vec3{Depth, WallHeight, 2 * HalfMouth}).SetTrigger(true);
    goal.Add<GoalTrigger>().scoringSlot = scoringSlot;

    SceneObject& cage = goal.AddChild("Cage");
    cage.Add<NetCatch>();
    cage.Add<BoxCollider>(Vec3{NetWall, WallHeight, 2 * (HalfMouth + NetWall)},
                          Vec3{side * (Depth + NetWall) / 2, 0, 0});
    // Set back behind the post: a ball that bounces off the wall in front isn't in the net.
    constexpr float Behind = 0.3f;
    // The shift of half of `Behind` keeps the rear end flush with the back net while the front is
    // shortened. With a depth of 1.5, the side net is 1.2 long and starts 0.3 behind the goal
    // line.
    for (float end : {-1.0f, 1.0f})
        cage.Add<BoxCollider>(Vec3{Depth - Behind, WallHeight, NetWall},
                              Vec3{side * Behind / 2, 0, end * (HalfMouth + NetWall / 2)});
    goal.SetActive(true);
}

void AddPieces(Scene& scene, ArenaSetup& arena) {
    constexpr Vec2 KickOff[]{{-9.2f, 0}, {-5.6f, -2.8f}, {-5.6f, 2.8f}, {-2.2f, -3}, {-2.2f, 3}};
    SceneObject& pieces = scene.Add("Pions");
    SceneObject& markers = scene.Add("Coup d'envoi");
    for (int id = 0; id < Pieces::All; ++id) {
        const int slot = Pieces::SlotOf(id);
        // The table is written for slot 0. For slot 1 only x changes sign: {-5.6, -2.8} becomes
        // {5.6, -2.8}.
        const Vec2 spot = KickOff[Pieces::PlaceOf(id)] * Vec2(slot == 0 ? 1 : -1, 1);
        const Vec3 place{spot.x, PionModel::CentreHeight, spot.y};
        SceneObject& piece = pieces.AddChild("Pion " + std::to_string(id));
        piece.SetPosition(place);
        arena.pions.push_back(&PionModel::Build(piece, id, slot));

        SceneObject& marker = markers.AddChild("Place " + std::to_string(id));
        // A marker of its own keeps the kick-off place after the piece has moved away.
        marker.SetPosition(place);
        (slot == 0 ? arena.spawnPointsSlot0 : arena.spawnPointsSlot1).push_back(&marker);
    }
}

void AddBall(Scene& scene, ArenaSetup& arena) {
    SceneObject& ball = scene.Add("Ballon");
    ball.SetPosition({0, PionModel::CentreHeight, 0});
    arena.ball = &BallModel::Build(ball);
}

}  // namespace

ArenaSetup& PitchModel::Build(Scene& scene) {
    AddBorders(scene);
    for (int slot : {0, 1}) AddGoal(scene, slot);
    SceneObject& object = scene.AddInactive("Arène");
    auto& arena = object.Add<ArenaSetup>();
    AddPieces(scene, arena);
    AddBall(scene, arena);
    object.SetActive(true);
    return arena;
}

bool PitchModel::IsInCorner(Vec3 place) {
    // Both coordinates have to lie beyond the start of the curve; next to a straight wall just one
    // of them does. A place exactly on the limit still counts as straight.
    return std::abs(place.x) > Pitch::HalfLength - Pitch::CornerRadius &&
           std::abs(place.z) > Pitch::HalfWidth - Pitch::CornerRadius;
}

}  // namespace Vorlane::Match::Runtime
