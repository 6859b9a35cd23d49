#include "match/MatchOutcome.h"

#include <algorithm>
#include <iterator>

namespace Vorlane::Match {

std::vector<PlayerContribution> MatchOutcome::ContributionsFor(int slot) const {
    std::vector<PlayerContribution> own;
    std::ranges::copy_if(contributions, std::back_inserter(own), [slot](auto& c) { return c.slot == slot; });
    return own;
}

}  // namespace Vorlane::Match
