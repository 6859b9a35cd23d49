/*
 * Turns the result of a match into rewards: experience and training for the cards of a side, and
 * money for the account. `PayMoney` works out the amount and passes it to `EarnWithinLimit`, which
 * cuts the pieces to what the day still allows, books them and updates the day's counters. Both
 * read those counters through `Wallets::TodaysIncome` and write them back, so their order matters.
 */
#include "server/MatchPay.h"

#include <algorithm>

#include "cards/CardProgression.h"
#include "match/SquadProgression.h"

namespace Vorlane {

using Match::MatchResult;
using Match::PionTraining;

namespace {

constexpr int MostPaidGoals = 10;  // in a match

/// Adds up to 3 training points to each of the two stats that this role trains.
void Train(std::vector<int>& points, Match::PlayerRole role) {
    // `points` needs five entries. The enum gives their positions in the stored list, so
    // reordering it would reassign training already earned.
    constexpr int Gain = 3;
    enum { Power, Glide, Stability, Control, Strike };
    const auto stats = role == Match::PlayerRole::Gardien     ? std::array{Stability, Control}
                       : role == Match::PlayerRole::Defenseur ? std::array{Stability, Power}
                                                              : std::array{Strike, Power};
    int total = 0;
    for (int stat : points) total += stat;
    for (auto stat : stats) {
        // The total is updated between the two stats, so the first has priority: with 4 points
        // left below `MaxTotal`, it gets 3 and the second 1.
        const int gain = std::min({Gain, PionTraining::MaxStat - points[size_t(stat)], PionTraining::MaxTotal - total});
        if (gain <= 0) continue;
        points[size_t(stat)] += gain;
        total += gain;
    }
}

}  // namespace

std::vector<OnlineCardProgress> MatchPay::AddCardXp(Work& work, const std::string& account,
                                                    const FinalResult::Side& side, MatchResult result, bool training) {
    std::vector<OnlineCardProgress> progress;
    int goalsLeft = MostPaidGoals;
    for (const std::string& id : side.cards) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        const auto row = work.store.Row<int, std::string>(
            "SELECT xp, training FROM cards WHERE account = ? AND card = ?", account, id);
        // A card that the account doesn't own or the catalog doesn't know is skipped, and its
        // goals use up none of the paid ones.
        if (!row || !card) continue;
        const auto& [before, trainingText] = *row;
        const auto scored = side.goalsOf.find(id);
        const int goals = scored == side.goalsOf.end() ? 0 : scored->second;
        // The cards share the paid goals in their order: after 7 goals by the first, a second with
        // 5 is paid for 3. The progress still reports all 5.
        const int paidGoals = std::min(goals, goalsLeft);
        goalsLeft -= paidGoals;
        const int after =
            std::min(before + Match::SquadProgression::XpEarned(paidGoals, result), CardProgression::MaxXp);
        auto points = FromJson<std::vector<int>>(trainingText).value_or(std::vector<int>());
        // Missing or unreadable training becomes five zeros, and a shorter list is filled up with
        // zeros.
        points.resize(5);
        if (training) Train(points, card->role);
        work.store.Run("UPDATE cards SET xp = ?, training = ? WHERE account = ? AND card = ?", after, ToJson(points),
                       account, id);
        progress.push_back({id, before, after, goals});
    }
    return progress;
}

MatchPay::Capped MatchPay::PayMoney(Work& work, const std::string& account, int goals, MatchResult result,
                                    const std::string& match) {
    const auto& pay = work.settings.matches;
    const int wins = Wallets::TodaysIncome(work, account).wins;
    const bool won = result == MatchResult::Win;
    const int pieces = (won                           ? pay.win
                        : result == MatchResult::Draw ? pay.draw
                                                      : pay.loss) +
                       std::min(goals, MostPaidGoals) * pay.goal;
    const int billets = won && wins < pay.paid_wins ? pay.billets_a_win : 0;
    const bool capped = EarnWithinLimit(work, account, {.pieces = pieces, .billets = billets}, "match", match);
    // Must follow `EarnWithinLimit`, which writes back the count of wins from before this match.
    work.store.Run("UPDATE wallets SET wins_today = ? WHERE account = ?", wins + won, account);
    // True from the win that uses up the paid ones: with `paid_wins` 3 and 2 earlier wins, this
    // win still brings billets and already reports the end.
    return {capped, won && pay.billets_a_win > 0 && pay.paid_wins > 0 && wins + 1 >= pay.paid_wins};
}

int MatchPay::LeftToday(Work& work, const std::string& account) {
    return std::max(work.settings.matches.pieces_per_day - Wallets::TodaysIncome(work, account).pieces, 0);
}

bool MatchPay::EarnWithinLimit(Work& work, const std::string& account, Money money, const std::string& why,
                               const std::string& match) {
    const auto [day, today, wins] = Wallets::TodaysIncome(work, account);
    const int limit = work.settings.matches.pieces_per_day;
    // With a limit of 500 and 480 earned today, 50 pieces become 20. If the limit is below today's
    // sum, nothing is added. Billets aren't limited here.
    money.pieces = std::clamp(money.pieces, 0, std::max(limit - today, 0));
    Wallets::Earn(work, account, money, why, match);
    work.store.Run("UPDATE wallets SET pieces_day = ?, pieces_today = ?, wins_today = ? WHERE account = ?", day,
                   today + money.pieces, wins, account);
    return today + money.pieces >= limit;
}

}  // namespace Vorlane
