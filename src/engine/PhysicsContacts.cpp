// Contacts: friction and bounce, ignored pairs, and the calls to OnContact and OnTrigger.

#include <algorithm>
#include <limits>
#include <tuple>

#include "engine/PhysicsState.h"
#include "engine/WorldState.h"

namespace Vorlane {

namespace {

constexpr float PartingSpeed = 5;  // most speed at which overlapping bodies are pushed apart, units/s

const PhysicsMaterial& MaterialOf(const ColliderEntry& entry) {
    static const PhysicsMaterial plain;
    const auto& own = entry.collider.Get()->Material();
    return own ? *own : plain;
}

float Combined(float a, float b, Combine how) {
    switch (how) {
        case Combine::Average: return (a + b) / 2;
        case Combine::Minimum: return std::min(a, b);
        case Combine::Multiply: return a * b;
        case Combine::Maximum: return std::max(a, b);
    }
    return 0;
}

void SetMaterials(btManifoldPoint& point, const PhysicsMaterial& a, const PhysicsMaterial& b) {
    point.m_combinedFriction =
        Combined(a.dynamicFriction, b.dynamicFriction, std::max(a.frictionCombine, b.frictionCombine));
    point.m_combinedRestitution = Combined(a.bounciness, b.bounciness, std::max(a.bounceCombine, b.bounceCombine));
}

btVector3 VelocityOf(const Occupant& occupant) {
    return occupant.body ? occupant.body->bullet->getLinearVelocity() : btVector3(0, 0, 0);
}

const Occupant& OccupantOf(const btCollisionObject* object) {
    return *static_cast<const Occupant*>(object->getUserPointer());
}

bool BothSpheres(const btPersistentManifold& m) {
    return m.getBody0()->getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE &&
           m.getBody1()->getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE;
}

float RadiusOf(const btCollisionObject* sphere) {
    return static_cast<const btSphereShape*>(sphere->getCollisionShape())->getRadius();
}

float BehindOf(const btCollisionObject* object) {
    const BodyEntry* body = OccupantOf(object).body;
    return body ? body->behind : 0;
}

/// Seconds since the surfaces of two objects met that move with the relative velocity `speed`.
float SinceTouch(const btPersistentManifold& manifold, const btManifoldPoint& point, btVector3 speed) {
    if (!BothSpheres(manifold)) return point.getDistance() / speed.dot(point.m_normalWorldOnB);
    const btCollisionObject *a = manifold.getBody0(), *b = manifold.getBody1();
    const btVector3 apart = a->getWorldTransform().getOrigin() - b->getWorldTransform().getOrigin();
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

void PhysicsWorld::State::Gather(float seconds) {
    touching.clear();
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        if (manifold.getNumContacts() == 0) continue;
        const Occupant &a = OccupantOf(manifold.getBody0()), &b = OccupantOf(manifold.getBody1());
        if (!manifold.getBody0()->hasContactResponse() || !manifold.getBody1()->hasContactResponse())
            GatherTrigger(manifold, a, b);
        else if ((a.body && a.body->Moves()) || (b.body && b.body->Moves()))
            GatherSolid(manifold, a, b, seconds);
    }
    // Sorted, because Bullet's order depends on earlier contacts and a shot's result must not.
    std::sort(touching.begin(), touching.end(), [](auto& x, auto& y) { return x.order < y.order; });
}

void PhysicsWorld::State::GatherTrigger(const btPersistentManifold& manifold, const Occupant& a, const Occupant& b) {
    for (int i = 0; i < manifold.getNumContacts(); ++i) {
        const btManifoldPoint& point = manifold.getContactPoint(i);
        ColliderEntry &first = a.At(point.m_index0), &second = b.At(point.m_index1);
        const bool own = first.body && first.body == second.body;
        if (point.getDistance() <= 0 && !own && !Ignores(first.id, second.id)) Begins(first, second, Meeting::Region);
    }
}

void PhysicsWorld::State::GatherSolid(btPersistentManifold& manifold, const Occupant& a, const Occupant& b,
                                      float seconds) {
    const btVector3 speed = VelocityOf(a) - VelocityOf(b);
    const size_t before = began.size();
    bool touches = false;
    float ago = 0;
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
        SetMaterials(point, MaterialOf(first), MaterialOf(second));
        // Not needed for slow contacts: they hardly overlap.
        if (-speed.dot(point.m_normalWorldOnB) > solving.m_restitutionVelocityThreshold)
            ago = std::max(ago, std::min(seconds, SinceTouch(manifold, point, speed)));
        Report(a, b, point, speed, before);
    }
    if (touches) touching.push_back({std::minmax(a.serial, b.serial), &manifold, ago});
}

PhysicsWorld::State::Meeting PhysicsWorld::State::MeetingOf(const Occupant& a, const Occupant& b,
                                                            const btManifoldPoint& point) {
    constexpr float Still = 0.01f, Blow = 0.1f;  // units/s; rounding makes a sliding contact look like a slight hit
    const btVector3 speedA = VelocityOf(a), speedB = VelocityOf(b);
    if (speedA.length2() + speedB.length2() < Still * Still) return Meeting::Resting;
    return (speedB - speedA).dot(point.m_normalWorldOnB) > Blow ? Meeting::Struck : Meeting::Sliding;
}

/// `before`: the size of `began` before this manifold's points were read.
void PhysicsWorld::State::Report(const Occupant& one, const Occupant& other, const btManifoldPoint& point,
                                 btVector3 speed, size_t before) {
    ColliderEntry &a = one.At(point.m_index0), &b = other.At(point.m_index1);
    const bool begins = Begins(a, b, MeetingOf(one, other, point));
    if (!begins && (began.size() == before || began.back().pair != PairOf(a.id, b.id))) return;
    Began& contact = began.back();
    const float side = contact.a == a.collider ? 1 : -1;
    contact.relativeVelocity = FromBullet(speed) * -side;
    points.push_back({FromBullet(point.getPositionWorldOnB()), FromBullet(point.m_normalWorldOnB) * side});
    contact.points = points.size() - contact.firstPoint;
}

void PhysicsWorld::State::Solve(float seconds) {
    solverBodies.clear();
    manifolds.clear();
    for (const Touching& touch : touching) {
        manifolds.push_back(touch.manifold);
        for (auto* object : {touch.manifold->getBody0(), touch.manifold->getBody1()}) {
            BodyEntry* body = OccupantOf(object).body;
            if (!body) continue;
            if (body->Moves()) body->behind = std::max(body->behind, touch.ago);
            if (!body->solved) solverBodies.push_back(body->bullet.get());
            body->solved = true;
        }
    }
    TakeBackToTouch();
    solving.m_timeStep = seconds;
    const float deepest = PartingSpeed * seconds / solving.m_erp2;
    for (btPersistentManifold* manifold : manifolds)
        for (int i = 0; i < manifold->getNumContacts(); ++i) {
            btManifoldPoint& point = manifold->getContactPoint(i);
            point.m_distance1 = std::max(point.m_distance1, -deepest);
        }
    solver.solveGroup(solverBodies.data(), int(solverBodies.size()), manifolds.data(), int(manifolds.size()), nullptr,
                      0, solving, nullptr, &dispatcher);
    RunOn();
}

/// A fast ball is detected deep inside the piece that it hit, where the contact normal is wrong: the piece would leave
/// in another direction than the player aimed. So the bodies are moved back to the moment of contact before solving.
void PhysicsWorld::State::TakeBackToTouch() {
    for (btCollisionObject* object : solverBodies) {
        btRigidBody& body = *static_cast<btRigidBody*>(object);
        body.getWorldTransform().getOrigin() -= body.getLinearVelocity() * OccupantOf(object).body->behind;
    }
    for (const Touching& touch : touching) {
        if (touch.ago == 0) continue;
        const btCollisionObject *a = touch.manifold->getBody0(), *b = touch.manifold->getBody1();
        const btVector3 speedA = VelocityOf(OccupantOf(a)), speedB = VelocityOf(OccupantOf(b));
        const btVector3 wayA = speedA * BehindOf(a), wayB = speedB * BehindOf(b);
        for (int i = 0; i < touch.manifold->getNumContacts(); ++i) {
            btManifoldPoint& point = touch.manifold->getContactPoint(i);
            if (point.getDistance() > 0) continue;
            point.m_distance1 -= (speedA - speedB).dot(point.m_normalWorldOnB) * touch.ago;
            point.m_distance1 = std::min(point.m_distance1, 0.0f);  // the solver skips points that don't touch
            point.m_positionWorldOnA -= wayA;
            point.m_positionWorldOnB -= wayB;
            if (!BothSpheres(*touch.manifold)) continue;
            const btVector3 centreA = a->getWorldTransform().getOrigin(), centreB = b->getWorldTransform().getOrigin();
            // Each ball may have been moved back further for another contact, so use the time of this one.
            const btVector3 apart = centreA + wayA - centreB - wayB - (speedA - speedB) * touch.ago;
            point.m_normalWorldOnB = apart.normalized();
            point.m_positionWorldOnA = centreA - point.m_normalWorldOnB * RadiusOf(a);
            point.m_positionWorldOnB = centreB + point.m_normalWorldOnB * RadiusOf(b);
        }
    }
}

void PhysicsWorld::State::RunOn() {
    for (btCollisionObject* object : solverBodies) {
        btRigidBody& body = *static_cast<btRigidBody*>(object);
        BodyEntry& entry = *OccupantOf(object).body;
        body.getWorldTransform().getOrigin() += body.getLinearVelocity() * entry.behind;
        entry.behind = 0;
        entry.solved = false;
    }
}

bool PhysicsWorld::State::Begins(ColliderEntry& a, ColliderEntry& b, Meeting meeting) {
    const Pair pair = PairOf(a.id, b.id);
    const auto same = std::ranges::find(known, pair, &Known::pair);
    if (same == known.end()) {
        known.push_back({pair, steps});
    } else {
        same->lastStep = steps;
        if (meeting == Meeting::Resting) same->rested = true;
        if (meeting != Meeting::Struck || !std::exchange(same->rested, false)) return false;
    }
    const bool swap = std::pair(OrderOf(b), b.id) < std::pair(OrderOf(a), a.id);
    ColliderEntry &first = swap ? b : a, &second = swap ? a : b;
    began.push_back({meeting == Meeting::Region,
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

void PhysicsWorld::State::HandOut() {
    std::sort(began.begin(), began.end(), [](const Began& x, const Began& y) {
        return std::tie(x.trigger, x.order, x.pair) < std::tie(y.trigger, y.order, y.pair);
    });
    for (const Began& pair : began) HandOut(pair);
}

void PhysicsWorld::State::HandOut(const Began& pair) {
    // Both Refs are checked before each call: a listener may have destroyed either object.
    const auto tell = [&](const Ref<Collider>& self, const Ref<Collider>& other, Vec3 relativeVelocity) {
        if (!self || !other) return;
        const std::span<const ContactPoint> where(points.data() + pair.firstPoint, pair.points);
        const Contact contact{self, other, relativeVelocity, where};
        Tell(*self, [&](Component& listener) {
            if (!other) return;
            if (pair.trigger)
                listener.OnTrigger(*other);
            else
                listener.OnContact(contact);
        });
    };
    tell(pair.a, pair.b, pair.relativeVelocity);
    for (size_t i = 0; i < pair.points; ++i) points[pair.firstPoint + i].normal *= -1.0f;
    tell(pair.b, pair.a, -pair.relativeVelocity);
}

template <class Call>
void PhysicsWorld::State::Tell(Collider& collider, Call call) {
    listeners.clear();
    for (Component* component : collider.Object().Components()) listeners.push_back(component);
    const RigidBody* body = OwnerOf(collider);
    if (body && &body->Object() != &collider.Object())
        for (Component* component : body->Object().Components()) listeners.push_back(component);
    for (const Ref<Component>& listener : listeners)
        if (listener && listener->ActiveAndEnabled()) CallHook(*listener, [&] { call(*listener); });
}

}  // namespace Vorlane
