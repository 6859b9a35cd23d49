#pragma once

#include <cmath>

namespace Vorlane::Match {

/// Size of the pitch and the goals, in units; a piece is about one unit wide.
struct Pitch {
    static constexpr float HalfLength = 10, HalfWidth = 6;
    static constexpr float GoalHalfWidth = 1.8f, GoalDepth = 1;  // the goals lie behind the half-length

    /// The rule for a goal: whether a ball whose centre is there has crossed the goal line between the posts.
    static bool InGoal(float x, float z) { return std::abs(x) > HalfLength && std::abs(z) < GoalHalfWidth; }
};

}  // namespace Vorlane::Match
