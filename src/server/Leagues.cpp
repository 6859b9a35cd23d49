/*
 * Runs a league for each week, from joining to the payment of prizes. A player joins, is admitted
 * before a match, and has the result counted after it; counting updates the entry and copies its
 * total to the league's board, from which ranks and prizes are taken. The league's row holds the
 * settings it began with and how many players have been paid. Once the first prize is paid, the
 * league is decided, and joining, admission and counting stop.
 */
#include "server/Leagues.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>

#include "server/Boards.h"
#include "server/Notices.h"
#include "server/RunningMatches.h"
#include "server/Wallets.h"

namespace Vorlane {
namespace {

constexpr TournamentScoring Scoring{3, 1, 0, 0};

struct Week {
    int64_t monday;  // game day

    // Day 4 is a Monday: (4 + 3) % 7 = 0, so it stays 4. Day 10, the Sunday after, gives 13 % 7 =
    // 6 and also leads to 4.
    static Week Of(int64_t day) { return {day - (day + 3) % 7}; }  // day 0 was a Thursday
    int64_t Start() const { return GameDay::Start(monday); }
    // The first moment of the next week, which no longer belongs to this one.
    int64_t End() const { return GameDay::Start(monday + 7); }
    /// The ISO week, whose year is that of its Thursday.
    std::string Id() const {
        using namespace std::chrono;
        // For the week of Monday 29 December 1969 (day -3), Thursday is 1 January 1970. Its day of
        // the year, counted from 0, is 0, so the id is ligue_1970_01 although the week began in
        // 1969.
        const sys_days thursday{days(monday + 3)};
        const year_month_day date{thursday};
        const int64_t dayOfYear = (thursday - sys_days{date.year() / January / 1}).count();
        return fmt::format("ligue_{:04}_{:02}", int(date.year()), dayOfYear / 7 + 1);
    }
};

Week ThisWeek(const Work& work) {
    return Week::Of(work.Today());
}

/// The first call of the week creates the league, which keeps its settings until it ends.
ServerSettings::League ThisWeeksSettings(Work& work) {
    const Week week = ThisWeek(work);
    const auto known = work.store.Value<std::string>("SELECT settings FROM leagues WHERE id = ?", week.Id());
    if (known)
        if (const auto settings = FromJson<ServerSettings::League>(*known)) return *settings;
    // The conflict arises when the row exists but its settings can't be read. They are then
    // replaced by the current ones, while start and finish stay as they were.
    work.store.Run(
        "INSERT INTO leagues (id, settings, start, finish) VALUES (?, ?, ?, ?) "
        "ON CONFLICT DO UPDATE SET settings = excluded.settings",
        week.Id(), ToJson(work.settings.league), week.Start(), week.End());
    return work.settings.league;
}

/// Whether prizes are being paid. From then on, nothing counts any more.
bool IsDecided(Work& work, const std::string& id) {
    // `rewarded` covers a payout that is under way; `paid` also covers a league that ended with
    // nobody to reward.
    return work.store.Value<int>("SELECT 1 FROM leagues WHERE id = ? AND (rewarded > 0 OR paid = 1)", id).has_value();
}

/// A decided league stays closed even if the clock is set back.
bool IsOpen(Work& work, const std::string& id) {
    return id == ThisWeek(work).Id() && !IsDecided(work, id);
}

void GivePrize(Work& work, const std::string& account, int rank, const std::string& id,
               const ServerSettings::League& league) {
    // Both ends of a range are included, and the first range that holds the rank wins. A rank
    // outside all ranges gets a default `RankReward`, and the player is still told the final rank.
    const auto prize = std::ranges::find_if(
        league.prizes, [&](const RankReward& reward) { return reward.from <= rank && rank <= reward.to; });
    const RankReward won = prize == league.prizes.end() ? RankReward() : *prize;
    Wallets::Earn(work, account, {.pieces = won.pieces, .billets = won.billets}, "league", id);
    constexpr SentText title = Leagues::Title;
    SendNotice(work, account, NoticeCode::TournamentEnded, title.french,
               ToJson(TournamentNotice{title.french, rank, won.billets, won.pieces, title.key}));
}

}  // namespace

Tournament Leagues::Describe(Work& work, const std::string& account) {
    // Comes first because it creates the league's row if this is the week's first call.
    const ServerSettings::League settings = ThisWeeksSettings(work);
    const Week week = ThisWeek(work);
    Tournament league{.id = week.Id(),
                      .title = Title.french,
                      .format = "leaderboard",
                      .playable = true,
                      .phase = IsDecided(work, week.Id()) ? "ended" : "open",
                      .start = week.Start(),
                      .end = week.End(),
                      .max_matches = settings.matches,
                      .entry = {.type = "free"},
                      .scoring = Scoring,
                      .rules = TournamentRules::Of(work.settings.matches.rules),
                      .rewards = settings.prizes,
                      .title_key = Title.key};
    league.participants = work.store.Value<int>("SELECT players FROM leagues WHERE id = ?", league.id).value_or(0);
    // Only a player with an entry gets matches, points and a rank. The columns must stay in the
    // order of the `std::tie` below.
    if (const auto mine = work.store.Row<int, int>(
            "SELECT matches, points FROM league_entries WHERE league = ? AND account = ?", league.id, account)) {
        league.joined = true;
        std::tie(league.matches, league.points) = *mine;
        league.rank = Boards::RankOf(work, league.id, account);
    }
    constexpr int Shown = 10;
    for (const BoardRecord& record : Boards::Best(work, league.id, Shown))
        league.top.push_back({record.username, std::stoi(record.score)});
    return league;
}

void Leagues::Join(Work& work, const std::string& account, const std::string& id) {
    if (!IsOpen(work, id)) throw Refusal{"closed"};
    ThisWeeksSettings(work);  // creates the league
    // An existing entry is left alone, so joining twice doesn't reset matches or points.
    work.store.Run("INSERT OR IGNORE INTO league_entries (league, account, at) VALUES (?, ?, ?)", id, account,
                   work.now);
}

void Leagues::Admit(Work& work, const std::string& account, const std::string& id) {
    if (!IsOpen(work, id)) throw Refusal{"closed"};
    // Admission reserves nothing: `matches` rises only in `Count`, which checks the limit again.
    // With a limit of 5, a player with 4 counted matches is admitted and one with 5 is refused.
    const auto played =
        work.store.Value<int>("SELECT matches FROM league_entries WHERE league = ? AND account = ?", id, account);
    if (!played) throw Refusal{"not_joined"};
    if (*played >= ThisWeeksSettings(work).matches) throw Refusal{"no_matches_left"};
}

std::optional<Leagues::Gain> Leagues::Count(Work& work, const std::string& account, const std::string& id, int goals,
                                            int against) {
    // Reads the settings of the league named by `id`, not this week's, because a match may finish
    // after its league's week is over.
    const auto league = FromJson<ServerSettings::League>(
        work.store.Value<std::string>("SELECT settings FROM leagues WHERE id = ?", id).value_or(""));
    if (!league || IsDecided(work, id)) return {};
    const int points = goals > against ? Scoring.win : goals == against ? Scoring.draw : Scoring.loss;
    // Checking the limit and raising the count in one statement keeps `matches` within the limit,
    // even if more matches were admitted than were left. No changed row means no entry or no
    // matches left, and then the board stays untouched.
    const int counted = work.store.Run(
        "UPDATE league_entries SET matches = matches + 1, points = points + ? WHERE league = ? AND account = ? "
        "AND matches < ?",
        points, id, account, league->matches);
    if (counted == 0) return {};
    const int total =
        *work.store.Value<int>("SELECT points FROM league_entries WHERE league = ? AND account = ?", id, account);
    // The board receives the new total, not the gain: a win on top of 4 points stores 7 and
    // returns {3, 7}.
    Boards::Set(work, id, account, total, "{}");
    return Gain{points, total};
}

/// A paid player leaves the league's board in the same transaction, so an interrupted payout continues where it
/// stopped.
bool Leagues::RewardNext(Work& work, int most) {
    const auto ended = work.store.Row<std::string, std::string, int>(
        "SELECT id, settings, rewarded FROM leagues WHERE paid = 0 AND finish <= ? LIMIT 1", work.now);
    // True tells the caller to stop. The other exits return false, even after the last prizes, so
    // a further call looks for another league.
    if (!ended) return true;
    // `rewarded` is also the last rank paid, so ranks go on from there although paid players have
    // left the board.
    auto [id, settings, rank] = *ended;
    if (work.matches.IsPlayed(id)) return false;  // matches that began in time still count
    const auto league = FromJson<ServerSettings::League>(settings).value_or(work.settings.league);
    const auto next = Boards::Best(work, id, most);
    for (const BoardRecord& record : next) {
        GivePrize(work, record.owner_id, ++rank, id, league);
        Boards::Leave(work, id, record.owner_id);
    }
    // Fewer players than `most` means the board is exhausted. With 120 players and `most` 50, the
    // calls pay ranks 1 to 50, 51 to 100 and 101 to 120, and the third sets `paid`. With exactly
    // 100, the third call finds nobody and sets it.
    work.store.Run("UPDATE leagues SET rewarded = ?, paid = ? WHERE id = ?", rank, int(next.size()) < most, id);
    return false;
}

}  // namespace Vorlane
