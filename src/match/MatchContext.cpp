/*
 * Looks up and averages the pieces of a lineup, and picks the name to show for a side.
 */
#include "match/MatchContext.h"

#include <algorithm>

namespace Vorlane::Match {

// The pointer leads into `players`, so it lasts only until that list changes.
const LineupSlot* MatchLineup::Find(int pionId) const {
    auto found = std::ranges::find(players, pionId, &LineupSlot::pionId);
    return found == players.end() ? nullptr : &*found;
}

int MatchLineup::OverallRating() const {
    if (players.empty()) return PionRatings::Average;
    int64_t sum = 0;
    for (auto& player : players) sum += int64_t(player.ratings.power) + player.ratings.glide + player.ratings.stability;
    // Rounds down: 60, 70 and 81 give 211 / 3 = 70.
    return int(sum / (3 * int64_t(players.size())));
}

std::string MatchContext::GetDisplayLabel(int slot) const {
    if (!GetPlayerName(slot).empty()) return GetPlayerName(slot);
    if (!GetTeamName(slot).empty()) return GetTeamName(slot);
    return "Joueur " + std::to_string(slot + 1);
}

}  // namespace Vorlane::Match
