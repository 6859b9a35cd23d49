/*
 * Draws roots, leaves and spores by rewriting the vertices of three dynamic meshes under one
 * parent object. Hold only sets the direction; Follow moves `growth` between 0 and 1, puts the
 * parent at the piece's foot and redraws. Vertices are relative to that parent, so the plant keeps
 * up with its piece even in frames that don't redraw the roots. Build has to succeed first, as
 * Follow does nothing without the parent.
 */
#include "match_scene/looks/PowerVines.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/Time.h"
#include "match/PowerGeometry.h"
#include "match_scene/PionView.h"
#include "match_scene/SmoothMotion.h"
#include "match_scene/looks/CartoonEffects.h"
#include "match_scene/looks/GroundLayer.h"
#include "match_scene/looks/HaloDisc.h"

namespace Vorlane::Match::Runtime {

namespace {

using Growth = RootGrowthGeometry;

constexpr int Rings = Growth::Segments + 1, RingPoints = Growth::Sides + 1;  // the last point closes the ring
constexpr int Leaves = 8, Spores = 6;
constexpr float SizeFactor = 1.7f;  // a bound piece must be easy to spot, even on a small phone

Vec3 Place(const RootGrowthPoint& p) {
    return {p.x, p.y, p.z};
}

}  // namespace

// ---- Made once

void PowerVines::Build(PionView& pion, float pionRadius, float halfHeight) {
    // Without this material nothing is built and `root` stays empty, which the other methods test.
    // A second call changes nothing.
    const auto volume = CartoonEffects::VolumeMaterial();
    if (root || !volume) return;
    host = pion.Object();
    radius = std::max(pionRadius, 0.05f);
    height = std::max(halfHeight, 0.02f);
    root = GroundLayer::Make("Racines vivantes " + pion.Object().name);
    root->SetActive(false);

    const auto tinted = [&](const char* name, Color color) {
        // A copy, because colouring the shared material would tint everything else that uses it.
        auto material = volume->Copy(name);
        material->SetColor(color);
        return material;
    };
    roots = AddSurface("Racines", "Racines en volume", tinted("Racines cartoon", {0.78f, 0.44f, 0.18f}));
    leaves = AddSurface("Feuilles", "Feuilles sculptées", tinted("Feuilles cartoon", {0.37f, 0.88f, 0.26f}));
    // This material is shared and stays as it is; the spores get their colour through their
    // vertices.
    spores = AddSurface("Lueur et spores", "Spores de forêt", HaloDisc::Material());
}

std::shared_ptr<Mesh> PowerVines::AddSurface(const char* name, const char* meshName,
                                             std::shared_ptr<Material> material) {
    auto mesh = std::make_shared<Mesh>(meshName);
    mesh->dynamic = true;
    auto& renderer = root->AddChild(name).Add<MeshRenderer>(mesh, std::move(material));
    renderer.castShadows = renderer.receiveShadows = false;
    return mesh;
}

/// Vertices move every frame, triangles never change. Built on first use, since most pieces are never bound.
void PowerVines::WeaveMeshes() {
    if (!roots->vertices.empty()) return;
    roots->vertices.resize(Growth::RootCount * Rings * RingPoints);
    roots->normals.resize(roots->vertices.size());
    for (uint32_t r = 0; r < Growth::RootCount; ++r)
        for (uint32_t i = 0; i < Growth::Segments; ++i)
            for (uint32_t k = 0; k < Growth::Sides; ++k) {
                // Each root owns Rings rows of RingPoints vertices, so v + RingPoints is the same
                // side one ring further on. DrawRoot writes by the same formula, and the two must
                // change together. The doubled last point lets k + 1 run on without wrapping.
                const uint32_t v = (r * Rings + i) * RingPoints + k;
                roots->AddTriangle(v, v + RingPoints, v + 1);
                roots->AddTriangle(v + 1, v + RingPoints, v + RingPoints + 1);
            }

    // Both faces have points of their own, so that RecalculateNormals can give them opposite
    // normals instead of blending them.
    leaves->vertices.resize(Leaves * 14);  // seven points for each face
    for (uint32_t a = 0; a < Leaves * 14; a += 14)
        for (uint32_t k = 0; k < 6; ++k) {
            const uint32_t next = (k + 1) % 6;
            // A fan around point 6, the raised middle. The second face uses the copies 7 to 13 and
            // runs the other way round, to be seen from below.
            leaves->AddTriangle(a + k, a + 6, a + next);
            leaves->AddTriangle(a + k + 7, a + next + 7, a + 13);
        }

    for (uint32_t b = 0; b < Spores; ++b) {
        // The texture coordinates are final here; DrawSpores only rewrites positions and colours.
        for (const Vec2 uv : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) spores->AddVertex(Vec3(0), Up, uv);
        spores->AddTriangle(4 * b, 4 * b + 2, 4 * b + 1);
        spores->AddTriangle(4 * b + 1, 4 * b + 2, 4 * b + 3);
    }
}

// ---- Holding on and letting go

void PowerVines::Hold(bool bound) {
    // Repeated calls with the same value must not restart the clocks or puff again.
    if (bound == holding) return;
    holding = bound;
    // Makes the next Follow redraw at once.
    redrawAfter = 0;
    if (bound)
        age = 0;
    else
        releaseAge = 0;
    if (host && root)
        CartoonEffects::Puff(SmoothMotion::VisiblePosition(*host) - Up * height, radius, {0.72f, 0.92f, 0.42f}, 6);
}

void PowerVines::Follow() {
    constexpr float GrowTime = 0.48f, ReleaseTime = 0.36f, RedrawEvery = 0.05f;
    if (!root || !host) return;
    const float dt = Time::RealDelta();
    // The times are for the whole way: roots released when half grown are gone after 0.18 seconds.
    growth = MoveTowards(growth, holding ? 1.0f : 0.0f, dt / (holding ? GrowTime : ReleaseTime));
    const bool seen = host->Active() && growth > 0;
    root->SetActive(seen);
    // While nothing is to be seen the clocks stand still, though `growth` has already moved on.
    if (!seen) return;

    WeaveMeshes();
    root->SetPosition(SmoothMotion::VisiblePosition(*host) - Up * height);
    age += dt;
    if (!holding) releaseAge += dt;
    redrawAfter -= dt;
    // Growing or shrinking needs every frame. A full plant only sways, so about 20 redraws a
    // second will do, and in between only the parent and the spores move.
    if (growth < 1 || redrawAfter <= 0) {
        DrawRoots(SmoothStep(growth));
        DrawLeaves(SmoothStep(growth));
        redrawAfter = RedrawEvery;
    }
    DrawSpores();
}

void PowerVines::Hide() {
    // The next growth starts from nothing. `holding` stays as it was, so if it is still set,
    // Follow lets the roots grow again.
    growth = redrawAfter = 0;
    if (root) root->SetActive(false);
}

void PowerVines::Release() {
    GroundLayer::Release(root);
}

// ---- Drawing

void PowerVines::DrawRoots(float amount) {
    for (int r = 0; r < Growth::RootCount; ++r) {
        // Each root starts a little after the one before, yet all are full at 1. For root 2,
        // `later` is 0.09, so an amount of 0.5 gives it 0.41 / 0.91, about 0.45.
        const float later = 0.045f * float(r);
        DrawRoot(r, Clamp01((amount - later) / (1 - later)));
    }
    roots->Changed();
}

void PowerVines::DrawRoot(int index, float amount) {
    std::array<RootGrowthPoint, Rings> line;
    // The whole line is sampled first, because each ring takes its direction from both neighbours.
    for (int i = 0; i < Rings; ++i)
        line[size_t(i)] = Growth::Sample(index, float(i) / Growth::Segments, amount, radius, height, age);
    for (int i = 0; i < Rings; ++i) {
        const RootGrowthPoint& here = line[size_t(i)];
        Vec3 along = Place(line[size_t(std::min(i + 1, Rings - 1))]) - Place(line[size_t(std::max(i - 1, 0))]);
        // In a root that has hardly grown the points nearly coincide, and a vector without length
        // can't be normalised.
        along = glm::dot(along, along) < 1e-6f ? Forward : glm::normalize(along);
        const float thickness = i == 0 ? 0 : SizeFactor * here.thickness;  // pointed, where it leaves the ground
        const Vec3 right = Normalize(glm::cross(along, Up)), up = Normalize(glm::cross(right, along));
        for (int j = 0; j < RingPoints; ++j) {
            // The last point has the angle 2 * Pi and so falls on the first, which closes the
            // tube.
            const float angle = 2 * Pi * float(j) / Growth::Sides;
            const Vec3 out = right * std::cos(angle) + up * std::sin(angle);
            const auto vertex = size_t((index * Rings + i) * RingPoints + j);
            roots->vertices[vertex] = Place(here) + out * thickness;
            roots->normals[vertex] = out;
        }
    }
}

void PowerVines::DrawLeaves(float amount) {
    // Leaves stay shut until the roots are 35 percent out. At an amount of 0.675 the value to
    // smooth is 0.5.
    const float opening = SmoothStep((amount - 0.35f) / 0.65f);
    for (int d = 0; d < Leaves; ++d) DrawLeaf(d, amount, opening);
    leaves->RecalculateNormals();
    leaves->Changed();
}

/// Two on each root.
void PowerVines::DrawLeaf(int leaf, float amount, float opening) {
    // Leaf 5, for example, sits on root 2 at 0.9 of its length. Eight leaves take roots 0 to 3, so
    // more leaves need more roots.
    const Vec3 base = Place(Growth::Sample(leaf / 2, leaf % 2 ? 0.9f : 0.62f, amount, radius, height, age));
    const Vec3 out = Normalize(Flat(base)), side = glm::cross(Up, out);
    const float size = opening * radius * 0.34f * SizeFactor, sway = std::sin(1.4f * float(leaf) + 2 * age);
    const auto at = [&](float along, float across, float up) {
        return base + size * (along * out + across * side + up * Up);
    };
    // Six points around the outline, from the base over the swaying tip and back, then the middle.
    // WeaveMeshes relies on this order.
    const std::array points{base,
                            at(0.32f, -0.23f, 0.12f),
                            at(0.72f, -0.16f, 0.14f),
                            at(1, 0, 0) + Up * (radius * 0.035f * sway * amount),
                            at(0.72f, 0.16f, 0.14f),
                            at(0.32f, 0.23f, 0.12f),
                            at(0.48f, 0, 0.23f)};
    for (size_t i = 0; i < points.size(); ++i)
        leaves->vertices[size_t(leaf) * 14 + i] = leaves->vertices[size_t(leaf) * 14 + 7 + i] = points[i];
}

void PowerVines::DrawSpores() {
    const float fade = holding ? 0 : Clamp01(releaseAge / 0.36f);
    const float widest = radius * (holding && growth < 1 ? 0.15f : 0.095f);
    for (int b = 0; b < Spores; ++b) {
        // A spore's life lasts 1 / 0.6 seconds, about 1.7, and starts over. The offset for each
        // spore keeps them from rising together.
        const float life = Repeat(0.6f * age + 0.173f * float(b), 1), angle = 0.1f * age + Pi / 3 * float(b);
        const float away = radius * (0.12f * fade + 0.2f * life + 1.45f);
        const Vec3 centre{away * std::cos(angle), radius * (0.15f * fade + 0.38f * life + 0.035f),
                          away * std::sin(angle)};
        // The sine is 0 at both ends of a life, so the jump back to the start isn't seen.
        const float alpha = std::sin(Pi * life) * growth * (holding ? 0.65f : 1 - fade);
        // The max keeps a tiny negative value from rounding out of the square root.
        const float half = widest * std::sqrt(std::max(alpha, 0.0f));
        const Color32 color(holding ? Color(0.38f, 0.92f, 0.54f, alpha) : Color(0.72f, 0.81f, 0.34f, alpha));
        for (int corner = 0; corner < 4; ++corner) {
            const auto vertex = size_t(4 * b + corner);
            // Corners come in the same order as the texture coordinates set in WeaveMeshes.
            spores->vertices[vertex] = centre + half * Vec3{corner % 2 ? 1 : -1, 0, corner / 2 ? 1 : -1};
            spores->colors[vertex] = color;
        }
    }
    spores->Changed();
}

}  // namespace Vorlane::Match::Runtime
