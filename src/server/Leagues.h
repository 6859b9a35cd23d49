#pragma once
#include <optional>
#include <string>

#include "protocol/Tournaments.h"
#include "server/Work.h"

namespace Vorlane {

/// The weekly league against people, from one Monday of the game's days to the next.
struct Leagues {
    static constexpr const char* Title = "Ligue de la semaine";

    /// This week's, as that player sees it.
    static Tournament Describe(Work& work, const std::string& account);
    /// Joining again takes nothing. Refuses with "closed".
    static void Join(Work& work, const std::string& account, const std::string& id);
    /// For whoever wants to play a match of it. Refuses with "not_joined", "closed" or "no_matches_left".
    static void Admit(Work& work, const std::string& account, const std::string& id);

    struct Gain {
        int points = 0, total = 0;
    };
    /// A match of it has ended. None when the league was over before.
    static std::optional<Gain> Count(Work& work, const std::string& account, const std::string& id, int goals,
                                     int against);
    /// Prizes and notices for the next so many players of a league that is over, best first. True when nobody is left.
    static bool RewardNext(Work& work, int most);
};

}  // namespace Vorlane
