#pragma once
// Easing curves for animations: each takes the share of the time that has passed, 0 to 1, except for Spring.
// SmoothStep is in Math.h.

#include <cmath>

#include "base/Math.h"

namespace Vorlane {

/// Fast at first.
inline float EaseOut(float t) {
    return t * (2 - t);
}

/// From 0 to 1, with an overshoot near the end that grows with `swing`.
inline float Overshoot(float t, float swing) {
    const float left = t - 1;
    return 1 + left * left * ((swing + 1) * left + swing);
}

/// Swells from 0 to `top`, then settles at 1.
inline float Pop(float t, float top) {
    constexpr float Peak = 0.6f;
    return t < Peak ? top * SmoothStep(t / Peak) : SmoothStep(top, 1, (t - Peak) / (1 - Peak));
}

/// Swings around 0, starting at 1, and fades out; `frequency` is in swings a second.
inline float Spring(float seconds, float frequency, float damping) {
    return std::exp(-damping * seconds) * std::cos(2 * Pi * frequency * seconds);
}

}  // namespace Vorlane
