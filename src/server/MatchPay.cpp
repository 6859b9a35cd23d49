#include "server/MatchPay.h"

#include <algorithm>

#include "cards/CardProgression.h"
#include "match/SquadProgression.h"
#include "server/Wallets.h"

namespace Vorlane {

using Match::MatchResult;
using Match::PionTraining;

namespace {

/// Adds up to 3 training points to each of the two stats that this role trains.
void Train(std::vector<int>& points, Match::PlayerRole role) {
    constexpr int Gain = 3;
    enum { Power, Glide, Stability, Control, Strike };
    const auto stats = role == Match::PlayerRole::Gardien     ? std::array{Stability, Control}
                       : role == Match::PlayerRole::Defenseur ? std::array{Stability, Power}
                                                              : std::array{Strike, Power};
    int total = 0;
    for (int stat : points) total += stat;
    for (auto stat : stats) {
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
    for (const std::string& id : side.cards) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        const auto row = work.store.Row<int, std::string>(
            "SELECT xp, training FROM cards WHERE account = ? AND card = ?", account, id);
        if (!row || !card) continue;
        const auto& [before, trainingText] = *row;
        const auto scored = side.goalsOf.find(id);
        const int goals = scored == side.goalsOf.end() ? 0 : scored->second;
        const int after = std::min(before + Match::SquadProgression::XpEarned(goals, result), CardProgression::MaxXp);
        auto points = FromJson<std::vector<int>>(trainingText).value_or(std::vector<int>());
        points.resize(5);
        if (training) Train(points, card->role);
        work.store.Run("UPDATE cards SET xp = ?, training = ? WHERE account = ? AND card = ?", after, ToJson(points),
                       account, id);
        progress.push_back({id, before, after, goals});
    }
    return progress;
}

bool MatchPay::PayMoney(Work& work, const std::string& account, int goals, MatchResult result,
                        const std::string& match) {
    const auto& pay = work.settings.matches;
    const auto [day, today, wins] = Wallets::TodaysIncome(work, account);
    const bool won = result == MatchResult::Win;
    const int earned = (won ? pay.win : result == MatchResult::Draw ? pay.draw : pay.loss) + goals * pay.goal;
    const int pieces = std::clamp(earned, 0, std::max(pay.pieces_per_day - today, 0));
    const int billets = won && wins < pay.paid_wins ? pay.billets_a_win : 0;
    Wallets::Earn(work, account, {.pieces = pieces, .billets = billets}, "match", match);
    work.store.Run("UPDATE wallets SET pieces_day = ?, pieces_today = ?, wins_today = ? WHERE account = ?", day,
                   today + pieces, wins + won, account);
    return today + pieces >= pay.pieces_per_day;
}

}  // namespace Vorlane
