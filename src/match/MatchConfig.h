#pragma once
// The rules of one match. The defaults are an ordinary match; a match's plan changes them.

#include "match/EmoteRules.h"
#include "match/MatchEnums.h"

namespace Vorlane::Match {

/// Speeds up everything on the pitch. Braking grows with the square, so that distances stay the same.
struct MatchPace {
    static constexpr float SpeedMultiplier = 1.3f;
    static constexpr float BrakingMultiplier = SpeedMultiplier * SpeedMultiplier;
    static constexpr float StandardShotSpeed = 20;
    static constexpr float FastestBall = 25;
    static constexpr float CountdownSeconds = 1.5f;
    static constexpr float GoalCelebrationSeconds = 1.9f;  // enough to read who scored

    static constexpr float Speed(float baseSpeed) { return baseSpeed * SpeedMultiplier; }
    static constexpr float Braking(float baseBraking) { return baseBraking * BrakingMultiplier; }
};

struct MatchConfig {
    MatchEndCondition endCondition = MatchEndCondition::TotalTime;
    float matchDuration = 60;  // seconds, as every duration here
    int maxTurns = 20;
    int goalsToWin = 5;
    int pionsPerSide = 5;  // the keeper included
    float turnDuration = 15;
    bool fairFinalPossessions = false;  // each side plays one last possession when time is up
    float finalPossessionDuration = 6;
    float countdownDuration = MatchPace::CountdownSeconds;
    float goalCelebrationDuration = MatchPace::GoalCelebrationSeconds;
    int pointsPerWin = 3;
    int pointsPerDraw = 1;
    bool foulEnabled = true;
    bool goalEvictionEnabled = true;                    // pieces are pushed out of the goal mouths after a shot
    float goalEvictionShare = 0.7f;                     // how far: 0 is at the goal, 1 at the centre line
    float maxShotSpeed = MatchPace::StandardShotSpeed;  // at full power, before the piece's ratings
    EmoteRules emotes;

    int PointsFor(MatchResult result) const {
        return result == MatchResult::Win ? pointsPerWin : result == MatchResult::Draw ? pointsPerDraw : 0;
    }
};

}  // namespace Vorlane::Match
