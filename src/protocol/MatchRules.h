#pragma once
#include <string>

#include "base/Json.h"
#include "match/MatchConfig.h"
#include "protocol/MatchTimes.h"

namespace Vorlane {

/// The rules of an online match, sent in its start message. Durations are seconds.
struct OnlineConfig {
    float match_duration = 180;
    float turn_duration = 15;
    float countdown = Match::MatchPace::CountdownSeconds;
    float goal_celebration = Match::MatchPace::GoalCelebrationSeconds;
    float reconnect_grace = MatchTimes::ReconnectGrace;  // how long a disconnected phone may take to reconnect
    std::string end_condition = "time";                  // or "turns", "goals"
    int max_turns = 20;
    int goals_to_win = 3;
    int pions = 0;  // pieces a side, 1 to 5; 0 leaves the game's own number
    bool goal_eviction = true;
    float shot_speed = Match::MatchPace::StandardShotSpeed;
    bool fouls = false;
    int halves = 1;
    // What cards may play; empty and 0 allow all.
    std::string max_rarity;
    std::string kingdom;
    int max_level = 0;
    int fixed_level = 0;  // the level at which every card plays

    bool operator==(const OnlineConfig&) const = default;
    VORLANE_RECORD(match_duration, turn_duration, countdown, goal_celebration, reconnect_grace, end_condition,
                   max_turns, goals_to_win, pions, goal_eviction, shot_speed, fouls, halves, max_rarity, kingdom,
                   max_level, fixed_level)
};

/// Converts them for the match itself, on both phones and the server. Missing values keep the game's defaults.
Match::MatchConfig RulesOf(const OnlineConfig& online);

}  // namespace Vorlane
