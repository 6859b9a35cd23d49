#pragma once
// Internals of PhysicsWorld, for the Physics*.cpp files only.

#include <btBulletCollisionCommon.h>
#include <btBulletDynamicsCommon.h>

#include <memory>
#include <utility>
#include <vector>

#include "engine/PhysicsForm.h"
#include "engine/PhysicsWorld.h"
#include "engine/SceneObject.h"

namespace Vorlane {

inline btVector3 ToBullet(Vec3 v) {
    return {v.x, v.y, v.z};
}
inline btQuaternion ToBullet(Quat q) {
    return {q.x, q.y, q.z, q.w};
}
inline Vec3 FromBullet(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}
inline Quat FromBullet(const btQuaternion& q) {
    return Quat(q.w(), q.x(), q.y(), q.z());
}

struct ColliderEntry;
struct BodyEntry;

/// A Bullet object's user data: a body with its colliders, or a single collider.
struct Occupant {
    std::vector<ColliderEntry*> colliders;  // in the order of the compound shape's children
    BodyEntry* body = nullptr;
    uint64_t serial = 0;

    ColliderEntry& At(int child) const {
        return *colliders[colliders.size() > 1 && child >= 0 && child < int(colliders.size()) ? child : 0];
    }
};

struct ColliderEntry {
    Ref<Collider> collider;
    uint64_t id = 0;
    PhysicsWorld::State* world = nullptr;
    BodyEntry* body = nullptr;  // also set for triggers, which aren't part of the body's shape
    bool changed = true;
    uint32_t transformVersion = 0, formVersion = 0;
    Form form;   // in the world; valid while `formVersion` is up to date
    Form built;  // as given to Bullet: relative to the body if part of its shape

    const Form& Now();

    std::unique_ptr<btTriangleMesh> triangles;
    std::unique_ptr<btCollisionShape> shape;
    std::unique_ptr<btCollisionObject> object;  // null while the shape is part of a body's
    Occupant alone;
};

struct BodyEntry {
    Ref<RigidBody> body;
    PhysicsWorld::State* world = nullptr;
    bool changed = true;
    uint32_t transformVersion = 0;
    Vec3 centre{0};  // of mass, relative to the object
    Quat turn = NoTurn;
    btTransform lastPose;
    btVector3 inertia{0, 0, 0};  // for a mass of 1
    bool solved = false;         // already in this inner step's solver list
    float behind = 0;            // seconds by which it was moved back to the moment of contact

    std::unique_ptr<btCompoundShape> compound;
    std::unique_ptr<btRigidBody> bullet;
    Occupant occupant;

    bool Moves() const { return bullet && bullet->getInvMass() > 0; }
};

struct PhysicsWorld::State {
    State();
    ~State();

    // --- colliders and bodies ---
    void Add(Collider& collider);
    void Remove(ColliderEntry& entry);
    void Add(RigidBody& body);
    void Remove(BodyEntry& entry);
    void Forget(const Collider& collider);  // drops its ignored pairs
    void Change(ColliderEntry& entry) { entry.changed = unsettled = true; }
    /// Updates Bullet for colliders and bodies that were added, removed or changed.
    void Settle();
    void SyncTransforms();
    void ApplyMass(BodyEntry& entry);
    void ApplyFreedom(BodyEntry& entry);
    static RigidBody* OwnerOf(const Collider& collider);

    // --- a step ---
    void Step(float seconds);

    using Pair = std::pair<uint64_t, uint64_t>;  // of collider ids, the lower first
    static Pair PairOf(uint64_t a, uint64_t b) { return a < b ? Pair{a, b} : Pair{b, a}; }
    bool Ignores(uint64_t a, uint64_t b) const;

    std::vector<std::shared_ptr<ColliderEntry>> colliders;
    std::vector<std::shared_ptr<BodyEntry>> bodies;
    std::vector<Pair> ignored;  // sorted
    static constexpr Vec3 Gravity{0, -9.81f, 0};
    btContactSolverInfo solving;

private:
    void Settle(ColliderEntry& entry);
    void Settle(BodyEntry& entry);
    void MakeShape(ColliderEntry& entry);
    void StandAlone(ColliderEntry& entry);
    btCollisionShape& JoinShapes(BodyEntry& entry);
    void TakeOut(ColliderEntry& entry);
    void TakeOut(BodyEntry& entry);
    void TakePose(BodyEntry& entry);
    void Follow(ColliderEntry& entry);
    void DropDestroyed();

    void InnerStep(float seconds);
    void PullAndDamp(BodyEntry& entry, float seconds) const;
    void WriteBack();

    // Two Bullet objects that touch in this inner step.
    struct Touching {
        std::pair<uint64_t, uint64_t> order;
        btPersistentManifold* manifold;
        float ago;  // seconds since their surfaces met
    };
    void Gather(float seconds);
    void GatherSolid(btPersistentManifold& manifold, const Occupant& a, const Occupant& b, float seconds);
    void GatherTrigger(const btPersistentManifold& manifold, const Occupant& a, const Occupant& b);
    void Report(const Occupant& a, const Occupant& b, const btManifoldPoint& point, btVector3 speed, size_t before);
    void Solve(float seconds);
    void TakeBackToTouch();
    void RunOn();

    // A pair that began to touch in this step; `a` is notified first.
    struct Began {
        bool trigger;
        std::pair<int, int> order;
        Pair pair;
        Ref<Collider> a, b;
        Vec3 relativeVelocity;  // b − a
        size_t firstPoint = 0, points = 0;
    };
    enum class Meeting { Region, Resting, Sliding, Struck };
    static Meeting MeetingOf(const Occupant& a, const Occupant& b, const btManifoldPoint& point);
    /// True for a new contact: the pair didn't touch before, or lay still until this hit. Adds it to `began`.
    bool Begins(ColliderEntry& a, ColliderEntry& b, Meeting meeting);
    void HandOut();
    void HandOut(const Began& began);
    template <class Call>
    void Tell(Collider& collider, Call call);

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btCollisionWorld world{&dispatcher, &broadphase, &configuration};
    btSequentialImpulseConstraintSolver solver;

    bool unsettled = false;
    uint64_t serials = 0;
    uint32_t steps = 0;

    struct Known {
        Pair pair;
        uint32_t lastStep;
        bool rested = false;  // lay still against each other since the last hit
    };
    std::vector<Known> known;  // pairs that touch now
    // Reused in every step to avoid allocations.
    std::vector<btCollisionObject*> solverBodies;
    std::vector<Touching> touching;
    std::vector<btPersistentManifold*> manifolds;
    std::vector<Began> began;
    std::vector<ContactPoint> points;
    std::vector<Ref<Component>> listeners;
};

}  // namespace Vorlane
