#pragma once
// Bodies on the pitch. Contacts are gathered while stepping and handed out after the solver in a fixed order, so that
// two phones tell the same story.

#include <memory>
#include <span>
#include <vector>

#include "base/Math.h"
#include "engine/Component.h"

namespace Vorlane {

class Mesh;
class RigidBody;

enum class Combine { Average, Minimum, Multiply, Maximum };    // the stronger of two colliders' modes rules

struct PhysicsMaterial {
    std::string name;
    float dynamicFriction = 0.6f, staticFriction = 0.6f, bounciness = 0;
    Combine frictionCombine = Combine::Average, bounceCombine = Combine::Average;
};

/// A solid shape, or with `trigger` a region that only reports. It belongs to the nearest RigidBody on its object or
/// above, or stands still in the world.
class Collider : public Component {
public:
    bool IsTrigger() const { return trigger; }
    void SetTrigger(bool on);
    std::shared_ptr<const PhysicsMaterial> Material() const { return material; }
    void SetMaterial(std::shared_ptr<const PhysicsMaterial> m);
    RigidBody* Body() const;
    /// Around the shape, along the world's axes.
    Bounds WorldBounds() const;
    Vec3 ClosestPoint(Vec3 point) const;          // the point itself when inside

protected:
    friend class PhysicsWorld;
    void ShapeChanged();                          // call after changing a field of the shape
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    bool trigger = false;
    std::shared_ptr<const PhysicsMaterial> material;
    std::shared_ptr<void> handle;                 // the physics world's own
};

class SphereCollider : public Collider {
public:
    SphereCollider(float radius = 0.5f, Vec3 centre = Vec3(0)) : radius(radius), centre(centre) {}
    float Radius() const { return radius; }
    Vec3 Centre() const { return centre; }
    void SetRadius(float r) { radius = r, ShapeChanged(); }

private:
    float radius;                                 // grows with the largest world scale of its object
    Vec3 centre;
};

class CapsuleCollider : public Collider {
public:
    enum Axis { X, Y, Z };
    CapsuleCollider(float radius = 0.5f, float height = 2, Axis axis = Y) : radius(radius), height(height), axis(axis) {}
    float Radius() const { return radius; }
    float Height() const { return height; }       // with both caps; never below two radii
    Axis Direction() const { return axis; }
    void SetSize(float r, float h) { radius = r, height = h, ShapeChanged(); }

private:
    float radius, height;
    Axis axis;
};

class BoxCollider : public Collider {
public:
    BoxCollider(Vec3 size = Vec3(1), Vec3 centre = Vec3(0)) : size(size), centre(centre) {}
    Vec3 Size() const { return size; }
    Vec3 Centre() const { return centre; }
    void SetBox(Vec3 s, Vec3 c) { size = s, centre = c, ShapeChanged(); }

private:
    Vec3 size, centre;
};

class MeshCollider : public Collider {            // only for things that stand still
public:
    explicit MeshCollider(std::shared_ptr<Mesh> mesh) : mesh(std::move(mesh)) {}
    const std::shared_ptr<Mesh>& Shape() const { return mesh; }

private:
    std::shared_ptr<Mesh> mesh;
};

enum class CollisionDetection { Discrete, Continuous, ContinuousDynamic, ContinuousSpeculative };

class RigidBody : public Component {
public:
    /// Who hears first of the contacts of one step: the pair with the lowest number in it, and of a pair its lower one.
    int contactOrder = 0;

    // What may move: the pitch's pieces slide on a plane and never tilt.
    struct Freedom {
        bool moveX = true, moveY = true, moveZ = true, turnX = true, turnY = true, turnZ = true;
    };
    float Mass() const { return mass; }
    void SetMass(float m);
    Vec3 Velocity() const;
    void SetVelocity(Vec3 v);                     // nothing while kinematic or when not finite
    void SetAngularVelocity(Vec3 v);
    void AddVelocity(Vec3 change) { SetVelocity(Velocity() + change); }
    bool Kinematic() const { return kinematic; }  // moved by its transform alone; pushes others, isn't pushed
    void SetKinematic(bool on);
    void SetUseGravity(bool on);
    void SetFreedom(Freedom f);
    void SetDamping(float linear, float angular);
    CollisionDetection Detection() const { return detection; }
    void SetDetection(CollisionDetection d) { detection = d; }      // kept for its owner; stepping is fine enough
    /// Puts the body there at once; its velocity stays.
    void Teleport(Vec3 position);
    void Teleport(Vec3 position, Quat rotation);

protected:
    friend class PhysicsWorld;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void MassChanged();

    float mass = 1, linearDamping = 0, angularDamping = 0.05f;
    bool kinematic = false, useGravity = true;
    Freedom freedom;
    CollisionDetection detection = CollisionDetection::Discrete;
    Vec3 velocity{0}, angularVelocity{0};
    std::shared_ptr<void> handle;
};

struct ContactPoint {
    Vec3 point, normal;
};

struct Contact {
    Collider* self;
    Collider* other;
    Vec3 relativeVelocity;                        // other − self, before the solver
    std::span<const ContactPoint> points;         // may be empty

    SceneObject& Object() const { return other->Object(); }
    RigidBody* Body() const { return other->Body(); }
};

struct CastHit {
    Collider* collider = nullptr;
    float distance = 0;
    Vec3 point{0}, normal{0};                     // a cast that starts inside: distance 0, normal against the direction
};

/// Questions to the world as it stands. They pass over triggers and layer 2.
class Physics {
public:
    static constexpr float Far = 1e6f;

    static bool RayCast(Vec3 origin, Vec3 direction, float length, CastHit& nearest, uint32_t layers = ~0u);
    /// All that the sphere meets, in no order, as many as fit; returns how many.
    static int SphereCastAll(Vec3 origin, float radius, Vec3 direction, float length, std::span<CastHit> hits);
    static std::vector<Collider*> OverlapSphere(Vec3 centre, float radius);
    static std::vector<Collider*> OverlapBox(Vec3 centre, Vec3 halfExtents);

    /// Whether two colliders pass through each other. Counts at once, lasts until changed or one of them is destroyed.
    static void SetIgnored(Collider& a, Collider& b, bool ignored);
    static bool Ignored(const Collider& a, const Collider& b);

    /// Takes over transforms that were moved since the last step; the questions above then see them.
    static void SyncTransforms();
    static void SetBounceThreshold(float speed);  // slower contacts don't bounce
};

}  // namespace Vorlane
