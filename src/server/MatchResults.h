#pragma once
#include "server/MatchTable.h"
#include "server/Work.h"

namespace Vorlane {

/// What the store knows of matches: who met, and what came of it.
struct MatchResults {
    /// That account has joined. A challenge that it accepts so has had its notice.
    static void Note(Work& work, const MatchSetup& match, const std::string& account);
    /// Ratings, boards, experience, training, money and tournaments, in one transaction and once a match: asked again,
    /// it gives the same answer. What each phone is told, by slot.
    static std::array<OnlineEndMessage, 2> Save(Work& work, const MatchRecord& match);
    /// For a phone that comes back when nobody holds the match any more: all that it was to hear of it, in order. None
    /// when it didn't play there, or when nothing came of the match.
    static std::vector<LiveMatchMessage> Remember(Work& work, const std::string& match, const std::string& account,
                                                  bool fresh);
    static void Cancel(Work& work, const std::string& match);
    /// Matches live in memory: after a restart, those that weren't over never happened.
    static void CancelOpen(Store& store);
};

}  // namespace Vorlane
