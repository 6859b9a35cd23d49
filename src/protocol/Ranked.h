#pragma once
// Whether this version may play online, and the player's rating.

#include <array>
#include <string>
#include <string_view>

#include "base/Json.h"

namespace Vorlane {

/// "client_compatibility".
struct CompatibilityCall {
    std::string client_version;
    int match_protocol = 0;

    VORLANE_RECORD(client_version, match_protocol)
};

struct Compatibility {
    bool ok = false;
    bool compatible = false;
    std::string error;  // "client_update_required"
    std::string minimum_version;
    int match_protocol = 0;

    VORLANE_RECORD(ok, compatible, error, minimum_version, match_protocol)
};

inline constexpr int LowestRating = 700, NewcomersRating = 1000;
inline constexpr int WinsForGift = 3;  // ranked wins that earn the card Ndzima

/// A step of the ranked ladder.
struct DivisionStep {
    std::string_view key;
    int floor;  // the division's lowest rating; the first division also takes everybody below
};
inline constexpr std::array<DivisionStep, 6> Divisions{
    {{"bronze", LowestRating}, {"argent", 900}, {"or", 1100}, {"platine", 1300}, {"diamant", 1500}, {"legende", 1700}}};
std::string DivisionOf(int rating);  // its key

/// The skill, 0 to 1, of a computer opponent that is as strong as a player with this rating.
float SkillOf(int rating);

/// The answer of "ranked_profile".
struct RankedProfile {
    bool ok = false;
    std::string error;
    int rating = NewcomersRating;
    std::string division = "argent";
    int games = 0, wins = 0, draws = 0, losses = 0;
    int rank = 0;  // 0 unranked

    VORLANE_RECORD(ok, error, rating, division, games, wins, draws, losses, rank)
};

}  // namespace Vorlane
