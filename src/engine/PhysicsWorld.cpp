#include "engine/PhysicsWorld.h"

#include <algorithm>

#include "engine/PhysicsState.h"
#include "engine/WorldState.h"

namespace Vorlane {

PhysicsWorld::PhysicsWorld() : state(std::make_unique<State>()) {}
PhysicsWorld::~PhysicsWorld() = default;

PhysicsWorld& PhysicsWorld::Current() {
    return *World::Current().Internals().physics;
}

void PhysicsWorld::Step(float seconds) {
    state->Step(seconds);
}

/// Room for the contacts of a full pitch; more would be found on the heap. By default Bullet sets 4 MB aside.
static btDefaultCollisionConstructionInfo SmallPools() {
    btDefaultCollisionConstructionInfo pools;
    pools.m_defaultMaxPersistentManifoldPoolSize = 512;
    pools.m_defaultMaxCollisionAlgorithmPoolSize = 512;
    return pools;
}

PhysicsWorld::State::State() : configuration(SmallPools()) {
    world.setForceUpdateAllAabbs(false);
    solving.m_solverMode = 0;  // plain arithmetic: the vector paths differ from one processor to the next
    solving.m_restitutionVelocityThreshold = 0.5f;
    // Pushing bodies apart never turns into speed, so bounces stay exact.
    solving.m_splitImpulsePenetrationThreshold = 0;
}

PhysicsWorld::State::~State() {
    // Components may outlive this world while a game shuts down.
    for (auto& entry : colliders) TakeOut(*entry), entry->world = nullptr, entry->body = nullptr;
    for (auto& entry : bodies) TakeOut(*entry), entry->world = nullptr;
}

// --- a step ---

void PhysicsWorld::State::Step(float seconds) {
    if (!(seconds > 0)) return;
    // A ball at full speed crosses a fifth of its size in a quarter of a step: nothing is passed through, and no
    // continuous detection is needed, which would spoil the bounces.
    constexpr int InnerSteps = 4;
    SyncTransforms();
    ++steps;
    began.clear();
    points.clear();
    for (int i = 0; i < InnerSteps; ++i) InnerStep(seconds / InnerSteps);
    std::erase_if(known, [this](const Known& k) { return k.lastStep != steps; });
    WriteBack();
    HandOut();
}

void PhysicsWorld::State::InnerStep(float seconds) {
    for (auto& entry : bodies)
        if (entry->Moves()) PullAndDamp(*entry, seconds);
    world.performDiscreteCollisionDetection();
    Gather(seconds);
    if (!touching.empty()) Solve(seconds);
    for (auto& entry : bodies) {
        if (!entry->Moves()) continue;
        btTransform next;
        entry->bullet->predictIntegratedTransform(seconds, next);
        entry->bullet->proceedToTransform(next);
    }
}

void PhysicsWorld::State::PullAndDamp(BodyEntry& entry, float seconds) const {
    const RigidBody& body = *entry.body;
    btRigidBody& bullet = *entry.bullet;
    btVector3 velocity = bullet.getLinearVelocity();
    if (body.useGravity) velocity += ToBullet(Gravity) * bullet.getLinearFactor() * seconds;
    bullet.setLinearVelocity(velocity * std::max(0.0f, 1 - body.linearDamping * seconds));
    bullet.setAngularVelocity(bullet.getAngularVelocity() * std::max(0.0f, 1 - body.angularDamping * seconds));
}

}  // namespace Vorlane
