#pragma once

namespace Vorlane::Match::Runtime {

/// Gives the match's camera its colours: a little more contrast, a little less saturation.
struct MatchVisualTuning {
    static void Grade();
};

}  // namespace Vorlane::Match::Runtime
