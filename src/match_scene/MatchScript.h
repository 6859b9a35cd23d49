#pragma once
#include <optional>
#include <string>

#include "base/Math.h"

namespace Vorlane::Match::Runtime {

/// For whoever plays without a hand or watches without eyes: the script driver and tests.
struct MatchScript {
    struct Drag {
        Vec2 from, to;  // pixels
    };
    /// The finger's way that shoots a piece in a direction of the pitch. None without that piece, a player's hand or a
    /// direction. Whether the shot is allowed is for the match to say, as with any finger.
    static std::optional<Drag> Flick(int pionId, float directionX, float directionZ, float power);
    /// The running match as JSON: phase, scores, turn, clocks and where everything lies. "null" without a match.
    static std::string DescribeMatch();
};

}  // namespace Vorlane::Match::Runtime
