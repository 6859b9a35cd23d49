/*
 * Reads the points leaderboard in two calls, one for the top rows and one for the player's own
 * row, and joins them into one state. If either fails, its outcome is returned and no partial
 * state is built.
 */
#include "player/PointsBoard.h"

#include "backend/Backend.h"
#include "base/Text.h"
#include "protocol/Social.h"

namespace Vorlane {
namespace {

constexpr int Shown = 50;

LeaderboardData Row(const BoardRecord& record) {
    // Unreadable metadata gives empty statistics; the row keeps its rank and score.
    const auto statistics = FromJson<StatRencontreData>(record.metadata).value_or(StatRencontreData());
    return {ReadNumber(record.rank), record.username, statistics.idEquipe, ReadNumber(record.score), statistics};
}

}  // namespace

Task<Reply<PointsBoardState>> PointsBoard::Read() {
    const std::string player = The<BackendSession>().UserId();
    const auto best = co_await Backend::Call<BoardReply>("board_list", BoardCall{.board = GlobalBoard, .limit = Shown});
    if (!best) co_return best.outcome;
    // Asked for separately because the player may rank below the rows shown.
    const auto own =
        co_await Backend::Call<BoardReply>("board_list", BoardCall{.board = GlobalBoard, .owner_ids = {player}});
    if (!own) co_return own.outcome;

    PointsBoardState state;
    for (const BoardRecord& record : best->records) state.general.push_back(Row(record));
    if (!own->owner_records.empty()) state.player = Row(own->owner_records[0]);
    co_return state;
}

Task<Outcome> PointsBoard::Leave() {
    const auto reply = co_await Backend::Call("board_delete", BoardCall{.board = GlobalBoard});
    // Only after the server has confirmed; `general` stays as it was read.
    if (reply) Edit([](PointsBoardState& mine) { mine.player = {}; });
    co_return reply.outcome;
}

}  // namespace Vorlane
