/*
 * Adds simple plant parts to a mesh that the caller provides. Tube and Leaf only work out corners
 * and hand them to Quad, which alone writes vertices, with one normal and one colour for each
 * face.
 */
#include "match_fx/PlantShapes.h"

#include <cmath>

namespace Vorlane::Match::Runtime {

void PlantShapes::Quad(Mesh& mesh, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Color color) {
    // Seen from high above, plants mostly show their shaded flanks: normals that lean upwards keep their colours fresh.
    constexpr float Lean = 0.7f;
    const Vec3 facing = glm::cross(c - a, d - b);
    const float size = glm::length(facing);
    // A quad without area falls back to Up. Since Lean is below 1, the sum cannot vanish, even for
    // a face that looks straight down.
    const Vec3 normal = glm::normalize((size > 0 ? facing / size : Up) + Lean * Up);
    const Color32 painted(color);
    const uint32_t first = mesh.AddVertex(a, normal, Vec2(0), painted);
    mesh.AddVertex(b, normal, Vec2(0), painted);
    mesh.AddVertex(c, normal, Vec2(0), painted);
    mesh.AddVertex(d, normal, Vec2(0), painted);
    mesh.AddQuad(first, first + 1, first + 2, first + 3);
}

void PlantShapes::Tube(Mesh& mesh, int sides, Vec3 from, Vec3 to, float radius, Color color) {
    const Vec3 way = to - from;
    if (radius <= 1e-5f || glm::dot(way, way) < 1e-6f) return;
    const Vec3 axis = glm::normalize(way);
    // Near the vertical, a cross product with Up would shrink towards nothing, so Forward stands
    // in.
    const Vec3 right = glm::normalize(glm::cross(axis, std::abs(axis.y) > 0.9f ? Forward : Up));
    const Vec3 up = glm::cross(right, axis);
    Vec3 before = right * radius;
    // The last step reaches the full circle and closes the wall; both ends stay open.
    for (int k = 1; k <= sides; ++k) {
        const float angle = 2 * Pi * float(k) / float(sides);
        const Vec3 offset = (right * std::cos(angle) + up * std::sin(angle)) * radius;
        Quad(mesh, from + before, to + before, to + offset, from + offset, color);
        before = offset;
    }
}

void PlantShapes::Leaf(Mesh& mesh, Vec3 from, Vec3 to, float width, Color color) {
    Vec3 side = glm::cross(to - from, Up);
    // A leaf that points straight up or down has no sideways of its own.
    side = glm::dot(side, side) < 1e-5f ? Right : glm::normalize(side);
    const Vec3 middle = from + 0.45f * (to - from) + Up * (0.4f * width);
    Quad(mesh, from, middle + side * width, to, middle - side * width, color);
}

}  // namespace Vorlane::Match::Runtime
