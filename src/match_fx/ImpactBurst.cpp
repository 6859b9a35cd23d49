/*
 * Shows rings from a fixed set made by Build. Emit starts the next one in turn, even if it is
 * still running, so with all in use the oldest is cut short. The owner must call Tick, which
 * widens the running rings and puts finished ones back to -1.
 */
#include "match_fx/ImpactBurst.h"

#include <cmath>

#include "match_scene/looks/RingMesh.h"

namespace Vorlane::Match::Runtime {

void ImpactBurst::Build(SceneObject& parent, const std::shared_ptr<Material>& material, int count, Color ringColor) {
    if (count < 1 || !material) return;
    color = ringColor;
    rings.resize(size_t(count));
    for (Ring& ring : rings) {
        SceneObject& object = parent.AddInactiveChild("Onde de choc");
        ring.line = RingMesh::Attach(object, material, 32, 1);
        ring.line->widthScale = 1;
    }
}

void ImpactBurst::Emit(Vec3 point, float strength, float maxRadius, float maxWidth, float duration) {
    if (rings.empty()) return;
    Ring& ring = rings[next];
    next = (next + 1) % rings.size();
    if (!ring.line) return;
    // The root keeps weak impacts visible: a strength of 0.25 gives half the radius and half the
    // width.
    const float size = std::sqrt(Clamp01(strength));
    ring.elapsed = 0;
    ring.duration = duration;
    ring.radius = size * maxRadius;
    ring.width = size * maxWidth;
    SceneObject& object = ring.line->Object();
    object.SetPosition(point + Up * 0.05f);
    object.SetRotation(NoTurn);
    object.SetLocalScale(0);
    object.SetActive(true);
}

void ImpactBurst::Tick(float deltaTime) {
    for (Ring& ring : rings) {
        if (ring.elapsed < 0 || !ring.line) continue;
        ring.elapsed += deltaTime;
        Draw(ring);
    }
}

/// It widens fast at first, and thins out.
void ImpactBurst::Draw(Ring& ring) const {
    SceneObject& object = ring.line->Object();
    // This check comes before the division below, so a duration of 0 just hides the ring.
    if (ring.elapsed >= ring.duration) {
        ring.elapsed = -1;
        object.SetActive(false);
        return;
    }
    // At half time, left is 0.5: the ring has 75% of its radius, but half its width and opacity.
    const float left = 1 - ring.elapsed / ring.duration;
    object.SetLocalScale((1 - left * left) * ring.radius);
    ring.line->widthScale = left * ring.width;
    ring.line->startColor = ring.line->endColor = color.WithAlpha(left * color.a);
}

}  // namespace Vorlane::Match::Runtime
