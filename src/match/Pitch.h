#pragma once

namespace Vorlane::Match {

/// Size of the pitch and the goals, in units; a piece is about one unit wide.
struct Pitch {
    static constexpr float HalfLength = 10, HalfWidth = 6;
    static constexpr float GoalHalfWidth = 1.8f, GoalDepth = 1;  // the goals lie behind the half-length
};

}  // namespace Vorlane::Match
