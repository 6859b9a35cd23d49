#pragma once
#include "engine/SceneObject.h"

namespace Vorlane::Match::Runtime {

/// Squashes and stretches a visual, and lets it wobble back. Its owner calls Tick every frame.
class ElasticBounce {
public:
    /// The visual's current scale becomes its rest scale.
    void Bind(SceneObject* visual);
    /// Flattens it while its sides bulge.
    void Pinch(float squash, float amplitude, float frequency, float damping);
    /// Squeezes it along the direction of an impact, while it bulges sideways.
    void Impact(Vec3 worldDirection, float squash, float amplitude, float frequency, float damping);
    void Tick(float deltaTime);
    void Stop();
    bool Running() const { return elapsed >= 0; }

private:
    void Start(float newAmplitude, float newFrequency, float newDamping);

    Ref<SceneObject> target;
    Vec3 restScale{1};
    int upAxis = 1;  // the visual's own axis that points most upwards
    Vec3 shape{1};   // how much of the wobble each axis takes
    float amplitude = 0;
    float frequency = 0;  // Hz
    float damping = 0;    // a second
    float elapsed = -1;   // seconds, -1 while at rest
};

}  // namespace Vorlane::Match::Runtime
