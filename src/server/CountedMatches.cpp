/*
 * Decides which results count, from the finished matches and from two counters in the accounts
 * table: `played` for reliability and `early_wins` for wins of the day against quitters.
 */
#include "server/CountedMatches.h"

#include "protocol/MatchStart.h"

namespace Vorlane {

std::vector<std::string> CountedMatches::UsedUpWith(Work& work, const std::string& account) {
    std::vector<std::string> opponents;
    for (auto& [opponent] : work.store.Rows<std::string>(
             "SELECT iif(first = ?1, second, first) AS opponent FROM matches WHERE (first = ?1 OR second = ?1) "
             "AND state = 'ended' AND mode <> 'friendly' AND ended >= ?2 AND ended < ?3 AND opponent IS NOT NULL "
             "GROUP BY opponent HAVING count(*) >= ?4",
             account, GameDay::Start(work.Today()), GameDay::Start(work.Today() + 2), OnlineStartMessage::CountedADay))
        opponents.push_back(std::move(opponent));
    return opponents;
}

bool CountedMatches::CountEarlyWin(Work& work, const std::string& winner, const std::string& quitter, bool league) {
    constexpr int CountedADay = 3;
    if (IsReliable(work, quitter)) return true;
    // The update both checks and counts: a new day starts again at 1, and a fourth win on the same
    // day changes no row, which gives false. League wins don't reach it.
    return !league && work.store.Run(
                          "UPDATE accounts SET early_wins = iif(early_wins_day = ?2, early_wins, 0) + 1, "
                          "early_wins_day = ?2 WHERE id = ?1 AND (early_wins_day <> ?2 OR early_wins < ?3)",
                          winner, work.Today(), CountedADay) > 0;
}

bool CountedMatches::IsReliable(Work& work, const std::string& account) {
    constexpr int EnoughMatches = 5;
    return work.store.Value<int>("SELECT played FROM accounts WHERE id = ?", account).value_or(0) >= EnoughMatches;
}
void CountedMatches::AddFinished(Work& work, const std::string& account, bool proven) {
    // An unproven match only raises 0 to 1, enough for Cleanup to see the account as used.
    work.store.Run("UPDATE accounts SET played = played + 1 WHERE id = ?1 AND (?2 OR played = 0)", account, proven);
}
void CountedMatches::AddGivenUpEarly(Work& work, const std::string& account) {
    // 7 becomes 1, which ends the reliability, while 0 stays 0.
    work.store.Run("UPDATE accounts SET played = min(played, 1) WHERE id = ?", account);
}

}  // namespace Vorlane
