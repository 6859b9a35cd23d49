#pragma once
// Rigid bodies and colliders. Contacts are collected while stepping and reported afterwards in a fixed order, so that
// two phones compute the same result.

#include <memory>
#include <span>
#include <vector>

#include "base/Math.h"
#include "engine/Component.h"

namespace Vorlane {

class Mesh;
class RigidBody;

/// How everything in a world slides and bounces.
struct PhysicsMaterial {
    float friction = 0.6f, bounciness = 0;
    float bounceThreshold = 0.5f;  // slower contacts don't bounce
};

/// A solid shape, or with `trigger` a region that only reports what enters it. It moves with the nearest RigidBody on
/// its object or a parent; without one it is static.
class Collider : public Component {
public:
    bool IsTrigger() const { return trigger; }
    void SetTrigger(bool on);
    RigidBody* Body() const;
    /// Axis-aligned box around the shape.
    Bounds WorldBounds() const;
    Vec3 ClosestPoint(Vec3 point) const;  // the point itself when inside

protected:
    friend class PhysicsWorld;
    void ShapeChanged();  // call after changing a field of the shape
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    bool trigger = false;
    std::shared_ptr<void> handle;  // the physics world's ColliderEntry
};

class SphereCollider : public Collider {
public:
    SphereCollider(float radius = 0.5f, Vec3 centre = Vec3(0)) : radius(radius), centre(centre) {}
    float Radius() const { return radius; }
    Vec3 Centre() const { return centre; }
    void SetRadius(float r) { radius = r, ShapeChanged(); }

private:
    float radius;  // multiplied by the largest axis of its object's world scale
    Vec3 centre;
};

class CapsuleCollider : public Collider {
public:
    enum Axis { X, Y, Z };
    CapsuleCollider(float radius = 0.5f, float height = 2, Axis axis = Y)
        : radius(radius), height(height), axis(axis) {}
    float Radius() const { return radius; }
    float Height() const { return height; }  // with both caps; never below two radii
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

private:
    Vec3 size, centre;
};

class MeshCollider : public Collider {  // for static objects only
public:
    explicit MeshCollider(std::shared_ptr<Mesh> mesh) : mesh(std::move(mesh)) {}
    const std::shared_ptr<Mesh>& Shape() const { return mesh; }

private:
    std::shared_ptr<Mesh> mesh;
};

enum class CollisionDetection { Discrete, Continuous, ContinuousDynamic, ContinuousSpeculative };

class RigidBody : public Component {
public:
    /// Contacts of one step are reported in this order: the pair with the lowest number first, and within a pair the
    /// lower number.
    int contactOrder = 0;

    // Allowed movement: pieces slide on the pitch and never tilt.
    struct Freedom {
        bool moveX = true, moveY = true, moveZ = true, turnX = true, turnY = true, turnZ = true;
    };
    float Mass() const { return mass; }
    void SetMass(float m);
    Vec3 Velocity() const { return velocity; }
    void SetVelocity(Vec3 v);  // ignored while kinematic, or if not finite
    void SetAngularVelocity(Vec3 v);
    void AddVelocity(Vec3 change) { SetVelocity(Velocity() + change); }
    bool Kinematic() const { return kinematic; }  // moved by its transform alone; pushes others, isn't pushed
    void SetKinematic(bool on);
    void SetUseGravity(bool on) { useGravity = on; }
    void SetFreedom(Freedom f);
    void SetDamping(float linear, float angular) { linearDamping = linear, angularDamping = angular; }
    CollisionDetection Detection() const { return detection; }
    void SetDetection(CollisionDetection d) { detection = d; }  // only stored: inner steps are short enough without it
    /// Moves the body at once; it keeps its velocity.
    void Teleport(Vec3 position);
    void Teleport(Vec3 position, Quat rotation);

protected:
    friend class PhysicsWorld;
    void OnEnabled() override;
    void OnDisabled() override;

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
    Vec3 relativeVelocity;                 // other − self, before the solver
    std::span<const ContactPoint> points;  // may be empty

    SceneObject& Object() const { return other->Object(); }
    RigidBody* Body() const { return other->Body(); }
};

struct CastHit {
    Collider* collider = nullptr;
    float distance = 0;
    Vec3 point{0}, normal{0};  // a cast that starts inside: distance 0, normal against the direction
};

/// Queries on the current state of the world. They ignore triggers and layer 2.
class Physics {
public:
    static constexpr float Far = 1e6f;

    /// Everything that the sphere hits, unsorted, up to `hits.size()`. Returns the number of hits.
    static int SphereCastAll(Vec3 origin, float radius, Vec3 direction, float length, std::span<CastHit> hits);
    static std::vector<Collider*> OverlapSphere(Vec3 centre, float radius);
    static std::vector<Collider*> OverlapBox(Vec3 centre, Vec3 halfExtents);

    /// Makes two colliders pass through each other until it is changed or one of them is destroyed.
    static void SetIgnored(Collider& a, Collider& b, bool ignored);
    static bool Ignored(const Collider& a, const Collider& b);

    /// Moves the bodies to transforms that changed since the last step. Each step also does this itself.
    static void SyncTransforms();
    static void SetMaterial(const PhysicsMaterial& material);
};

}  // namespace Vorlane
