/*
 * Builds triangle meshes from vertex arrays that share one index and a list of corner indices for
 * each part. Adding a vertex returns the index that triangles and quads then refer to. The editing
 * methods leave version and bounds alone, so Changed has to be called after them.
 */
#include "engine/Mesh.h"

#include <algorithm>

namespace Vorlane {

void Mesh::Clear() {
    vertices.clear();
    normals.clear();
    uvs.clear();
    colors.clear();
    for (auto& part : parts) part.clear();
}

uint32_t Mesh::AddVertex(Vec3 p, Vec3 normal, Vec2 uv, Color32 color) {
    vertices.push_back(p);
    normals.push_back(normal);
    uvs.push_back(uv);
    colors.push_back(color);
    return uint32_t(vertices.size() - 1);
}

void Mesh::AddTriangle(uint32_t a, uint32_t b, uint32_t c, int part) {
    // Using part 2 of a mesh without parts creates 0 and 1 as well, empty. The number must not be
    // negative.
    if (size_t(part) >= parts.size()) parts.resize(size_t(part) + 1);
    parts[size_t(part)].insert(parts[size_t(part)].end(), {a, b, c});
}

void Mesh::AddQuad(uint32_t a, uint32_t b, uint32_t c, uint32_t d, int part) {
    AddTriangle(a, b, c, part);
    AddTriangle(a, c, d, part);
}

void Mesh::RecalculateNormals() {
    normals.assign(vertices.size(), Vec3(0));
    for (const auto& part : parts)
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            const uint32_t a = part[i], b = part[i + 1], c = part[i + 2];
            if (std::max({a, b, c}) >= vertices.size()) continue;
            // Not normalized, so that larger triangles weigh more at a shared corner: legs of 2
            // and 3 at a right angle add a length of 6.
            const Vec3 twiceArea = glm::cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
            for (uint32_t corner : {a, b, c}) normals[corner] += twiceArea;
        }
    for (Vec3& normal : normals) {
        const float length = glm::length(normal);  // tiny triangles have normals, too
        // A vertex without triangles has a zero sum, which can't be divided by its length.
        normal = length > 0 ? normal / length : Up;
    }
}

void Mesh::Append(const Mesh& other, const Mat4& place) {
    // Taken before any vertex is added: the arrays are padded up to it, and the other mesh's
    // indices move by it. After 4 vertices, index 2 becomes 6.
    const auto first = uint32_t(vertices.size());
    // Keeps normals perpendicular to their surface under uneven scaling. The matrix must be
    // invertible.
    const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(place)));
    // If only one of the meshes has such an array, the other's part is filled with the default value.
    auto join = [&](auto& mine, const auto& theirs, auto nothing, auto convert) {
        if (mine.empty() && theirs.empty()) return;
        mine.resize(first, nothing);
        for (const auto& value : theirs) mine.push_back(convert(value));
        mine.resize(first + other.vertices.size(), nothing);
    };
    auto same = [](const auto& value) { return value; };
    join(normals, other.normals, Vec3(0), [&](Vec3 n) { return Normalize(turn * n); });
    join(uvs, other.uvs, Vec2(0), same);
    join(colors, other.colors, Color32{}, same);
    for (const Vec3& p : other.vertices) vertices.push_back(Vec3(place * Vec4(p, 1)));

    if (parts.size() < other.parts.size()) parts.resize(other.parts.size());
    for (size_t part = 0; part < other.parts.size(); ++part)
        for (uint32_t index : other.parts[part]) parts[part].push_back(first + index);
}

void Mesh::Changed() {
    ++version;
    bounds = {};
    if (vertices.empty()) return;
    Vec3 low = vertices[0], high = vertices[0];
    for (const Vec3& p : vertices) low = glm::min(low, p), high = glm::max(high, p);
    // Centre and half size: 2 to 6 along an axis gives 4 and 2.
    bounds = {(low + high) * 0.5f, (high - low) * 0.5f};
}

}  // namespace Vorlane
