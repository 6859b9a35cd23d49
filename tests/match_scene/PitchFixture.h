#pragma once
#include <gtest/gtest.h>

#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallModel.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/PionModel.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

/// A pitch without a match: two sides of five, the ball, two goals. Pieces 0 to 4 play from the left.
class PitchTest : public testing::Test {
protected:
    static constexpr float Height = PionModel::CentreHeight;
    static constexpr int Left = 0, Right = 1;

    PitchTest() {
        for (int slot : {Left, Right}) {
            const float side = slot == Left ? -1.0f : 1.0f;
            const Vec3 places[] = {{9.2f, Height, 0}, {5, Height, -3}, {5, Height, 3}, {2, Height, -2}, {2, Height, 2}};
            for (int i = 0; i < 5; ++i) {
                SceneObject& object = Scenes::NewObject("Pion");
                object.SetPosition(places[i] * Vec3(side, 1, 1));
                PionModel::Build(object, slot * 5 + i, slot);
            }
            AddGoal(side, slot == Left ? Right : Left);
        }
        SceneObject& object = Scenes::NewObject("Ballon");
        object.SetPosition({0, Height, 0});
        ball = &BallModel::Build(object);

        SceneObject& pitch = Scenes::NewObject("Terrain de jeu");
        pitch.SetActive(false);
        arena = &pitch.Add<ArenaSetup>();
        for (PionView* piece : Scenes::FindAll<PionView>()) arena->pions.push_back(piece);
        arena->ball = ball;
        pitch.SetActive(true);
    }

    void AddGoal(float side, int scorer) {
        SceneObject& object = Scenes::NewObject("But");
        object.SetPosition({side * 10.5f, Height, 0});
        object.Add<BoxCollider>(Vec3(1, 2, 3)).SetTrigger(true);
        object.Add<GoalTrigger>().scoringSlot = scorer;
    }
    BoxCollider& AddWall(Vec3 centre, Vec3 size, std::string tag = "") {
        SceneObject& object = Scenes::NewObject("Mur");
        object.SetPosition(centre);
        object.tag = std::move(tag);
        return object.Add<BoxCollider>(size);
    }

    PionView& Piece(int id) { return *arena->FindPion(id); }
    static Vec3 PlaceOf(const Component& thing) { return thing.Object().Position(); }
    void Run(float seconds) {
        for (float t = 0; t < seconds; t += 0.02f) world.Step(0.02f);
    }

    World world;
    World::Use here{world};
    ArenaSetup* arena = nullptr;
    BallView* ball = nullptr;
};

inline void ExpectNear(Vec3 actual, Vec3 expected, float tolerance = 1e-3f) {
    EXPECT_NEAR(actual.x, expected.x, tolerance);
    EXPECT_NEAR(actual.y, expected.y, tolerance);
    EXPECT_NEAR(actual.z, expected.z, tolerance);
}

}  // namespace Vorlane::Match::Runtime
