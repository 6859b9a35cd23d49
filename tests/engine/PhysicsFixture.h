/*
 * Gives each physics test its own world and helpers to fill it, then advances the physics alone by
 * fixed steps. The helpers return references to components, from which a test reaches the object
 * and adds more to it. A `Listener` on such an object copies what the callbacks bring, for the
 * test to check after stepping.
 */
#pragma once
#include <gtest/gtest.h>

#include <functional>

#include "engine/Physics.h"
#include "engine/PhysicsWorld.h"
#include "engine/World.h"

namespace Vorlane {

/// An empty physics world: spheres that slide on a plane, and whatever a test adds.
class PhysicsTest : public testing::Test {
protected:
    static constexpr float FixedStep = 0.02f;

    // Set again for each test, so a test that changes the material doesn't affect the next.
    PhysicsTest() { Physics::SetMaterial({.friction = 0, .bounciness = 0.6f}); }

    RigidBody& AddSphere(Vec3 position, Vec3 velocity = Vec3(0), float radius = 0.5f) {
        SceneObject& object = Scenes::NewObject("Sphere");
        object.SetPosition(position);
        object.Add<SphereCollider>(radius);
        auto& body = object.Add<RigidBody>();
        body.SetUseGravity(false);
        body.SetFreedom({.moveY = false, .turnX = false, .turnZ = false});
        body.SetVelocity(velocity);
        return body;
    }
    BoxCollider& AddBox(Vec3 position, Vec3 size) {
        SceneObject& object = Scenes::NewObject("Box");
        object.SetPosition(position);
        return object.Add<BoxCollider>(size);
    }
    BoxCollider& AddTrigger(Vec3 position, Vec3 size) {
        BoxCollider& box = AddBox(position, size);
        box.SetTrigger(true);
        return box;
    }
    void AddWalls(Vec2 half) {
        // With half.x = 9 this wall is centred at 10 and 2 thick, so its inner face lies at 9. The
        // extra 4 of length closes the corners.
        AddBox({half.x + 1, 0, 0}, {2, 4, half.y * 2 + 4});
        AddBox({-half.x - 1, 0, 0}, {2, 4, half.y * 2 + 4});
        AddBox({0, 0, half.y + 1}, {half.x * 2 + 4, 4, 2});
        AddBox({0, 0, -half.y - 1}, {half.x * 2 + 4, 4, 2});
    }
    void Steps(int count) {
        for (int i = 0; i < count; ++i) PhysicsWorld::Current().Step(FixedStep);
    }

    // Declared before `here`, so that it is destroyed after it.
    World world;
    World::Use here{world};
};

/// Records the contacts and triggers that its object receives.
class Listener : public Component {
public:
    struct Heard {
        Collider* other;
        Vec3 relativeVelocity;
        size_t points;
    };
    std::vector<Heard> contacts;
    std::vector<Collider*> triggers;
    std::function<void(const Contact&)> react;

private:
    void OnContact(const Contact& contact) override {
        contacts.push_back({contact.other, contact.relativeVelocity, contact.points.size()});
        // Runs after the recording, so `react` can tell from `contacts.size()` which contact this
        // is.
        if (react) react(contact);
    }
    void OnTrigger(Collider& other) override { triggers.push_back(&other); }
};

}  // namespace Vorlane
