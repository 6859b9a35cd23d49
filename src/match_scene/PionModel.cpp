#include "match_scene/PionModel.h"

#include <cmath>
#include <vector>

#include "engine/Physics.h"
#include "engine/Renderers.h"
#include "match_scene/PionView.h"
#include "match_scene/SmoothMotion.h"

namespace Vorlane::Match::Runtime {

static constexpr int Segments = 32;         // must be a power of two
static constexpr float FaceShown = 0.485f;  // radius of the shown part of the picture, inside its ring
static constexpr float Top = PionModel::Thickness / 2;
static constexpr float FaceHeight = Top - 0.025f;  // sunk between the rim's lips

/// Turns a profile of (radius, height), from the inside of the top outwards and down, about the piece's axis.
static void AddTurned(Mesh& mesh, const std::vector<Vec2>& profile) {
    const auto first = uint32_t(mesh.vertices.size());
    for (const Vec2 at : profile)
        for (int i = 0; i < Segments; ++i) {
            const float angle = 2 * Pi * float(i) / Segments;
            mesh.AddVertex({at.x * std::sin(angle), at.y, at.x * std::cos(angle)});
        }
    for (uint32_t ring = 0; ring + 1 < profile.size(); ++ring)
        for (uint32_t i = 0; i < Segments; ++i) {
            const uint32_t inner = first + ring * Segments, outer = inner + Segments, next = (i + 1) % Segments;
            mesh.AddQuad(inner + i, outer + i, outer + next, inner + next);
        }
}

/// Upright for a camera that looks along z. Triangles grow larger from the rim inwards: slices that all meet in the
/// middle would be thin there and slow to draw.
static void AddFace(Mesh& mesh, float radius) {
    const auto first = uint32_t(mesh.vertices.size());
    for (int i = 0; i < Segments; ++i) {
        const float angle = 2 * Pi * float(i) / Segments;
        const Vec2 out{std::sin(angle), std::cos(angle)};
        mesh.AddVertex({out.x * radius, FaceHeight, out.y * radius}, Up, Vec2(0.5f) + out * FaceShown);
    }
    for (uint32_t step = 1; 2 * step < Segments; step *= 2)
        for (uint32_t i = 0; i < Segments; i += 2 * step)
            mesh.AddTriangle(first + i, first + i + step, first + (i + 2 * step) % Segments, 1);
}

std::shared_ptr<Mesh> PionModel::Disc(float faceRadius) {
    auto mesh = std::make_shared<Mesh>("Pion");
    mesh->parts.resize(2);
    const float lip = faceRadius + 0.012f;
    AddTurned(*mesh, {{faceRadius, FaceHeight}, {lip, Top}});
    AddTurned(*mesh, {{lip, Top}, {Radius - 0.035f, Top}, {Radius, Top - 0.04f}, {Radius, -Top}});
    AddFace(*mesh, faceRadius);
    mesh->RecalculateNormals();
    mesh->Changed();
    return mesh;
}

static std::shared_ptr<Material> Surface(const char* name) {
    auto material = Material::Make(name, "Lit");
    material->Set("_Smoothness", 0.2f);
    return material;
}

PionView& PionModel::Build(SceneObject& object, int pionId, int ownerSlot) {
    static const std::shared_ptr<Material> rim = Surface("Pion"), face = Surface("Face");
    static const std::shared_ptr<Mesh> disc = Disc(0.8f * Radius);
    SceneObject& visual = object.AddChild("Visuel");
    visual.SetLocalPosition({0, Thickness / 2 - CentreHeight, 0});
    visual.Add<MeshRenderer>(disc, rim).materials.push_back(face);

    object.Add<SphereCollider>(Radius);
    auto& body = object.Add<RigidBody>();
    body.SetUseGravity(false);
    // It never turns either, so that its face stays upright.
    body.SetFreedom({.moveY = false, .turnX = false, .turnY = false, .turnZ = false});
    object.Add<SmoothMotion>();
    return object.Add<PionView>(pionId, ownerSlot);
}

}  // namespace Vorlane::Match::Runtime
