/*
 * Converts the rules announced for an online match into the config that the match runs on. Some
 * values are bounded or left at the config's default; durations and switches are copied as they
 * come.
 */
#include "protocol/MatchRules.h"

#include <algorithm>

#include "base/Log.h"
#include "match/Pieces.h"

namespace Vorlane {

using namespace Match;

MatchConfig RulesOf(const OnlineConfig& online) {
    MatchConfig rules;
    // Any other word, even an empty one, gives a timed match.
    rules.endCondition = online.end_condition == "turns"   ? MatchEndCondition::TurnCount
                         : online.end_condition == "goals" ? MatchEndCondition::FirstToGoals
                                                           : MatchEndCondition::TotalTime;
    rules.fairFinalPossessions = rules.endCondition == MatchEndCondition::TotalTime;
    // Zero or a negative count becomes 1 here and for the goals.
    rules.maxTurns = std::max(1, online.max_turns);
    rules.goalsToWin = std::max(1, online.goals_to_win);
    rules.goalEvictionEnabled = online.goal_eviction;
    rules.foulEnabled = online.fouls;
    rules.matchDuration = online.match_duration;
    rules.turnDuration = online.turn_duration;
    rules.countdownDuration = online.countdown;
    rules.goalCelebrationDuration = online.goal_celebration;
    if (online.shot_speed > 0) rules.maxShotSpeed = online.shot_speed;
    // Announcing 3 gives 3, and 0 keeps the default; anything above PerSide is cut to it and
    // logged below.
    if (online.pions >= 1) rules.pionsPerSide = std::min(online.pions, Pieces::PerSide);
    if (online.pions > Pieces::PerSide)
        LogWarning("[OnlineMatchDriver] Le serveur annonce " + std::to_string(online.pions) +
                   " pions par camp, le jeu en aligne 5 : le module de match du serveur doit être mis à jour.");
    return rules;
}

}  // namespace Vorlane
