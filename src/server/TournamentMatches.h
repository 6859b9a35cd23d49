#pragma once
// What a match of a tournament is played by, and what it leaves behind there. Searching for one, "cpu_tournament_play",
// the match itself and its usual pay are the business of matches; cups and leagues answer these two questions, each
// within the transaction of whoever asks.

#include <optional>
#include <string>
#include <vector>

#include "protocol/MatchEnd.h"
#include "protocol/MatchRules.h"
#include "protocol/MatchStart.h"
#include "server/Wallets.h"

namespace Vorlane {

/// The next match of that player.
struct TournamentMatch {
    OnlineTournamentInfo info;
    OnlineConfig config;
    std::vector<std::string> squad;  // that must play, keeper first; empty: the five of every day
    std::string formation;           // goes with `squad`
    /// A computer team: its name, `team_id`, `cpu_roster`, `skill` and `formation`. None: the opponent is searched.
    std::optional<OnlinePlayer> opponent;
};

/// How it went for one player. Who gave up has the score that giving up costs.
struct TournamentResult {
    std::string match;  // for the ledger
    int goals = 0, against = 0;
};

struct TournamentGain {
    OnlineTournamentProgress progress;
    Money prize;  // credited already; the match's end shows it together with what every match pays
};

struct TournamentMatches {
    /// Asked before a join and by "cpu_tournament_play". Refuses with "not_joined", "closed", "no_matches_left" or
    /// "restart_required".
    static TournamentMatch Next(Work& work, const std::string& account, const std::string& tournament);
    /// The same for a search. Cups are "closed" to it: two people who met in one could hand each other its prizes.
    static TournamentMatch NextToSearch(Work& work, const std::string& account, const std::string& tournament);
    /// Asked once a match and player. None: the tournament was over before.
    static std::optional<TournamentGain> Count(Work& work, const std::string& account, const std::string& tournament,
                                               const TournamentResult& result);
};

}  // namespace Vorlane
