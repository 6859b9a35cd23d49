#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

namespace Vorlane {

/// The matchmaker's query for opponents whose rating differs by `window` at most: in a tournament, or among ranked
/// players.
inline std::string MatchQuery(int rating, int window, std::string_view tournament = {}) {
    const int64_t middle = rating, reach = std::max(0, window);
    const std::string mode =
        tournament.empty() ? "ranked" : "tournament +properties.tournament:" + std::string(tournament);
    return "+properties.mode:" + mode + " +properties.rating:>=" + std::to_string(middle - reach) +
           " +properties.rating:<=" + std::to_string(middle + reach);
}

}  // namespace Vorlane
