#pragma once
#include <string>
#include <vector>

#include "server/Work.h"

namespace Vorlane {

/// Which matches count for rating, league and pay: players must not be able to hand them to each other.
struct CountedMatches {
    /// Only some matches a game day between the same two players count. Returns with whom this account has had them.
    static std::vector<std::string> UsedUpWith(Work& work, const std::string& account);

    /// Whether a win against a player who gave up early counts. Throwaway accounts could give up all day, so against
    /// somebody who doesn't usually play to the end, only a few such wins a game day do, and none in the league.
    static bool CountEarlyWin(Work& work, const std::string& winner, const std::string& quitter, bool league);

    /// Whether the account has played five matches to the end since it last gave one up early.
    static bool IsReliable(Work& work, const std::string& account);
    /// Wins by forfeit make nobody reliable: two phones can produce five in a minute. Nor do matches against the
    /// phone's own computer, which the server didn't see. But any finished match shows that the account is in use.
    static void AddFinished(Work& work, const std::string& account, bool proven);
    static void AddGivenUpEarly(Work& work, const std::string& account);
};

}  // namespace Vorlane
