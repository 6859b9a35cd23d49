/*
 * Keeps a tinted, pulsing quad beside a piece. Build and BuildGem pick the look and leave the rest
 * to Make, while Show, SetTint and SetAnimation only store values that Follow turns into place,
 * size and colour. The mark is an object of its own rather than a child of the piece, so it has to
 * be let go through Release.
 */
#include "match_scene/looks/PowerMark.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "match_scene/SmoothMotion.h"
#include "match_scene/looks/GroundLayer.h"
#include "match_scene/looks/HaloDisc.h"

namespace Vorlane::Match::Runtime {

void PowerMark::Build(SceneObject& pion, float radius, float height) {
    constexpr float Spread = 1.22f, AboveGrass = 0.026f;  // over the halo of the side to play
    // Offsets count from the piece's centre: at a height of 0.3 the ring lies 0.274 below it, just
    // above the grass.
    Make(pion, HaloDisc::RingMaterial(), 2 * radius * Spread, {0, AboveGrass - std::max(0.0f, height), 0});
}

void PowerMark::BuildGem(SceneObject& pion, float radius) {
    constexpr float Size = 0.78f, OnTheRim = 0.66f, AboveDisc = 0.05f;
    // 0.66 on both axes puts the gem about 0.93 of a radius from the centre.
    Make(pion, HaloDisc::GemMaterial(), Size * radius, {OnTheRim * radius, AboveDisc, OnTheRim * radius});
}

void PowerMark::Make(SceneObject& pion, const std::shared_ptr<Material>& material, float size, Vec3 place) {
    // The first successful build wins. Without a material `ring` stays empty and Follow does
    // nothing.
    if (ring || !material) return;
    host = pion;
    side = std::max(0.05f, size);
    offset = place;
    ring = GroundLayer::Make("Marque de pouvoir " + pion.name);
    auto& renderer = ring->Add<MeshRenderer>(HaloDisc::Mesh(), material);
    renderer.castShadows = renderer.receiveShadows = false;
    surface = renderer;
    ring->SetActive(false);
}

void PowerMark::SetAnimation(float scale, float alpha) {
    expansion = scale;
    opacity = Clamp01(alpha);
}

void PowerMark::Follow() {
    constexpr float FadeSeconds = 0.22f, Beats = 1.1f, Depth = 0.06f;  // beats a second
    if (!ring || !host || (!shown && visibility == 0)) return;
    visibility = MoveTowards(visibility, shown ? 1 : 0, Time::RealDelta() / FadeSeconds);
    const bool seen = visibility > 0 && host->Active();
    if (ring->ActiveSelf() != seen) ring->SetActive(seen);
    if (!seen) return;
    const float pulse = 1 + Depth * std::sin(2 * Pi * Beats * Time::Now());
    // The mark fades in from 0.6 of its size, and the pulse then moves it by 6 percent either way.
    const float size = expansion * side * pulse * (0.6f + 0.4f * SmoothStep(visibility));
    ring->SetPosition(SmoothMotion::VisiblePosition(*host) + offset);
    ring->SetLocalScale({size, 1, size});
    // Set on the renderer, since other marks share the material.
    surface->Properties().Set("_BaseColor", tint.WithAlpha((0.7f + 0.2f * pulse) * opacity * visibility));
}

// Skips the fade but leaves `shown` alone, so the next Follow fades the mark in again if it is
// still wanted.
void PowerMark::Hide() {
    visibility = 0;
    if (ring) ring->SetActive(false);
}

void PowerMark::Release() {
    GroundLayer::Release(ring);
}

}  // namespace Vorlane::Match::Runtime
