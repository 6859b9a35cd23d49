#pragma once
#include <string>
#include <vector>

#include "protocol/MatchRules.h"
#include "protocol/MatchStart.h"
#include "protocol/Tournaments.h"
#include "server/CupRun.h"
#include "server/Wallets.h"

namespace Vorlane {

/// The cup against computer teams. Each player has a run of their own, and may begin it again when it is over.
struct Cups {
    static constexpr const char *Id = "exhibition_champions", *Title = "Coupe des Premiers Champions";

    static Tournament Describe(Work& work, const std::string& account);
    /// Joining again changes nothing.
    static void Join(Work& work, const std::string& account);
    /// Where the player stands. Refuses with "not_joined".
    static CupRun RunOf(Work& work, const std::string& account);
    /// Refuses with "not_joined", "run_unfinished", "invalid_squad" or "invalid_formation".
    static void SetFormation(Work& work, const std::string& account, const CupFormationCall& call);

    static std::string NameOf(const Work& work, int team);
    static OnlineConfig RulesOf(const Work& work, const std::string& stage);

    /// The player's match has ended, with prizes for whatever stage it won; `match` is for the ledger. Belongs into the
    /// transaction that keeps the result, since it counts each time.
    struct Gain {
        std::string stage;          // where the player stands now
        int points = 0, total = 0;  // in the group
        Money prize;
    };
    static Gain Count(Work& work, const std::string& account, int goals, int against, const std::string& match);

    /// Whom the player meets next, as matches know a computer team.
    static OnlinePlayer OpponentOf(Work& work, const CupRun& run);
};

}  // namespace Vorlane
