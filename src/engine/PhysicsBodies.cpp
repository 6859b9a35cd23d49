/*
 * Keeps Bullet's objects in line with the scene's colliders and rigid bodies, and carries poses
 * both ways. A change marks an entry and sets `outdated`; UpdateBullet then rebuilds the marked
 * entries, colliders first, because a rebuilt collider joins its body's list of parts and marks
 * that body in turn. A collider is either a part of its body's shape or a static object of its
 * own. SyncTransforms takes over what the scene moved, WriteTransforms writes back what Bullet
 * moved, and transform versions tell the two apart.
 */
#include <algorithm>

#include "engine/Mesh.h"
#include "engine/PhysicsState.h"

namespace Vorlane {

namespace {

// Collision groups. Static objects are never tested against each other.
enum Group { Still = 1, Moving = 2, Trigger = 4 };

// Bullet tests a pair when each object's group is in the other's mask. Moving gets 1 | 2 | 4 = 7,
// the other two get 2, so a trigger meets neither still objects nor other triggers.
int CollidesWith(int group) {
    return group == Moving ? Still | Moving | Trigger : Moving;
}

// A capsule's height in Bullet is the distance between the centres of its caps: half.x = 0.5 with
// a skin of 0.2 gives a height of 1 and a length of 1.4 over all. With a skin, the first axis
// above zero decides the direction and the others have no effect.
std::unique_ptr<btCollisionShape> BulletShapeOf(const ColliderShape& shape) {
    const Vec3 half = shape.half;
    if (shape.skin <= 0) return std::make_unique<btBoxShape>(ToBullet(half));
    if (half.x > 0) return std::make_unique<btCapsuleShapeX>(shape.skin, half.x * 2);
    if (half.y > 0) return std::make_unique<btCapsuleShape>(shape.skin, half.y * 2);
    if (half.z > 0) return std::make_unique<btCapsuleShapeZ>(shape.skin, half.z * 2);
    return std::make_unique<btSphereShape>(shape.skin);
}

// `half` is the mesh's scale here. Indices that don't fill a triangle are left out: with 7 of them
// the loop runs for i = 0 and 3.
std::unique_ptr<btTriangleMesh> TrianglesOf(const ColliderShape& shape) {
    auto triangles = std::make_unique<btTriangleMesh>();
    for (const auto& part : shape.mesh->parts)
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            const auto corner = [&](size_t k) { return ToBullet(shape.mesh->vertices[part[i + k]] * shape.half); };
            triangles->addTriangle(corner(0), corner(1), corner(2));
        }
    return triangles;
}

ColliderShape RelativeTo(const SceneObject& object, ColliderShape shape) {
    const Quat back = glm::inverse(object.Rotation());
    shape.centre = back * (shape.centre - object.Position());
    shape.turn = back * shape.turn;
    return shape;
}

btTransform PoseOf(const ColliderShape& shape) {
    return btTransform(ToBullet(shape.turn), ToBullet(shape.centre));
}

bool SameSize(const ColliderShape& a, const ColliderShape& b) {
    return glm::distance(a.half, b.half) < 1e-5f && std::abs(a.skin - b.skin) < 1e-5f;
}

// The opposite quaternion is the same rotation, hence the absolute value. The tolerance absorbs
// the rounding in RelativeTo, which could otherwise make the parts of a moving body look shifted.
bool SamePlace(const ColliderShape& a, const ColliderShape& b) {
    return glm::distance(a.centre, b.centre) < 1e-4f && std::abs(glm::dot(a.turn, b.turn)) > 1 - 1e-5f;
}

}  // namespace

// Follows the object's transform version only. Other changes to the collider must go through
// Change(), after which UpdateBullet reads the shape afresh.
const ColliderShape& ColliderEntry::Now() {
    const uint32_t version = collider->Object().TransformVersion();
    if (shapeVersion != version) worldShape = ColliderShape::Of(*collider), shapeVersion = version;
    return worldShape;
}

// --- colliders and bodies ---

void PhysicsWorld::State::Add(Collider& collider) {
    auto entry = std::make_shared<ColliderEntry>();
    entry->collider = collider;
    entry->id = collider.Id();
    entry->world = this;
    entry->ownUserData.colliders = {entry.get()};
    collider.handle = entry;
    colliders.push_back(std::move(entry));
    outdated = true;
}

void PhysicsWorld::State::Remove(ColliderEntry& entry) {
    RemoveFromBullet(entry);
    entry.world = nullptr;
    std::erase_if(touchingPairs,
                  [&](const TouchingPair& k) { return k.pair.first == entry.id || k.pair.second == entry.id; });
    std::erase_if(colliders, [&](const auto& e) { return e.get() == &entry; });
}

void PhysicsWorld::State::Add(RigidBody& body) {
    auto entry = std::make_shared<BodyEntry>();
    entry->body = body;
    entry->world = this;
    entry->userData.body = entry.get();
    body.handle = entry;
    bodies.push_back(std::move(entry));
    for (auto& collider : colliders) collider->changed = true;  // some may belong to it now
    outdated = true;
}

// The colliders are detached while the body entry still exists, as that step writes to it. Marked
// as changed, they then look for an owner again; with `world` set to null, this entry is no longer
// accepted as one.
void PhysicsWorld::State::Remove(BodyEntry& entry) {
    for (auto& collider : colliders)
        if (collider->body == &entry) RemoveFromBullet(*collider), collider->changed = true;
    RemoveFromBullet(entry);
    entry.world = nullptr;
    std::erase_if(bodies, [&](const auto& e) { return e.get() == &entry; });
    outdated = true;
}

// Erasing keeps the order of the rest, so `ignored` stays sorted for the binary search in
// Ignores().
void PhysicsWorld::State::RemoveIgnoredPairs(const Collider& collider) {
    std::erase_if(ignored, [&](Pair p) { return p.first == collider.Id() || p.second == collider.Id(); });
}

RigidBody* PhysicsWorld::State::OwnerOf(const Collider& collider) {
    return collider.Object().GetInParents<RigidBody>();
}

// The body's Bullet object goes too, because its shape uses this collider's shape, which may be
// replaced next. The body is marked, so the next UpdateBullet builds it without this part.
void PhysicsWorld::State::RemoveFromBullet(ColliderEntry& entry) {
    if (entry.object) world.removeCollisionObject(entry.object.get());
    entry.object.reset();
    if (entry.body) {
        RemoveFromBullet(*entry.body);
        entry.body->changed = outdated = true;
        std::erase(entry.body->userData.colliders, &entry);
    }
    entry.body = nullptr;
}

void PhysicsWorld::State::RemoveFromBullet(BodyEntry& entry) {
    if (entry.bullet) world.removeCollisionObject(entry.bullet.get());
    entry.bullet.reset();
}

// Both loops run backwards because Remove() erases from the list being read. The copied shared_ptr
// keeps the entry alive until Remove() has returned.
void PhysicsWorld::State::RemoveDestroyed() {
    // Objects destroyed in this frame must not collide any more, though their OnDisabled hasn't run yet.
    for (size_t i = colliders.size(); i-- > 0;)
        if (!colliders[i]->collider) Remove(*std::shared_ptr(colliders[i]));
    for (size_t i = bodies.size(); i-- > 0;)
        if (!bodies[i]->body) Remove(*std::shared_ptr(bodies[i]));
}

void PhysicsWorld::State::UpdateBullet() {
    RemoveDestroyed();
    if (!outdated) return;
    for (auto& entry : colliders)
        if (entry->changed) UpdateBullet(*entry);
    for (auto& entry : bodies)
        if (entry->changed) UpdateBullet(*entry);
    outdated = false;  // only now: updating a collider sets it again for the collider's body
}

void PhysicsWorld::State::UpdateBullet(ColliderEntry& entry) {
    RemoveFromBullet(entry);
    entry.changed = false;
    const Collider& collider = *entry.collider;
    entry.transformVersion = entry.shapeVersion = collider.Object().TransformVersion();
    entry.worldShape = entry.builtShape = ColliderShape::Of(collider);
    const RigidBody* owner = OwnerOf(collider);
    auto* body = owner ? static_cast<BodyEntry*>(owner->handle.get()) : nullptr;
    entry.body = body && body->world ? body : nullptr;
    MakeShape(entry);
    if (!entry.bulletShape) return;
    // Meshes and triggers below a body stay objects of their own. `entry.body` is set for them all
    // the same, and the contact code uses it to skip touches between a body and its own colliders.
    if (entry.body && !entry.worldShape.mesh && !collider.IsTrigger()) {
        entry.body->userData.colliders.push_back(&entry);
        entry.body->changed = true;
    } else {
        AddAlone(entry);
    }
}

// btBvhTriangleMeshShape doesn't copy the triangles, so the entry has to own them as long as the
// shape, and the old shape is dropped before they are replaced. An empty shape leaves
// `bulletShape` null, which keeps the collider out of Bullet.
void PhysicsWorld::State::MakeShape(ColliderEntry& entry) {
    entry.bulletShape.reset();
    if (entry.worldShape.Empty()) return;
    if (entry.worldShape.mesh) {
        entry.triangles = TrianglesOf(entry.worldShape);
        entry.bulletShape = std::make_unique<btBvhTriangleMeshShape>(entry.triangles.get(), true);
    } else {
        entry.bulletShape = BulletShapeOf(entry.worldShape);
    }
}

void PhysicsWorld::State::AddAlone(ColliderEntry& entry) {
    const bool trigger = entry.collider->IsTrigger();
    entry.ownUserData.serial = ++serials;
    entry.object = std::make_unique<btCollisionObject>();
    entry.object->setCollisionShape(entry.bulletShape.get());
    entry.object->setUserPointer(&entry.ownUserData);
    // With 0 the solver leaves out points whose surfaces are still apart.
    entry.object->setContactProcessingThreshold(0);
    entry.object->setWorldTransform(PoseOf(entry.worldShape));
    if (trigger)
        entry.object->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT |
                                        btCollisionObject::CF_NO_CONTACT_RESPONSE);
    entry.object->forceActivationState(ISLAND_SLEEPING);  // its bounds are only updated when it is moved
    const int group = trigger ? Trigger : Still;
    world.addCollisionObject(entry.object.get(), group, CollidesWith(group));
}

// Built with a mass of 1, so that `inertia` is kept per unit of mass and ApplyMass can scale it. A
// body without colliders gets an empty compound and a mask of 0: it collides with nothing but
// still has a pose and velocities.
void PhysicsWorld::State::UpdateBullet(BodyEntry& entry) {
    RemoveFromBullet(entry);
    entry.changed = false;
    btCollisionShape& shape = CombineShapes(entry);
    const bool solid = !entry.userData.colliders.empty();
    if (solid) shape.calculateLocalInertia(1, entry.inertia);
    entry.bullet = std::make_unique<btRigidBody>(1, nullptr, &shape, entry.inertia);
    entry.bullet->setUserPointer(&entry.userData);
    entry.bullet->setActivationState(DISABLE_DEACTIVATION);
    entry.bullet->setContactProcessingThreshold(0);
    entry.userData.serial = ++serials;
    ApplyMass(entry);
    ApplyFreedom(entry);
    UpdatePose(entry);
    world.addCollisionObject(entry.bullet.get(), Moving, solid ? CollidesWith(Moving) : 0);
}

// The centre of mass is the mean of the parts' centres, weighted by volume: volume 1 at x = 0 and
// volume 3 at x = 4 give 12 / 4 = 3. The children are then placed around it, at -3 and 1, since
// Bullet turns a body about its origin.
btCollisionShape& PhysicsWorld::State::CombineShapes(BodyEntry& entry) {
    const auto& parts = entry.userData.colliders;
    entry.centre = Vec3(0);
    float volume = 0;
    for (ColliderEntry* part : parts) {
        part->builtShape = RelativeTo(entry.body->Object(), part->Now());
        entry.centre += part->builtShape.centre * part->builtShape.Volume();
        volume += part->builtShape.Volume();
    }
    if (volume > 0) entry.centre /= volume;

    // A single shape needs no compound, and two spheres then get Bullet's exact sphere test.
    entry.turn = parts.size() == 1 ? parts[0]->builtShape.turn : NoTurn;
    if (parts.size() == 1) return *parts[0]->bulletShape;
    entry.compound = std::make_unique<btCompoundShape>(true, int(parts.size()));
    for (const ColliderEntry* part : parts) {
        ColliderShape child = part->builtShape;
        child.centre -= entry.centre;
        entry.compound->addChildShape(PoseOf(child), part->bulletShape.get());
    }
    return *entry.compound;
}

void PhysicsWorld::State::ApplyMass(BodyEntry& entry) {
    if (!entry.bullet) return;
    const RigidBody& body = *entry.body;
    // A mass of 0 gives an inverse mass of 0: Moves() is then false and contacts can't push the
    // body. It still gets its velocity below, so it can push others.
    const float mass = body.kinematic ? 0 : body.mass;
    entry.bullet->setMassProps(mass, entry.inertia * mass);
    entry.bullet->updateInertiaTensor();
    const int flags = entry.bullet->getCollisionFlags() & ~btCollisionObject::CF_KINEMATIC_OBJECT;
    entry.bullet->setCollisionFlags(body.kinematic ? flags | btCollisionObject::CF_KINEMATIC_OBJECT : flags);
    entry.bullet->setLinearVelocity(ToBullet(body.velocity));
    entry.bullet->setAngularVelocity(ToBullet(body.angularVelocity));
}

// Each flag becomes 1 or 0, a factor that Bullet applies to impulses. A velocity that the body
// already has along a blocked axis isn't cleared here.
void PhysicsWorld::State::ApplyFreedom(BodyEntry& entry) {
    if (!entry.bullet) return;
    const RigidBody::Freedom& may = entry.body->freedom;
    entry.bullet->setLinearFactor({float(may.moveX), float(may.moveY), float(may.moveZ)});
    entry.bullet->setAngularFactor({float(may.turnX), float(may.turnY), float(may.turnZ)});
}

// --- transforms ---

void PhysicsWorld::State::UpdatePose(BodyEntry& entry) {
    const SceneObject& object = entry.body->Object();
    entry.transformVersion = object.TransformVersion();
    const Vec3 position = object.Position();
    const Quat rotation = object.Rotation();
    if (!IsFinite(position) || !entry.bullet) return;
    // Bullet's origin is the centre of mass: an unturned object at x = 10 with its centre at 3 is
    // placed at 13. WriteTransforms undoes exactly this, so both must change together.
    entry.lastPose = btTransform(ToBullet(rotation * entry.turn), ToBullet(position + rotation * entry.centre));
    entry.bullet->setWorldTransform(entry.lastPose);
    // Drops the old contacts: they would still push the body, and only on the phone where it had them.
    if (auto* proxy = entry.bullet->getBroadphaseHandle())
        world.getPairCache()->cleanProxyFromPairs(proxy, &dispatcher);
}

// Picks the smallest update that is enough. A new owner or size needs a rebuild, a lone object is
// just moved, and a part causes a rebuild only if it moved relative to its body. When the whole
// body moved, UpdatePose has already done the work.
void PhysicsWorld::State::UpdateTransform(ColliderEntry& entry) {
    const SceneObject& object = entry.collider->Object();
    entry.transformVersion = object.TransformVersion();
    const ColliderShape& now = entry.Now();
    const RigidBody* owner = OwnerOf(*entry.collider);
    if (owner != (entry.body ? entry.body->body.Get() : nullptr) || !SameSize(now, entry.builtShape)) {
        entry.changed = outdated = true;
    } else if (entry.object) {
        entry.object->setWorldTransform(PoseOf(now));
        world.updateSingleAabb(entry.object.get());
    } else if (entry.body && !SamePlace(RelativeTo(owner->Object(), now), entry.builtShape)) {
        entry.changed = outdated = true;
    }
}

// The first update drops destroyed entries and builds new ones, so the loops can rely on the Refs.
// The second rebuilds what UpdateTransform has just marked.
void PhysicsWorld::State::SyncTransforms() {
    UpdateBullet();
    for (auto& entry : bodies)
        if (entry->transformVersion != entry->body->Object().TransformVersion()) UpdatePose(*entry);
    for (auto& entry : colliders)
        if (entry->transformVersion != entry->collider->Object().TransformVersion()) UpdateTransform(*entry);
    UpdateBullet();
}

void PhysicsWorld::State::WriteTransforms() {
    for (auto& entry : bodies) {
        if (!entry->Moves()) continue;
        RigidBody& body = *entry->body;
        body.velocity = FromBullet(entry->bullet->getLinearVelocity());
        body.angularVelocity = FromBullet(entry->bullet->getAngularVelocity());
        const btTransform& pose = entry->bullet->getWorldTransform();
        if (pose == entry->lastPose) continue;

        SceneObject& object = body.Object();
        Quat rotation = object.Rotation();
        // The rotation is only written when Bullet has changed it, so that the detour over a
        // matrix adds no rounding to objects that merely slide.
        if (!(pose.getBasis() == entry->lastPose.getBasis())) {
            rotation = FromBullet(pose.getRotation()) * glm::inverse(entry->turn);
            object.SetRotation(rotation);
        }
        object.SetPosition(FromBullet(pose.getOrigin()) - rotation * entry->centre);
        entry->lastPose = pose;
        // Read after the writes above, so the next SyncTransforms doesn't take them for a move by
        // the scene and drop the body's contacts. The parts below need the same; meshes and
        // triggers aren't in that list and are moved by the next sync.
        entry->transformVersion = object.TransformVersion();
        for (ColliderEntry* part : entry->userData.colliders)
            part->transformVersion = part->collider->Object().TransformVersion();
    }
}

}  // namespace Vorlane
