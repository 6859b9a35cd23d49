#pragma once

namespace Vorlane::PitchSize {

// In units; a piece is one wide.
inline constexpr float HalfLength = 10, HalfWidth = 6;
inline constexpr float GoalHalfWidth = 1.5f, GoalDepth = 1, GoalHeight = 0.95f;
inline constexpr float WallThickness = 0.6f, WallHeight = 0.42f;

}  // namespace Vorlane::PitchSize
