#include "engine/Renderer3D.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Vorlane {
namespace {

Vec4 AsVector(const MaterialValue& value, Vec4 otherwise) {
    if (const Color* color = std::get_if<Color>(&value)) return {color->r, color->g, color->b, color->a};
    if (const Vec4* vector = std::get_if<Vec4>(&value)) return *vector;
    return otherwise;
}

Area ShareOf(const Camera& camera, Vec2 size) {
    const Area& share = camera.viewport;
    return {std::floor(share.x * size.x), std::floor(share.y * size.y), std::floor(share.width * size.x),
            std::floor(share.height * size.y)};
}

}  // namespace

Renderer3D::Sight::Sight(const Mat4& camera) {
    const Mat4 rows = glm::transpose(camera);
    for (int axis = 0; axis < 3; ++axis) {
        planes[axis * 2] = rows[3] + rows[axis];
        planes[axis * 2 + 1] = rows[3] - rows[axis];
    }
}

bool Renderer3D::Sight::Holds(const Bounds& box) const {
    for (const Vec4& plane : planes) {
        const Vec3 normal(plane);
        if (glm::dot(normal, box.centre) + plane.w < -glm::dot(glm::abs(normal), box.extents)) return false;
    }
    return true;
}

Renderer3D::Renderer3D()
    : ribbons(CornerLayout(), sizeof(Corner)),
      white(Texture::FromImage("Blanc", Image32(1, 1, Color32{}))),
      plainSprite(Material::Make("Image simple", "Sprites/Default")) {}

Renderer3D::~Renderer3D() {
    Gpu::Free(Gpu::Kind::Buffer, instanceBuffer, generation);
    Gpu::Free(Gpu::Kind::Texture, shadowMap, generation);
    Gpu::Free(Gpu::Kind::Framebuffer, shadowBuffer, generation);
    Gpu::Free(Gpu::Kind::Texture, softShadows, generation);
    Gpu::Free(Gpu::Kind::Framebuffer, softBuffer, generation);
}

void Renderer3D::Begin() {
    if (generation == Gpu::Generation()) return;
    generation = Gpu::Generation();
    glGenBuffers(1, &instanceBuffer);
    MakeShadowMap();
    shadowsFrom = Mat4(0);
}

void Renderer3D::Draw(const Drawables& world, SmoothTarget& target) {
    Begin();
    glDisable(GL_STENCIL_TEST);
    glDepthMask(GL_TRUE);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glFrontFace(GL_CW);  // a front is (b − a) × (c − a) in left-handed space
    const Area all{0, 0, target.Size().x, target.Size().y};
    int eyes = 0;
    bool covered = false;
    for (const Camera* camera : world.cameras) {
        if (!camera->ActiveAndEnabled()) continue;
        ++eyes;
        covered |= ShareOf(*camera, target.Size()) == all;
    }
    if (!covered) Clear(target);  // a camera clears its own share
    const bool alone = covered && eyes == 1;
    ReadSun(world);
    for (const Camera* camera : world.cameras)
        if (camera->ActiveAndEnabled()) DrawCamera(world, *camera, target, alone && target.Kept());
    if (!alone) viewDrawn = 0;
    glBindVertexArray(0);
    glDisable(GL_CULL_FACE);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_SCISSOR_TEST);
    glDepthMask(GL_TRUE);
}

void Renderer3D::Clear(SmoothTarget& target) {
    const Area all{0, 0, target.Size().x, target.Size().y};
    patches.Set(all);
    patches.Cut(target.LargestPart());
    glClearColor(0, 0, 0, 1);
    for (const Area& patch : patches.Areas()) {
        target.BeginPart(patch, all);
        glClear(GL_COLOR_BUFFER_BIT);
        target.EndPart(patch);
    }
}

void Renderer3D::DrawCamera(const Drawables& world, const Camera& camera, SmoothTarget& target, bool kept) {
    const SceneObject& object = camera.Object();
    const Quat turn = object.Rotation();
    eye = {object.Position(), turn * Forward, turn * Right, turn * Up, camera.Projection() * camera.View(), {},
           camera.viewport,   false};
    eye.sight = Sight(eye.camera);
    eye.parallel = camera.orthographic;
    grade = GradeOf(camera.grading);
    prepared.clear();
    Gather(world, camera.layers);
    DrawShadows();

    const Vec2 size = target.Size();
    const Area share = ShareOf(camera, size);
    const Vec3 back = grade.Of({camera.background.r, camera.background.g, camera.background.b});
    patches.Begin(size);
    if (!ViewChanged(back, size) && kept)
        FindChanges(traces, tracesDrawn, [&](const Bounds& where) { patches.Add(where); });
    else
        patches.Set(share);
    patches.Cut(target.LargestPart());
    std::swap(traces, tracesDrawn);
    glClearColor(back.x, back.y, back.z, 1);
    glDepthFunc(GL_LEQUAL);
    for (const Area& patch : patches.Areas()) {
        target.BeginPart(patch, share);
        DrawWithin(patch, size);
        target.EndPart(patch);
    }
}

void Renderer3D::Gather(const Drawables& world, uint32_t layers) {
    solid.clear();
    blended.clear();
    casters.clear();
    instances.clear();
    ribbonCorners.clear();
    ribbonIndices.clear();
    shadows.clear();
    traces.clear();
    for (Renderer* renderer : world.renderers) {
        traces.emplace_back();
        if (!renderer->ActiveAndEnabled()) continue;
        box = renderer->WorldBounds();
        inSight = (layers >> (renderer->Object().layer & 31) & 1) && eye.sight.Holds(box);
        inShadows = light.shadowStrength > 0 && renderer->castShadows && light.sight.Holds(box);
        if (!inSight && !inShadows) continue;
        print = {};
        print.Add(renderer->Id());
        renderer->DrawInto(*this);
        traces.back() = {print.Value(), Reach()};
    }
}

// --- what a renderer looks like ---

void Renderer3D::Overlay(Look& look, const PropertyBlock& block) {
    for (const auto& [name, value] : block.values) {
        if (name == "_BaseColor")
            look.color = AsVector(value, look.color);
        else if (name == "_BaseMap") {
            if (const auto* texture = std::get_if<std::shared_ptr<Texture>>(&value)) look.texture = texture->get();
        } else if (name == "_BaseMap_ST")
            look.textureArea = AsVector(value, look.textureArea);
        else if (name == "_EmissionColor")
            look.glow = Vec4(Vec3(AsVector(value, look.glow)), look.glow.w);
        else if (name == "_Smoothness") {
            if (const float* smoothness = std::get_if<float>(&value)) look.glow.w = *smoothness;
        } else if (name == "_NetBounds")
            look.glow = AsVector(value, look.glow);
        else if (name == "_NetWidth")
            look.textureArea = AsVector(value, look.textureArea);
    }
}

Renderer3D::Look Renderer3D::LookOf(const Material& material, const Renderer& renderer, int part) const {
    Look look;
    look.shading = material.shading;
    look.blended = material.transparent;
    look.twoSided = material.twoSided;
    look.order = material.order;
    Overlay(look, material.values);
    for (const auto& [of, block] : renderer.blocks)
        if (of < 0 || of == part) Overlay(look, block);
    return look;
}

uint32_t Renderer3D::AddInstance(const Mat4& place, const Look& look) {
    const Mat4 rows = glm::transpose(place);
    instances.push_back({{rows[0], rows[1], rows[2]}, look.color, look.glow, look.textureArea});
    print.Add(instances.back());
    print.Add(look.shading);
    print.Add(look.order * 4 + look.blended * 2 + look.twoSided);
    if (look.texture) print.Add(look.texture->Stamp());
    return uint32_t(instances.size() - 1);
}

Renderer3D::Item Renderer3D::ItemOf(const Look& look, const Bounds& around) const {
    Item item;
    item.shading = look.shading;
    item.texture = (look.texture ? look.texture : white.get())->Gpu();
    item.blended = look.blended;
    item.twoSided = look.twoSided;
    item.owner = uint32_t(traces.size() - 1);
    item.order = look.order;
    item.distance = glm::dot(eye.forward, around.centre - eye.place);
    return item;
}

// --- meshes ---

MeshOnGpu::MeshOnGpu() : geometry(Renderer3D::CornerLayout(), sizeof(Renderer3D::Corner)) {
    static uint64_t last = 0;
    id = ++last;
}

MeshOnGpu& Renderer3D::Uploaded(Mesh& mesh) {
    if (!mesh.gpu) mesh.gpu = std::make_shared<MeshOnGpu>();
    MeshOnGpu& gpu = *mesh.gpu;
    if (gpu.version == mesh.version && gpu.geometry.Stands()) return gpu;
    gpu.version = mesh.version;

    const size_t count = mesh.vertices.size();
    const bool normals = mesh.normals.size() == count, uvs = mesh.uvs.size() == count;
    const bool colors = mesh.colors.size() == count;
    corners.resize(count);
    for (size_t i = 0; i < count; ++i) {
        const Vec3 n = (normals ? mesh.normals[i] : Up) * 127.0f;
        corners[i] = {mesh.vertices[i],
                      {int8_t(n.x), int8_t(n.y), int8_t(n.z), 0},
                      uvs ? mesh.uvs[i] : Vec2(0),
                      colors ? mesh.colors[i] : Color32{}};
    }
    indices.clear();
    gpu.parts.clear();
    for (const auto& part : mesh.parts) {
        const auto first = uint32_t(indices.size());
        for (size_t i = 0; i + 2 < part.size(); i += 3)  // invalid indices could crash the driver
            if (std::max({part[i], part[i + 1], part[i + 2]}) < count)
                indices.insert(indices.end(), {part[i], part[i + 1], part[i + 2]});
        gpu.parts.push_back({first, uint32_t(indices.size()) - first});
    }
    gpu.geometry.Upload(corners.data(), count, indices.data(), indices.size(), mesh.dynamic);
    return gpu;
}

void Renderer3D::Add(MeshRenderer& renderer) {
    if (!renderer.mesh || renderer.materials.empty()) return;
    MeshOnGpu& mesh = Uploaded(*renderer.mesh);
    for (size_t part = 0; part < mesh.parts.size(); ++part)
        if (mesh.parts[part].count) AddPart(renderer, mesh, int(part));
}

void Renderer3D::AddPart(MeshRenderer& renderer, MeshOnGpu& mesh, int part) {
    const auto& materials = renderer.materials;
    const Material* material = materials[std::min(size_t(part), materials.size() - 1)].get();
    if (!material || !material->shading || material->shading->kind == Shading::Kind::Filter) return;
    const Look look = LookOf(*material, renderer, part);
    const Mat4& place = renderer.Object().LocalToWorld();

    Item item = ItemOf(look, box);
    item.mesh = &mesh;
    item.mirrored = glm::determinant(glm::mat3(place)) < 0;
    item.shaded = renderer.receiveShadows;
    item.part = mesh.parts[size_t(part)].first;
    item.indexCount = mesh.parts[size_t(part)].count;
    item.instance = AddInstance(place, look);
    print.Add(mesh.id);
    print.Add(uint64_t(mesh.version) * 2 + item.shaded);
    if (inSight) (look.blended ? blended : solid).push_back(item);
    if (!inShadows || look.blended) return;
    // A shadow depends on the mesh only. Without the material, equal meshes share a draw call.
    item.shading = nullptr;
    item.texture = 0;
    item.twoSided = item.mirrored = item.shaded = false;
    casters.push_back(item);
    Fingerprint shape;
    for (uint64_t part :
         {renderer.Id(), uint64_t(renderer.Object().TransformVersion()), mesh.id, uint64_t(mesh.version)})
        shape.Add(part);
    Trace shadow{shape.Value(), Placed(box, light.place)};
    shadow.where.centre.z = shadow.where.extents.z = 0;
    shadows.push_back(shadow);
}

void MeshRenderer::DrawInto(Renderer3D& picture) {
    picture.Add(*this);
}

}  // namespace Vorlane
