#pragma once
#include <optional>

#include "match/AiBoard.h"

namespace Vorlane::Match {

struct AiShotPlan {
    int pionId = 0;
    AiPoint direction;  // of length 1
    float power = 0;
    float score = 0;
    bool hitsBall = false;  // before anything else
};

/// Chooses the computer's shot: it simulates a few hundred flicks of each free piece and takes the one with the best
/// score. The same board always gives the same shot.
class TacticalShotPlanner {
public:
    /// None when no piece of the side may shoot.
    static std::optional<AiShotPlan> TryPlan(const AiBoard& board);
};

}  // namespace Vorlane::Match
