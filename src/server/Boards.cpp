/*
 * Keeps score boards and answers who is on them and at which rank. Requests name either certain
 * owners, whose ranks RankOf computes one by one, or a limit, for which Best reads the top in
 * order. Both must sort alike: higher score first, then the earlier time, then the lower rowid.
 * RankOf relies on the counts in board_counts, which have to agree with the rows of boards.
 */
#include "server/Boards.h"

#include <algorithm>

#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

void RefuseUnknown(const std::string& board) {
    if (board != RankedBoard && board != GlobalBoard) throw Refusal{"unknown", 404};
}

// Keeps the order of the request and leaves out owners without a record. Each owner costs several
// queries, which is why ListBoard limits their number.
std::vector<BoardRecord> RecordsOf(Caller& caller, const BoardCall& call) {
    std::vector<BoardRecord> records;
    for (const std::string& owner : call.owner_ids) {
        const auto row = caller.store.Row<std::string, std::string, std::string>(
            "SELECT a.name, b.score, b.metadata FROM boards b JOIN accounts a ON a.id = b.account "
            "WHERE b.board = ? AND b.account = ?",
            call.board, owner);
        if (!row) continue;
        const auto& [name, score, metadata] = *row;
        records.push_back({std::to_string(Boards::RankOf(caller, call.board, owner)), owner, name, score, metadata});
    }
    return records;
}

BoardReply ListBoard(Caller& caller, const BoardCall& call) {
    RefuseUnknown(call.board);
    if (call.owner_ids.size() > BoardCall::MostOwners) throw Refusal{"bad_request"};
    if (!call.owner_ids.empty()) return {.owner_records = RecordsOf(caller, call)};
    // A limit of 0 or less becomes 1, and one above 100 becomes 100.
    return {.records = Boards::Best(caller, call.board, std::clamp(call.limit, 1, 100))};
}

Nothing LeaveBoard(Caller& caller, const BoardCall& call) {
    if (call.board != GlobalBoard) throw Refusal{"forbidden"};
    Boards::Leave(caller, call.board, caller.account);
    return {};
}

}  // namespace

void AddBoards(Procedures& procedures) {
    procedures.Add("board_list", &ListBoard);
    procedures.Add("board_delete", &LeaveBoard);
}

std::vector<BoardRecord> Boards::Best(Work& work, const std::string& board, int limit) {
    std::vector<BoardRecord> records;
    for (auto& [id, name, score, metadata] : work.store.Rows<std::string, std::string, std::string, std::string>(
             "SELECT a.id, a.name, b.score, b.metadata FROM boards b JOIN accounts a ON a.id = b.account "
             "WHERE b.board = ? ORDER BY b.score DESC, b.at, b.rowid LIMIT ?",
             board, limit))
        records.push_back({std::to_string(records.size() + 1), id, name, score, metadata});
    return records;
}

void Boards::Set(Work& work, const std::string& board, const std::string& account, int score,
                 const std::string& metadata) {
    // An unchanged score keeps its time, so new metadata doesn't cost a place among equals, while
    // a new score queues behind those who had it before. Inside the update, `score` is still the
    // old value, although the same statement replaces it.
    work.store.Run(
        "INSERT INTO boards VALUES (?1, ?2, ?3, ?4, ?5) ON CONFLICT (board, account) DO UPDATE SET "
        "at = CASE WHEN score = ?3 THEN at ELSE ?5 END, score = ?3, metadata = ?4",
        board, account, score, metadata, work.now);
}

void Boards::Leave(Work& work, const std::string& board, const std::string& account) {
    work.store.Run("DELETE FROM boards WHERE board = ? AND account = ?", board, account);
}

/// Adds up the stored counts of better scores and earlier hours, and counts only rows of the same score and hour.
int Boards::RankOf(Work& work, const std::string& board, const std::string& account) {
    const auto row = work.store.Row<int64_t, int64_t, int64_t>(
        "SELECT score, at, rowid FROM boards WHERE board = ? AND account = ?", board, account);
    // Real ranks start at 1, so 0 means that the account isn't on the board.
    if (!row) return 0;
    const auto& [score, at, rowid] = *row;
    constexpr int64_t Hour = 60 * 60, HoursADay = 24;
    const int64_t range = score >> 8, hour = at / Hour, day = hour / HoursADay;

    enum Step { ByScoreRange = 1, ByScore, ByScoreAndDay, ByScoreAndHour };  // of board_counts: see Schema.h
    // Counts places from `from` up to, but not including, `before`. A sum over no rows is NULL,
    // hence the 0.
    const auto count = [&](Step step, int64_t from, int64_t before) {
        return work.store
            .Value<int>("SELECT sum(count) FROM board_counts WHERE board = ? AND step = ? AND place >= ? AND place < ?",
                        board, int(step), from, before)
            .value_or(0);
    };
    // Score 1000 lies in range 3, from 768 to 1023: whole ranges count from 4 on, and single
    // scores from 1001 to 1023.
    const int betterScores = count(ByScoreRange, range + 1, INT64_MAX) + count(ByScore, score + 1, (range + 1) << 8);
    // The score sits above 20 bits for the day or 24 for the hour, so the places of neighbouring
    // scores don't overlap.
    const int64_t days = score << 20, hours = score << 24;
    // With a time in hour 100, which is in day 4, this adds days 0 to 3 and then hours 96 to 99.
    const int earlierHours =
        count(ByScoreAndDay, days, days + day) + count(ByScoreAndHour, hours + day * HoursADay, hours + hour);
    // The pair is compared by time first and by rowid within the same second, as in Best.
    const int earlierInHour = *work.store.Value<int>(
        "SELECT count(*) FROM boards WHERE board = ? AND score = ? AND at >= ? AND (at, rowid) < (?, ?)", board, score,
        hour * Hour, at, rowid);
    return 1 + betterScores + earlierHours + earlierInHour;
}

}  // namespace Vorlane
