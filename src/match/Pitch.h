#pragma once

#include <algorithm>
#include <cmath>

namespace Vorlane::Match {

/// Size of the pitch and the goals, in units; a piece is about one unit wide.
struct Pitch {
    static constexpr float HalfLength = 10, HalfWidth = 6;
    static constexpr float CornerRadius = 2;                     // rounds the ball back into play
    static constexpr float GoalHalfWidth = 1.8f, GoalDepth = 1;  // the goals lie behind the half-length

    /// The rule for a goal: whether a ball whose centre is there has crossed the goal line between the posts.
    static bool InGoal(float x, float z) { return std::abs(x) > HalfLength && std::abs(z) < GoalHalfWidth; }

    /// Whether the centre of a piece or of a power can be there: on the ground, between the walls or in one of the
    /// goals. Positions from other phones must pass it. False for NaN.
    static bool Contains(float x, float y, float z) {
        constexpr float Rounding = 0.01f, HighestCentre = 0.5f;
        const bool inGoal = std::abs(z) <= GoalHalfWidth + Rounding;
        const float intoCornerX = std::max(std::abs(x) - (HalfLength - CornerRadius), 0.0f);
        const float intoCornerZ = std::max(std::abs(z) - (HalfWidth - CornerRadius), 0.0f);
        const bool onField = std::hypot(intoCornerX, intoCornerZ) <= CornerRadius + Rounding;
        return (onField || (inGoal && std::abs(x) <= HalfLength + GoalDepth + Rounding)) &&
               std::abs(y) <= HighestCentre;
    }
};

}  // namespace Vorlane::Match
