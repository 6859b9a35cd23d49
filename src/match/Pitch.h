#pragma once

#include <cmath>

namespace Vorlane::Match {

/// Size of the pitch and the goals, in units; a piece is about one unit wide.
struct Pitch {
    static constexpr float HalfLength = 10, HalfWidth = 6;
    static constexpr float GoalHalfWidth = 1.8f, GoalDepth = 1;  // the goals lie behind the half-length

    /// The rule for a goal: whether a ball whose centre is there has crossed the goal line between the posts.
    static bool InGoal(float x, float z) { return std::abs(x) > HalfLength && std::abs(z) < GoalHalfWidth; }

    /// Whether the centre of a piece or of a power can be there: on the ground, between the lines or in one of the
    /// goals. Positions from other phones must pass it. False for NaN.
    static bool Contains(float x, float y, float z) {
        constexpr float Rounding = 0.01f, HighestCentre = 0.5f;
        const bool inGoal = std::abs(z) <= GoalHalfWidth + Rounding;
        return std::abs(x) <= HalfLength + (inGoal ? GoalDepth : 0) + Rounding && std::abs(z) <= HalfWidth + Rounding &&
               std::abs(y) <= HighestCentre;
    }
};

}  // namespace Vorlane::Match
