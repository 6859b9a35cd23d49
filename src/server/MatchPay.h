#pragma once
#include "match/MatchEnums.h"
#include "protocol/MatchEnd.h"
#include "referee/Referee.h"
#include "server/Wallets.h"

namespace Vorlane {

/// Stores what a player earns with a match. Only the first goals earn something: against the computer, the phone
/// reports them all.
struct MatchPay {
    /// Experience for every card that played, and more for its goals. `training` adds training points, in ranked
    /// matches only.
    static std::vector<OnlineCardProgress> AddCardXp(Work& work, const std::string& account,
                                                     const FinalResult::Side& side, Match::MatchResult result,
                                                     bool training);
    struct Capped {
        bool pieces = false, billets = false;
    };
    /// Coins up to the daily limit, and tickets for the first wins of the day. Returns which limits this match reached.
    static Capped PayMoney(Work& work, const std::string& account, int goals, Match::MatchResult result,
                           const std::string& match);
    /// Coins that the daily limit leaves.
    static int LeftToday(Work& work, const std::string& account);
    /// Adds money, but only as many coins as the daily limit leaves. True when that limit is reached.
    static bool EarnWithinLimit(Work& work, const std::string& account, Money money, const std::string& why,
                                const std::string& match);
};

}  // namespace Vorlane
