#pragma once
// Draws a world's renderers. Each frame, every visible mesh becomes an Item. Items are sorted, and equal neighbours are
// drawn as instances in one draw call. Lines, trails, sprites and flat particles share one list of triangles, the
// "ribbons".

#include <memory>
#include <optional>
#include <vector>

#include "engine/Changes.h"
#include "engine/Gpu.h"
#include "engine/Particles.h"
#include "engine/Renderers.h"
#include "engine/Shader.h"
#include "engine/SmoothTarget.h"

namespace Vorlane {

class Renderer3D {
public:
    Renderer3D();
    ~Renderer3D();

    /// Draws only what changed, if `target` still holds the last picture.
    void Draw(const Drawables& world, SmoothTarget& target);

    // Called by Renderer::AddTo.
    void Add(MeshRenderer& renderer);
    void Add(SpriteRenderer& renderer);
    void Add(LineRenderer& renderer);
    void Add(TrailRenderer& renderer);
    void Add(ParticleSystem& system);

private:
    /// A material's values, with its renderer's own values on top.
    struct Surface {
        const Shader* shader = nullptr;
        const Texture* texture = nullptr;
        Vec4 color{1}, glow{0}, textureArea{1, 1, 0, 0};
        bool blended = false, twoSided = false;
        int order = 0;
    };
    struct Item {
        // What must be equal within one draw call.
        MeshOnGpu* mesh = nullptr;  // null: a piece of the ribbons
        const Shader* shader = nullptr;
        GLuint texture = 0;
        bool blended = false, twoSided = false, mirrored = false, receivesShadows = false;

        uint32_t part = 0;  // first index, in the mesh or the ribbons
        uint32_t indexCount = 0;
        uint32_t instance = 0;
        uint32_t owner = 0;  // index of its renderer in `appearances`
        int order = 0;
        float distance = 0;
    };
    struct Batch {
        size_t first, count;
        float distance;
    };
    struct Vertex {  // vertex format of all meshes
        Vec3 place;
        int8_t normal[4];
        Vec2 uv;
        Color32 color;
    };
    struct ViewVolume {  // what a camera or a light sees
        Vec4 planes[6];
        ViewVolume() = default;
        explicit ViewVolume(const Mat4& camera);
        bool MayContain(const Bounds& box) const;  // false if the box is certainly outside
    };
    struct Eye {
        Vec3 place{0}, forward{0}, right{0}, up{0};
        Mat4 camera{1};  // from the world to the picture
        ViewVolume volume;
        Area viewport{0, 0, 1, 1};  // share of the picture
        bool parallel = false;      // orthographic
    };
    struct Light {
        Vec3 toSun{0}, sun{0}, sky{0}, ground{0};
        float shadowStrength = 0;  // 0: no shadows at all
        Mat4 camera{1}, place{1};  // from the world to the shadow map: for drawing, for reading
        ViewVolume volume;
        Vec3 SunOnGround() const { return sun * Clamp01(toSun.y * 0.8f + 0.2f); }
        Vec3 OnGround() const { return sky + SunOnGround() + 1e-6f; }
    };
    struct Grade {  // a camera's colour grading, as the shaders need it
        Vec3 exposure{1};
        float saturation = 1, brightness = 0;  // factor, offset
        Vec3 Apply(Vec3 color) const;
    };
    struct RibbonPoint {
        Vec3 place;
        float width;
        Color32 color;
        float along;
    };
    friend struct MeshOnGpu;

    // Renderer3D.cpp: one frame
    void CreateBuffers();
    void DrawCamera(const Drawables& world, const Camera& camera, SmoothTarget& target, bool kept);
    void Clear(SmoothTarget& target);
    void CollectItems(const Drawables& world);
    void AddPart(MeshRenderer& renderer, MeshOnGpu& mesh, int part);
    Surface SurfaceOf(const Material& material, const Renderer& renderer, int part) const;
    static void Overlay(Surface& surface, const PropertyBlock& block);
    MeshOnGpu& UploadMesh(Mesh& mesh);
    uint32_t AddInstance(const Mat4& place, const Surface& surface);
    Item ItemOf(const Surface& surface, const Bounds& box) const;

    // Renderer3DPatches.cpp: only what changed
    bool ViewChanged(Vec3 background, Vec2 size);
    Bounds AffectedArea() const;
    void DrawPatch(const Area& patch, Vec2 size);
    std::vector<Item>& ItemsIn(const Area& patch, Vec2 size, const std::vector<Item>& items);

    // Renderer3DBatches.cpp: from items to draw calls
    static std::vector<Gpu::Field> VertexLayout();
    static bool SameBatch(const Item& a, const Item& b);
    static bool SolidOrder(const Item& a, const Item& b);
    void FindBatches(const std::vector<Item>& items);
    void UploadRibbons(std::vector<Item>& items);
    void UploadInstances(const std::vector<Item>& items);
    void DrawSolid(std::vector<Item>& items, Gpu::Program* depthOnly);
    void DrawBlended(std::vector<Item>& items);
    void DrawBatch(const std::vector<Item>& items, const Batch& batch, Gpu::Program* depthOnly);
    bool BindItem(const Item& item);

    // Renderer3DLight.cpp: sun, shadows, grading
    void ReadSun(const Drawables& world);
    void AimShadows(const Sun& sun);
    void DrawShadows();
    std::optional<Bounds> ChangedShadows() const;
    void KeepCastersIn(const Bounds& part);
    void MakeShadowMap();
    void SoftenShadows();
    static GLuint MakeMap(GLenum format, GLsizei size, GLenum attachment, GLuint& buffer);
    static Grade GradeOf(const Camera::Grading& grading);

    // Renderer3DRibbons.cpp: triangles that face the eye
    const Material* RibbonMaterial(const Renderer& renderer) const;  // null: can't be drawn
    /// Draws the points in `path`. If it is closed, the last point repeats the first.
    void AddPath(const Renderer& renderer, bool closed);
    void AddFlat(Vec3 centre, Vec3 right, Vec3 up, Area uv, Color32 color);
    void AddMeshParticles(ParticleSystem& system, const Surface& surface, const Mat4& place);
    uint32_t AddVertex(Vec3 place, Vec2 uv, Color32 color);
    void EndRibbon(const Surface& surface, size_t firstIndex, const Bounds& box);

    Eye eye;
    Light light;
    Grade grade;
    Bounds box;  // of the renderer that is being added
    bool visible = false, castsShadow = false;
    Fingerprint fingerprint;  // of that renderer's look so far
    std::vector<Item> solid, blended, casters, inPatch;
    std::vector<Appearance> appearances, lastAppearances;  // of all renderers: of this frame, and of the kept picture
    uint64_t lastView = 0;  // Fingerprint of the kept picture's camera and light; 0: nothing kept
    Patches patches;        // the parts drawn in this frame
    std::vector<Instance> instances, sortedInstances;  // as collected, and as uploaded
    std::vector<Batch> batches;
    GLuint instanceBuffer = 0;
    uint32_t generation = 0;

    Gpu::Geometry ribbons;
    std::vector<Vertex> ribbonVertices;
    std::vector<uint32_t> ribbonIndices, ribbonOrder;
    std::vector<RibbonPoint> path;

    GLuint shadowMap = 0, shadowBuffer = 0;
    GLuint softShadows = 0, softBuffer = 0;        // read by the ground shader
    std::vector<Appearance> shadows, lastShadows;  // of the `casters`: of this frame, and of the kept map
    Mat4 lastShadowCamera{0};                      // the light's camera when they were drawn

    std::vector<Vertex> uploadVertices;  // reused for uploading meshes
    std::vector<uint32_t> uploadIndices;
    std::shared_ptr<Texture> white;
    std::shared_ptr<Material> plainSprite;
    std::vector<const Gpu::Program*> preparedPrograms;  // already have this camera's uniforms
};

/// A mesh in GPU memory, with all its parts in one index buffer.
struct MeshOnGpu {
    MeshOnGpu();
    uint64_t id;  // for sorting: unlike an address, the same in every run
    Gpu::Geometry geometry;
    uint32_t version = 0;
    struct Part {
        uint32_t first, count;
    };
    std::vector<Part> parts;
};

}  // namespace Vorlane
