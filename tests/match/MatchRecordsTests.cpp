/*
 * Checks the plain records around a match: the names shown for each side, the rating of a lineup,
 * and the JSON messages. Messages are written by ToJson and must come back equal through the
 * matching reader, while implausible text gives an empty result and one log line.
 */
#include <gtest/gtest.h>

#include "base/Log.h"
#include "match/MatchContext.h"
#include "match/MatchWire.h"

namespace Vorlane::Match {
namespace {

TEST(MatchContexts, NameTheSides) {
    MatchContext context;
    // Labels fall back from player name to team name to a numbered default, which counts from 1,
    // so slot 1 becomes 2.
    EXPECT_EQ(context.GetDisplayLabel(1), "Joueur 2");
    context.teamNameSlot1 = "Moabi";
    EXPECT_EQ(context.GetTeamName(5), "Moabi");
    EXPECT_EQ(context.GetDisplayLabel(1), "Moabi");
    context.playerNameSlot1 = "Awa";
    EXPECT_EQ(context.GetDisplayLabel(1), "Awa");
}

TEST(MatchLineups, AreRatedByWhatMovesPieces) {
    MatchLineup lineup;
    EXPECT_EQ(lineup.OverallRating(), 50);
    // The first three ratings count: (60 + 70 + 80) / 3 = 70. The two players below give 200 / 6,
    // so 33.
    lineup.players = {{.pionId = 4, .playerId = 1, .ratings = {60, 70, 80, 1, 99}}};
    EXPECT_EQ(lineup.OverallRating(), 70);
    lineup.players = {{.pionId = 4, .playerId = 1, .ratings = {100, 0, 0}},
                      {.pionId = 4, .playerId = 2, .ratings = {0, 50, 50}}};
    EXPECT_EQ(lineup.OverallRating(), 33);
    // Two players share piece 4, and the first in the list is found.
    EXPECT_EQ(lineup.Find(4)->playerId, 1);
    EXPECT_EQ(lineup.Find(5), nullptr);
}

TEST(MatchMessages, ArriveAsTheyWereSent) {
    const ShotCommand shot{12, 2, 1, 7, -0.1f, 1e-3f, 0.3333333f, true};
    EXPECT_EQ(
        ToJson(ShotCommand{3, 0, 1, 7, 0.5f, -1, 1, false}),
        R"({"turnIndex":3,"shotIndex":0,"playerSlot":1,"pionId":7,"dirX":0.5,"dirZ":-1,"power":1,"finalRush":false})");
    EXPECT_EQ(ReadShotCommand(ToJson(shot)), shot);
    EXPECT_EQ(shot.ToText(), "Shot(turn=12, slot=1, pion=7, dir=(-0.10,0.00), power=0.33)");

    // Reading back doesn't tidy up: quotes, accents, the rating of 120 and the empty second player
    // must all survive.
    const MatchLineup lineup{
        {{6, 1520384411, "Zoé \"10\"", PlayerRole::Attaquant, "card_6", 12, {88, 61, 0, 50, 120}}, {}}};
    EXPECT_EQ(FromJson<MatchLineup>(ToJson(lineup)), lineup);

    const TurnResult result{.actions = {{MatchAction::Save, 9, 1}},
                            .rattanReceiver = 3,
                            .moabiTriggeredMask = 2,
                            .poses = {{TurnResult::BallId, 0.1f, 0, -5.3f}, {4, 9.999999f, 0.06f, 2}},
                            .scoringSlot = 1};
    EXPECT_EQ(ReadTurnResult(ToJson(result)), result);

    PowerCommand power{7, 1, 6, PowerId::BambooBurst, {1, 2}, 18, 0.1f, 0.2f, 0.3f, 3.5f, {{1, 1.1f, 0, 2.2f}}};
    power.stoneSeed = 2147483646;
    power.stoneY = -0.06f;
    EXPECT_EQ(ReadPowerCommand(ToJson(power)), power);
    const ForestSanctuarySnapshot sanctuary{1, 2, false, power};
    EXPECT_EQ(FromJson<ForestSanctuarySnapshot>(ToJson(sanctuary)), sanctuary);
}

TEST(MatchMessages, AreRefusedAndLoggedWhenImplausible) {
    int lines = 0;
    auto before = ListenToLog([&](LogLevel, std::string_view line) { lines += line.starts_with("[MatchWire] "); });
    // 1e39 doesn't fit a float. 3e38 does, but squaring it for the direction's length overflows.
    for (const char* text : {"", "{", "null", "[]", R"({"dirX":1,"power":2})", R"({"dirX":1e39,"power":1})",
                             R"({"dirX":"a","power":1})", R"({"dirX":3e38,"dirZ":3e38,"power":1})"})
        EXPECT_FALSE(ReadShotCommand(text)) << text;
    for (const char* text :
         {R"({"poses":[{"x":101}]})", R"({"scoringSlot":2})", R"({"moabiTriggeredMask":4})", R"({"actions":{}})"})
        EXPECT_FALSE(ReadTurnResult(text)) << text;
    EXPECT_FALSE(ReadPowerCommand(R"({"displaced":[{"z":-1e9}]})"));
    // The listener holds a reference to the local lines, so the earlier one must return before the
    // test ends.
    ListenToLog(before);
    EXPECT_EQ(lines, 13);
    // A null field and an unknown one are tolerated and leave the defaults.
    EXPECT_EQ(ReadTurnResult(R"({"poses":null,"new":1})"), TurnResult{});
}

}  // namespace
}  // namespace Vorlane::Match
