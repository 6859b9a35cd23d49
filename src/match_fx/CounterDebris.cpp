/*
 * Sends eighteen pieces outwards in a ring from a given point. One particle system serves every
 * throw: Prepare makes it on the first and returns at once on later ones. Throw clears what is
 * left of the last throw, then chooses mesh, size and colour by the power.
 */
#include "match_fx/CounterDebris.h"

#include <cmath>

#include "match_scene/looks/CartoonEffects.h"

namespace Vorlane::Match::Runtime {

static std::shared_ptr<Mesh> BuildLeaf() {
    auto leaf = std::make_shared<Mesh>("Feuille de parade");
    // The two side corners lie 0.18 higher than the two ends, so the leaf is folded along its
    // length and not flat.
    for (const Vec3 corner : {Vec3{-0.7f, 0, 0}, Vec3{0, 0.18f, -0.38f}, Vec3{1, 0, 0}, Vec3{0, 0.18f, 0.38f}})
        leaf->AddVertex(corner);
    leaf->AddQuad(0, 1, 2, 3);
    leaf->RecalculateNormals();
    leaf->Changed();
    return leaf;
}

void CounterDebris::Prepare() {
    if (pieces) return;
    leaf = BuildLeaf();
    pieces = Object().AddChild("Éclats du pouvoir contré").Add<ParticleSystem>();
    pieces->materials = {CartoonEffects::VolumeMaterial()};
    pieces->castShadows = pieces->receiveShadows = false;
    pieces->realTime = true;
    pieces->maxParticles = 48;
    pieces->gravity = 0.45f;
    pieces->spin = 300;
}

void CounterDebris::Throw(Vec3 point, PowerId power) {
    constexpr int Count = 18;
    Prepare();
    const bool leaves = power == PowerId::MoabiWall || power == PowerId::ForestSanctuary;
    // The mesh belongs to the whole system, so the old pieces go before it changes.
    pieces->Clear();
    pieces->mesh = leaves ? leaf : CartoonEffects::RockMesh();
    for (int i = 0; i < Count; ++i) {
        // Pieces stand 20 degrees apart: number 9 flies off at 180 degrees with a share of 0.5,
        // halfway between the two greens.
        const float angle = 2 * Pi * float(i) / Count, share = float(i) / Count;
        const Color green = Lerp(Color(0.24f, 0.52f, 0.12f), Color(0.68f, 0.87f, 0.3f), share);
        pieces->Emit({.position = point,
                      .velocity = {2 * std::cos(angle), 2 * Range(0.6f, 1.4f).Pick(), 2 * std::sin(angle)},
                      .size = Vec3((leaves ? Range(0.15f, 0.28f) : Range(0.08f, 0.16f)).Pick()),
                      .rotation = Vec3(Range(-180, 180).Pick(), Range(-180, 180).Pick(), Range(-180, 180).Pick()),
                      .color = leaves ? green : CartoonEffects::Stone * Color(1, 0.76f, 0.38f),
                      .lifetime = 0.55f});
    }
}

}  // namespace Vorlane::Match::Runtime
