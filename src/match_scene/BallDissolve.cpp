/*
 * Moves the ball behind a short animation that Run plays step by step. Burst hides the visual and
 * creates cubes that fly out from the old place; the ball is moved during the pause, and the cubes
 * then gather at the new place until Reform shows the visual again. Burst also saves the enabled
 * renderers and the scale, which Reform and Finish need to undo its changes. The normal end and an
 * early one both go through Finish, which leaves the ball at its destination. The component's
 * presence in the scene marks a dissolve as running.
 */
#include "match_scene/BallDissolve.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Random.h"
#include "engine/Time.h"
#include "match_scene/BallView.h"
#include "match_scene/Sliding.h"
#include "ui/SoundManager.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr int Shards = 22;
constexpr float BreakSeconds = 0.42f, PauseSeconds = 0.12f, FormSeconds = 0.46f, PopSeconds = 0.22f;
// For a ball of radius 0.3, the shards start to gather from 1.5 units away.
constexpr float GatherRadius = 5;  // in radii of the ball, as every distance here
constexpr float ShardSize = 0.5f;

}  // namespace

bool BallDissolve::InProgress() {
    return Scenes::FindFirst<BallDissolve>() != nullptr;
}

void BallDissolve::Play(Component& host, BallView& ball, Vec3 destination) {
    if (InProgress() || !host.Object().Active()) return ball.MoveAside(destination);
    auto& dissolve = host.AddSibling<BallDissolve>();
    dissolve.ball = ball;
    dissolve.destination = destination;
    dissolve.running = true;
    dissolve.Run();
}

void BallDissolve::Cancel() {
    if (auto* dissolve = Scenes::FindFirst<BallDissolve>()) dissolve->Finish();
}

Routine BallDissolve::Run() {
    Burst();
    co_await AnimateScaled(BreakSeconds, [this](float k) {
        // At k = 1 the shards are 0.6 + 5 * 0.5 = 3.1 radii out and have shrunk to nothing.
        SpreadShards(origin, 0.6f + k * GatherRadius * 0.5f, 1 - k, {180, 240, 0});
    });
    co_await Seconds(PauseSeconds);

    // The jump is not seen, because the ball's renderers stay off until Reform.
    if (ball) ball->MoveAside(destination);
    // Raises the directions so that the shards gather from higher up: a y of 0.2 becomes 0.46.
    for (Shard& shard : shards) shard.direction.y = std::abs(shard.direction.y) * 0.8f + 0.3f;
    co_await AnimateScaled(FormSeconds, [this](float k) {
        const float eased = EaseOut(k);
        SpreadShards(destination, GatherRadius * (1 - eased), eased, {240, 180, 0});
    });

    Reform();
    SoundManager::Here().PlaySFX("turn", 1.1f, 1);
    co_await AnimateScaled(PopSeconds, [this](float k) {
        // The sine is 0 at both ends, so the visual swells to 1.35 times its size halfway and
        // returns to its rest scale.
        if (visual) visual->SetLocalScale(restScale * (1 + 0.35f * std::sin(Pi * k)));
    });
    Finish();
}

void BallDissolve::Burst() {
    SoundManager::Here().PlaySFX("whistle_start", 1, 0.7f);
    ball->Release();
    if (RigidBody* body = ball->Body()) {
        Sliding::Stop(*body);
        // Kinematic until Finish, so that no collision pushes the hidden ball.
        body->SetKinematic(true);
    }
    visual = ball->visualRoot ? ball->visualRoot.Get() : &ball->Object();
    restScale = visual->LocalScale();
    radius = std::max(0.05f, visual->WorldScale().x * 0.5f);
    origin = ball->Object().Position();

    std::shared_ptr<Material> material;
    for (Renderer* renderer : visual->GetAllInChildren<Renderer>(Include::Inactive)) {
        // Renderers that were already off are not recorded, or Reform would switch them on.
        if (!renderer->Enabled()) continue;
        if (!material) material = renderer->MainMaterial();
        renderer->SetEnabled(false);
        hidden.push_back(renderer);
    }
    const auto cube = Mesh::Box(Vec3(1));
    for (int i = 0; i < Shards; ++i) {
        SceneObject& object = Scenes::NewObject("Eclat");
        auto& renderer = object.Add<MeshRenderer>(cube, material);
        renderer.castShadows = renderer.receiveShadows = false;
        object.SetRotation(Random::Shared().Rotation());
        Vec3 direction = Random::Shared().OnUnitSphere();
        direction.y = std::abs(direction.y) * 0.6f + 0.2f;  // nothing flies into the ground
        shards.push_back({object, direction});
    }
    SoundManager::Here().PlaySFX("hit_ball", 0.6f, 0.9f);
}

void BallDissolve::SpreadShards(Vec3 centre, float distance, float size, Vec3 degreesPerSecond) {
    const Vec3 turned = degreesPerSecond * Time::Delta();
    for (const Shard& shard : shards) {
        if (!shard.object) continue;
        shard.object->SetPosition(centre + shard.direction * (radius * distance));
        shard.object->SetLocalScale(radius * ShardSize * size);
        shard.object->SetRotation(shard.object->Rotation() * Euler(turned.x, turned.y, turned.z));
    }
}

void BallDissolve::Reform() {
    for (const Shard& shard : shards)
        if (shard.object) shard.object->Destroy();
    // Emptying both lists makes a second call harmless: Run calls Reform, and Finish calls it
    // again.
    shards.clear();
    for (Renderer* renderer : hidden)
        if (renderer) renderer->SetEnabled(true);
    hidden.clear();
}

void BallDissolve::Finish() {
    // Reset first, so that an OnDisabled caused by Destroy does not finish a second time.
    running = false;
    Reform();
    if (visual) visual->SetLocalScale(restScale);
    if (ball) {
        if (RigidBody* body = ball->Body()) body->SetKinematic(false);
        // After a cancel this may be the first time the ball reaches its destination; after a full
        // run it is already there.
        ball->MoveAside(destination);
    }
    Destroy();
}

/// Cancelled early: the ball must be playable again, and shots must no longer wait.
void BallDissolve::OnDisabled() {
    if (running) Finish();
}

}  // namespace Vorlane::Match::Runtime
