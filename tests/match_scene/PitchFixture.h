/*
 * Gives pitch tests a phone whose world stays in use for the whole test, with shortcuts to its
 * arena, ball and pieces and helpers to add walls and compare places.
 */
#pragma once
#include "match_scene/MatchFixture.h"
#include "match_scene/PionModel.h"

namespace Vorlane::Match::Runtime {

/// The pitch of a match that hasn't started.
class PitchTest : public testing::Test {
protected:
    static constexpr float Height = PionModel::CentreHeight;
    static constexpr int Left = 0, Right = 1;

    PionView& Piece(int id) { return phone.Piece(id); }
    static Vec3 PlaceOf(const Component& thing) { return thing.Object().Position(); }
    static BoxCollider& AddWall(Vec3 centre, Vec3 size) {
        SceneObject& object = Scenes::NewObject("Mur");
        object.SetPosition(centre);
        return object.Add<BoxCollider>(size);
    }
    static void ExpectNear(Vec3 actual, Vec3 expected, float tolerance = 1e-3f) {
        EXPECT_LE(Distance(actual, expected), tolerance)
            << actual.x << ' ' << actual.y << ' ' << actual.z << " instead of " << expected.x << ' ' << expected.y
            << ' ' << expected.z;
    }

    Phone phone;
    // This must follow the phone, whose world it enters, and is released before it. AddWall relies
    // on it, since new objects go into the current world.
    World::Use here{phone.world};
    ArenaSetup& arena = phone.Arena();
    BallView& ball = phone.Ball();
};

}  // namespace Vorlane::Match::Runtime
