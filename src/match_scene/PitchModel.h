#pragma once
// The pitch's standard colliders: borders with round corners, and two goals whose nets keep the ball. The
// looks come from the stadium.

#include "engine/World.h"

namespace Vorlane::Match::Runtime {

struct PitchModel {
    static constexpr float CornerRadius = 2;  // rounds the ball back into play
    static constexpr float WallThickness = 0.6f;

    static void Build(Scene& scene);
};

}  // namespace Vorlane::Match::Runtime
