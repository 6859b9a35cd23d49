#include "server/Leagues.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>

#include "server/Notices.h"
#include "server/Wallets.h"

namespace Vorlane {
namespace {

constexpr TournamentScoring Scoring{3, 1, 0, 0};

struct Week {
    int64_t monday;  // game day

    static Week Of(int64_t day) { return {day - (day + 3) % 7}; }  // day 0 was a Thursday
    int64_t Start() const { return GameDay::Start(monday); }
    int64_t End() const { return GameDay::Start(monday + 7); }
    /// The ISO week, whose year is that of its Thursday.
    std::string Id() const {
        using namespace std::chrono;
        const sys_days thursday{days(monday + 3)};
        const year_month_day date{thursday};
        const int64_t dayOfYear = (thursday - sys_days{date.year() / January / 1}).count();
        return fmt::format("ligue_{:04}_{:02}", int(date.year()), dayOfYear / 7 + 1);
    }
};

Week ThisWeek(const Work& work) {
    return Week::Of(work.Today());
}

/// Begins this week's league with the first player who looks at it.
ServerSettings::League Begun(Work& work) {
    const Week week = ThisWeek(work);
    const auto known = work.store.Value<std::string>("SELECT settings FROM leagues WHERE id = ?", week.Id());
    if (known)
        if (const auto settings = FromJson<ServerSettings::League>(*known)) return *settings;
    work.store.Run("INSERT OR REPLACE INTO leagues VALUES (?, ?, ?, ?, 0)", week.Id(), ToJson(work.settings.league),
                   week.Start(), week.End());
    return work.settings.league;
}

/// Of equal points, whoever had them first stands higher. Who hasn't played has no rank.
constexpr const char* Ranked =
    "SELECT a.id, a.name, e.points FROM league_entries e JOIN accounts a ON a.id = e.account "
    "WHERE e.league = ? AND e.matches > 0 ORDER BY e.points DESC, e.at, e.account LIMIT ?";
constexpr int All = -1;

int RankOf(Work& work, const std::string& account, const std::string& id) {
    return work.store
        .Value<int>(
            "SELECT 1 + (SELECT count(*) FROM league_entries o WHERE o.league = m.league AND o.matches > 0 AND "
            "(o.points > m.points OR (o.points = m.points AND (o.at < m.at OR (o.at = m.at AND o.account < "
            "m.account))))) FROM league_entries m WHERE m.league = ? AND m.account = ? AND m.matches > 0",
            id, account)
        .value_or(0);
}

void Pay(Work& work, const std::string& id, const ServerSettings::League& league) {
    int rank = 0;
    for (const auto& [account, name, points] : work.store.Rows<std::string, std::string, int>(Ranked, id, All)) {
        ++rank;
        const auto prize = std::ranges::find_if(
            league.prizes, [&](const RankReward& reward) { return reward.from <= rank && rank <= reward.to; });
        const RankReward won = prize == league.prizes.end() ? RankReward() : *prize;
        Wallets::Earn(work, account, {.pieces = won.pieces, .billets = won.billets}, "league", id);
        SendNotice(work, account, NoticeCode::TournamentEnded, Leagues::Title,
                   ToJson(TournamentNotice{Leagues::Title, rank, won.billets, won.pieces}));
    }
}

}  // namespace

Tournament Leagues::Describe(Work& work, const std::string& account) {
    const ServerSettings::League league = Begun(work);
    const Week week = ThisWeek(work);
    Tournament told{.id = week.Id(),
                    .title = Title,
                    .format = "leaderboard",
                    .playable = true,
                    .phase = "open",
                    .start = week.Start(),
                    .end = week.End(),
                    .max_matches = league.matches,
                    .entry = {.type = "free"},
                    .scoring = Scoring,
                    .rewards = league.prizes};
    told.participants =
        work.store.Value<int>("SELECT count(*) FROM league_entries WHERE league = ?", told.id).value_or(0);
    if (const auto mine = work.store.Row<int, int>(
            "SELECT matches, points FROM league_entries WHERE league = ? AND account = ?", told.id, account)) {
        told.joined = true;
        std::tie(told.matches, told.points) = *mine;
        told.rank = RankOf(work, account, told.id);
    }
    constexpr int Head = 10;
    for (auto& [id, name, points] : work.store.Rows<std::string, std::string, int>(Ranked, told.id, Head))
        told.top.push_back({name, points});
    return told;
}

void Leagues::Join(Work& work, const std::string& account, const std::string& id) {
    if (id != ThisWeek(work).Id()) throw Refusal{"closed"};
    Begun(work);
    work.store.Run("INSERT OR IGNORE INTO league_entries (league, account, at) VALUES (?, ?, ?)", id, account,
                   work.now);
}

void Leagues::Admit(Work& work, const std::string& account, const std::string& id) {
    const auto played =
        work.store.Value<int>("SELECT matches FROM league_entries WHERE league = ? AND account = ?", id, account);
    if (!played) throw Refusal{"not_joined"};
    if (id != ThisWeek(work).Id()) throw Refusal{"closed"};
    if (*played >= Begun(work).matches) throw Refusal{"no_matches_left"};
}

std::optional<Leagues::Gain> Leagues::Count(Work& work, const std::string& account, const std::string& id, int goals,
                                            int against) {
    if (id != ThisWeek(work).Id()) return {};
    const int points = goals > against ? Scoring.win : goals == against ? Scoring.draw : Scoring.loss;
    const int counted = work.store.Run(
        "UPDATE league_entries SET matches = matches + 1, points = points + ?1, "
        "at = CASE WHEN ?1 > 0 THEN ?2 ELSE at END WHERE league = ?3 AND account = ?4 AND matches < ?5",
        points, work.now, id, account, Begun(work).matches);
    if (counted == 0) return {};
    return Gain{points, *work.store.Value<int>("SELECT points FROM league_entries WHERE league = ? AND account = ?", id,
                                               account)};
}

void Leagues::PayEnded(Work& work) {
    for (const auto& [id, settings] : work.store.Rows<std::string, std::string>(
             "SELECT id, settings FROM leagues WHERE paid = 0 AND finish <= ?", work.now)) {
        Pay(work, id, FromJson<ServerSettings::League>(settings).value_or(work.settings.league));
        work.store.Run("UPDATE leagues SET paid = 1 WHERE id = ?", id);
    }
}

}  // namespace Vorlane
