#pragma once
// The campaign is closed: the server sends these records only in tests. Phones can still show them.

#include <string>

#include "protocol/MatchRules.h"

namespace Vorlane {

/// A stage of the campaign.
struct AdventureStage {
    std::string id;
    std::string kingdom_name;
    std::string opponent;  // the team's name, for phones that have none for this kingdom
    int kingdom = 0;
    int kind = 0;  // 1 qualification, 2 tactical trial, 3 champion of the kingdom
    int order = 0;
    int reward = 0;
    int quick_turns = 0;
    int stars = 0;  // 0 to 3
    bool unlocked = false, completed = false;
    OnlineConfig rules;

    VORLANE_RECORD(id, kingdom_name, opponent, kingdom, kind, order, reward, quick_turns, stars, unlocked, completed,
                   rules)
};

/// What a match brought in the campaign.
struct AdventureResult {
    std::string stage_id, next_stage_id;
    int kingdom = 0;
    int kind = 0;
    int stars = 0, best_stars = 0;
    int pieces = 0;
    bool won = false, first_clear = false, completed = false;

    VORLANE_RECORD(stage_id, next_stage_id, kingdom, kind, stars, best_stars, pieces, won, first_clear, completed)
};

}  // namespace Vorlane
