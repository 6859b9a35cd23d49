#pragma once
// The game's own pitch: borders with round corners, two goals whose nets keep the ball, and both sides and the ball at
// their kick-off places. The looks come from the stadium.

#include "engine/World.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;

struct PitchModel {
    static constexpr float WallThickness = 0.6f;
    // The goal's frame: the bar over the mouth, and the lower one that holds the back of the net.
    static constexpr float PostRadius = 0.08f, BarHeight = 0.95f, BackBarHeight = 0.6f;

    static ArenaSetup& Build(Scene& scene);
    /// Whether the wall nearest to `place` is a round corner.
    static bool IsInCorner(Vec3 place);
};

}  // namespace Vorlane::Match::Runtime
