#include "server/MatchResults.h"

#include <algorithm>
#include <cmath>

#include "match/MatchConfig.h"
#include "protocol/Ranked.h"
#include "protocol/Social.h"
#include "save/Profile.h"
#include "server/Accounts.h"
#include "server/Boards.h"
#include "server/Challenges.h"
#include "server/Inbox.h"
#include "server/MatchPay.h"
#include "server/Ratings.h"
#include "server/TournamentMatches.h"

namespace Vorlane {

using Match::MatchResult;

namespace {

using Ends = std::array<OnlineEndMessage, 2>;

int NewRating(int own, int other, MatchResult result, bool againstComputer) {
    const double weight = againstComputer ? 16 : 32;
    const double score = result == MatchResult::Win ? 1 : result == MatchResult::Draw ? 0.5 : 0;
    const double expected = 1 / (1 + std::pow(10, double(other - own) / 400));
    return std::max(LowestRating, own + int(std::lround(weight * (score - expected))));
}

/// How many matches of the same two players count per game day. More would let them hand each other ratings and coins.
constexpr int CountedMeetings = 3;

bool HaveMetTooOften(Work& work, const std::string& one, const std::string& other) {
    const int met = *work.store.Value<int>(
        "SELECT count(*) FROM matches WHERE first IN (?1, ?2) AND second IN (?1, ?2) AND state = 'ended' "
        "AND mode <> 'friendly' AND ended >= ?3 AND ended < ?4",
        one, other, GameDay::Start(work.Today()), GameDay::Start(work.Today() + 2));
    return met >= CountedMeetings;
}

/// Applies the result of one match to both players.
class Bookkeeper {
public:
    Bookkeeper(Work& work, const MatchRecord& match) : work(work), match(match) {
        const MatchTerms& terms = match.terms;
        const bool competitive = terms.mode != "friendly";
        demoted = competitive && IsPerson(0) && IsPerson(1) && HaveMetTooOften(work, Account(0), Account(1));
        friendly = !competitive || demoted;
        const bool league = terms.tournament && !terms.tournament->cpu_only;
        ranked = terms.mode == "ranked";
        counts = ranked || league;
        for (int slot : {0, 1})
            before[size_t(slot)] =
                IsPerson(slot) ? Ratings::Of(work, Account(slot)).rating : terms.seats[size_t(slot)].player.rating;
    }

    Ends Write() {
        OnlineEndMessage end = match.verdict.Told();
        end.friendly = demoted;
        for (int slot : {0, 1})
            if (ranked && IsPerson(slot)) {
                if (!end.ratings) end.ratings.emplace();
                end.ratings->push_back(friendly ? Unchanged(slot) : Rate(slot));
            }
        Ends ends{end, end};
        for (int slot : {0, 1})
            if (IsPerson(slot) && !friendly) ends[size_t(slot)].progress = Pay(slot);
        return ends;
    }

private:
    const std::string& Account(int slot) const { return match.accounts[size_t(slot)]; }
    bool IsPerson(int slot) const { return !Account(slot).empty(); }
    int Goals(int slot) const { return match.verdict.scores[size_t(slot)]; }
    MatchResult ResultOf(int slot) const {
        const int winner = match.verdict.winner;
        return winner < 0 ? MatchResult::Draw : winner == slot ? MatchResult::Win : MatchResult::Loss;
    }

    OnlineRatingChange Unchanged(int slot) const {
        const int rating = before[size_t(slot)];
        return {slot, rating, rating, DivisionOf(rating)};
    }
    OnlineRatingChange Rate(int slot) {
        RankedRecord record = Ratings::Of(work, Account(slot));
        const MatchResult result = ResultOf(slot);
        record.rating = NewRating(before[size_t(slot)], before[size_t(1 - slot)], result, !IsPerson(1 - slot));
        ++record.games;
        ++(result == MatchResult::Win ? record.wins : result == MatchResult::Draw ? record.draws : record.losses);
        Ratings::Set(work, Account(slot), record);
        if (result == MatchResult::Win && record.wins == WinsForGift) {
            Reward reward = work.settings.rewards.ranked_wins;
            reward.id = "trois_victoires";
            Inbox::Send(work, Account(slot), reward);
        }
        return {slot, before[size_t(slot)], record.rating, DivisionOf(record.rating)};
    }

    OnlineProgress Pay(int slot) {
        const std::string& account = Account(slot);
        const MatchVerdict::Side& side = match.verdict.sides[size_t(slot)];
        const Money had = Wallets::Of(work, account);
        OnlineProgress progress;
        bool capped = false;
        if (counts) CountForBoard(slot);
        if (slot != match.verdict.forfeitSlot) {
            auto cards = MatchPay::TeachCards(work, account, side, ResultOf(slot), ranked);
            if (!cards.empty()) progress.cards = std::move(cards);
            if (counts) capped = MatchPay::PayMoney(work, account, side.goals, ResultOf(slot), match.id);
        }
        if (match.terms.tournament)
            if (auto gain = TournamentMatches::Count(work, account, match.terms.tournament->id,
                                                     {match.id, Goals(slot), Goals(1 - slot)}))
                progress.tournament = std::move(gain->progress);
        if (match.terms.campaign) progress.adventure = match.terms.campaign->result;
        const Money has = Wallets::Of(work, account);
        if (has.pieces != had.pieces || capped)
            progress.pieces = {had.pieces, has.pieces, has.pieces - had.pieces, capped};
        if (has.billets != had.billets) progress.billets = {had.billets, has.billets, has.billets - had.billets};
        return progress;
    }

    void CountForBoard(int slot) {
        const auto known = work.store.Value<std::string>("SELECT metadata FROM boards WHERE board = ? AND account = ?",
                                                         GlobalBoard, Account(slot));
        auto stats = FromJson<StatRencontreData>(known.value_or("{}")).value_or(StatRencontreData{});
        const MatchResult result = ResultOf(slot);
        stats.idEquipe = match.terms.seats[size_t(slot)].player.team_id;
        stats.Count(result, Goals(slot), Goals(1 - slot), Match::MatchConfig().PointsFor(result));
        Boards::Set(work, GlobalBoard, Account(slot), stats.NbrPoint, ToJson(stats));
    }

    Work& work;
    const MatchRecord& match;
    bool demoted = false;                 // to a friendly match: these two have met too often
    bool friendly = false;                // earns nothing
    bool ranked = false, counts = false;  // changes ratings; pays coins and counts for the board
    std::array<int, 2> before{};          // ratings
};

/// What the store keeps of a match for phones that missed its end.
struct KeptMatch {
    OnlineStartMessage start;  // as sent to slot 0
    std::vector<LineupMessage> lineups;
    std::vector<OnlineEndMessage> ends;  // by slot

    VORLANE_RECORD(start, lineups, ends)
};

/// Clears deleted accounts, so that the other player still gets the result.
MatchRecord WithoutTheDeleted(Work& work, MatchRecord match) {
    for (std::string& account : match.accounts)
        if (!IsAccount(work, account)) account.clear();
    return match;
}

}  // namespace

void MatchResults::Note(Work& work, const MatchSetup& match, const std::string& account) {
    work.store.Run("INSERT OR IGNORE INTO matches (id, mode, state, at) VALUES (?, ?, 'open', ?)", match.id, match.mode,
                   work.now);
    if (match.kind == Lobby::Kind::Challenge) Challenges::DropNotice(work, account, match.expected.front());
}

Ends MatchResults::Save(Work& work, const MatchRecord& played) {
    const MatchRecord match = WithoutTheDeleted(work, played);
    const auto known =
        work.store.Value<std::string>("SELECT result FROM matches WHERE id = ? AND state = 'ended'", match.id);
    if (known)
        if (const auto kept = FromJson<KeptMatch>(*known); kept && kept->ends.size() == 2)
            return {kept->ends[0], kept->ends[1]};

    const Ends ends = Bookkeeper(work, match).Write();
    const KeptMatch kept{match.terms.StartFor(0), match.lineups, {ends[0], ends[1]}};
    const auto account = [&](int slot) { return match.accounts[size_t(slot)]; };
    for (int slot : {0, 1})
        if (slot != match.verdict.forfeitSlot)
            work.store.Run("UPDATE accounts SET played = 1 WHERE id = ? AND played = 0", account(slot));
    work.store.Run(
        "INSERT OR REPLACE INTO matches (id, mode, first, second, state, result, at, ended) "
        "VALUES (?1, ?2, nullif(?3, ''), nullif(?4, ''), 'ended', ?5, "
        "coalesce((SELECT at FROM matches WHERE id = ?1), ?6), ?6)",
        match.id, match.terms.mode, account(0), account(1), ToJson(kept), work.now);
    return ends;
}

std::vector<LiveMatchMessage> MatchResults::Remember(Work& work, const std::string& match, const std::string& account,
                                                     bool fresh) {
    const auto row = work.store.Row<std::string, int>(
        "SELECT result, coalesce(second, '') = ?2 FROM matches WHERE id = ?1 AND state = 'ended' AND ?2 IN (first, "
        "second)",
        match, account);
    if (!row) return {};
    const auto& [text, slot] = *row;
    auto kept = FromJson<KeptMatch>(text);
    if (!kept || kept->ends.size() != 2) return {};
    std::vector<LiveMatchMessage> messages;
    const auto add = [&](OnlineOp op, const auto& record) {
        messages.push_back({.match = match, .op = op, .body = ToJson(record)});
    };
    if (fresh) {
        kept->start.slot = slot;
        add(OnlineOp::Start, kept->start);
        for (const LineupMessage& lineup : kept->lineups) add(OnlineOp::LineupRelay, lineup);
    }
    add(OnlineOp::End, kept->ends[size_t(slot)]);
    return messages;
}

void MatchResults::Cancel(Work& work, const std::string& match) {
    work.store.Run("DELETE FROM matches WHERE id = ? AND state = 'open'", match);
}

void MatchResults::CancelOpen(Store& store) {
    store.Run("DELETE FROM matches WHERE state = 'open'");
}

}  // namespace Vorlane
