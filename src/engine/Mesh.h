#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Color.h"
#include "base/Math.h"

namespace Vorlane {

struct MeshOnGpu;

/// Triangles made in code. A face's front is (b − a) × (c − a). Fill the arrays, then call Changed().
class Mesh {
public:
    explicit Mesh(std::string name = "") : name(std::move(name)) {}
    Mesh(const Mesh&) = delete;

    std::string name;
    std::vector<Vec3> vertices, normals;  // normals, uvs and colours may stay empty
    std::vector<Vec2> uvs;
    std::vector<Color32> colors;
    std::vector<std::vector<uint32_t>> parts{1};  // one list of vertex indices per material
    bool dynamic = false;                         // uploaded often

    std::vector<uint32_t>& Triangles() { return parts[0]; }
    void Clear();
    uint32_t AddVertex(Vec3 p, Vec3 normal = Vec3(0), Vec2 uv = Vec2(0), Color32 color = {});
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c, int part = 0);
    void AddQuad(uint32_t a, uint32_t b, uint32_t c, uint32_t d, int part = 0);
    /// Smooth where faces share vertices (weighted by area), flat where each has its own.
    void RecalculateNormals();
    void Append(const Mesh& other, const Mat4& place);
    void Changed();  // updates the bounds, and uploads again before the next drawing
    const Bounds& LocalBounds() const { return bounds; }

    // Common shapes, centred on the origin.
    static std::shared_ptr<Mesh> Quad(Vec2 size);  // lies flat, faces up
    static std::shared_ptr<Mesh> Box(Vec3 size);
    static std::shared_ptr<Mesh> Sphere(float radius, int segments = 32);
    static std::shared_ptr<Mesh> Cylinder(float radius, float height, int segments = 48, float bevel = 0);
    static std::shared_ptr<Mesh> Disc(float radius, int segments = 48);              // lies flat, faces up
    static std::shared_ptr<Mesh> Ring(float inner, float outer, int segments = 64);  // lies flat, faces up

private:
    friend class Renderer3D;
    Bounds bounds;
    uint32_t version = 1;
    std::shared_ptr<MeshOnGpu> gpu;
};

}  // namespace Vorlane
