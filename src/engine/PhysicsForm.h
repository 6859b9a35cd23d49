#pragma once
#include "base/Math.h"

namespace Vorlane {

class Collider;
class Mesh;

/// A collider's shape as it stands in the world, its scale included. Spheres, capsules and boxes are one thing here:
/// a box core with a round skin, so that one exact piece of geometry answers every question about them.
struct Form {
    Vec3 centre{0};
    Quat turn = NoTurn;
    Vec3 half{0};  // the core's half sizes; a sphere has none
    float skin = 0;
    const Mesh* mesh = nullptr;  // instead of a core: triangles, scaled by `half`

    static Form Of(const Collider& collider);
    /// Without a volume, or with numbers that would spoil every body they touch.
    bool Empty() const;
    float Volume() const;
    Bounds Around() const;
    Vec3 ClosestPoint(Vec3 point) const;
    bool MeetsBox(const Bounds& box) const;

    struct Touch {
        float distance;
        Vec3 point, normal;
    };
    /// Where a sphere that starts at `origin` first touches this form.
    bool Sweep(Vec3 origin, float radius, Vec3 direction, float length, Touch& touch) const;
};

}  // namespace Vorlane
