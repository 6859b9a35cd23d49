#pragma once

#include <array>
#include <vector>

#include "match/MatchEnums.h"

namespace Vorlane::Match {

/// What one piece's player did in a match.
struct PlayerContribution {
    int playerId = 0;
    int pionId = 0;
    int slot = 0;
    int goalsScored = 0;
    int ownGoals = 0;

    bool operator==(const PlayerContribution&) const = default;
};

MatchResult ResultOf(int goals, int goalsAgainst);

/// A finished match from the view of the side on this device; the rewards are based on it.
struct MatchOutcome {
    int localSlot = 0;
    int goalsFor = 0, goalsAgainst = 0;
    MatchResult result = MatchResult::Draw;
    int pointsEarned = 0;
    int turnsPlayed = 0;
    std::array<int, 2> shots{};  // by side
    int teamIdFor = 0, teamIdAgainst = 0;
    std::vector<PlayerContribution> contributions;

    std::vector<PlayerContribution> ContributionsFor(int slot) const;
};

}  // namespace Vorlane::Match
