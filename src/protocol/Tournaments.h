#pragma once
// Cups against computer teams and leagues against people, as the server tells them.

#include <cstdint>
#include <string>
#include <vector>

#include "protocol/MatchRules.h"

namespace Vorlane {

struct TournamentTeam {
    int id = 0;
    std::string name;

    VORLANE_RECORD(id, name)
};

struct TournamentStanding {
    std::string name;
    int rank = 0, points = 0, played = 0, gf = 0, ga = 0, team_id = 0;
    bool mine = false;

    VORLANE_RECORD(name, rank, points, played, gf, ga, team_id, mine)
};

/// Teams 2j and 2j + 1 play each other; `winners` holds ids.
struct BracketRound {
    std::string stage;
    std::vector<TournamentTeam> teams;
    std::vector<int> winners;

    VORLANE_RECORD(stage, teams, winners)
};

struct StageReward {
    static constexpr int ReplayDivisor = 4;  // of the coins for a stage that an earlier run has won

    std::string stage;
    bool claimed = false, completed = false;
    int pieces = 0, billets = 0;

    VORLANE_RECORD(stage, claimed, completed, pieces, billets)
};

struct TournamentEntry {
    std::string type = "free";
    int amount = 0;
    std::string item;

    VORLANE_RECORD(type, amount, item)
};

struct TournamentScoring {
    int win = 3, draw = 1, loss = 0, per_goal = 0;

    VORLANE_RECORD(win, draw, loss, per_goal)
};

/// The rules of the tournament's matches.
struct TournamentRules {
    std::string end_condition = "time";
    float match_duration = 180;
    int max_turns = 20, goals_to_win = 3;
    float turn_duration = 15;
    int pions = 6;  // what servers mean that leave it out; matches still have five a side
    bool goal_eviction = true;
    float shot_speed = 20;
    bool fouls = false;
    int halves = 1;
    std::string max_rarity, kingdom;
    int max_level = 0, fixed_level = 0;

    /// Converts through JSON, since both records use the same field names.
    static TournamentRules Of(const OnlineConfig& config) {
        return FromJson<TournamentRules>(ToJson(config)).value_or(TournamentRules());
    }

    VORLANE_RECORD(end_condition, match_duration, max_turns, goals_to_win, turn_duration, pions, goal_eviction,
                   shot_speed, fouls, halves, max_rarity, kingdom, max_level, fixed_level)
};

struct RankReward {
    int from = 0, to = 0, billets = 0, pieces = 0;

    VORLANE_RECORD(from, to, billets, pieces)
};

struct TournamentLeader {
    std::string name;
    int points = 0;

    VORLANE_RECORD(name, points)
};

struct Tournament {
    std::string id, title, description, image_url, image_key;
    bool cpu_only = false;
    int participants = 0, total_pieces = 0, total_billets = 0, available_pieces = 0, available_billets = 0;
    std::string stage, formation, opponent_name;
    std::vector<std::string> squad;
    int group_round = 0, run_index = 0;
    std::vector<TournamentStanding> standings;
    std::vector<TournamentTeam> bracket;
    std::vector<BracketRound> bracket_rounds;
    std::vector<StageReward> reward_history;
    std::string format;  // "knockout", "leaderboard"
    bool playable = false;
    std::string phase;  // "upcoming", "open", "ended"
    int64_t start = 0, end = 0;
    int max_matches = 0, max_players = 0;
    TournamentEntry entry;
    TournamentScoring scoring;
    TournamentRules rules;
    std::vector<RankReward> rewards;
    bool joined = false;
    int matches = 0, points = 0, rank = 0;
    std::vector<TournamentLeader> top;
    std::string title_key, description_key;  // see SentText; empty from older servers

    VORLANE_RECORD(id, title, description, image_url, image_key, cpu_only, participants, total_pieces, total_billets,
                   available_pieces, available_billets, stage, formation, opponent_name, squad, group_round, run_index,
                   standings, bracket, bracket_rounds, reward_history, format, playable, phase, start, end, max_matches,
                   max_players, entry, scoring, rules, rewards, joined, matches, points, rank, top, title_key,
                   description_key)
};

/// `now` is the server's time, to compare the other times with.
struct TournamentList {
    bool ok = false;
    std::string error;
    int64_t now = 0;
    std::vector<Tournament> tournaments;

    VORLANE_RECORD(ok, error, now, tournaments)
};

/// "tournament_join".
struct TournamentCall {
    std::string id;

    VORLANE_RECORD(id)
};

/// "cpu_tournament_formation": who plays in a cup; with `restart`, in its next run.
struct CupFormationCall {
    std::string id;
    std::string formation;           // "1-2", "2-1", "3-0" or "0-3"
    std::vector<std::string> squad;  // four cards, the keeper first
    bool restart = false;

    VORLANE_RECORD(id, formation, squad, restart)
};

struct TournamentReply {
    bool ok = false;
    std::string error;

    VORLANE_RECORD(ok, error)
};

/// The content of the notice that a tournament has ended.
struct TournamentNotice {
    std::string title;
    int rank = 0, billets = 0, pieces = 0;
    std::string title_key;

    VORLANE_RECORD(title, rank, billets, pieces, title_key)
};

}  // namespace Vorlane
