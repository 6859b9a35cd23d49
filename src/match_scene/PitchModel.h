#pragma once
// The pitch's standard colliders: borders with round corners, and two goals whose nets keep the ball. The
// looks come from the stadium.

#include "engine/World.h"

namespace Vorlane::Match::Runtime {

struct PitchModel {
    static constexpr float CornerRadius = 2;  // rounds the ball back into play
    static constexpr float WallThickness = 0.6f;
    // The goal's frame: the bar over the mouth, and the lower one that holds the back of the net.
    static constexpr float PostRadius = 0.08f, BarHeight = 0.95f, BackBarHeight = 0.6f;

    static void Build(Scene& scene);
    /// Whether the wall nearest to `place` is a round corner.
    static bool IsInCorner(Vec3 place);
};

}  // namespace Vorlane::Match::Runtime
