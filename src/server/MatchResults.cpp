/*
 * Turns the verdict of a match into stored ratings, boards, card experience and money, and keeps
 * the answer for each phone. Save first looks for a stored end and returns it; otherwise
 * ResultWriter does the work and the ended row is written after it. The constructor of
 * ResultWriter settles what the match may change, and Write applies that slot by slot. An empty
 * account stands for the computer or for a deleted account.
 */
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
#include "server/CountedMatches.h"
#include "server/Inbox.h"
#include "server/MatchPay.h"
#include "server/Ratings.h"
#include "server/TournamentMatches.h"
#include "server/Wallets.h"

namespace Vorlane {

using Match::MatchResult;

namespace {

using Ends = std::array<OnlineEndMessage, 2>;  // by slot

// Elo rating: the change is the weight times the gap between the score and the expected score.
// With equal ratings, expected is 0.5, so a win adds 16 against a person and 8 against the
// computer. A person who beats another with 400 points more had expected 1/11 and gains 29.
// LowestRating is the floor, so a loser near it can lose less than the winner gains.
int NewRating(int own, int other, MatchResult result, bool againstComputer) {
    const double weight = againstComputer ? 16 : 32;
    const double score = result == MatchResult::Win ? 1 : result == MatchResult::Draw ? 0.5 : 0;
    const double expected = 1 / (1 + std::pow(10, double(other - own) / 400));
    return std::max(LowestRating, own + int(std::lround(weight * (score - expected))));
}

/// Updates ratings, boards, cards and wallets of both players after a match.
class ResultWriter {
public:
    ResultWriter(Work& work, const MatchRecord& match) : work(work), match(match) {
        const MatchTerms& terms = match.terms;
        const bool friendly = terms.mode == "friendly";
        league = terms.tournament && !terms.tournament->cpu_only;
        ignored = friendly || terms.friendly;
        ranked = terms.mode == "ranked";
        rankedOrLeague = ranked || league;
        // GivenUpEarly reads ignored and rankedOrLeague, so both must be set before this. When
        // CountEarlyWin returns false, the winner is unearned: PayMoney still pays, but there is
        // no card experience and no change to rating, league or board.
        if (const int quitter = match.verdict.forfeitSlot;
            GivenUpEarly() && !CountedMatches::CountEarlyWin(work, Account(1 - quitter), Account(quitter), league))
            unearned = 1 - quitter;
        // Both ratings are taken before Write stores any. If slot 1 saw the new rating of slot 0,
        // a loss between two players at 1000 would leave it at 985 instead of 984, because the
        // winner would already stand at 1016.
        for (int slot : {0, 1})
            ratingsBefore[size_t(slot)] =
                IsPerson(slot) ? Ratings::Of(work, Account(slot)).rating : terms.seats[size_t(slot)].player.rating;
    }

    Ends Write() {
        OnlineEndMessage end = match.verdict.EndMessage();
        if (ranked) end.ratings.emplace();
        for (int slot : {0, 1})
            if (ranked && IsPerson(slot))
                end.ratings->push_back(ChangesRankings(slot) ? UpdateRating(slot) : UnchangedRating(slot));
        // Copied once the ratings are in, so both phones get the same list of changes. What
        // follows differs by slot.
        Ends ends{end, end};
        for (int slot : {0, 1}) {
            // Tells the phone that a ranked or league match left its rankings alone, be it a
            // friendly one or an unearned win.
            ends[size_t(slot)].friendly = rankedOrLeague && !ChangesRankings(slot);
            if (IsPerson(slot) && !ignored) ends[size_t(slot)].progress = GiveEarnings(slot);
        }
        for (int slot : {0, 1})
            if (slot != match.verdict.forfeitSlot)
                CountedMatches::AddFinished(work, Account(slot), match.verdict.forfeitSlot < 0);
        if (GivenUpEarly()) CountedMatches::AddGivenUpEarly(work, Account(match.verdict.forfeitSlot));
        return ends;
    }

private:
    const std::string& Account(int slot) const { return match.accounts[size_t(slot)]; }
    // False for a deleted account too, so its opponent is rated as if against the computer, with
    // half the weight.
    bool IsPerson(int slot) const { return !Account(slot).empty(); }
    /// By one of two people, in a match that counts.
    bool GivenUpEarly() const {
        return rankedOrLeague && !ignored && !match.terms.AgainstComputer() && match.verdict.GivenUpEarly();
    }
    /// Ratings, the league and the global board.
    bool ChangesRankings(int slot) const { return rankedOrLeague && !ignored && slot != unearned; }
    int Goals(int slot) const { return match.verdict.scores[size_t(slot)]; }
    MatchResult ResultOf(int slot) const {
        const int winner = match.verdict.winner;
        return winner < 0 ? MatchResult::Draw : winner == slot ? MatchResult::Win : MatchResult::Loss;
    }

    OnlineRatingChange UnchangedRating(int slot) const {
        const int rating = ratingsBefore[size_t(slot)];
        return {slot, rating, rating, DivisionOf(rating)};
    }
    OnlineRatingChange UpdateRating(int slot) {
        RankedRecord record = Ratings::Of(work, Account(slot));
        const MatchResult result = ResultOf(slot);
        record.rating =
            NewRating(ratingsBefore[size_t(slot)], ratingsBefore[size_t(1 - slot)], result, !IsPerson(1 - slot));
        ++record.games;
        ++(result == MatchResult::Win ? record.wins : result == MatchResult::Draw ? record.draws : record.losses);
        Ratings::Set(work, Account(slot), record);
        // The equality sends the gift on the win that reaches the number. A later draw or loss at
        // the same count fails the first test.
        if (result == MatchResult::Win && record.wins == WinsForGift) {
            Reward reward = work.settings.rewards.ranked_wins;
            reward.id = "trois_victoires";
            reward.SetTexts(Sent("Content_NdzimaClub"), Sent("Content_ThreeWins"));
            Inbox::Send(work, Account(slot), reward);
        }
        return {slot, ratingsBefore[size_t(slot)], record.rating, DivisionOf(record.rating)};
    }

    // The wallet is read before and after, so the reported gain covers any payment made in
    // between. Whoever forfeited gets no experience and nothing from PayMoney, yet the board and
    // the tournament can still count the match.
    OnlineProgress GiveEarnings(int slot) {
        const std::string& account = Account(slot);
        const FinalResult::Side& side = match.verdict.sides[size_t(slot)];
        const Money before = Wallets::Of(work, account);
        OnlineProgress progress;
        MatchPay::Capped capped;
        if (ChangesRankings(slot)) UpdateGlobalBoard(slot);
        if (slot != match.verdict.forfeitSlot) {
            if (slot != unearned) {
                auto cards = MatchPay::AddCardXp(work, account, side, ResultOf(slot), ranked);
                if (!cards.empty()) progress.cards = std::move(cards);
            }
            if (rankedOrLeague) capped = MatchPay::PayMoney(work, account, side.goals, ResultOf(slot), match.id);
        }
        // A tournament against the computer alone counts although it changes no rankings. A league
        // match counts only for a slot whose rankings change, which leaves out an unearned win.
        if (match.terms.tournament && (ChangesRankings(slot) || !league)) {
            const auto gain = TournamentMatches::Count(work, account, match.terms.tournament->id,
                                                       {match.id, Goals(slot), Goals(1 - slot)});
            if (gain) progress.tournament = gain->progress;
            capped.pieces |= gain && gain->capped;
        }
        if (match.terms.campaign) progress.adventure = match.terms.campaign->result;
        const Money after = Wallets::Of(work, account);
        // A reached limit is reported even if nothing was added: with 500 coins before and after,
        // the phone gets 500, 500, 0 and true.
        if (after.pieces != before.pieces || capped.pieces)
            progress.pieces = {before.pieces, after.pieces, after.pieces - before.pieces, capped.pieces};
        if (after.billets != before.billets || capped.billets)
            progress.billets = {before.billets, after.billets, after.billets - before.billets, capped.billets};
        return progress;
    }

    void UpdateGlobalBoard(int slot) {
        const auto known = work.store.Value<std::string>("SELECT metadata FROM boards WHERE board = ? AND account = ?",
                                                         GlobalBoard, Account(slot));
        // A first match, or metadata that can't be read, starts from empty statistics.
        auto stats = FromJson<StatRencontreData>(known.value_or("{}")).value_or(StatRencontreData{});
        const MatchResult result = ResultOf(slot);
        stats.idEquipe = match.terms.seats[size_t(slot)].player.team_id;
        stats.Count(result, Goals(slot), Goals(1 - slot), Match::MatchConfig().PointsFor(result));
        Boards::Set(work, GlobalBoard, Account(slot), stats.NbrPoint, ToJson(stats));
    }

    Work& work;
    const MatchRecord& match;
    bool ignored = false;  // changes nothing and pays nothing
    bool ranked = false, league = false;
    bool rankedOrLeague = false;  // pays coins
    int unearned = -1;            // slot of a winner to whom the match may have been handed
    std::array<int, 2> ratingsBefore{};
};

/// Stored for phones that missed the end of the match.
struct StoredMatch {
    OnlineStartMessage start;  // as sent to slot 0
    std::vector<LineupMessage> lineups;
    Ends ends;

    VORLANE_RECORD(start, lineups, ends)
};

/// Clears deleted accounts, so that the other player still gets the result.
MatchRecord WithoutDeletedAccounts(Work& work, MatchRecord match) {
    for (std::string& account : match.accounts)
        if (!IsAccount(work, account)) account.clear();
    return match;
}

}  // namespace

void MatchResults::StoreOpen(Work& work, const MatchSetup& match, const std::string& account) {
    work.store.Run("INSERT OR IGNORE INTO matches (id, mode, state, at) VALUES (?, ?, 'open', ?)", match.id, match.mode,
                   work.now);
    if (match.kind == Lobby::Kind::Challenge) Challenges::DeleteNotices(work, account, match.expected.front());
}

Ends MatchResults::Save(Work& work, const MatchRecord& played) {
    const MatchRecord match = WithoutDeletedAccounts(work, played);
    // Must come before ResultWriter, which would otherwise rate and pay the match again when
    // MatchTable::Beat hands out its record a second time.
    const auto known =
        work.store.Value<std::string>("SELECT result FROM matches WHERE id = ? AND state = 'ended'", match.id);
    if (known)
        if (const auto stored = FromJson<StoredMatch>(*known)) return stored->ends;

    const Ends ends = ResultWriter(work, match).Write();
    const StoredMatch stored{match.terms.StartFor(0), match.lineups, ends};
    const auto account = [&](int slot) { return match.accounts[size_t(slot)]; };
    // REPLACE drops the open row, so the subquery carries its time over: opened at 100 and ended
    // at 400, the match keeps 100 in at. Without an open row, both times are 400. Empty accounts
    // become null.
    work.store.Run(
        "INSERT OR REPLACE INTO matches (id, mode, first, second, state, result, at, ended) "
        "VALUES (?1, ?2, nullif(?3, ''), nullif(?4, ''), 'ended', ?5, "
        "coalesce((SELECT at FROM matches WHERE id = ?1), ?6), ?6)",
        match.id, match.terms.mode, account(0), account(1), ToJson(stored), work.now);
    return ends;
}

std::vector<LiveMatchMessage> MatchResults::MissedMessages(Work& work, const std::string& match,
                                                           const std::string& account, bool fresh) {
    // The slot is 1 if the account equals second and otherwise 0, as the IN test has already tied
    // it to one of the two. The coalesce is needed because second is null for the computer, and
    // comparing with null would give null instead of 0.
    const auto row = work.store.Row<std::string, int>(
        "SELECT result, coalesce(second, '') = ?2 FROM matches WHERE id = ?1 AND state = 'ended' AND ?2 IN (first, "
        "second)",
        match, account);
    if (!row) return {};
    const auto& [text, slot] = *row;
    auto stored = FromJson<StoredMatch>(text);
    if (!stored) return {};
    std::vector<LiveMatchMessage> messages;
    const auto add = [&](OnlineOp op, const auto& record) {
        messages.push_back({.match = match, .op = op, .body = ToJson(record)});
    };
    // A fresh phone also needs the start and the lineups, before the end. The stored start was
    // made for slot 0, so its slot is replaced.
    if (fresh) {
        stored->start.slot = slot;
        add(OnlineOp::Start, stored->start);
        for (const LineupMessage& lineup : stored->lineups) add(OnlineOp::LineupRelay, lineup);
    }
    add(OnlineOp::End, stored->ends[size_t(slot)]);
    return messages;
}

void MatchResults::Cancel(Work& work, const std::string& match) {
    // The state test protects results: cancelling a match that has ended deletes nothing.
    work.store.Run("DELETE FROM matches WHERE id = ? AND state = 'open'", match);
}

void MatchResults::CancelOpen(Store& store) {
    store.Run("DELETE FROM matches WHERE state = 'open'");
}

}  // namespace Vorlane
