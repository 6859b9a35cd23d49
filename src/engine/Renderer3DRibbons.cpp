/*
 * Turns lines, trails, sprites and particles into items for drawing. AddTo picks the Add overload
 * for the concrete type, which appends world-space triangles to the shared ribbonVertices and
 * ribbonIndices; EndRibbon then makes one blended item of the indices added since the start.
 * Particles with a mesh skip these lists and become one item each, solid or blended. The methods
 * read visible, box and eye, so these must be set for the renderer before AddTo is called.
 */
#include <algorithm>

#include "engine/Renderer3D.h"
#include "engine/Time.h"

namespace Vorlane {
namespace {

Color AsColor(Vec4 v) {
    return {v.x, v.y, v.z, v.w};
}

}  // namespace

const Material* Renderer3D::RibbonMaterial(const Renderer& renderer) const {
    // The plain sprite material stands in for an empty list, not for an empty first entry: that
    // gives null, and the callers then draw nothing.
    const Material* material = renderer.materials.empty() ? plainSprite.get() : renderer.materials[0].get();
    return material && material->shader ? material : nullptr;
}

uint32_t Renderer3D::AddVertex(Vec3 place, Vec2 uv, Color32 color) {
    ribbonVertices.push_back({place, {0, 127, 0, 0}, uv, color});
    // The instance of a ribbon has no transform or tint of its own, so its form and colours enter
    // the fingerprint through the vertices.
    fingerprint.Add(ribbonVertices.back());
    return uint32_t(ribbonVertices.size() - 1);
}

void Renderer3D::EndRibbon(const Surface& surface, size_t firstIndex, const Bounds& around) {
    if (ribbonIndices.size() == firstIndex) return;
    Item item = ItemOf(surface, around);
    item.twoSided = item.blended = true;
    item.part = uint32_t(firstIndex);
    item.indexCount = uint32_t(ribbonIndices.size() - firstIndex);
    // The colour is in the vertices, so that ribbons of many colours are one draw call.
    Surface plain = surface;
    plain.color = Vec4(1);
    // The vertices are already in world space and tinted, so a transform or colour here would
    // apply twice. SameBatch does not compare instances, so joined ribbons rely on this too.
    item.instance = AddInstance(Mat4(1), plain);
    blended.push_back(item);
}

// --- lines and trails ---

void Renderer3D::AddPath(const Renderer& renderer, bool closed) {
    const Material* material = RibbonMaterial(renderer);
    if (path.size() < 2 || !material) return;
    const Surface surface = SurfaceOf(*material, renderer, 0);
    const Color tint = AsColor(surface.color);
    const size_t first = ribbonIndices.size(), count = path.size();
    // Until a usable direction turns up, side stays zero and both vertices of a point coincide.
    Vec3 side(0);
    for (size_t i = 0; i < count; ++i) {
        const RibbonPoint& point = path[i];
        // A closed path repeats its first point at the end, so the neighbours across the seam are
        // one step further in. A triangle has 4 path points: the first looks back to path[2] and
        // the last ahead to path[1], which gives both the same direction and closes the seam.
        const Vec3 before = i ? path[i - 1].place : closed ? path[count - 2].place : point.place;
        const Vec3 after = i + 1 < count ? path[i + 1].place : closed ? path[1].place : point.place;
        const Vec3 toEye = eye.parallel ? -eye.forward : eye.place - point.place;
        // Perpendicular to both the path and the line of sight, so that the ribbon turns its flat
        // side to the camera.
        const Vec3 across = Normalize(glm::cross(Normalize(after - before), Normalize(toEye)));
        if (across != Vec3(0)) side = across;  // a repeated point keeps the previous direction
        const Vec3 half = side * (point.width / 2);
        const Color32 color(Color(point.color) * tint);
        const uint32_t a = AddVertex(point.place + half, {point.along, 1}, color);
        AddVertex(point.place - half, {point.along, 0}, color);
        // Joins the previous pair of vertices to this one. For the second point of the first
        // ribbon, a is 2 and the triangles are 0, 1, 2 and 1, 3, 2.
        if (i) ribbonIndices.insert(ribbonIndices.end(), {a - 2, a - 1, a, a - 1, a + 1, a});
    }
    EndRibbon(surface, first, box);
}

void Renderer3D::Add(LineRenderer& line) {
    if (!visible || line.points.empty()) return;
    path.clear();
    const size_t count = line.points.size() + (line.closed ? 1 : 0);
    for (size_t i = 0; i < count; ++i) {
        // A closed line of 3 points has a count of 4 and gets 0, 1/3, 2/3 and 1.
        const float along = count > 1 ? float(i) / float(count - 1) : 0;
        const Vec3 p = line.points[i % line.points.size()];
        path.push_back({line.worldSpace ? p : line.Object().ToWorld(p), line.width.At(along) * line.widthScale,
                        Color32(Lerp(line.startColor, line.endColor, along)), along});
    }
    // With two points, both neighbours of an end would be the same point and leave no direction,
    // so such a line is treated as open.
    AddPath(line, line.closed && line.points.size() > 2);
}

void Renderer3D::Add(TrailRenderer& trail) {
    if (!visible || trail.points.empty()) return;
    path.clear();
    const double now = Time::Now();
    auto add = [&](Vec3 place, float age) {
        // Width and colour go by age, not length: with a time of 2, a point of age 0.5 lies at
        // 0.25.
        const float along = Clamp01(age / std::max(trail.time, 0.001f));
        path.push_back({place, trail.width.At(along) * trail.widthScale,
                        Color32(Lerp(trail.startColor, trail.endColor, along)), along});
    };
    if (trail.emitting) add(trail.Object().Position(), 0);  // from the object itself backwards
    // Points are stored oldest first, so walking backwards continues from the object to the tail.
    for (size_t i = trail.points.size(); i-- > 0;) add(trail.points[i].place, float(now - trail.points[i].born));
    AddPath(trail, false);
}

// --- flat pictures ---

void Renderer3D::AddFlat(Vec3 centre, Vec3 right, Vec3 up, Area uv, Color32 color) {
    // right and up reach from the centre to the edges, so they are half the width and height.
    const uint32_t a = AddVertex(centre - right - up, {uv.x, uv.y}, color);
    AddVertex(centre + right - up, {uv.XMax(), uv.y}, color);
    AddVertex(centre + right + up, {uv.XMax(), uv.YMax()}, color);
    AddVertex(centre - right + up, {uv.x, uv.YMax()}, color);
    ribbonIndices.insert(ribbonIndices.end(), {a, a + 1, a + 2, a, a + 2, a + 3});
}

void Renderer3D::Add(SpriteRenderer& renderer) {
    if (!visible || !renderer.sprite) return;
    const Material* material = RibbonMaterial(renderer);
    if (!material) return;
    Surface surface = SurfaceOf(*material, renderer, 0);
    surface.texture = renderer.sprite->texture.get();
    surface.order += renderer.order;

    const Sprite& sprite = *renderer.sprite;
    const Vec2 half = sprite.Size() / (2 * std::max(sprite.pixelsPerUnit, 0.001f));
    // Moves the centre so that the pivot lies on the object's origin. A size of 100 by 50 at 100
    // pixels per unit has half = (0.5, 0.25); a pivot of (0, 0) puts the middle there, a pivot of
    // (0.5, 0.5) at zero.
    const Vec2 middle = half * (Vec2(1) - sprite.pivot * 2.0f);
    const Mat4& place = renderer.Object().LocalToWorld();
    const Color tint = AsColor(surface.color);
    const size_t first = ribbonIndices.size();
    AddFlat(Vec3(place * Vec4(middle, 0, 1)), Vec3(place[0]) * half.x, Vec3(place[1]) * half.y, sprite.Uv(),
            Color32(renderer.color * tint));
    EndRibbon(surface, first, box);
}

// --- particles ---

void Renderer3D::Add(ParticleSystem& system) {
    if (!visible || system.particles.empty()) return;
    const Material* material = RibbonMaterial(system);
    if (!material) return;
    const Surface surface = SurfaceOf(*material, system, 0);
    Mat4 place(1);
    if (!system.worldSpace) {
        // Takes rotation and position but not the object's scale.
        place = glm::mat4_cast(system.Object().Rotation());
        place[3] = Vec4(system.Object().Position(), 1);
    }
    if (system.mesh) return AddMeshParticles(system, surface, place);

    const Color tint = AsColor(surface.color);
    const size_t first = ribbonIndices.size();
    for (const auto& p : system.particles) {
        const float life = p.age / std::max(p.lifetime, 0.001f), turn = p.rotation.z * DegToRad;
        // Turns the picture about the viewing direction: at 90 degrees right becomes eye.up and up
        // becomes -eye.right.
        const Vec3 right = eye.right * std::cos(turn) + eye.up * std::sin(turn);
        const Vec3 up = eye.up * std::cos(turn) - eye.right * std::sin(turn);
        const Vec3 half = p.size * (system.sizeOverLife.At(life) / 2);
        const Color color = p.color * tint;
        AddFlat(Vec3(place * Vec4(p.position, 1)), right * half.x, up * half.y, {0, 0, 1, 1},
                Color32(color.WithAlpha(color.a * system.alphaOverLife.At(life))));
    }
    // The whole system is one item, so its particles are blended in list order and not sorted by
    // distance.
    EndRibbon(surface, first, box);
}

void Renderer3D::AddMeshParticles(ParticleSystem& system, const Surface& surface, const Mat4& place) {
    MeshOnGpu& mesh = UploadMesh(*system.mesh);
    if (mesh.parts.empty() || !mesh.parts[0].count) return;
    for (const auto& p : system.particles) {
        const float life = p.age / std::max(p.lifetime, 0.001f);
        Surface own = surface;
        own.color *= Vec4(p.color.r, p.color.g, p.color.b, p.color.a * system.alphaOverLife.At(life));
        Mat4 turn = place * glm::mat4_cast(Euler(p.rotation.x, p.rotation.y, p.rotation.z));
        const Vec3 size = p.size * system.sizeOverLife.At(life);
        // Scaling the columns of the rotation stretches the mesh along its own axes. The position
        // column is set separately and stays unscaled.
        for (int axis = 0; axis < 3; ++axis) turn[axis] *= size[axis];
        turn[3] = place * Vec4(p.position, 1);

        Item item = ItemOf(own, {Vec3(turn[3]), size});
        item.mesh = &mesh;
        item.receivesShadows = system.receiveShadows;
        item.part = mesh.parts[0].first;
        item.indexCount = mesh.parts[0].count;
        // Colour and transform are in the instance, so particles of one system can share an
        // instanced draw.
        item.instance = AddInstance(turn, own);
        (own.blended ? blended : solid).push_back(item);
    }
}

void LineRenderer::AddTo(Renderer3D& renderer) {
    renderer.Add(*this);
}
void TrailRenderer::AddTo(Renderer3D& renderer) {
    renderer.Add(*this);
}
void SpriteRenderer::AddTo(Renderer3D& renderer) {
    renderer.Add(*this);
}
void ParticleSystem::AddTo(Renderer3D& renderer) {
    renderer.Add(*this);
}

}  // namespace Vorlane
