#pragma once
// The solid pitch as the game ships it: borders with round corners, and two goals whose nets keep the ball. How it all
// looks is the stadium's business.

#include "engine/World.h"

namespace Vorlane::Match::Runtime {

struct PitchModel {
    // In units; a piece is one wide.
    static constexpr float HalfLength = 10, HalfWidth = 6;
    static constexpr float GoalHalfWidth = 1.9f, GoalDepth = 1;
    static constexpr float CornerRadius = 2;  // rounds the ball back into play
    static constexpr float WallThickness = 0.6f;

    static void Build(Scene& scene);
};

}  // namespace Vorlane::Match::Runtime
