#pragma once
#include <string>

#include "server/Work.h"

namespace Vorlane {

struct MatchSetup;

/// Challenges between friends. The challenge's match waits until the other player joins it.
struct Challenges {
    /// Returns the id of the match to join. Refuses with "not_friends", "offline", "match_active" or "too_many".
    static std::string Send(Work& work, const std::string& host, const std::string& guest);
    static void Decline(Work& work, const std::string& guest, const std::string& host);
    /// Deletes the notice of this challenge.
    static void DeleteNoticeOf(Work& work, const MatchSetup& challenge);
    /// Deletes the notices of all challenges of `host` to `guest`.
    static void DeleteNotices(Work& work, const std::string& guest, const std::string& host);
};

}  // namespace Vorlane
