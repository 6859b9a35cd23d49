/*
 * Judges a score from one side's view, and copies out the contributions of one side in their
 * stored order.
 */
#include "match/MatchOutcome.h"

#include <algorithm>
#include <iterator>

namespace Vorlane::Match {

// Swapping the arguments gives the other side's result.
MatchResult ResultOf(int goals, int goalsAgainst) {
    return goals > goalsAgainst ? MatchResult::Win : goals < goalsAgainst ? MatchResult::Loss : MatchResult::Draw;
}

std::vector<PlayerContribution> MatchOutcome::ContributionsFor(int slot) const {
    std::vector<PlayerContribution> own;
    std::ranges::copy_if(contributions, std::back_inserter(own), [slot](auto& c) { return c.slot == slot; });
    return own;
}

}  // namespace Vorlane::Match
