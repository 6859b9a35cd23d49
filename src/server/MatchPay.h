#pragma once
#include "match/MatchEnums.h"
#include "protocol/MatchEnd.h"
#include "referee/Referee.h"
#include "server/Work.h"

namespace Vorlane {

/// What a match earns one player, straight into the store.
struct MatchPay {
    /// Experience for every card that played, more for who scored. `training` is for ranked matches alone.
    static std::vector<OnlineCardProgress> TeachCards(Work& work, const std::string& account,
                                                      const MatchVerdict::Side& side, Match::MatchResult result,
                                                      bool training);
    /// Coins up to the day's limit, and tickets for its first wins. True when the limit is reached.
    static bool PayMoney(Work& work, const std::string& account, int goals, Match::MatchResult result,
                         const std::string& match);
};

}  // namespace Vorlane
