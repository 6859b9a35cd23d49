/*
 * Reads a points board in which one row is damaged, then leaves the board. A row keeps whatever
 * can be read, and leaving clears the player's own entry.
 */
#include "../backend/BackendFixture.h"
#include "player/PointsBoard.h"
#include "protocol/Social.h"

using namespace Vorlane;

TEST_F(BackendFixture, ThePointsBoardShowsPartlyReadableRows) {
    transport->answers["board_list"] = [](const ServerCall& call) {
        // The same procedure serves both lists; naming an owner asks for the player's own row.
        const bool own = !FromJson<BoardCall>(call.body)->owner_ids.empty();
        const BoardRecord first{"1", "bob", "Bob", "42", R"({"idEquipe":3,"NbrWin":14})"};
        // The rank "abc" becomes 0 and the statistics are no JSON, yet the score of 12 survives.
        const BoardRecord broken{"abc", "ada", "Ada", "12", "no statistics"};
        return ServerAnswer{200, ToJson(own ? BoardReply{.owner_records = {broken}} : BoardReply{{first, broken}})};
    };
    auto& board = The<PointsBoard>();
    ASSERT_TRUE(Finish(board.Refresh()));
    ASSERT_EQ(board.Current().general.size(), 2u);
    EXPECT_EQ(board.Current().general[0].idEquipe, 3);
    EXPECT_EQ(board.Current().general[0].metadata.NbrWin, 14);
    EXPECT_EQ(board.Current().player.rank, 0);
    EXPECT_EQ(board.Current().player.score, 12);

    transport->answers["board_delete"] = [](auto&) { return ServerAnswer{200, "{}"}; };
    EXPECT_TRUE(Finish(board.Leave()));
    EXPECT_EQ(board.Current().player.Username, "");
}
