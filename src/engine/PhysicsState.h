#pragma once
// Internals of PhysicsWorld, for the Physics*.cpp files only.

#include <btBulletCollisionCommon.h>
#include <btBulletDynamicsCommon.h>

#include <memory>
#include <utility>
#include <vector>

#include "engine/ColliderShape.h"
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
struct UserData {
    std::vector<ColliderEntry*> colliders;  // in the order of the compound shape's children
    BodyEntry* body = nullptr;
    uint64_t serial = 0;  // for sorting; grows with each new object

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
    uint32_t transformVersion = 0, shapeVersion = 0;
    ColliderShape worldShape;  // as of `shapeVersion`; read it through Now()
    ColliderShape builtShape;  // as given to Bullet: relative to the body if part of its shape

    const ColliderShape& Now();  // the current shape in the world

    std::unique_ptr<btTriangleMesh> triangles;
    std::unique_ptr<btCollisionShape> bulletShape;
    std::unique_ptr<btCollisionObject> object;  // null while the shape is part of a body's
    UserData ownUserData;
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
    float movedBack = 0;         // seconds: while solving, it is where it was at the moment of contact

    std::unique_ptr<btCompoundShape> compound;
    std::unique_ptr<btRigidBody> bullet;
    UserData userData;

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
    void RemoveIgnoredPairs(const Collider& collider);
    void Change(ColliderEntry& entry) { entry.changed = outdated = true; }
    /// Updates Bullet for colliders and bodies that were added, removed or changed.
    void UpdateBullet();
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
    void SetMaterial(const PhysicsMaterial& m);

private:
    void UpdateBullet(ColliderEntry& entry);
    void UpdateBullet(BodyEntry& entry);
    void MakeShape(ColliderEntry& entry);
    void AddAlone(ColliderEntry& entry);
    btCollisionShape& CombineShapes(BodyEntry& entry);
    void RemoveFromBullet(ColliderEntry& entry);
    void RemoveFromBullet(BodyEntry& entry);
    void UpdatePose(BodyEntry& entry);
    void UpdateTransform(ColliderEntry& entry);
    void RemoveDestroyed();

    void InnerStep(float seconds);
    void ApplyGravityAndDamping(BodyEntry& entry, float seconds) const;
    void WriteTransforms();

    // Two Bullet objects that touch in this inner step.
    struct Collision {
        std::pair<uint64_t, uint64_t> order;
        btPersistentManifold* manifold;
        float secondsAgo;  // when their surfaces met
    };
    void CollectContacts(float seconds);
    void CollectSolid(btPersistentManifold& manifold, const UserData& a, const UserData& b, float seconds);
    void CollectTrigger(const btPersistentManifold& manifold, const UserData& a, const UserData& b);
    void AddContactPoint(const UserData& a, const UserData& b, const btManifoldPoint& point, btVector3 speed,
                         size_t firstOfManifold);
    void Solve(float seconds);
    void MoveBackToContact();
    void MoveForward();

    // A pair that began to touch in this step; `a` is notified first.
    struct NewContact {
        bool trigger;
        std::pair<int, int> order;
        Pair pair;
        Ref<Collider> a, b;
        Vec3 relativeVelocity;  // b − a
        size_t firstPoint = 0, points = 0;
    };
    enum class ContactKind { Trigger, Resting, Sliding, Hit };
    static ContactKind KindOf(const UserData& a, const UserData& b, const btManifoldPoint& point);
    /// A contact is new if the pair didn't touch before, or lay still until this hit. True if it was added to
    /// `newContacts`.
    bool AddIfNew(ColliderEntry& a, ColliderEntry& b, ContactKind kind);
    void Notify();
    void Notify(const NewContact& contact);
    template <class Call>
    void CallListeners(Collider& collider, Call call);

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btCollisionWorld world{&dispatcher, &broadphase, &configuration};
    btSequentialImpulseConstraintSolver solver;
    btContactSolverInfo solving;
    PhysicsMaterial material;

    bool outdated = false;
    uint64_t serials = 0;
    uint32_t steps = 0;

    struct TouchingPair {
        Pair pair;
        uint32_t lastStep;
        bool rested = false;  // lay still against each other since the last hit
    };
    std::vector<TouchingPair> touchingPairs;
    // Reused in every step to avoid allocations.
    std::vector<btCollisionObject*> solverBodies;
    std::vector<Collision> collisions;
    std::vector<btPersistentManifold*> manifolds;
    std::vector<NewContact> newContacts;
    std::vector<ContactPoint> points;
    std::vector<Ref<Component>> listeners;
};

}  // namespace Vorlane
