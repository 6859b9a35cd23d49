#pragma once
#include <string>
#include <vector>

#include "protocol/MatchRules.h"
#include "protocol/MatchStart.h"
#include "protocol/Tournaments.h"
#include "server/CupRun.h"
#include "server/Work.h"

namespace Vorlane {

/// The cup against computer teams. Each player has a separate run, and can start a new one when it is over.
struct Cups {
    static constexpr const char* Id = "exhibition_champions";
    static constexpr SentText Title = Sent("Content_ExhibitionTitle");

    static Tournament Describe(Work& work, const std::string& account);
    /// Joining again changes nothing.
    static void Join(Work& work, const std::string& account);
    /// The player's current run. Refuses with "not_joined".
    static CupRun RunOf(Work& work, const std::string& account);
    /// Refuses with "not_joined", "run_unfinished", "invalid_squad" or "invalid_formation".
    static void SetFormation(Work& work, const std::string& account, const CupFormationCall& call);

    static std::string NameOf(int team);  // of the computer
    static OnlineConfig RulesOf(const Work& work, const std::string& stage);

    struct Gain {
        std::string stage;          // where the player stands now
        int points = 0, total = 0;  // in the group
        bool capped = false;        // the day's limit for coins is reached
    };
    /// Records the player's match and pays the prize of a stage that it won; `match` is for the ledger. A stage's first
    /// prize is paid in full, later ones only up to the day's limit for coins. Call it once per match, in the
    /// transaction that saves the result: a second call would count again. None when the stored run can't be read.
    static std::optional<Gain> Count(Work& work, const std::string& account, int goals, int against,
                                     const std::string& match);

    /// The next opponent, as matches describe a computer team.
    static OnlinePlayer OpponentOf(Work& work, const CupRun& run);
};

}  // namespace Vorlane
