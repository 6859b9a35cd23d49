// Eleven spheres that keep colliding on a closed pitch: our whole physics step compared with Bullet's step alone.

#include <benchmark/benchmark.h>
#include <btBulletDynamicsCommon.h>

#include <array>
#include <cmath>
#include <memory>

#include "engine/Physics.h"
#include "engine/PhysicsWorld.h"
#include "engine/World.h"

namespace Vorlane {

namespace {

// 50 steps of 0.02 s: a new shot each second.
constexpr int Bodies = 11, StepsBetweenShots = 50;
constexpr float HalfLength = 9, HalfWidth = 5, Step = 0.02f;

// The size is the full extent, not half of it.
struct Wall {
    Vec3 centre, size;
};
// The inner faces lie exactly at the pitch's edge: a centre at x = 10 and a thickness of 2 put one
// at x = 9. The end walls reach from z = -7 to 7, as far as the outer faces of the side walls, so
// the corners are closed.
constexpr std::array<Wall, 4> Walls{{{{HalfLength + 1, 0, 0}, {2, 4, 2 * HalfWidth + 4}},
                                     {{-HalfLength - 1, 0, 0}, {2, 4, 2 * HalfWidth + 4}},
                                     {{0, 0, HalfWidth + 1}, {2 * HalfLength + 4, 4, 2}},
                                     {{0, 0, -HalfWidth - 1}, {2 * HalfLength + 4, 4, 2}}}};

// Neighbours are 1.5 apart in x, more than a sphere's diameter of 1, so none overlap at the start.
// Piece 0 is at (-7.5, 0, -2), piece 10 at (7.5, 0, 0).
Vec3 StartOf(int i) {
    return {i * 1.5f - 7.5f, 0, i % 3 * 2.0f - 2};
}
// Always 20 long. The angle depends only on piece and round, so both benchmarks get the same shots
// without random numbers.
Vec3 ShotOf(int i, int round) {
    return Vec3(std::cos(i + round * 0.7f), 0, std::sin(i + round * 0.7f)) * 20.0f;
}

}  // namespace

static void StepOfOurWorld(benchmark::State& state) {
    World world;
    World::Use here(world);
    Physics::SetMaterial({.friction = 0.05f, .bounciness = 0.6f});
    for (const Wall& wall : Walls) {
        SceneObject& object = Scenes::NewObject("Wall");
        object.SetPosition(wall.centre);
        object.Add<BoxCollider>(wall.size);
    }
    std::vector<RigidBody*> bodies;
    for (int i = 0; i < Bodies; ++i) {
        SceneObject& object = Scenes::NewObject("Piece");
        object.SetPosition(StartOf(i));
        object.Add<SphereCollider>(0.5f);
        bodies.push_back(&object.Add<RigidBody>());
        // There is no floor. Without gravity and movement in y, the spheres stay at the height of
        // the walls' centres.
        bodies.back()->SetUseGravity(false);
        bodies.back()->SetFreedom({.moveY = false, .turnX = false, .turnZ = false});
    }
    int steps = 0;
    for (auto _ : state) {
        // steps is already one higher in the division: 1 / 50 gives round 0, 51 / 50 gives round
        // 1.
        if (steps++ % StepsBetweenShots == 0)
            for (int i = 0; i < Bodies; ++i) bodies[i]->SetVelocity(ShotOf(i, steps / StepsBetweenShots));
        PhysicsWorld::Current().Step(Step);
    }
}
BENCHMARK(StepOfOurWorld);

static void StepOfBulletAlone(benchmark::State& state) {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    // The world keeps plain pointers to the four objects above, so they're declared first and
    // outlive it.
    btDiscreteDynamicsWorld world(&dispatcher, &broadphase, &solver, &configuration);
    world.setGravity({0, 0, 0});
    std::vector<std::unique_ptr<btCollisionShape>> shapes;
    std::vector<std::unique_ptr<btRigidBody>> bodies;
    const auto add = [&](std::unique_ptr<btCollisionShape> shape, float mass, Vec3 at) {
        btVector3 inertia(0, 0, 0);
        // A mass of 0 makes a body static in Bullet, and its inertia stays zero.
        if (mass > 0) shape->calculateLocalInertia(mass, inertia);
        auto body = std::make_unique<btRigidBody>(mass, nullptr, shape.get(), inertia);
        body->setWorldTransform(btTransform(btQuaternion::getIdentity(), {at.x, at.y, at.z}));
        // Bullet multiplies the restitutions of two touching bodies by default: 0.6 at a wall,
        // 0.36 between two spheres.
        body->setRestitution(mass > 0 ? 0.6f : 1), body->setFriction(0.3f);
        world.addRigidBody(body.get());
        shapes.push_back(std::move(shape)), bodies.push_back(std::move(body));
    };
    // Bullet's boxes take half extents: a wall of 2 x 4 x 14 becomes 1 x 2 x 7.
    for (const Wall& wall : Walls)
        add(std::make_unique<btBoxShape>(btVector3(wall.size.x, wall.size.y, wall.size.z) / 2), 0, wall.centre);
    for (int i = 0; i < Bodies; ++i) {
        add(std::make_unique<btSphereShape>(0.5f), 1, StartOf(i));
        // A body that falls asleep would make the step cheaper, and setting its velocity wouldn't
        // wake it.
        bodies.back()->setActivationState(DISABLE_DEACTIVATION);
        bodies.back()->setLinearFactor({1, 0, 1}), bodies.back()->setAngularFactor({0, 1, 0});
    }
    int steps = 0;
    for (auto _ : state) {
        if (steps++ % StepsBetweenShots == 0)
            for (int i = 0; i < Bodies; ++i) {
                const Vec3 shot = ShotOf(i, steps / StepsBetweenShots);
                // The walls were added first, so piece 0 is at index 4.
                bodies[Walls.size() + i]->setLinearVelocity({shot.x, shot.y, shot.z});
            }
        // With 0 as the second argument, Bullet simulates exactly the time given, here four times
        // 0.005 s.
        for (int inner = 0; inner < 4; ++inner) world.stepSimulation(Step / 4, 0);
    }
    // The bodies are destroyed before the world, so it has to let go of them first.
    for (auto& body : bodies) world.removeRigidBody(body.get());
}
BENCHMARK(StepOfBulletAlone);

}  // namespace Vorlane
