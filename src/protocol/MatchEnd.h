#pragma once
// How a match ended and what it earned. Each phone gets its own `progress`, without the blocks that haven't changed.

#include <optional>
#include <string>
#include <vector>

#include "match/MatchSimulation.h"
#include "protocol/Adventure.h"

namespace Vorlane {

struct OnlineRatingChange {
    int slot = 0;
    int before = 0, after = 0;
    std::string division;  // after the match

    VORLANE_RECORD(slot, before, after, division)
};

/// Experience.
struct OnlineCardProgress {
    std::string card;
    int before = 0, after = 0;
    int goals = 0;

    VORLANE_RECORD(card, before, after, goals)
};

/// Balances.
struct OnlineCurrencyChange {
    int before = 0, after = 0, gained = 0;
    bool capped = false;  // the day's limit is reached

    VORLANE_RECORD(before, after, gained, capped)
};

struct OnlineTournamentProgress {
    std::string id;
    std::string title;
    int points = 0;  // of this match
    int total = 0;
    std::string stage;
    std::string title_key;

    VORLANE_RECORD(id, title, points, total, stage, title_key)
};

struct OnlineProgress {
    std::optional<std::vector<OnlineCardProgress>> cards;
    std::optional<OnlineCurrencyChange> pieces;
    std::optional<OnlineCurrencyChange> billets;
    std::optional<OnlineTournamentProgress> tournament;
    std::optional<AdventureResult> adventure;

    bool HasCards() const { return cards && !cards->empty(); }
    bool HasMoney() const { return (pieces && pieces->gained > 0) || (billets && billets->gained > 0); }
    bool HasAdventure() const { return adventure && !adventure->stage_id.empty(); }

    VORLANE_RECORD(cards, pieces, billets, tournament, adventure)
};

struct OnlineEndMessage {
    std::vector<int> scores;
    /// The whole list, since a phone that was away may have missed goals. None in a cancelled match.
    std::optional<std::vector<Match::GoalTally>> scorers;
    std::vector<int> shots;  // by slot
    int turns = 0;
    int winner = -1;     // slot
    std::string reason;  // "time", "goals", "turns", "forfeit", "cancelled"
    std::string cancel_reason;
    int forfeit_slot = -1;
    std::optional<std::vector<OnlineRatingChange>> ratings;
    std::optional<OnlineProgress> progress;
    bool friendly = false;  // begun as a match that counts, but it has changed no ranking of the receiver

    bool IsCancelled() const { return reason == "cancelled"; }
    bool IsForfeit() const { return reason == "forfeit"; }

    VORLANE_RECORD(scores, scorers, shots, turns, winner, reason, cancel_reason, forfeit_slot, ratings, progress,
                   friendly)
};

}  // namespace Vorlane
