#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "backend/Service.h"
#include "base/Color.h"
#include "protocol/Ranked.h"

namespace Vorlane {

/// The six ranked divisions. Their keys are the server's: "bronze" to "legende".
struct Division {
    static int Floor(int rating);      // where the rating's division begins
    static int NextFloor(int rating);  // −1 in the last one
    static std::string Name(std::string_view key);
    static Color ColorOf(std::string_view key);
    static std::string Icon(std::string_view key);  // path of the emblem; empty for an unknown key
};

/// One row of a leaderboard.
struct RankedEntry {
    int rank = 0;
    std::string userId, username;
    int rating = 0, teamId = 0;
    std::string division;
    bool own = false;
    bool operator==(const RankedEntry&) const = default;
};

/// The player's rating and the ranked leaderboards: `The<RankedService>()`. Only the server changes ratings, at the end
/// of matches.
class RankedService : public Service<RankedProfile> {
public:
    /// The player's rating; without a connection, the last known one.
    int Rating() const;
    Task<Reply<std::vector<RankedEntry>>> LoadTop(int limit);
    /// The player and their friends, best first.
    Task<Reply<std::vector<RankedEntry>>> LoadFriends();
    /// The lists loaded last, to show while new ones load.
    std::vector<RankedEntry> LastTop(int limit) const;
    const std::vector<RankedEntry>& LastFriends() const { return friends; }

private:
    Task<Reply<RankedProfile>> Read() override;
    void OnAccountChanged() override { top.clear(), friends.clear(); }

    std::vector<RankedEntry> top, friends;
};

}  // namespace Vorlane
