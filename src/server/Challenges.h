#pragma once
#include <string>

#include "server/Work.h"

namespace Vorlane {

struct MatchSetup;

/// A friend asks for a match, which then waits for the other one.
struct Challenges {
    /// The match to join. Refuses with "not_friends", "offline" or "match_active".
    static std::string Send(Work& work, const std::string& host, const std::string& guest);
    static void Decline(Work& work, const std::string& guest, const std::string& host);
    /// Nobody can accept it any more, so nobody reads of it.
    static void Withdraw(Work& work, const MatchSetup& challenge);
    /// That challenge has had its answer.
    static void DropNotice(Work& work, const std::string& guest, const std::string& host);
};

}  // namespace Vorlane
