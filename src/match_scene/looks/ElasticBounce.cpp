/*
 * Scales a visual by a cosine that dies away exponentially. Pinch and Impact choose how much each
 * axis takes and start the wobble; Tick applies it until less than 1% is left, then Stop restores
 * the rest scale. Bind comes first, as all scales are relative to the one it notes.
 */
#include "match_scene/looks/ElasticBounce.h"

#include <cmath>

#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void ElasticBounce::Bind(SceneObject* visual) {
    target = visual;
    if (!visual) return;
    restScale = visual->LocalScale();
    const Vec3 up = glm::abs(visual->DirectionToLocal(Up));
    upAxis = up.x >= up.y && up.x >= up.z ? 0 : up.y >= up.z ? 1 : 2;
}

void ElasticBounce::Start(float newAmplitude, float newFrequency, float newDamping) {
    if (UiExperiencePreferences::ReducedMotion()) return Stop();
    amplitude = newAmplitude;
    frequency = newFrequency;
    damping = newDamping;
    elapsed = 0;
}

void ElasticBounce::Pinch(float squash, float newAmplitude, float newFrequency, float newDamping) {
    shape = Vec3(1);
    // The minus sign flattens this axis while the others bulge: amplitude 0.28 and squash 0.75
    // start at 0.79 high and 1.28 wide.
    shape[upAxis] = -squash;
    Start(newAmplitude, newFrequency, newDamping);
}

void ElasticBounce::Impact(Vec3 worldDirection, float squash, float newAmplitude, float newFrequency,
                           float newDamping) {
    Pinch(squash, newAmplitude, newFrequency, newDamping);
    if (!target) return;
    Vec3 way = target->DirectionToLocal(worldDirection);
    way[upAxis] = 0;
    // A hit from straight above or below has no sideways direction, so Pinch's shape stays.
    if (glm::dot(way, way) <= 0.0001f) return;
    way = Normalize(way);
    const int a = (upAxis + 1) % 3, b = (upAxis + 2) % 3;
    // A hit along `a` gives it -1 and `b` +0.5; a diagonal one gives both -0.25.
    shape[a] = way[b] * way[b] / 2 - way[a] * way[a];
    shape[b] = way[a] * way[a] / 2 - way[b] * way[b];
    shape[upAxis] = 0.3f;
}

void ElasticBounce::Tick(float deltaTime) {
    if (!Running()) return;
    if (!target) {
        elapsed = -1;
        return;
    }
    elapsed += deltaTime;
    const float left = std::exp(-damping * elapsed);
    if (left < 0.01f) return Stop();
    const float wobble = left * amplitude * std::cos(2 * Pi * frequency * elapsed);
    // The lower limit keeps a strong wobble from turning the visual inside out.
    target->SetLocalScale(restScale * glm::max(Vec3(0.05f), Vec3(1) + shape * wobble));
}

void ElasticBounce::Stop() {
    if (!Running()) return;
    elapsed = -1;
    if (target) target->SetLocalScale(restScale);
}

}  // namespace Vorlane::Match::Runtime
