/*
 * Describes colliders as shapes and answers overlap, nearest-point and sweep queries on them. A
 * sphere, box or capsule is a box core `half` with a round `skin` about it; for a mesh, `half`
 * holds the scale and the triangles are tested one by one. Of() builds the shape. The queries turn
 * their input into the shape's own space, where the core lies along the axes, and turn the results
 * back. SweepCore() and Overlaps() need no more than a way to find the nearest point, so boxes and
 * triangles share them.
 */
#include "engine/ColliderShape.h"

#include <algorithm>

#include "engine/Mesh.h"
#include "engine/Physics.h"
#include "engine/SceneObject.h"

namespace Vorlane {

namespace {

constexpr float LeastOverlap = 1e-4f;  // smaller overlaps count as touching, not as inside
constexpr float Tolerance = 1e-5f;

struct Core {
    virtual Vec3 Closest(Vec3 point) const = 0;

protected:
    ~Core() = default;
};

struct BoxCore final : Core {
    explicit BoxCore(Vec3 half) : half(half) {}
    Vec3 Closest(Vec3 p) const override { return glm::clamp(p, -half, half); }
    Vec3 half;
};

struct TriangleCore final : Core {
    TriangleCore(Vec3 a, Vec3 b, Vec3 c) : a(a), ab(b - a), ac(c - a) {}

    Vec3 Closest(Vec3 p) const override {
        // u and v are the shares of ab and ac in the point below p on the triangle's plane. With a
        // = 0, ab = (2, 0, 0), ac = (0, 2, 0) and p = (0.5, 0.5, 3), both are 0.25, which gives
        // (0.5, 0.5, 0). `area` is the squared length of the normal; at 0 the triangle has no
        // face, and just its edges are searched.
        const Vec3 normal = glm::cross(ab, ac);
        const float area = glm::dot(normal, normal);
        if (area > 0) {
            const Vec3 ap = p - a;
            const float u = glm::dot(glm::cross(ap, ac), normal) / area,
                        v = glm::dot(glm::cross(ab, ap), normal) / area;
            if (u >= 0 && v >= 0 && u + v <= 1) return a + ab * u + ac * v;
        }
        return Nearest(p, {OnEdge(p, a, ab), OnEdge(p, a, ac), OnEdge(p, a + ab, ac - ab)});
    }

    static Vec3 OnEdge(Vec3 p, Vec3 from, Vec3 edge) {
        const float length = glm::dot(edge, edge);
        return length > 0 ? from + edge * Clamp01(glm::dot(p - from, edge) / length) : from;
    }
    static Vec3 Nearest(Vec3 p, std::initializer_list<Vec3> points) {
        return *std::min_element(points.begin(), points.end(),
                                 [p](Vec3 x, Vec3 y) { return glm::dot(x - p, x - p) < glm::dot(y - p, y - p); });
    }

    Vec3 a, ab, ac;
};

/// Moves a point along `direction` until it is `reach` away from a convex core. Each step ends at the plane through the
/// core's nearest point, which never lies beyond the contact; against a flat face, the first step is exact.
std::optional<ColliderShape::Touch> SweepCore(const Core& core, Vec3 origin, Vec3 direction, float length,
                                              float reach) {
    float travelled = 0;
    Vec3 normal = -direction;
    for (int i = 0; i < 64; ++i) {
        const Vec3 at = origin + direction * travelled, nearest = core.Closest(at);
        // With reach 1 and a flat face 5 ahead, the gap is 4; the next step finds a gap of 0 and
        // reports distance 4.
        const float away = glm::length(at - nearest), gap = away - reach;
        // A start inside counts as a hit at distance 0. Mere touching goes on to the test of
        // `approach`, so that a sphere resting on a surface can slide along it.
        if (i == 0 && (gap < -LeastOverlap || away == 0)) return {{0, nearest, -direction}};
        // Too close to the core for a reliable direction, the last normal stays.
        if (away > Tolerance) normal = (at - nearest) / away;
        const float approach = -glm::dot(direction, normal);
        // Moving along or away from a convex core can't lead to a hit later.
        if (approach <= 1e-6f) return {};
        if (gap <= Tolerance) return {{travelled, nearest, normal}};
        travelled += gap / approach;
        if (!(travelled <= length)) return {};
    }
    return {};
}

// `near` is in the mesh's own scaled space, before turning. Triangles are picked by their boxes,
// so `visit` may still get some that miss `near`.
template <class Visit>
void EachTriangle(const ColliderShape& shape, const Bounds& near, Visit visit) {
    for (const auto& part : shape.mesh->parts)
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            const auto& all = shape.mesh->vertices;
            const Vec3 a = all[part[i]] * shape.half, b = all[part[i + 1]] * shape.half,
                       c = all[part[i + 2]] * shape.half;
            const Vec3 low = glm::min(a, glm::min(b, c)), high = glm::max(a, glm::max(b, c));
            if (Bounds{(low + high) / 2.0f, (high - low) / 2.0f}.Intersects(near)) visit(TriangleCore(a, b, c));
        }
}

/// Whether a box touches another convex shape: finds their nearest points by projecting back and forth. The limit on
/// steps only matters for invisibly small gaps.
template <class Closest>
bool Overlaps(const Bounds& box, Vec3 start, Closest closest) {
    Vec3 inBox = glm::clamp(start, box.Min(), box.Max());
    for (int i = 0; i < 32; ++i) {
        const Vec3 other = closest(inBox), next = glm::clamp(other, box.Min(), box.Max());
        if (glm::distance(other, next) <= Tolerance) return true;
        // The points no longer move and are still apart, so the shapes don't meet.
        if (next == inBox) return false;
        inBox = next;
    }
    return false;
}

ColliderShape ShapeOfMesh(const MeshCollider& collider, Vec3 scale) {
    ColliderShape shape;
    shape.mesh = collider.Shape().get();
    // Keeps the sign of the scale, so that a mirrored mesh stays mirrored.
    shape.half = scale;
    return shape;
}

ColliderShape ShapeOfCapsule(const CapsuleCollider& capsule, Vec3 scale) {
    const int axis = capsule.Direction();
    ColliderShape shape;
    shape.skin = capsule.Radius() * std::max(scale[(axis + 1) % 3], scale[(axis + 2) % 3]);
    // The height includes the round ends: height 2 and radius 0.5 leave a half length of 0.5. A
    // capsule shorter than its width becomes a sphere.
    shape.half[axis] = std::max(0.0f, capsule.Height() * scale[axis] / 2 - shape.skin);
    return shape;
}

}  // namespace

ColliderShape ColliderShape::Of(const Collider& collider) {
    const SceneObject& object = collider.Object();
    const Vec3 scale = object.WorldScale(), size = glm::abs(scale);
    ColliderShape shape;
    Vec3 centre(0);
    if (auto* sphere = dynamic_cast<const SphereCollider*>(&collider)) {
        shape.skin = sphere->Radius() * std::max({size.x, size.y, size.z});
        centre = sphere->Centre();
    } else if (auto* box = dynamic_cast<const BoxCollider*>(&collider)) {
        shape.half = glm::abs(box->Size()) * size / 2.0f;
        centre = box->Centre();
    } else if (auto* capsule = dynamic_cast<const CapsuleCollider*>(&collider)) {
        shape = ShapeOfCapsule(*capsule, size);
    } else if (auto* mesh = dynamic_cast<const MeshCollider*>(&collider)) {
        shape = ShapeOfMesh(*mesh, scale);
    }
    shape.centre = object.ToWorld(centre);
    shape.turn = object.Rotation();
    return shape;
}

bool ColliderShape::Empty() const {
    if (!IsFinite(centre) || !IsFinite(half) || !IsFinite(skin)) return true;
    if (mesh) return mesh->vertices.empty();
    return skin <= 0 && std::min({half.x, half.y, half.z}) <= 0;
}

float ColliderShape::Volume() const {
    const Vec3 size = (half + skin) * 2.0f;
    return size.x * size.y * size.z;
}

Bounds ColliderShape::WorldBounds() const {
    const glm::mat3 turned = glm::mat3_cast(turn);
    // Absolute columns give the furthest reach on each axis: a cube with half size 1, turned by
    // 45° about y, reaches 1.41 along x and z.
    const glm::mat3 spread(glm::abs(turned[0]), glm::abs(turned[1]), glm::abs(turned[2]));
    if (!mesh) return {centre, spread * half + skin};
    const Bounds& local = mesh->LocalBounds();
    return {centre + turned * (local.centre * half), spread * (local.extents * glm::abs(half))};
}

Vec3 ColliderShape::ClosestPoint(Vec3 point) const {
    const Vec3 local = glm::inverse(turn) * (point - centre);
    Vec3 nearest;
    if (mesh) {
        float best = INFINITY;
        EachTriangle(*this, {local, Vec3(Physics::Far)}, [&](const TriangleCore& triangle) {
            const Vec3 candidate = triangle.Closest(local);
            if (const float away = glm::distance(candidate, local); away < best) best = away, nearest = candidate;
        });
        return best < INFINITY ? centre + turn * nearest : point;
    }
    nearest = BoxCore(half).Closest(local);
    const float away = glm::distance(local, nearest);
    if (away <= skin) return point;
    // Goes from the core towards the point by `skin`: at 4 from the centre of a sphere of radius
    // 1, the factor is 1/4.
    return centre + turn * (nearest + (local - nearest) * (skin / away));
}

bool ColliderShape::TouchesBox(const Bounds& box) const {
    if (!WorldBounds().Intersects(box)) return false;
    if (!mesh) return Overlaps(box, centre, [&](Vec3 p) { return ClosestPoint(p); });
    // Each triangle is tested alone because Overlaps() needs convex shapes. A mesh is hollow here:
    // a box that lies inside without reaching a triangle doesn't touch it.
    const Quat back = glm::inverse(turn);
    bool found = false;
    EachTriangle(*this, {Vec3(0), Vec3(Physics::Far)}, [&](const TriangleCore& triangle) {
        found = found || Overlaps(box, centre + turn * triangle.a,
                                  [&](Vec3 p) { return centre + turn * triangle.Closest(back * (p - centre)); });
    });
    return found;
}

// `direction` must have length 1, because distances are counted along it. A radius of 0 makes this
// a ray.
std::optional<ColliderShape::Touch> ColliderShape::Sweep(Vec3 origin, float radius, Vec3 direction,
                                                         float length) const {
    const Vec3 end = origin + direction * length;
    if (!WorldBounds().Intersects({(origin + end) / 2.0f, glm::abs(end - origin) / 2.0f + radius + LeastOverlap}))
        return {};

    const Quat back = glm::inverse(turn);
    const Vec3 from = back * (origin - centre), along = back * direction;
    std::optional<Touch> touch;
    if (mesh) {
        const Vec3 to = from + along * length;
        const Bounds path{(from + to) / 2.0f, glm::abs(to - from) / 2.0f + radius + LeastOverlap};
        EachTriangle(*this, path, [&](const TriangleCore& triangle) {
            // Each hit shortens the next search, so the nearest one remains.
            const auto nearer = SweepCore(triangle, from, along, touch ? touch->distance : length, radius);
            if (nearer) touch = nearer;
        });
    } else {
        // A sphere against a rounded core is the same as its centre against the bare core with
        // both radii added. The contact point is then moved out from the core to the surface.
        touch = SweepCore(BoxCore(half), from, along, length, radius + skin);
        if (touch) touch->point += touch->normal * skin;
    }
    if (!touch) return {};
    touch->point = centre + turn * touch->point;
    touch->normal = turn * touch->normal;
    return touch;
}

}  // namespace Vorlane
