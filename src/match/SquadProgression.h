#pragma once
#include "match/MatchEnums.h"
#include "match/Ratings.h"

namespace Vorlane::Match {

/// A squad's experience and levels, and what a level adds to its players' ratings.
struct SquadProgression {
    static constexpr int MinLevel = 1, MaxLevel = 100;
    static constexpr int XpPerMatch = 40, XpWinBonus = 60, XpDrawBonus = 20, XpPerGoal = 100;
    static constexpr int XpCurve = 20;            // from level 1 to 2; each level asks that much more than the last
    static constexpr double ContractGain = 19.0;  // what the role's own stats gain up to the last level
    static constexpr int RatingCeiling = 99;

    static int XpForLevel(int level);  // the total at which a level starts
    static int LevelForXp(int xp);
    static int XpToNextLevel(int xp);  // 0 at the last level
    static int XpEarned(int goalsScored, MatchResult result);

    static PionRatings Apply(const PionRatings& base, PlayerRole role, int level);
    static PionRatings Apply(const PionRatings& base, PlayerRole role, int level, int ceiling);
    static PionRatings Cap(const PionRatings& ratings, int ceiling);
};

}  // namespace Vorlane::Match
