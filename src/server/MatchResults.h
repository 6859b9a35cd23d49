#pragma once
#include "server/RunningMatch.h"
#include "server/Work.h"

namespace Vorlane {

/// Stored matches: their players and results.
struct MatchResults {
    /// Stores an open match when an account joins it, and deletes the notice if it was a challenge to this account.
    static void StoreOpen(Work& work, const MatchSetup& match, const std::string& account);
    /// Updates ratings, boards, experience, training, money and tournaments in one transaction. Safe to repeat: a saved
    /// match returns its first answer. Returns the end message of each phone, by slot.
    static std::array<OnlineEndMessage, 2> Save(Work& work, const MatchRecord& match);
    /// For a phone that reconnects when the match is no longer in memory: the messages that it missed, in order. Empty
    /// when the account didn't play in it or the match was cancelled.
    static std::vector<LiveMatchMessage> MissedMessages(Work& work, const std::string& match,
                                                        const std::string& account, bool fresh);
    static void Cancel(Work& work, const std::string& match);
    /// Running matches exist only in memory. Called at the start, this deletes those that ended with the last process.
    static void CancelOpen(Store& store);
};

}  // namespace Vorlane
