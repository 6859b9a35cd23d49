#pragma once
#include <string>
#include <vector>

#include "server/Work.h"

namespace Vorlane {

/// Which matches count for rating, league and pay: players must not be able to hand them to each other.
struct CountedMatches {
    /// Only some matches a game day between the same two players count. Returns with whom this account has had them.
    static std::vector<std::string> UsedUpWith(Work& work, const std::string& account);

    /// Whether the account has played five matches to the end since it last gave one up early. Otherwise, giving up
    /// early brings its opponent neither rank nor experience: throwaway accounts would win anybody the league.
    static bool IsReliable(Work& work, const std::string& account);
    static void AddFinished(Work& work, const std::string& account);
    static void AddGivenUpEarly(Work& work, const std::string& account);
};

}  // namespace Vorlane
