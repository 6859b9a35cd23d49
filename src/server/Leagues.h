#pragma once
#include <optional>
#include <string>

#include "protocol/Tournaments.h"
#include "server/Work.h"

namespace Vorlane {

/// The weekly league between players, from Monday to Monday by game days.
struct Leagues {
    static constexpr SentText Title = Sent("Content_LeagueTitle");

    /// This week's league, with that player's rank.
    static Tournament Describe(Work& work, const std::string& account);
    /// Joining again changes nothing. Refuses with "closed".
    static void Join(Work& work, const std::string& account, const std::string& id);
    /// Checks that the player may play a match of it. Refuses with "not_joined", "closed" or "no_matches_left".
    static void Admit(Work& work, const std::string& account, const std::string& id);

    struct Gain {
        int points = 0, total = 0;
    };
    /// Counts a finished match, also if the league has ended since it began. None when the player has no matches left.
    static std::optional<Gain> Count(Work& work, const std::string& account, const std::string& id, int goals,
                                     int against);
    /// Pays and notifies the next `most` players of a league that is over and whose last matches have ended, best
    /// first. True when no league is left to pay.
    static bool RewardNext(Work& work, int most);
};

}  // namespace Vorlane
