#pragma once
#include <optional>

#include "base/Math.h"

namespace Vorlane {

class Collider;
class Mesh;

/// A collider's shape in the world, its scale included. Spheres, capsules and boxes are all stored as a box core with a
/// rounded skin, so that the same exact geometry code serves all three.
struct ColliderShape {
    Vec3 centre{0};
    Quat turn = NoTurn;
    Vec3 half{0};  // half the core's size; 0 for a sphere
    float skin = 0;
    const Mesh* mesh = nullptr;  // instead of a core: triangles, scaled by `half`

    static ColliderShape Of(const Collider& collider);
    /// No volume, or numbers that aren't finite.
    bool Empty() const;
    float Volume() const;
    Bounds WorldBounds() const;
    Vec3 ClosestPoint(Vec3 point) const;
    bool TouchesBox(const Bounds& box) const;

    struct Touch {
        float distance;
        Vec3 point, normal;
    };
    /// Where a sphere that starts at `origin` first touches this shape.
    std::optional<Touch> Sweep(Vec3 origin, float radius, Vec3 direction, float length) const;
};

}  // namespace Vorlane
