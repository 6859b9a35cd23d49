/*
 * Draws the 3D picture of a world, repeating only the changed parts where it can. Draw reads the
 * sun, then each active camera collects items, draws the shadows and draws its patches. While
 * collecting, each renderer in view or casting a shadow calls back through AddTo, and the Add
 * methods turn it into instances, items and a fingerprint of its look. Comparing these
 * fingerprints with the last picture's tells which areas to draw again. The methods share their
 * state through members: `box`, `visible`, `castsShadow` and `fingerprint` belong to the renderer
 * being added and must be set before AddTo.
 */
#include "engine/Renderer3D.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Vorlane {
namespace {

// A value of another kind gives `otherwise`, so a mistyped property leaves the surface as it was.
Vec4 AsVector(const MaterialValue& value, Vec4 otherwise) {
    if (const Color* color = std::get_if<Color>(&value)) return {color->r, color->g, color->b, color->a};
    if (const Vec4* vector = std::get_if<Vec4>(&value)) return *vector;
    return otherwise;
}

// Rounds down to whole pixels: half of a width of 1001 is 500. A full viewport gives exactly the
// size of a whole-numbered target, which Draw relies on when it compares areas with ==.
Area ShareOf(const Camera& camera, Vec2 size) {
    const Area& share = camera.viewport;
    return {std::floor(share.x * size.x), std::floor(share.y * size.y), std::floor(share.width * size.x),
            std::floor(share.height * size.y)};
}

}  // namespace

// A point is in view if -w <= x <= w in clip space, and likewise for y and z. That makes two
// planes per axis, w + x >= 0 and w - x >= 0, each a sum or difference of matrix rows. glm indexes
// columns, hence the transpose.
Renderer3D::ViewVolume::ViewVolume(const Mat4& camera) {
    const Mat4 rows = glm::transpose(camera);
    for (int axis = 0; axis < 3; ++axis) {
        planes[axis * 2] = rows[3] + rows[axis];
        planes[axis * 2 + 1] = rows[3] - rows[axis];
    }
}

// Compares the centre's distance with the box's reach along the plane's normal. For the plane x >=
// 0 and extents of 2, a centre at x = -3 is outside, since -3 < -2, but one at -1 is kept. The
// planes needn't have unit length, as both sides scale alike. Boxes near a corner of the volume
// may pass although they are outside.
bool Renderer3D::ViewVolume::MayContain(const Bounds& box) const {
    for (const Vec4& plane : planes) {
        const Vec3 normal(plane);
        if (glm::dot(normal, box.centre) + plane.w < -glm::dot(glm::abs(normal), box.extents)) return false;
    }
    return true;
}

Renderer3D::Renderer3D()
    : ribbons(VertexLayout(), sizeof(Vertex)),
      white(Texture::FromImage("Blanc", Image32(1, 1, Color32{}))),
      plainSprite(Material::Make("Image simple", "Sprites/Default")) {}

Renderer3D::~Renderer3D() {
    Gpu::Free(Gpu::Kind::Buffer, instanceBuffer, generation);
    Gpu::Free(Gpu::Kind::Texture, shadowMap, generation);
    Gpu::Free(Gpu::Kind::Framebuffer, shadowBuffer, generation);
    Gpu::Free(Gpu::Kind::Texture, softShadows, generation);
    Gpu::Free(Gpu::Kind::Framebuffer, softBuffer, generation);
}

// Runs in every Draw but works only when the generation has changed. The old names are then
// overwritten, not freed.
void Renderer3D::CreateBuffers() {
    if (generation == Gpu::Generation()) return;
    generation = Gpu::Generation();
    glGenBuffers(1, &instanceBuffer);
    MakeShadowMap();
    // No real light has a zero matrix, so the new map isn't taken for one that already holds
    // shadows.
    lastShadowCamera = Mat4(0);
}

void Renderer3D::Draw(const Drawables& world, SmoothTarget& target) {
    CreateBuffers();
    glDisable(GL_STENCIL_TEST);
    // glClear obeys these masks, so they must be on before the first clear.
    glDepthMask(GL_TRUE);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glFrontFace(GL_CW);  // a front is (b − a) × (c − a) in left-handed space
    const Area all{0, 0, target.Size().x, target.Size().y};
    int cameras = 0;
    bool covered = false;
    for (const Camera* camera : world.cameras) {
        if (!camera->ActiveAndEnabled()) continue;
        ++cameras;
        covered |= ShareOf(*camera, target.Size()) == all;
    }
    if (!covered) Clear(target);                 // a camera clears its own share
    const bool alone = covered && cameras == 1;  // only then can the last picture be reused
    // Has to precede the cameras: collecting items tests them against the light's strength and
    // volume.
    ReadSun(world);
    for (const Camera* camera : world.cameras)
        if (camera->ActiveAndEnabled()) DrawCamera(world, *camera, target, alone && target.Kept());
    // The kept appearances describe a single camera's pass, so after several cameras, or an
    // uncovered target, the next frame must not build on them.
    if (!alone) lastView = 0;
    glBindVertexArray(0);
    glDisable(GL_CULL_FACE);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_SCISSOR_TEST);
    glDepthMask(GL_TRUE);
}

void Renderer3D::Clear(SmoothTarget& target) {
    const Area all{0, 0, target.Size().x, target.Size().y};
    patches.Set(all);
    patches.Split(target.LargestPart());
    glClearColor(0, 0, 0, 1);
    for (const Area& patch : patches.Areas()) {
        target.BeginPart(patch, all);
        glClear(GL_COLOR_BUFFER_BIT);
        target.EndPart(patch);
    }
}

// The eye has to be complete before CollectItems, which culls and measures distances with it.
// DrawShadows then needs the casters found there.
void Renderer3D::DrawCamera(const Drawables& world, const Camera& camera, SmoothTarget& target, bool kept) {
    const SceneObject& object = camera.Object();
    const Quat turn = object.Rotation();
    const Mat4 toPicture = camera.Projection() * camera.View();
    eye = {.place = object.Position(),
           .forward = turn * Forward,
           .right = turn * Right,
           .up = turn * Up,
           .camera = toPicture,
           .volume = ViewVolume(toPicture),
           .viewport = camera.viewport,
           .parallel = camera.orthographic};
    grade = GradeOf(camera.grading);
    // The programs still hold the uniforms of the camera before.
    preparedPrograms.clear();
    CollectItems(world);
    DrawShadows();

    const Vec2 size = target.Size();
    const Area share = ShareOf(camera, size);
    // Graded here because a clear doesn't pass through the shaders.
    const Vec3 back = grade.Apply({camera.background.r, camera.background.g, camera.background.b});
    patches.Begin(size);
    // Kept out of the condition below so that it runs even when `kept` is false.
    const bool sameView = !ViewChanged(back, size);
    if (sameView && kept)
        FindChanges(appearances, lastAppearances, [&](const Bounds& where) { patches.Add(where); });
    else
        patches.Set(share);
    patches.Split(target.LargestPart());
    // From here on this frame's appearances are in lastAppearances, and an item's `owner` is an
    // index into that vector. The older ones are cleared at the next collection, which reuses
    // their memory.
    std::swap(appearances, lastAppearances);
    glClearColor(back.x, back.y, back.z, 1);
    glDepthFunc(GL_LEQUAL);
    for (const Area& patch : patches.Areas()) {
        target.BeginPart(patch, share);
        DrawPatch(patch, size);
        target.EndPart(patch);
    }
}

void Renderer3D::CollectItems(const Drawables& world) {
    solid.clear();
    blended.clear();
    casters.clear();
    instances.clear();
    ribbonVertices.clear();
    ribbonIndices.clear();
    shadows.clear();
    appearances.clear();
    for (Renderer* renderer : world.renderers) {
        // Inactive and unseen renderers get an entry too, so an index always means the same place
        // in world.renderers. One that has just been hidden leaves an empty entry, which differs
        // from its last look.
        appearances.emplace_back();
        if (!renderer->ActiveAndEnabled()) continue;
        box = renderer->WorldBounds();
        visible = eye.volume.MayContain(box);
        // Tested apart from `visible`, since a caster outside the picture can throw its shadow
        // into it.
        castsShadow = light.shadowStrength > 0 && renderer->castShadows && light.volume.MayContain(box);
        if (!visible && !castsShadow) continue;
        fingerprint = {};
        fingerprint.Add(renderer->Id());
        renderer->AddTo(*this);
        appearances.back() = {fingerprint.Value(), AffectedArea()};
    }
}

// --- what a renderer looks like ---

void Renderer3D::Overlay(Surface& surface, const PropertyBlock& block) {
    // Unknown names are passed over. Some fields serve two uses: `glow` holds the emission in xyz
    // and the smoothness in w, so _EmissionColor leaves w alone, while _NetBounds replaces all
    // four. _NetWidth takes the place of the texture area.
    for (const auto& [name, value] : block.values) {
        if (name == "_BaseColor")
            surface.color = AsVector(value, surface.color);
        else if (name == "_BaseMap") {
            if (const auto* texture = std::get_if<std::shared_ptr<Texture>>(&value)) surface.texture = texture->get();
        } else if (name == "_BaseMap_ST")
            surface.textureArea = AsVector(value, surface.textureArea);
        else if (name == "_EmissionColor")
            surface.glow = Vec4(Vec3(AsVector(value, surface.glow)), surface.glow.w);
        else if (name == "_Smoothness") {
            if (const float* smoothness = std::get_if<float>(&value)) surface.glow.w = *smoothness;
        } else if (name == "_NetBounds")
            surface.glow = AsVector(value, surface.glow);
        else if (name == "_NetWidth")
            surface.textureArea = AsVector(value, surface.textureArea);
    }
}

// Later blocks win over earlier ones and over the material; a negative `of` means all parts. With
// red for -1 followed by blue for 2, part 2 is blue and the others are red.
Renderer3D::Surface Renderer3D::SurfaceOf(const Material& material, const Renderer& renderer, int part) const {
    Surface surface;
    surface.shader = material.shader;
    surface.blended = material.transparent;
    surface.twoSided = material.twoSided;
    surface.order = material.order;
    Overlay(surface, material.values);
    for (const auto& [of, block] : renderer.blocks)
        if (of < 0 || of == part) Overlay(surface, block);
    return surface;
}

// Only three rows are stored, since the last row of a placement is (0, 0, 0, 1). What is added to
// the fingerprint here decides whether a changed look is noticed, so a new field of Surface that
// affects the picture belongs here as well.
uint32_t Renderer3D::AddInstance(const Mat4& place, const Surface& surface) {
    const Mat4 rows = glm::transpose(place);
    instances.push_back({{rows[0], rows[1], rows[2]}, surface.color, surface.glow, surface.textureArea});
    fingerprint.Add(instances.back());
    fingerprint.Add(surface.shader);
    // Packs three values without overlap: order 3, blended and one-sided gives 14.
    fingerprint.Add(surface.order * 4 + surface.blended * 2 + surface.twoSided);
    if (surface.texture) fingerprint.Add(surface.texture->Version());
    return uint32_t(instances.size() - 1);
}

// Works only while a renderer is being collected, as `owner` is the latest entry of `appearances`.
// The distance is measured along the view direction, not straight to the eye. Surfaces without a
// texture use the white one, so shaders needn't treat them apart.
Renderer3D::Item Renderer3D::ItemOf(const Surface& surface, const Bounds& around) const {
    Item item;
    item.shader = surface.shader;
    item.texture = (surface.texture ? surface.texture : white.get())->Gpu();
    item.blended = surface.blended;
    item.twoSided = surface.twoSided;
    item.owner = uint32_t(appearances.size() - 1);
    item.order = surface.order;
    item.distance = glm::dot(eye.forward, around.centre - eye.place);
    return item;
}

// --- meshes ---

MeshOnGpu::MeshOnGpu() : geometry(Renderer3D::VertexLayout(), sizeof(Renderer3D::Vertex)) {
    // Ids start at 1 and aren't reused, so a new mesh can't be confused with a destroyed one in a
    // fingerprint.
    static uint64_t last = 0;
    id = ++last;
}

MeshOnGpu& Renderer3D::UploadMesh(Mesh& mesh) {
    if (!mesh.gpu) mesh.gpu = std::make_shared<MeshOnGpu>();
    MeshOnGpu& gpu = *mesh.gpu;
    // The second test uploads an unchanged mesh again if its GPU data is gone.
    if (gpu.version == mesh.version && gpu.geometry.Exists()) return gpu;
    gpu.version = mesh.version;

    const size_t count = mesh.vertices.size();
    // An optional list counts only if it has one entry per vertex. Otherwise the normals point up,
    // the uvs are 0 and the colours keep their default.
    const bool normals = mesh.normals.size() == count, uvs = mesh.uvs.size() == count;
    const bool colors = mesh.colors.size() == count;
    uploadVertices.resize(count);
    for (size_t i = 0; i < count; ++i) {
        // Packs each component into a signed byte, so 0.5 becomes 63. The normals must not be
        // longer than 1, or the value wouldn't fit.
        const Vec3 n = (normals ? mesh.normals[i] : Up) * 127.0f;
        uploadVertices[i] = {mesh.vertices[i],
                             {int8_t(n.x), int8_t(n.y), int8_t(n.z), 0},
                             uvs ? mesh.uvs[i] : Vec2(0),
                             colors ? mesh.colors[i] : Color32{}};
    }
    uploadIndices.clear();
    gpu.parts.clear();
    for (const auto& part : mesh.parts) {
        const auto first = uint32_t(uploadIndices.size());
        for (size_t i = 0; i + 2 < part.size(); i += 3)  // invalid indices could crash the driver
            if (std::max({part[i], part[i + 1], part[i + 2]}) < count)
                uploadIndices.insert(uploadIndices.end(), {part[i], part[i + 1], part[i + 2]});
        // A part without valid triangles is kept with a count of 0, so that part numbers still
        // match the materials. Add skips it.
        gpu.parts.push_back({first, uint32_t(uploadIndices.size()) - first});
    }
    gpu.geometry.Upload(uploadVertices.data(), count, uploadIndices.data(), uploadIndices.size(), mesh.dynamic);
    return gpu;
}

void Renderer3D::Add(MeshRenderer& renderer) {
    if (!renderer.mesh || renderer.materials.empty()) return;
    MeshOnGpu& mesh = UploadMesh(*renderer.mesh);
    for (size_t part = 0; part < mesh.parts.size(); ++part)
        if (mesh.parts[part].count) AddPart(renderer, mesh, int(part));
}

void Renderer3D::AddPart(MeshRenderer& renderer, MeshOnGpu& mesh, int part) {
    const auto& materials = renderer.materials;
    // Parts beyond the last material share that one: with two materials, part 3 uses materials[1].
    // Add has made sure that the list isn't empty, or the subtraction would wrap around.
    const Material* material = materials[std::min(size_t(part), materials.size() - 1)].get();
    if (!material || !material->shader || material->shader->kind == Shader::Kind::Filter) return;
    const Surface surface = SurfaceOf(*material, renderer, part);
    const Mat4& place = renderer.Object().LocalToWorld();

    Item item = ItemOf(surface, box);
    item.mesh = &mesh;
    // An odd number of flipped axes reverses the winding. A scale of (-1, 1, 1) has a negative
    // determinant, while (-1, -1, 1) is only a half turn.
    item.mirrored = glm::determinant(glm::mat3(place)) < 0;
    item.receivesShadows = renderer.receiveShadows;
    item.part = mesh.parts[size_t(part)].first;
    item.indexCount = mesh.parts[size_t(part)].count;
    item.instance = AddInstance(place, surface);
    fingerprint.Add(mesh.id);
    // The lowest bit holds the flag: version 5 with shadows gives 11, without them 10.
    fingerprint.Add(uint64_t(mesh.version) * 2 + item.receivesShadows);
    if (visible) (surface.blended ? blended : solid).push_back(item);
    if (!castsShadow || surface.blended) return;
    // A shadow depends only on the mesh. Without the material, equal meshes share a draw call.
    item.shader = nullptr;
    item.texture = 0;
    item.twoSided = item.mirrored = item.receivesShadows = false;
    casters.push_back(item);
    // Covers the placement and the mesh but no colours, so a change of colour doesn't alter the
    // shadow's fingerprint.
    Fingerprint shape;
    for (uint64_t part :
         {renderer.Id(), uint64_t(renderer.Object().TransformVersion()), mesh.id, uint64_t(mesh.version)})
        shape.Add(part);
    Appearance shadow{shape.Value(), TransformBounds(box, light.place)};
    // Casters at different depths can darken the same spot of the map, so only the flat area may
    // count when areas are compared.
    shadow.where.centre.z = shadow.where.extents.z = 0;
    shadows.push_back(shadow);
}

// The caller knows only the base class; here the type is known, which selects the right overload
// of Add.
void MeshRenderer::AddTo(Renderer3D& renderer) {
    renderer.Add(*this);
}

}  // namespace Vorlane
