#pragma once
// What cups and leagues add to a match: the rules of a player's next one, and what its result counts. Everything else
// works as in other matches. All functions run in the caller's transaction.

#include <optional>
#include <string>
#include <vector>

#include "protocol/MatchEnd.h"
#include "protocol/MatchRules.h"
#include "protocol/MatchStart.h"
#include "server/Work.h"

namespace Vorlane {

/// A player's next match in a tournament.
struct TournamentMatch {
    OnlineTournamentInfo info;
    OnlineConfig config;
    std::vector<std::string> squad;  // that must play, keeper first; empty: the usual squad
    std::string formation;           // goes with `squad`
    /// A computer team: its name, `team_id`, `cpu_roster`, `skill` and `formation`. None: search for a player.
    std::optional<OnlinePlayer> opponent;
};

/// One player's result. After a forfeit, the score set by the forfeit rule.
struct TournamentResult {
    std::string match;  // for the ledger
    int goals = 0, against = 0;
};

struct TournamentGain {
    OnlineTournamentProgress progress;
    bool capped = false;  // the day's limit for coins is reached
};

struct TournamentMatches {
    /// Called before a join and by "cpu_tournament_play". Refuses with "not_joined", "closed", "no_matches_left" or
    /// "restart_required".
    static TournamentMatch Next(Work& work, const std::string& account, const std::string& tournament);
    /// The same for a search. Refuses cups with "closed": two players who met in one could hand each other its prizes.
    static TournamentMatch NextToSearch(Work& work, const std::string& account, const std::string& tournament);
    /// Counts the result and pays what it wins. Call it once per match and player. None when it no longer counts.
    static std::optional<TournamentGain> Count(Work& work, const std::string& account, const std::string& tournament,
                                               const TournamentResult& result);
};

}  // namespace Vorlane
