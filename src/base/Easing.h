#pragma once
// How things arrive: each takes the share of the time that has passed, 0 to 1. SmoothStep stands in Math.h.

#include "base/Math.h"

namespace Vorlane {

/// Fast at first.
inline float EaseOut(float t) {
    return t * (2 - t);
}

/// From 0 to 1, and a little beyond shortly before the end: the higher `swing`, the further.
inline float Overshoot(float t, float swing) {
    const float left = t - 1;
    return 1 + left * left * ((swing + 1) * left + swing);
}

/// Swells from 0 to `top`, then settles at 1.
inline float Pop(float t, float top) {
    constexpr float Peak = 0.6f;
    return t < Peak ? top * SmoothStep(t / Peak) : SmoothStep(top, 1, (t - Peak) / (1 - Peak));
}

}  // namespace Vorlane
