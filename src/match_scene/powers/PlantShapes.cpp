/*
 * Appends flat-shaded plant parts to a mesh that the caller passes in. Tube and Leaf build their
 * faces with Quad, while Lid adds a fan of its own. Tube and Lid take their rim from the same
 * Outline, so a lid given the tube's arguments fits its end exactly.
 */
#include "match_scene/powers/PlantShapes.h"

#include <cmath>

namespace Vorlane::Match::Runtime {

namespace {

/// Seen from high above, plants mostly show their shaded flanks: normals that lean upwards keep their colours fresh.
Vec3 Fresh(Vec3 normal) {
    // A sideways normal (1, 0, 0) becomes about (0.82, 0.57, 0). Below 1, the lean can't cancel a
    // unit normal that points straight down.
    constexpr float Lean = 0.7f;
    return glm::normalize(normal + Lean * Up);
}

/// Points around a tube, relative to its axis.
struct Outline {
    Outline(Vec3 way, float radius) {
        // Within about 26° of the vertical, Forward replaces Up: the cross product of parallel
        // vectors has no length to normalize.
        const Vec3 axis = glm::normalize(way);
        right = glm::normalize(glm::cross(axis, std::abs(axis.y) > 0.9f ? Forward : Up)) * radius;
        up = glm::cross(right, axis);
    }
    Vec3 At(int side, int sides) const {
        const float angle = 2 * Pi * float(side) / float(sides);
        return right * std::cos(angle) + up * std::sin(angle);
    }
    Vec3 right, up;
};

// Keeps ways shorter than 0.001 from being normalized in Outline and Lid.
bool IsThere(Vec3 way, float radius) {
    return radius > 1e-5f && glm::dot(way, way) >= 1e-6f;
}

}  // namespace

void PlantShapes::Quad(Mesh& mesh, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Color color) {
    // The diagonals give one normal even if the corners don't lie in a plane, as in a bent leaf.
    const Vec3 normal = Fresh(Normalize(glm::cross(c - a, d - b)));
    const Color32 painted(color);
    const uint32_t first = mesh.AddVertex(a, normal, Vec2(0), painted);
    mesh.AddVertex(b, normal, Vec2(0), painted);
    mesh.AddVertex(c, normal, Vec2(0), painted);
    mesh.AddVertex(d, normal, Vec2(0), painted);
    mesh.AddQuad(first, first + 1, first + 2, first + 3);
}

void PlantShapes::Tube(Mesh& mesh, int sides, Vec3 from, Vec3 to, float radius, Color color) {
    if (!IsThere(to - from, radius)) return;
    const Outline outline(to - from, radius);
    Vec3 before = outline.At(0, sides);
    for (int k = 1; k <= sides; ++k) {
        const Vec3 offset = outline.At(k, sides);
        Quad(mesh, from + before, to + before, to + offset, from + offset, color);
        before = offset;
    }
}

void PlantShapes::Lid(Mesh& mesh, int sides, Vec3 from, Vec3 to, float radius, Color color) {
    if (!IsThere(to - from, radius)) return;
    const Outline outline(to - from, radius);
    const Vec3 normal = Fresh(glm::normalize(to - from));
    const uint32_t middle = mesh.AddVertex(to, normal, Vec2(0), Color32(color));
    for (int k = 0; k < sides; ++k) mesh.AddVertex(to + outline.At(k, sides), normal, Vec2(0), Color32(color));
    // The modulo closes the fan: with 5 sides, the last triangle joins rim vertices 5 and 1.
    for (uint32_t k = 0; k < uint32_t(sides); ++k)
        mesh.AddTriangle(middle, middle + 1 + (k + 1) % uint32_t(sides), middle + 1 + k);
}

void PlantShapes::Leaf(Mesh& mesh, Vec3 from, Vec3 to, float width, Color color) {
    Vec3 side = glm::cross(to - from, Up);
    // A vertical leaf has no sideways direction of its own.
    side = glm::dot(side, side) < 1e-5f ? Right : glm::normalize(side);
    const Vec3 middle = from + 0.45f * (to - from) + Up * (0.4f * width);
    Quad(mesh, from, middle + side * width, to, middle - side * width, color);
}

}  // namespace Vorlane::Match::Runtime
