/*
 * Appends simple solids and flat markings to a mesh that the caller owns, computing positions,
 * normals and texture coordinates. Each function notes the index of its first new vertex and
 * builds its faces relative to it, so shapes can be added to the same mesh in any order. Blocks
 * are put together from Level outlines through Join and AddFace, while the round shapes write
 * their vertices directly.
 */
#include "scenes/Shapes.h"

#include <cmath>

namespace Vorlane::Shapes {

namespace {

/// A quad with its own vertices, so that it is lit flat.
void AddFace(Mesh& mesh, Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
    const Vec3 normal = Normalize(glm::cross(b - a, c - a));
    auto vertex = [&](Vec3 p) {
        // The texture is projected along the axis the face looks at. A 45 degree bevel has a
        // component of 0.707, just above the limit, so it continues the mapping of the side below
        // it.
        const Vec2 uv = std::abs(normal.x) > 0.7f   ? Vec2(p.z, p.y)
                        : std::abs(normal.z) > 0.7f ? Vec2(p.x, p.y)
                                                    : Vec2(p.x, p.z);
        return mesh.AddVertex(p, normal, uv / 2.0f);
    };
    const uint32_t first = vertex(a);
    vertex(b), vertex(c), vertex(d);
    mesh.AddQuad(first, first + 1, first + 2, first + 3);
}

/// The four corners of a block at one height, counter-clockwise seen from below.
struct Level {
    Vec3 corner[4];
    Level(Vec3 centre, float halfX, float halfZ)
        : corner{centre + Vec3{-halfX, 0, -halfZ}, centre + Vec3{-halfX, 0, halfZ}, centre + Vec3{halfX, 0, halfZ},
                 centre + Vec3{halfX, 0, -halfZ}} {}
};

// Starting each side at the next corner makes its normal point outwards; swapping the two levels
// would turn the sides inwards.
void Join(Mesh& mesh, const Level& lower, const Level& upper) {
    for (int i = 0; i < 4; ++i) {
        const int next = (i + 1) % 4;
        AddFace(mesh, lower.corner[next], upper.corner[next], upper.corner[i], lower.corner[i]);
    }
}

}  // namespace

// `base` is the centre of the underside, which gets no face. With height 0.42 and bevel 0.1 the
// walls rise straight to 0.32 and then slope inwards. The bevel must stay below half of the
// smaller horizontal size, or the top folds over itself.
void AddBlock(Mesh& mesh, Vec3 base, Vec3 size, float bevel) {
    const Level ground(base, size.x / 2, size.z / 2);
    const Level shoulder(base + Vec3{0, size.y - bevel, 0}, size.x / 2, size.z / 2);
    const Level top(base + Vec3{0, size.y, 0}, size.x / 2 - bevel, size.z / 2 - bevel);
    Join(mesh, ground, shoulder);
    // Without a bevel both levels coincide, and their faces would have no area to take a normal
    // from.
    if (bevel > 0) Join(mesh, shoulder, top);
    AddFace(mesh, top.corner[0], top.corner[1], top.corner[2], top.corner[3]);
}

void AddColumn(Mesh& mesh, Vec3 base, float lowerRadius, float upperRadius, float height, int sides) {
    const auto first = uint32_t(mesh.vertices.size());
    // The last pair of vertices repeats the first position, so that u can run from 0 to 1 without
    // jumping back at the seam.
    for (int i = 0; i <= sides; ++i) {
        const float angle = 2 * Pi * float(i) / float(sides);
        const Vec3 out{std::cos(angle), 0, std::sin(angle)};
        mesh.AddVertex(base + out * lowerRadius, out, {float(i) / float(sides), 0});
        mesh.AddVertex(base + out * upperRadius + Vec3{0, height, 0}, out, {float(i) / float(sides), 1});
    }
    for (uint32_t i = first; i < first + 2 * uint32_t(sides); i += 2) mesh.AddQuad(i, i + 1, i + 3, i + 2);
    // The lid has its own vertices with upward normals, which keeps the rim a sharp edge. The
    // bottom stays open.
    const uint32_t lid = mesh.AddVertex(base + Vec3{0, height, 0}, Up, Vec2(0.5f));
    for (int i = 0; i <= sides; ++i) {
        const float angle = 2 * Pi * float(i) / float(sides);
        const Vec3 out{std::cos(angle), 0, std::sin(angle)};
        mesh.AddVertex(base + out * upperRadius + Vec3{0, height, 0}, Up, Vec2(0.5f) + Vec2(out.x, out.z) * 0.5f);
        if (i > 0) mesh.AddTriangle(lid, lid + 1 + uint32_t(i), lid + uint32_t(i));
    }
}

void AddBush(Mesh& mesh, Vec3 centre, float radius, Color32 color) {
    constexpr uint32_t Rings = 5, Sides = 10;
    const auto first = uint32_t(mesh.vertices.size());
    for (uint32_t ring = 0; ring <= Rings; ++ring)
        for (uint32_t i = 0; i <= Sides; ++i) {
            const float down = Pi * float(ring) / Rings, around = 2 * Pi * float(i) / Sides;
            const Vec3 out{std::sin(down) * std::cos(around), std::cos(down), std::sin(down) * std::sin(around)};
            mesh.AddVertex(centre + out * Vec3{radius, radius * 0.85f, radius}, out, Vec2(0), color);
        }
    for (uint32_t ring = 0; ring < Rings; ++ring)
        for (uint32_t i = 0; i < Sides; ++i) {
            // A row holds Sides + 1 = 11 vertices, because the seam is doubled, so the vertex
            // below is 11 further on.
            const uint32_t upper = first + ring * (Sides + 1) + i, lower = upper + Sides + 1;
            mesh.AddQuad(upper, upper + 1, lower + 1, lower);
        }
}

void AddStripe(Mesh& mesh, Vec2 a, Vec2 b, float width, float y, Color32 color) {
    // The points a and b must differ, since the direction between them is normalized.
    const Vec2 along = Normalize(b - a), half = Vec2(-along.y, along.x) * (width / 2);
    const auto at = [&](Vec2 p) { return mesh.AddVertex({p.x, y, p.y}, Up, p, color); };
    const uint32_t first = at(a - half);
    at(a + half), at(b + half), at(b - half);
    mesh.AddQuad(first, first + 1, first + 2, first + 3);
}

void AddArc(Mesh& mesh, Vec2 centre, float radius, float width, float fromDegrees, float toDegrees, float y) {
    // One step per 5 degrees, at least four: a half circle gets 36, a full one 72. The quads face
    // up only if toDegrees is greater than fromDegrees.
    const int steps = std::max(4, int(std::abs(toDegrees - fromDegrees) / 5));
    const auto first = uint32_t(mesh.vertices.size());
    for (int i = 0; i <= steps; ++i) {
        const float angle = (fromDegrees + (toDegrees - fromDegrees) * float(i) / float(steps)) * DegToRad;
        const Vec2 out{std::cos(angle), std::sin(angle)};
        for (float r : {radius - width / 2, radius + width / 2}) {
            const Vec2 p = centre + out * r;
            mesh.AddVertex({p.x, y, p.y}, Up, p);
        }
    }
    for (uint32_t i = first; i < first + 2 * uint32_t(steps); i += 2) mesh.AddQuad(i, i + 2, i + 3, i + 1);
}

}  // namespace Vorlane::Shapes
