#pragma once
#include <string>

#include "protocol/Ranked.h"
#include "server/Work.h"

namespace Vorlane {

struct RankedRecord {
    int rating = NewcomersRating, games = 0, wins = 0, draws = 0, losses = 0;
};

struct Ratings {
    static RankedRecord Of(Work& work, const std::string& account);
    /// Also updates the ranked board, once the player has finished a ranked match.
    static void Set(Work& work, const std::string& account, const RankedRecord& record);
};

}  // namespace Vorlane
