#pragma once
#include "match/AiBoard.h"

namespace Vorlane::Match {

/// A slight pull towards the middle of the goal for a ball that is already on its way in.
struct GoalShotAssist {
    static constexpr double AccuracyShare = 0.2;  // share of the missing angle that is corrected
    static constexpr double MaxCorrectionDegrees = 2;

    static bool AimedAtGoal(AiPoint origin, AiPoint direction, AiPoint goal, float halfWidth, float margin);
    /// The same speed, a little better aimed; unchanged when it would miss.
    static AiPoint CorrectVelocity(AiPoint origin, AiPoint velocity, AiPoint goal, float halfWidth, float ballRadius);
};

}  // namespace Vorlane::Match
