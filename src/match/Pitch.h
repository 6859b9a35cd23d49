#pragma once

namespace Vorlane::Match {

/// How large pitch and goals are, for whoever builds, judges or plays on them. In units; a piece is about one wide.
struct Pitch {
    static constexpr float HalfLength = 10, HalfWidth = 6;
    static constexpr float GoalHalfWidth = 1.8f, GoalDepth = 1;  // the goals lie behind the half-length
};

}  // namespace Vorlane::Match
