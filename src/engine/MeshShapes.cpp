/*
 * Builds flat, box-shaped and round meshes. The round ones consist of rings of vertices around the
 * y axis, which JoinRings connects with quads, and of lids, which are fans around a centre vertex.
 * AddRing returns the index of its first vertex, and JoinRings takes two such indices from rings
 * with the same number of segments. Each shape ends with Finished, so the bounds are computed
 * after the last vertex is in.
 */
#include <algorithm>
#include <cmath>

#include "engine/Mesh.h"

namespace Vorlane {
namespace {

// Step 0 lies on +x and the steps turn towards +z: step 1 of 4 is (0, y, radius). The winding in
// JoinRings and AddLid depends on this direction.
Vec3 OnCircle(int step, int segments, float radius, float y = 0) {
    const float a = 2 * Pi * float(step) / float(segments);
    return {radius * std::cos(a), y, radius * std::sin(a)};
}

std::shared_ptr<Mesh> Finished(std::shared_ptr<Mesh> mesh) {
    mesh->Changed();
    return mesh;
}

/// Two rings of vertices joined by quads; the front is outside when the second ring lies below the first.
void JoinRings(Mesh& mesh, uint32_t upper, uint32_t lower, int segments) {
    // The last i + 1 is the extra vertex at the end of each ring, so the index never wraps to 0.
    for (uint32_t i = 0; i < uint32_t(segments); ++i) mesh.AddQuad(upper + i, upper + i + 1, lower + i + 1, lower + i);
}

struct RingAt {
    float radius, y;
    Vec2 normal;  // outwards, upwards
};

// Adds segments + 1 vertices: the last repeats the place of the first, but with u = 1 instead of
// 0, so the texture closes without running backwards in the last quad. OnCircle also turns the 2D
// normal around the axis; it needn't have length 1.
uint32_t AddRing(Mesh& mesh, const RingAt& ring, int segments, float v) {
    const auto first = uint32_t(mesh.vertices.size());
    for (int i = 0; i <= segments; ++i)
        mesh.AddVertex(OnCircle(i, segments, ring.radius, ring.y),
                       Normalize(OnCircle(i, segments, ring.normal.x, ring.normal.y)), {float(i) / float(segments), v});
    return first;
}

void AddLid(Mesh& mesh, float radius, float y, bool top, int segments) {
    const Vec3 normal = top ? Up : -Up;
    const uint32_t centre = mesh.AddVertex({0, y, 0}, normal, {0.5f, 0.5f});
    for (int i = 0; i <= segments; ++i) {
        const Vec3 p = OnCircle(i, segments, radius, y);
        const uint32_t rim = mesh.AddVertex(p, normal, Vec2(p.x, p.z) / (2 * radius) + 0.5f);
        // The first rim vertex has no neighbour yet: rim - 1 would be the centre.
        if (i == 0) continue;
        if (top)
            mesh.AddTriangle(centre, rim, rim - 1);
        else
            mesh.AddTriangle(centre, rim - 1, rim);
    }
}

}  // namespace

std::shared_ptr<Mesh> Mesh::Quad(Vec2 size) {
    auto mesh = std::make_shared<Mesh>("Quad");
    const Vec2 h = size / 2.0f;
    // C++ leaves the order of these AddVertex calls open, but each returned index still reaches
    // the right corner of the quad.
    mesh->AddQuad(mesh->AddVertex({-h.x, 0, -h.y}, Up, {0, 0}), mesh->AddVertex({-h.x, 0, h.y}, Up, {0, 1}),
                  mesh->AddVertex({h.x, 0, h.y}, Up, {1, 1}), mesh->AddVertex({h.x, 0, -h.y}, Up, {1, 0}));
    return Finished(mesh);
}

std::shared_ptr<Mesh> Mesh::Box(Vec3 size) {
    auto mesh = std::make_shared<Mesh>("Box");
    for (Vec3 normal : {Right, -Right, Up, -Up, Forward, -Forward}) {
        // The helper axis must not be parallel to the normal, or the cross product would be zero.
        const Vec3 up = std::abs(normal.y) > 0.5f ? Forward : Up;
        const Vec3 side = glm::cross(up, normal);
        auto corner = [&](float s, float u) {
            // Each face has four vertices of its own, which keeps the edges hard. For size (2, 4,
            // 6) and the normal (1, 0, 0), x is 1, y is ±2 and z is ±3.
            return mesh->AddVertex((normal + side * s + up * u) * size * 0.5f, normal, Vec2(s, u) * 0.5f + 0.5f);
        };
        const uint32_t a = corner(-1, -1), b = corner(1, -1), c = corner(1, 1), d = corner(-1, 1);
        mesh->AddQuad(a, b, c, d);
    }
    return Finished(mesh);
}

std::shared_ptr<Mesh> Mesh::Sphere(float radius, int segments) {
    auto mesh = std::make_shared<Mesh>("Sphere");
    segments = std::max(segments, 3);
    // Pole to pole is half a turn, so half as many rows suffice: 32 segments give 16 rows and 17
    // rings.
    const int rows = std::max(segments / 2, 2);
    uint32_t above = 0;
    for (int row = 0; row <= rows; ++row) {
        const float a = Pi * float(row) / float(rows);
        const Vec2 out(std::sin(a), std::cos(a));
        const uint32_t ring =
            AddRing(*mesh, {radius * out.x, radius * out.y, out}, segments, 1 - float(row) / float(rows));
        if (row) JoinRings(*mesh, above, ring, segments);
        above = ring;
    }
    return Finished(mesh);
}

std::shared_ptr<Mesh> Mesh::Cylinder(float radius, float height, int segments, float bevel) {
    auto mesh = std::make_shared<Mesh>("Cylinder");
    segments = std::max(segments, 3);
    // Staying under the limit leaves the lids a radius and the side a height. With radius 1 and
    // height 0.5, the bevel is at most 0.2475.
    const float b = std::clamp(bevel, 0.0f, std::min(radius, height / 2) * 0.99f), half = height / 2;
    auto band = [&](RingAt upper, RingAt lower) {
        const uint32_t first = AddRing(*mesh, upper, segments, upper.y / height + 0.5f);
        JoinRings(*mesh, first, AddRing(*mesh, lower, segments, lower.y / height + 0.5f), segments);
    };
    if (b > 0) {
        // A rounded edge passes about 0.3 b inside the sharp corner in both directions, since 1 -
        // cos 45° is 0.29.
        const RingAt upperEdge{radius - b * 0.3f, half - b * 0.3f, {0.7f, 0.7f}};
        const RingAt lowerEdge{radius - b * 0.3f, b * 0.3f - half, {0.92f, -0.38f}};
        band({radius - b, half, {0, 1}}, upperEdge);
        band(upperEdge, {radius, half - b, {1, 0}});
        band({radius, b - half, {1, 0}}, lowerEdge);
        band(lowerEdge, {radius - b, -half, {0, -1}});
    }
    band({radius, half - b, {1, 0}}, {radius, b - half, {1, 0}});
    AddLid(*mesh, radius - b, half, true, segments);
    AddLid(*mesh, radius - b, -half, false, segments);
    return Finished(mesh);
}

std::shared_ptr<Mesh> Mesh::Disc(float radius, int segments) {
    auto mesh = std::make_shared<Mesh>("Disc");
    AddLid(*mesh, radius, 0, true, std::max(segments, 3));
    return Finished(mesh);
}

std::shared_ptr<Mesh> Mesh::Ring(float inner, float outer, int segments) {
    auto mesh = std::make_shared<Mesh>("Ring");
    segments = std::max(segments, 3);
    const uint32_t in = AddRing(*mesh, {inner, 0, {0, 1}}, segments, 0);
    // The inner ring takes the part of the upper one, which turns the front up.
    JoinRings(*mesh, in, AddRing(*mesh, {outer, 0, {0, 1}}, segments, 1), segments);
    return Finished(mesh);
}

}  // namespace Vorlane
