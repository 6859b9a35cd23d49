/*
 * Connects colliders and bodies to the physics world and answers queries about it. Enabling a
 * component adds it to the current world, and disabling takes it out of the world recorded in its
 * entry. Setters store the value in the component and pass it on only if there is an entry, so
 * they also work on disabled components. Queries go through EachSolid, which visits the colliders
 * of the current world one by one.
 */
#include "engine/Physics.h"

#include <algorithm>

#include "engine/PhysicsState.h"
#include "engine/World.h"

namespace Vorlane {

namespace {

PhysicsWorld::State& Here() {
    return PhysicsWorld::Current().Internals();
}

// The handle is untyped, so the cast must name the type that was stored: ColliderEntry for
// colliders, BodyEntry for bodies. An empty handle gives null.
ColliderEntry* EntryOf(const std::shared_ptr<void>& handle) {
    return static_cast<ColliderEntry*>(handle.get());
}
BodyEntry* BodyOf(const std::shared_ptr<void>& handle) {
    return static_cast<BodyEntry*>(handle.get());
}

Vec3 KeepAxes(Vec3 v, bool x, bool y, bool z) {
    return {x ? v.x : 0, y ? v.y : 0, z ? v.z : 0};
}

}  // namespace

// --- colliders ---

void Collider::SetTrigger(bool on) {
    if (trigger == on) return;
    trigger = on;
    ShapeChanged();
}

RigidBody* Collider::Body() const {
    return PhysicsWorld::State::OwnerOf(*this);
}

Bounds Collider::WorldBounds() const {
    return ColliderShape::Of(*this).WorldBounds();
}

Vec3 Collider::ClosestPoint(Vec3 point) const {
    return ColliderShape::Of(*this).ClosestPoint(point);
}

void Collider::ShapeChanged() {
    if (ColliderEntry* entry = EntryOf(handle); entry && entry->world) entry->world->Change(*entry);
}

void Collider::OnEnabled() {
    Here().Add(*this);
}

void Collider::OnDisabled() {
    // Emptied first, so the collider has no entry while it is being removed. The local copy keeps
    // the entry alive until the function ends, even if the world drops its own.
    const std::shared_ptr<void> held = std::move(handle);
    if (ColliderEntry* entry = EntryOf(held); entry && entry->world) entry->world->Remove(*entry);
}

void Collider::OnDestroyed() {
    // Ignored pairs outlast disabling and go only here. When the game shuts down, the world may
    // already be gone, and Here() needs one.
    if (World::Exists()) Here().RemoveIgnoredPairs(*this);
}

// --- bodies ---

void RigidBody::OnEnabled() {
    Here().Add(*this);
}

void RigidBody::OnDisabled() {
    const std::shared_ptr<void> held = std::move(handle);
    if (BodyEntry* entry = BodyOf(held); entry && entry->world) entry->world->Remove(*entry);
    // A body that is enabled again starts at rest.
    velocity = angularVelocity = Vec3(0);
}

void RigidBody::SetMass(float m) {
    // Written as !(m > 0) so that NaN is refused too.
    if (!(m > 0) || !IsFinite(m) || m == mass) return;
    mass = m;
    MassChanged();
}

void RigidBody::MassChanged() {
    if (BodyEntry* entry = BodyOf(handle); entry && entry->world) entry->world->ApplyMass(*entry);
}

void RigidBody::SetVelocity(Vec3 v) {
    if (kinematic || !IsFinite(v)) return;
    // The locked axes are also cleared in the stored value, so that Velocity() agrees with what
    // Bullet receives.
    velocity = v = KeepAxes(v, freedom.moveX, freedom.moveY, freedom.moveZ);
    if (BodyEntry* entry = BodyOf(handle); entry && entry->bullet) entry->bullet->setLinearVelocity(ToBullet(v));
}

void RigidBody::SetAngularVelocity(Vec3 v) {
    if (kinematic || !IsFinite(v)) return;
    angularVelocity = v = KeepAxes(v, freedom.turnX, freedom.turnY, freedom.turnZ);
    if (BodyEntry* entry = BodyOf(handle); entry && entry->bullet) entry->bullet->setAngularVelocity(ToBullet(v));
}

void RigidBody::SetKinematic(bool on) {
    if (kinematic == on) return;
    kinematic = on;
    // Set directly, because SetVelocity ignores calls while the body is kinematic.
    velocity = angularVelocity = Vec3(0);
    MassChanged();
}

void RigidBody::SetFreedom(Freedom f) {
    freedom = f;
    if (BodyEntry* entry = BodyOf(handle); entry && entry->world) entry->world->ApplyFreedom(*entry);
    // Setting the velocities again removes motion along axes that are now locked: (3, 1, 0)
    // becomes (3, 0, 0) without moveY.
    SetVelocity(velocity);
    SetAngularVelocity(angularVelocity);
}

void RigidBody::Teleport(Vec3 position) {
    Teleport(position, Object().Rotation());
}

void RigidBody::Teleport(Vec3 position, Quat rotation) {
    // The dot product stands for all four parts of the rotation: a NaN or infinity in one of them
    // makes it non-finite.
    if (!IsFinite(position) || !IsFinite(glm::dot(rotation, rotation))) return;
    // Only the transform changes here; the body in the simulation follows at the next
    // SyncTransforms or step.
    Object().SetPosition(position);
    Object().SetRotation(rotation);
}

// --- queries ---

namespace {

constexpr int IgnoredByCasts = 2;

// Calls visit for each collider that isn't a trigger, isn't on the ignored layer and has a Bullet
// shape. The visitor must not add or remove colliders, since the loop is still walking their list.
template <class Visit>
void EachSolid(Visit visit) {
    PhysicsWorld::State& state = Here();
    state.UpdateBullet();
    for (auto& entry : state.colliders) {
        Collider& collider = *entry->collider;
        if (collider.IsTrigger() || collider.Object().layer == IgnoredByCasts || !entry->bulletShape) continue;
        visit(collider, entry->Now());
    }
}

}  // namespace

int Physics::SphereCastAll(Vec3 origin, float radius, Vec3 direction, float length, std::span<CastHit> hits) {
    const float size = Length(direction);
    // A zero direction can't be normalised. The negated comparisons also refuse NaN, while an
    // infinite length passes and is cut to Far below.
    if (!(size > 0) || !IsFinite(size) || !IsFinite(origin) || !(length >= 0)) return 0;
    size_t count = 0;
    EachSolid([&](Collider& collider, const ColliderShape& shape) {
        // Dividing by the size makes distances independent of the direction's length: (0, 0, 2)
        // with length 5 reaches 5 units, not 10.
        const auto touch = shape.Sweep(origin, radius, direction / size, std::min(length, Far));
        // Once the span is full, further hits are dropped, even nearer ones, so the caller must
        // leave enough room.
        if (touch && count < hits.size()) hits[count++] = {&collider, touch->distance, touch->point, touch->normal};
    });
    return int(count);
}

std::vector<Collider*> Physics::OverlapSphere(Vec3 centre, float radius) {
    std::vector<Collider*> found;
    EachSolid([&](Collider& collider, const ColliderShape& shape) {
        // The box test cheaply rules out distant colliders. A centre inside the shape is its own
        // closest point, so its distance is 0 and it counts.
        if (shape.WorldBounds().Intersects({centre, Vec3(radius)}) &&
            Distance(shape.ClosestPoint(centre), centre) <= radius)
            found.push_back(&collider);
    });
    return found;
}

std::vector<Collider*> Physics::OverlapBox(Vec3 centre, Vec3 halfExtents) {
    std::vector<Collider*> found;
    EachSolid([&](Collider& collider, const ColliderShape& shape) {
        if (shape.TouchesBox({centre, halfExtents})) found.push_back(&collider);
    });
    return found;
}

void Physics::SetIgnored(Collider& a, Collider& b, bool ignored) {
    auto& pairs = Here().ignored;
    const auto pair = PhysicsWorld::State::PairOf(a.Id(), b.Id());
    // The list stays sorted because a new pair goes in exactly where the binary search ends.
    // Setting the same pair twice changes nothing.
    const auto place = std::lower_bound(pairs.begin(), pairs.end(), pair);
    const bool now = place != pairs.end() && *place == pair;
    if (ignored && !now) pairs.insert(place, pair);
    if (!ignored && now) pairs.erase(place);
}

bool Physics::Ignored(const Collider& a, const Collider& b) {
    return Here().Ignores(a.Id(), b.Id());
}

void Physics::SyncTransforms() {
    Here().SyncTransforms();
}

void Physics::SetMaterial(const PhysicsMaterial& material) {
    Here().SetMaterial(material);
}

}  // namespace Vorlane
