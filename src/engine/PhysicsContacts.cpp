// Contacts: friction and bounce, ignored pairs, and the calls to OnContact and OnTrigger.

#include <algorithm>
#include <limits>
#include <tuple>

#include "engine/PhysicsState.h"
#include "engine/WorldState.h"

namespace Vorlane {

namespace {

constexpr float PartingSpeed = 5;  // most speed at which overlapping bodies are pushed apart, units/s

// A lone collider counts as standing still. Turning is left out, so a body that only spins has no
// speed here.
btVector3 VelocityOf(const UserData& userData) {
    return userData.body ? userData.body->bullet->getLinearVelocity() : btVector3(0, 0, 0);
}

const UserData& UserDataOf(const btCollisionObject* object) {
    return *static_cast<const UserData*>(object->getUserPointer());
}

// A body with a single collider has that collider's shape and not a compound, so plain balls pass
// this test. A sphere that is one part of several doesn't.
bool BothSpheres(const btPersistentManifold& m) {
    return m.getBody0()->getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE &&
           m.getBody1()->getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE;
}

// The cast is valid only after BothSpheres() has returned true.
float RadiusOf(const btCollisionObject* sphere) {
    return static_cast<const btSphereShape*>(sphere->getCollisionShape())->getRadius();
}

float MovedBackOf(const btCollisionObject* object) {
    const BodyEntry* body = UserDataOf(object).body;
    return body ? body->movedBack : 0;
}

/// Seconds since the surfaces of two objects met that move with the relative velocity `speed`.
float SinceTouch(const btPersistentManifold& manifold, const btManifoldPoint& point, btVector3 speed) {
    // Overlap and approach are both negative here: -0.1 / -10 gives 0.01 s. The caller has checked
    // that the objects approach, so the divisor isn't zero.
    if (!BothSpheres(manifold)) return point.getDistance() / speed.dot(point.m_normalWorldOnB);
    const btCollisionObject *a = manifold.getBody0(), *b = manifold.getBody1();
    const btVector3 apart = a->getWorldTransform().getOrigin() - b->getWorldTransform().getOrigin();
    // Finds the time t at which |apart - speed * t| equals the sum of the radii, and takes the
    // later root. A sum of 2, apart 1 and speed -10 on one axis give (-10 + sqrt(100 + 100 * 3)) /
    // 100 = 0.1: one unit further back, the distance was 2.
    const float radii = RadiusOf(a) + RadiusOf(b), along = apart.dot(speed), square = speed.length2();
    return (along + std::sqrt(std::max(0.0f, along * along + square * (radii * radii - apart.length2())))) / square;
}

int OrderOf(const ColliderEntry& entry) {
    return entry.body ? entry.body->body->contactOrder : std::numeric_limits<int>::max();
}

}  // namespace

// --- while stepping ---

bool PhysicsWorld::State::Ignores(uint64_t a, uint64_t b) const {
    return !ignored.empty() && std::binary_search(ignored.begin(), ignored.end(), PairOf(a, b));
}

// An object without contact response makes the pair a trigger. Otherwise at least one side must be
// able to move, which leaves out a kinematic body against a wall.
void PhysicsWorld::State::CollectContacts(float seconds) {
    collisions.clear();
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        if (manifold.getNumContacts() == 0) continue;
        const UserData &a = UserDataOf(manifold.getBody0()), &b = UserDataOf(manifold.getBody1());
        if (!manifold.getBody0()->hasContactResponse() || !manifold.getBody1()->hasContactResponse())
            CollectTrigger(manifold, a, b);
        else if ((a.body && a.body->Moves()) || (b.body && b.body->Moves()))
            CollectSolid(manifold, a, b, seconds);
    }
    // Sorted, because Bullet's order depends on earlier contacts and a shot's result must not.
    std::sort(collisions.begin(), collisions.end(), [](auto& x, auto& y) { return x.order < y.order; });
}

void PhysicsWorld::State::CollectTrigger(const btPersistentManifold& manifold, const UserData& a, const UserData& b) {
    for (int i = 0; i < manifold.getNumContacts(); ++i) {
        const btManifoldPoint& point = manifold.getContactPoint(i);
        ColliderEntry &first = a.At(point.m_index0), &second = b.At(point.m_index1);
        const bool own = first.body && first.body == second.body;
        if (point.getDistance() <= 0 && !own && !Ignores(first.id, second.id))
            AddIfNew(first, second, ContactKind::Trigger);
    }
}

void PhysicsWorld::State::CollectSolid(btPersistentManifold& manifold, const UserData& a, const UserData& b,
                                       float seconds) {
    const btVector3 speed = VelocityOf(a) - VelocityOf(b);
    const size_t firstOfManifold = newContacts.size();
    bool touches = false;
    float secondsAgo = 0;
    // Backwards, because removeContactPoint() fills the gap with the last point, which has been
    // handled by then. Points of ignored pairs must go, as the solver would otherwise push those
    // bodies apart.
    for (int i = manifold.getNumContacts(); i-- > 0;) {
        btManifoldPoint& point = manifold.getContactPoint(i);
        ColliderEntry &first = a.At(point.m_index0), &second = b.At(point.m_index1);
        const bool own = first.body && first.body == second.body;
        if (own || Ignores(first.id, second.id)) {
            manifold.removeContactPoint(i);
            continue;
        }
        if (point.getDistance() > 0) continue;
        touches = true;
        point.m_combinedFriction = material.friction;
        point.m_combinedRestitution = material.bounciness;
        // Not needed for slow contacts: they hardly overlap.
        if (-speed.dot(point.m_normalWorldOnB) > solving.m_restitutionVelocityThreshold)
            secondsAgo = std::max(secondsAgo, std::min(seconds, SinceTouch(manifold, point, speed)));
        AddContactPoint(a, b, point, speed, firstOfManifold);
    }
    if (touches) collisions.push_back({std::minmax(a.serial, b.serial), &manifold, secondsAgo});
}

// Resting needs both objects to be almost still, not just still against each other: two that move
// along together are sliding. The normal points from b to a, so when a moves towards b at 2, the
// result is 2 > 0.1, a hit, while 0.05 counts as sliding.
PhysicsWorld::State::ContactKind PhysicsWorld::State::KindOf(const UserData& a, const UserData& b,
                                                             const btManifoldPoint& point) {
    constexpr float Still = 0.01f, Blow = 0.1f;  // units/s; rounding makes a sliding contact look like a slight hit
    const btVector3 speedA = VelocityOf(a), speedB = VelocityOf(b);
    if (speedA.length2() + speedB.length2() < Still * Still) return ContactKind::Resting;
    return (speedB - speedA).dot(point.m_normalWorldOnB) > Blow ? ContactKind::Hit : ContactKind::Sliding;
}

/// `firstOfManifold`: the number of new contacts before this manifold's points were read.
void PhysicsWorld::State::AddContactPoint(const UserData& one, const UserData& other, const btManifoldPoint& point,
                                          btVector3 speed, size_t firstOfManifold) {
    ColliderEntry &a = one.At(point.m_index0), &b = other.At(point.m_index1);
    const bool isNew = AddIfNew(a, b, KindOf(one, other, point));
    // Further points of the same pair join the contact that the first one added, but only while it
    // is the last in the list: a contact's points must lie in one run in `points`.
    const bool sameContact = newContacts.size() > firstOfManifold && newContacts.back().pair == PairOf(a.id, b.id);
    if (!isNew && !sameContact) return;
    NewContact& contact = newContacts.back();
    // AddIfNew() may have swapped the two. Bullet's normal points to its first object, so `side`
    // makes it point to `contact.a`, and turns `speed`, which is a - b, into the velocity of the
    // contact's second object relative to its first.
    const float side = contact.a == a.collider ? 1 : -1;
    contact.relativeVelocity = FromBullet(speed) * -side;
    points.push_back({FromBullet(point.getPositionWorldOnB()), FromBullet(point.m_normalWorldOnB) * side});
    contact.points = points.size() - contact.firstPoint;
}

void PhysicsWorld::State::Solve(float seconds) {
    solverBodies.clear();
    manifolds.clear();
    for (const Collision& touch : collisions) {
        manifolds.push_back(touch.manifold);
        for (auto* object : {touch.manifold->getBody0(), touch.manifold->getBody1()}) {
            BodyEntry* body = UserDataOf(object).body;
            if (!body) continue;
            // A body with several touches goes back by the longest time. Kinematic bodies stay
            // where they are.
            if (body->Moves()) body->movedBack = std::max(body->movedBack, touch.secondsAgo);
            // The flag keeps a body that touches several others from being listed twice.
            if (!body->solved) solverBodies.push_back(body->bullet.get());
            body->solved = true;
        }
    }
    MoveBackToContact();
    solving.m_timeStep = seconds;
    // The solver turns overlap into a speed of depth * m_erp2 / seconds. With 0.005 s and an
    // m_erp2 of 0.2 the limit is 5 * 0.005 / 0.2 = 0.125, and 0.125 * 0.2 / 0.005 is PartingSpeed
    // again. It is applied after the move back, which changes the distances.
    const float deepest = PartingSpeed * seconds / solving.m_erp2;
    for (btPersistentManifold* manifold : manifolds)
        for (int i = 0; i < manifold->getNumContacts(); ++i) {
            btManifoldPoint& point = manifold->getContactPoint(i);
            point.m_distance1 = std::max(point.m_distance1, -deepest);
        }
    solver.solveGroup(solverBodies.data(), int(solverBodies.size()), manifolds.data(), int(manifolds.size()), nullptr,
                      0, solving, nullptr, &dispatcher);
    MoveForward();
}

/// A fast ball is detected deep inside the piece that it hit, where the contact normal is wrong: the piece would leave
/// in another direction than the player aimed. So the bodies are moved back to the moment of contact before solving.
void PhysicsWorld::State::MoveBackToContact() {
    for (btCollisionObject* object : solverBodies) {
        btRigidBody& body = *static_cast<btRigidBody*>(object);
        body.getWorldTransform().getOrigin() -= body.getLinearVelocity() * UserDataOf(object).body->movedBack;
    }
    for (const Collision& touch : collisions) {
        if (touch.secondsAgo == 0) continue;
        const btCollisionObject *a = touch.manifold->getBody0(), *b = touch.manifold->getBody1();
        const btVector3 speedA = VelocityOf(UserDataOf(a)), speedB = VelocityOf(UserDataOf(b));
        // How far each body was really moved, which can be more than this touch asked for. The
        // contact points go along, so that they keep their place on the body.
        const btVector3 wayA = speedA * MovedBackOf(a), wayB = speedB * MovedBackOf(b);
        for (int i = 0; i < touch.manifold->getNumContacts(); ++i) {
            btManifoldPoint& point = touch.manifold->getContactPoint(i);
            if (point.getDistance() > 0) continue;
            // With an approach of -10 and 0.01 s, a distance of -0.1 becomes -0.1 + 0.1 = 0.
            point.m_distance1 -= (speedA - speedB).dot(point.m_normalWorldOnB) * touch.secondsAgo;
            point.m_distance1 = std::min(point.m_distance1, 0.0f);  // the solver skips points that don't touch
            point.m_positionWorldOnA -= wayA;
            point.m_positionWorldOnB -= wayB;
            if (!BothSpheres(*touch.manifold)) continue;
            const btVector3 centreA = a->getWorldTransform().getOrigin(), centreB = b->getWorldTransform().getOrigin();
            // Each ball may have been moved back further for another contact, so use the time of this one.
            const btVector3 apart = centreA + wayA - centreB - wayB - (speedA - speedB) * touch.secondsAgo;
            // Points from b to a, as Bullet's own normal does. Each contact point is then put on
            // its ball's surface where the ball stands now, so that the impulse acts one radius
            // from the centre.
            point.m_normalWorldOnB = apart.normalized();
            point.m_positionWorldOnA = centreA - point.m_normalWorldOnB * RadiusOf(a);
            point.m_positionWorldOnB = centreB + point.m_normalWorldOnB * RadiusOf(b);
        }
    }
}

// The time is spent again with the velocity after the hit: a ball moved back by 0.1 at speed 10
// that now returns at 10 ends 0.1 before the point of contact. Without the resets, the next inner
// step would leave the body out of the solver's list.
void PhysicsWorld::State::MoveForward() {
    for (btCollisionObject* object : solverBodies) {
        btRigidBody& body = *static_cast<btRigidBody*>(object);
        BodyEntry& entry = *UserDataOf(object).body;
        body.getWorldTransform().getOrigin() += body.getLinearVelocity() * entry.movedBack;
        entry.movedBack = 0;
        entry.solved = false;
    }
}

// A known pair is reported again only for a hit after it had rested. std::exchange clears `rested`
// with that hit, so the following ones stay silent until the pair rests again; sliding doesn't
// reach the exchange and leaves the flag as it is.
bool PhysicsWorld::State::AddIfNew(ColliderEntry& a, ColliderEntry& b, ContactKind kind) {
    const Pair pair = PairOf(a.id, b.id);
    const auto same = std::ranges::find(touchingPairs, pair, &TouchingPair::pair);
    if (same == touchingPairs.end()) {
        touchingPairs.push_back({pair, steps});
    } else {
        same->lastStep = steps;
        if (kind == ContactKind::Resting) same->rested = true;
        if (kind != ContactKind::Hit || !std::exchange(same->rested, false)) return false;
    }
    // The lower contact order goes first and ids break a tie, so the result doesn't depend on
    // which object Bullet calls the first.
    const bool swap = std::pair(OrderOf(b), b.id) < std::pair(OrderOf(a), a.id);
    ColliderEntry &first = swap ? b : a, &second = swap ? a : b;
    newContacts.push_back({kind == ContactKind::Trigger,
                           {OrderOf(first), OrderOf(second)},
                           pair,
                           first.collider,
                           second.collider,
                           Vec3(0),
                           points.size(),
                           0});
    return true;
}

// --- after the step ---

void PhysicsWorld::State::Notify() {
    // False sorts before true, so solid contacts are reported before triggers. Contacts refer to
    // their points by index, so sorting doesn't disturb them.
    std::sort(newContacts.begin(), newContacts.end(), [](const NewContact& x, const NewContact& y) {
        return std::tie(x.trigger, x.order, x.pair) < std::tie(y.trigger, y.order, y.pair);
    });
    for (const NewContact& contact : newContacts) Notify(contact);
}

void PhysicsWorld::State::Notify(const NewContact& pair) {
    // Both Refs are checked before each call: a listener may have destroyed either object.
    const auto notify = [&](const Ref<Collider>& self, const Ref<Collider>& other, Vec3 relativeVelocity) {
        if (!self || !other) return;
        const std::span<const ContactPoint> where(points.data() + pair.firstPoint, pair.points);
        const Contact contact{self, other, relativeVelocity, where};
        CallListeners(*self, [&](Component& listener) {
            if (!other) return;
            if (pair.trigger)
                listener.OnTrigger(*other);
            else
                listener.OnContact(contact);
        });
    };
    notify(pair.a, pair.b, pair.relativeVelocity);
    // The normals are turned in place for the other side, so this has to wait until the first
    // side's calls have returned.
    for (size_t i = 0; i < pair.points; ++i) points[pair.firstPoint + i].normal *= -1.0f;
    notify(pair.b, pair.a, -pair.relativeVelocity);
}

// The components are collected as Refs before the first call, because a listener may add or
// destroy some. `listeners` is a shared member, so a hook must not lead back into this function.
template <class Call>
void PhysicsWorld::State::CallListeners(Collider& collider, Call call) {
    listeners.clear();
    for (Component* component : collider.Object().Components()) listeners.push_back(component);
    const RigidBody* body = OwnerOf(collider);
    // A collider on the body's own object would otherwise have its listeners called twice.
    if (body && &body->Object() != &collider.Object())
        for (Component* component : body->Object().Components()) listeners.push_back(component);
    for (const Ref<Component>& listener : listeners)
        if (listener && listener->ActiveAndEnabled()) CallHook(*listener, [&] { call(*listener); });
}

}  // namespace Vorlane
