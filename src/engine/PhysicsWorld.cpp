/*
 * Runs Bullet in short inner steps and carries positions between it and the engine's objects. A
 * step takes in changed transforms, moves the bodies, writes the transforms back and notifies
 * last, so callbacks run after the simulation is finished. Bodies and colliders live in State,
 * which other engine code reaches through Internals.
 */
#include "engine/PhysicsWorld.h"

#include <algorithm>

#include "engine/PhysicsState.h"
#include "engine/WorldState.h"

namespace Vorlane {

PhysicsWorld::PhysicsWorld() : state(std::make_unique<State>()) {}
// Defined here because the unique_ptr can delete State only where that type is complete.
PhysicsWorld::~PhysicsWorld() = default;

PhysicsWorld& PhysicsWorld::Current() {
    return *World::Current().Internals().physics;
}

void PhysicsWorld::Step(float seconds) {
    state->Step(seconds);
}

/// Enough for the contacts of a full pitch; more are allocated on the heap. Bullet's default pools take 4 MB.
static btDefaultCollisionConstructionInfo SmallPools() {
    btDefaultCollisionConstructionInfo pools;
    pools.m_defaultMaxPersistentManifoldPoolSize = 512;
    pools.m_defaultMaxCollisionAlgorithmPoolSize = 512;
    return pools;
}

PhysicsWorld::State::State() : configuration(SmallPools()) {
    // Bullet then refreshes the bounding boxes of active objects only; an inactive one that is
    // moved needs its box updated explicitly.
    world.setForceUpdateAllAabbs(false);
    solving.m_solverMode = 0;  // no SIMD: its results differ between processors
    SetMaterial({});
    // Separating overlapping bodies must not add speed, so that bounces stay exact.
    solving.m_splitImpulsePenetrationThreshold = 0;
}

PhysicsWorld::State::~State() {
    // Components may outlive this world while a game shuts down.
    for (auto& entry : colliders) RemoveFromBullet(*entry), entry->world = nullptr, entry->body = nullptr;
    for (auto& entry : bodies) RemoveFromBullet(*entry), entry->world = nullptr;
}

void PhysicsWorld::State::SetMaterial(const PhysicsMaterial& m) {
    material = m;
    // Bullet applies no bounce to contacts slower than this.
    solving.m_restitutionVelocityThreshold = m.bounceThreshold;
}

// --- a step ---

void PhysicsWorld::State::Step(float seconds) {
    // Written as a negation so that NaN is rejected too.
    if (!(seconds > 0)) return;
    SyncTransforms();
    // Must be raised before the inner steps: the clean-up after them drops the pairs whose
    // lastStep isn't this number.
    ++steps;
    newContacts.clear();
    points.clear();
    for (int i = 0; i < InnerSteps; ++i) InnerStep(seconds / InnerSteps);
    std::erase_if(touchingPairs, [this](const TouchingPair& k) { return k.lastStep != steps; });
    WriteTransforms();
    Notify();
}

void PhysicsWorld::State::InnerStep(float seconds) {
    for (auto& entry : bodies)
        if (entry->Moves()) ApplyGravityAndDamping(*entry, seconds);
    // Gravity is already in the velocities here, and bodies move only after Solve.
    world.performDiscreteCollisionDetection();
    CollectContacts(seconds);
    if (!collisions.empty()) Solve(seconds);
    for (auto& entry : bodies) {
        if (!entry->Moves()) continue;
        btTransform next;
        entry->bullet->predictIntegratedTransform(seconds, next);
        entry->bullet->proceedToTransform(next);
    }
}

void PhysicsWorld::State::ApplyGravityAndDamping(BodyEntry& entry, float seconds) const {
    const RigidBody& body = *entry.body;
    btRigidBody& bullet = *entry.bullet;
    btVector3 velocity = bullet.getLinearVelocity();
    if (body.useGravity) velocity += ToBullet(Gravity) * bullet.getLinearFactor() * seconds;
    // With an inner step of 0.005 s, a damping of 2 keeps 0.99 of the speed. Above 200 the factor
    // would turn negative and reverse the motion, hence the limit at 0.
    bullet.setLinearVelocity(velocity * std::max(0.0f, 1 - body.linearDamping * seconds));
    bullet.setAngularVelocity(bullet.getAngularVelocity() * std::max(0.0f, 1 - body.angularDamping * seconds));
}

}  // namespace Vorlane
