/*
 * Assembles a figure by copying scaled and moved unit spheres into one growing mesh. The public
 * shapes all end in Add, which appends vertices first and then triangles that point at them.
 * Finish hands out that same mesh, not a copy, so a shape added afterwards would still change it.
 */
#include "match_setup/FigureBuilder.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Vorlane {

static Vec3 Mirrored(Vec3 centre) {
    return {-centre.x, centre.y, centre.z};
}

/// Small ellipsoids get fewer triangles.
static const Mesh& SphereFor(Vec3 radii) {
    static const std::array spheres{Mesh::Sphere(1, 6), Mesh::Sphere(1, 10), Mesh::Sphere(1, 16)};
    // The largest radius decides, so a thin but wide body stays round: {0.12, 0.12, 0.045} gets
    // the middle sphere.
    const float largest = std::max({radii.x, radii.y, radii.z});
    return *spheres[largest < 0.07f ? 0 : largest < 0.2f ? 1 : 2];
}

void FigureBuilder::Add(Vec3 centre, Vec3 radii, Color32 color, int part, Side side) {
    const Mesh& sphere = SphereFor(radii);
    const auto first = uint32_t(mesh->vertices.size());
    // Normals are divided by the radii, as a stretched surface tilts the other way: with radii {1,
    // 0.5, 1}, {0.71, 0.71, 0} becomes {0.45, 0.89, 0}. No radius may be zero.
    for (size_t i = 0; i < sphere.vertices.size(); ++i)
        mesh->AddVertex(centre + sphere.vertices[i] * radii, glm::normalize(sphere.normals[i] / radii), Vec2(0), color);
    if (mesh->parts.size() <= size_t(part)) mesh->parts.resize(size_t(part) + 1);
    const auto& corners = sphere.parts[0];
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const uint32_t a = first + corners[i], b = first + corners[i + 1], c = first + corners[i + 2];
        if (side == Side::Outer)
            mesh->AddTriangle(a, b, c, part);
        else
            mesh->AddTriangle(a, c, b, part);
    }
}

void FigureBuilder::Ball(Vec3 centre, Vec3 radii, Color32 color, int part) {
    Add(centre, radii, color, part, Side::Outer);
    // The line goes into part 0 whatever the body's part is, so a recoloured part keeps its dark
    // outline.
    if (outline > 0) Add(centre, radii + outline, Line, 0, Side::Inner);
}

void FigureBuilder::Pair(Vec3 centre, Vec3 radii, Color32 color, int part) {
    Ball(centre, radii, color, part);
    Ball(Mirrored(centre), radii, color, part);
}

void FigureBuilder::Spot(Vec3 centre, Vec3 radii, Color32 color) {
    Add(centre, radii, color, 0, Side::Outer);
}

void FigureBuilder::SpotPair(Vec3 centre, Vec3 radii, Color32 color) {
    Spot(centre, radii, color);
    Spot(Mirrored(centre), radii, color);
}

std::shared_ptr<Mesh> FigureBuilder::Finish(const char* name) {
    mesh->name = name;
    mesh->Changed();
    return mesh;
}

}  // namespace Vorlane
