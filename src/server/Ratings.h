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
    /// The board shows it as soon as a ranked match was played.
    static void Set(Work& work, const std::string& account, const RankedRecord& record);
};

}  // namespace Vorlane
