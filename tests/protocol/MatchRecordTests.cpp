// The match messages between phones and server, and the defaults for missing fields.

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "base/Hash.h"
#include "match/Powers.h"
#include "protocol/MatchSearch.h"
#include "protocol/MatchStart.h"
#include "protocol/Ranked.h"
#include "protocol/Rewards.h"
#include "protocol/Tournaments.h"

using namespace Vorlane;

// The whole text is compared, so this also fixes the short names on the wire, the order of the
// fields, and a body that is JSON inside a string.
TEST(MatchRecords, AskOverTheLiveChannelInItsOwnWords) {
    LiveSend message;
    message.action = "send";
    message.match = "M";
    message.op = OnlineOp::Shot;
    EXPECT_EQ(ToJson(message), R"({"do":"send","id":0,"match":"M","op":2,"body":"{}"})");

    const auto search = FromJson<LiveSearch>(R"({"do":"search","id":1,"ticket":{"numbers":{"rating":900}}})");
    ASSERT_TRUE(search);
    EXPECT_EQ(search->action, "search");
    EXPECT_EQ(search->ticket.numbers.rating, 900);
}

TEST(MatchRecords, KnowAMatchByItsMode) {
    struct Case {
        const char* start;
        bool tournament, computerCup, bot;
    };
    // The mode is compared exactly, so "Bot" isn't a bot match. An adventure counts as one only
    // with its adventure record, and a tournament needs an id that isn't empty, even if cpu_only
    // is set.
    for (const auto& [text, tournament, computerCup, bot] : {
             Case{"{}", false, false, false},
             Case{R"({"mode":"Bot"})", false, false, false},
             Case{R"({"mode":"bot"})", false, false, true},
             Case{R"({"mode":"adventure"})", false, false, false},
             Case{R"({"mode":"adventure","adventure":{}})", false, false, true},
             Case{R"({"mode":"tournament","tournament":{"id":"","cpu_only":true}})", false, false, false},
             Case{R"({"mode":"tournament","tournament":{"id":"cup","cpu_only":true}})", true, true, false},
         }) {
        const auto start = FromJson<OnlineStartMessage>(text);
        ASSERT_TRUE(start) << text;
        EXPECT_EQ(start->IsTournament(), tournament) << text;
        EXPECT_EQ(start->IsCpuTournament(), computerCup) << text;
        EXPECT_EQ(start->IsBot(), bot) << text;
    }
}

TEST(MatchRecords, LeaveOutTheListsThatSayNothing) {
    // A key must be absent altogether; an empty list under it would fail too.
    const std::string player = ToJson(OnlinePlayer{});
    for (const char* key : {"cpu_roster", "cosmetics", "emote_packs", "squad"})
        EXPECT_EQ(player.find(key), std::string::npos) << key;
}

/// This game's own server sends all values, so only players of other servers would notice a wrong default.
TEST(Replies, MayLeaveOutTheUsualValues) {
    EXPECT_EQ(FromJson<WheelReply>("{}")->segment, 0);
    const auto profile = FromJson<RankedProfile>("{}");
    EXPECT_EQ(profile->rating, 1000);
    // Compared with DivisionOf, so that the default division follows the default rating if either
    // changes.
    EXPECT_EQ(profile->division, DivisionOf(profile->rating));
    const auto tournament = FromJson<Tournament>(R"({"entry":{},"scoring":{},"rules":{}})");
    EXPECT_EQ(ToJson(tournament->entry), R"({"type":"free","amount":0,"item":""})");
    EXPECT_EQ(ToJson(tournament->scoring), R"({"win":3,"draw":1,"loss":0,"per_goal":0})");
    EXPECT_EQ(tournament->rules.pions, 6);
    EXPECT_FALSE(tournament->rules.fouls);
}

TEST(MatchProtocol, ChangesWithThePowers) {
    std::string table;
    for (const Match::PionPower& power : Match::PionPower::All()) {
        // The binding must name every field of a power, so a new field stops this from compiling
        // until somebody decides whether it belongs in the table. The word is bound but left out
        // of the hash, as renaming it doesn't change how a match runs.
        const auto& [id, word, action, trigger, target, turns, magnitude, reach, bonus, freeze, essence, dearer,
                     rides] = power;
        table += fmt::format("{} {} {} {} {} {} {} {} {} {} {} {}\n", int(id), int(action), int(trigger), int(target),
                             turns, magnitude, reach, bonus, freeze, essence, dearer, rides);
    }
    // Any change of a hashed value, or of the order of the powers, gives another number. Comparing
    // both as a pair shows the new hash next to the protocol in the failure message.
    EXPECT_EQ(std::pair(MatchProtocol, Fnv1aUtf16(table)), std::pair(3, 3618602831u))
        << "Phones with another table would play another match: raise MatchProtocol, then write both numbers here.";
}
