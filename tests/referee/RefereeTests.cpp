/*
 * Tests the referee of an online match through the messages it sends and the result it gives. Most
 * tests open a match, move the simulated clock and look at sent, at the state of the scripted
 * phones or at the Result. A Sync is the referee's way to correct a phone: it answers reports that
 * are refused, so its presence or absence shows how a message was judged. Slot 0 plays pieces 0 to
 * 4 and slot 1 pieces 5 to 9, and turns and shots count from 1.
 */
#include "RefereeFixture.h"
#include "base/Random.h"
#include "referee/Lineups.h"

using namespace Vorlane;

using Op = OnlineOp;

TEST_F(RefereeTest, RunsAMatchFromStartToEnd) {
    Open("shoot goal keep emote shoot", "shoot power pass idle shoot");
    ASSERT_TRUE(WaitUntil([&] { return Ended(); }));
    // The opening order matters to the phones: the line-ups of both sides have to be known before
    // the first turn.
    const std::vector<Op> beginning(sent[1].begin(), sent[1].begin() + 5);
    EXPECT_EQ(beginning, (std::vector{Op::Start, Op::Kickoff, Op::LineupRelay, Op::LineupRelay, Op::Turn}));
    for (int slot : {0, 1}) {
        EXPECT_EQ(Phone(slot).start->slot, slot);
        EXPECT_EQ(Phone(slot).end->reason, "time");
        // The one goal comes from the second word of phone 0's script; the other side's words
        // include none.
        EXPECT_EQ(Phone(slot).end->scores, (std::vector{1, 0}));
        EXPECT_EQ(Phone(slot).scores, (std::array{1, 0}));
        EXPECT_FALSE(WasSent(slot, Op::Sync)) << "honest phones are never put right";
    }
    for (Op op : {Op::ShotRelay, Op::ResultRelay, Op::GoalRelay, Op::EmoteRelay})
        EXPECT_TRUE(WasSent(1, op)) << int(op);
    EXPECT_TRUE(WasSent(0, Op::Timeout));
    const auto& winner = referee->Result()->sides[0];
    EXPECT_EQ(winner.cards.size(), 5u);
    // One player has scored, so there is one entry.
    EXPECT_EQ(winner.goalsOf.size(), 1u);
}

TEST_F(RefereeTest, ChangesEndsAtHalfTime) {
    terms.config.halves = 2;
    terms.config.match_duration = 60;
    Open();
    ASSERT_TRUE(WaitUntil([&] { return WasSent(0, Op::HalfTime); }));
    const double whistle = now;
    // The last message is checked, because a Turn of the first half is already in the list.
    ASSERT_TRUE(WaitUntil([&] { return sent[0].back() == Op::Turn; }));
    EXPECT_NEAR(now - whistle, 5, 0.2);
    // The Turn has been sent but not delivered yet; one step brings it to the phone.
    Step();
    EXPECT_EQ(Phone(0).active, 1) << "the other side kicks off";
    ASSERT_TRUE(WaitUntil([&] { return Ended(); }));
    EXPECT_EQ(Count(0, Op::HalfTime), 1);
}

TEST_F(RefereeTest, EndsAsItsRulesSay) {
    struct Case {
        const char* condition;
        const char* script;
        std::vector<int> scores;
        int turns;
    };
    // In the second case the sides score in turn, since the side that let one in kicks off: 1-0,
    // 1-1, 2-1. The third turn therefore reaches the two goals needed.
    for (const auto& [condition, script, scores, turns] :
         {Case{"turns", "shoot", {0, 0}, 6}, {"goals", "goal", {2, 1}, 3}, {"goals", "idle", {0, 1}, 12}}) {
        SCOPED_TRACE(std::string(condition) + " " + script);
        now = 1000;
        terms.config.end_condition = condition;
        terms.config.max_turns = 6;
        terms.config.goals_to_win = 2;
        Open(script, script);
        ASSERT_TRUE(WaitUntil([&] { return Ended(); }));
        EXPECT_EQ(Phone(0).end->reason, condition);
        EXPECT_EQ(Phone(0).turn, turns);
        EXPECT_EQ(Phone(0).end->scores, scores);
    }
}

/// A turn ends a little after its time, so that a shot that is still on the network counts.
TEST_F(RefereeTest, CountsAShotThatWasTakenInTime) {
    BeginIdleMatch();
    // By now the turn's own time is over, but not the short allowance after it.
    Wait(15.6);
    Shoot();
    EXPECT_TRUE(WasSent(1, Op::ShotRelay));
    EXPECT_FALSE(WasSent(0, Op::Timeout));
}

/// A phone whose shot came too late gets a Sync, which takes the shot back.
TEST_F(RefereeTest, CorrectsAPhoneThatShotTooLate) {
    Open("idle", "idle");
    ASSERT_TRUE(WaitUntil([&] { return Phone(0).turn == 2; }));
    // Shoot names turn 1, while the match has moved on to turn 2.
    Shoot();
    EXPECT_FALSE(WasSent(1, Op::ShotRelay));
    EXPECT_EQ(sent[0].back(), Op::Sync);
    // Phone 1 makes a valid shot in turn 2, so a shot is running when the next late one of turn 1
    // arrives. The referee must go by the turn in the message, not by whether a shot is expected.
    Send(1, Op::Shot, Match::ShotCommand{2, 1, 1, 6, 1, 0, 0.5f});
    Send(0, Op::Shot, Match::ShotCommand{1, 2, 0, 2, 1, 0, 0.5f});
    EXPECT_EQ(sent[0].back(), Op::Sync) << "also when the other side has shot since";
}

TEST_F(RefereeTest, LetsTheOtherPhoneFinishAShot) {
    Open("shoot", "idle");
    ASSERT_TRUE(WaitUntil([&] { return WasSent(1, Op::ShotRelay); }));
    // The shooter goes after its shot was relayed, so it can't report the end. Phone 1 is asked by
    // a Timeout and supplies the result, which phone 0 receives when it returns.
    Disconnect(0);
    ASSERT_TRUE(WaitUntil([&] { return Phone(1).turn == 2; }, 15));
    EXPECT_TRUE(WasSent(1, Op::Timeout));
    EXPECT_FALSE(Phone(1).lastResult.empty());
    Reconnect(0);
    Wait(0.1);
    EXPECT_EQ(Phone(0).lastResult, Phone(1).lastResult);
}

/// On a slow connection, the result may come after the other phone has already reported how the shot ended.
TEST_F(RefereeTest, CorrectsAPhoneWhoseShotTheOtherFinished) {
    BeginIdleMatch();
    Shoot();
    ASSERT_TRUE(WaitUntil([&] { return Phone(1).turn == 2; }, 15));
    // Phone 0 reports a goal in turn 1, which is already closed with the result from phone 1.
    // Taking it would give the two phones different scores.
    const OnlineGoalMessage goal{.shot_index = 1, .turn_index = 1, .slot = 0, .scorer = 1};
    Send(0, Op::Goal, goal);
    EXPECT_EQ(sent[0].back(), Op::Sync);
    const int sentCount = Count(0, Op::Sync);
    Send(0, Op::Goal, goal);
    // A phone may have sent several messages before the Sync reaches it, and each would cause
    // another one.
    EXPECT_EQ(Count(0, Op::Sync), sentCount) << "once is enough";
    EXPECT_FALSE(WasSent(1, Op::GoalRelay));
}

TEST_F(RefereeTest, EndsAShotThatNobodyFinishes) {
    BeginIdleMatch();
    Shoot();
    // An End makes the scripted phone think that the match is over. As phone 0 idles and never
    // reports its shot, the referee has to end the shot alone, within 23 s.
    Phone(1).Receive(Op::End, "{}");  // this phone stops answering
    ASSERT_TRUE(WaitUntil([&] { return Phone(0).turn == 2; }, 23));
}

// ---- Connections

TEST_F(RefereeTest, TheRemainingPlayerWins) {
    struct Case {
        const char* script;
        double least, most;  // seconds until the end
    };
    for (const auto& [script, least, most] : {Case{"gone", 30, 31}, Case{"forfeit", 0, 1}}) {
        SCOPED_TRACE(script);
        Open("shoot", script);
        ASSERT_TRUE(WaitUntil([&] { return Phone(0).active == 1; }));
        // Allows for the half second that the script waits before it acts.
        const double start = now + 0.5;
        ASSERT_TRUE(WaitUntil([&] { return Phone(0).end.has_value(); }, 60));
        EXPECT_GE(now - start, least);
        EXPECT_LE(now - start, most);
        EXPECT_EQ(Phone(0).end->reason, "forfeit");
        // A forfeit counts as 3-0, although nobody has scored here.
        EXPECT_EQ(Phone(0).end->scores, (std::vector{3, 0}));
    }
}

TEST_F(RefereeTest, CancelsWhenBothStayAway) {
    Open("gone", "gone");
    ASSERT_TRUE(WaitUntil([&] { return WasSent(0, Op::Turn); }));
    Disconnect(0);
    // Phone 0 has been away for 39 s at the first check, yet doesn't forfeit, because its opponent
    // has left too. The 30 s count from the moment the second phone went, so the match is
    // cancelled between 39 and 41 s.
    Wait(10);
    Disconnect(1);
    Wait(29);
    EXPECT_FALSE(referee->Result());
    Wait(2);
    ASSERT_TRUE(referee->Result());
    EXPECT_TRUE(referee->Result()->Cancelled());
    // The result was published while both were away, so a return must bring the End.
    Reconnect(1);
    Wait(0.1);
    EXPECT_EQ(Phone(1).end->reason, "cancelled");
}

TEST_F(RefereeTest, AllowsOneMinuteOfAbsenceInTotal) {
    BeginIdleMatch();
    for (int i = 0; i < 2; ++i) {
        Disconnect(1);
        // Two absences of 28 s each stay below the 30 s for a single one, but they add up to 56.
        // The third is still allowed at 59 s in total and forfeits by 61.
        Wait(28);
        Reconnect(1);
        Wait(1);
    }
    EXPECT_EQ(Count(0, Op::Away), 2);
    EXPECT_EQ(Count(0, Op::Back), 2);
    Disconnect(1);
    Wait(3);
    EXPECT_FALSE(referee->Result());
    Wait(2);
    ASSERT_TRUE(referee->Result());
    EXPECT_EQ(referee->Result()->forfeitSlot, 1);
}

TEST_F(RefereeTest, TellsWhoGaveUpEarly) {
    // Giving up is early as long as the player hasn't made a shot and no goal has been scored. The
    // second case fails on the shot, the third on the goal; three idle turns in the last one
    // change nothing.
    for (const auto& [first, second, early] : {std::tuple("shoot", "forfeit", true),
                                               {"shoot", "shoot forfeit", false},
                                               {"goal", "forfeit", false},
                                               {"idle", "idle idle idle forfeit", true}}) {
        Open(first, second);
        ASSERT_TRUE(WaitUntil([this] { return referee->Result().has_value(); }));
        EXPECT_EQ(referee->Result()->forfeitSlot, 1);
        EXPECT_EQ(referee->Result()->GivenUpEarly(), early) << second;
    }
}

/// After a reconnect, a phone is told whether its opponent is away or back.
TEST_F(RefereeTest, TellsAReconnectedPhoneWhetherTheOtherIsAway) {
    BeginIdleMatch();
    Disconnect(0);
    Reconnect(0);
    EXPECT_FALSE(WasSent(0, Op::Back)) << "nobody had gone";
    Disconnect(1);
    Wait(1);
    Disconnect(0);
    Reconnect(0);
    EXPECT_EQ(sent[0].back(), Op::Away);
    // Phone 1 returns while phone 0 is cut off, so phone 0 misses the news and must get it on its
    // own return.
    Disconnect(0);
    Reconnect(1);
    Reconnect(0);
    EXPECT_EQ(sent[0].back(), Op::Back);
}

/// A restarted phone needs the match's start messages first. It can't finish its shot, so nobody waits for that.
TEST_F(RefereeTest, ResumesForARestartedGame) {
    for (const bool alone : {true, false}) {
        if (alone) terms.seats[1].player.bot = true;
        BeginIdleMatch();
        Shoot();
        Disconnect(0);
        // Cleared so that the positions below count from the reconnect.
        sent = {};
        Reconnect(0, true);
        // The position of the first such message; one that wasn't sent gives the length of the
        // list.
        const auto at = [&](Op op) { return std::ranges::find(sent[0], op) - sent[0].begin(); };
        EXPECT_EQ(at(Op::Start), 0);
        EXPECT_LT(at(Op::Kickoff), at(Op::LineupRelay));
        EXPECT_LT(at(Op::LineupRelay), at(Op::Sync));
        Wait(0.5);
        // Against the computer nobody else can finish the shot, so it is closed and a turn begins.
        // Against a person, the other phone is asked to finish it.
        EXPECT_TRUE(alone ? WasSent(0, Op::Turn) : WasSent(1, Op::Timeout));
        terms.seats[1].player.bot = false;
    }
}

TEST_F(RefereeTest, CancelsAMatchThatNeverBegins) {
    Open();
    // A phone that has stopped doesn't report that it is ready, and the referee gives up after
    // about 40 s.
    Phone(1).Receive(Op::End, "{}");  // stops answering before it is ready
    Wait(39);
    EXPECT_FALSE(referee->Result());
    Wait(2);
    ASSERT_TRUE(referee->Result());
    EXPECT_TRUE(referee->Result()->Cancelled());
    EXPECT_EQ(Phone(0).end->reason, "cancelled");
}

TEST_F(RefereeTest, AnnouncesSavingAndRepeatsTheEnd) {
    // Leaves a second between the result and its publication, in which phones are told that the
    // result is being saved.
    saving = 1;
    Open("forfeit");
    ASSERT_TRUE(WaitUntil([&] { return WasSent(0, Op::Settling); }));
    Disconnect(1);
    Reconnect(1);
    // There is no End to repeat yet, so a phone that returns during saving gets a Sync.
    EXPECT_EQ(sent[1].back(), Op::Sync);
    ASSERT_TRUE(WaitUntil([&] { return Ended(); }));
    Disconnect(1);
    // Forgotten on purpose: only an End that is sent again can set it.
    Phone(1).end.reset();
    Reconnect(1);
    Wait(0.1);
    EXPECT_TRUE(Phone(1).end);
}

/// Each phone's connection breaks after each message in turn. The match must always end, with the same result for both.
TEST_F(RefereeTest, SurvivesADisconnectAfterEachMessage) {
    terms.config.match_duration = 24;
    terms.config.halves = 2;
    delay = 0.1;
    int messages = 1;
    for (int slot : {0, 1}) {
        // The number of messages isn't known beforehand. It starts at 1 and grows with the largest
        // count of the matches played so far, so the loop goes on until the cut lies behind the
        // last message.
        for (int cut = 1; cut <= messages && !HasFailure(); ++cut) {
            SCOPED_TRACE("phone " + std::to_string(slot) + ", message " + std::to_string(cut));
            Open("shoot goal shoot", "keep goal shoot");
            // A match may end with fewer messages than cut; then there is nothing left to break.
            ASSERT_TRUE(WaitUntil([&] { return sentCount >= cut || Ended(); }));
            if (!Ended()) {
                Disconnect(slot);
                returnsAt[size_t(slot)] = now + 2;
            }
            // Ended alone isn't enough, as it doesn't wait for a phone that is cut off. Both must
            // be back and hold the same end.
            ASSERT_TRUE(WaitUntil([&] { return Ended() && open[0] && open[1]; }));
            const std::vector<int> scores(referee->Result()->scores.begin(), referee->Result()->scores.end());
            EXPECT_EQ(referee->Result()->reason, "time");
            for (int side : {0, 1}) {
                EXPECT_EQ(Phone(side).end->scores, scores);
                EXPECT_EQ((std::vector{Phone(side).scores[0], Phone(side).scores[1]}), scores);
                EXPECT_EQ(Phone(side).half, 2);
            }
            EXPECT_EQ(Phone(0).lastResult, Phone(1).lastResult);
            messages = std::max(messages, sentCount);
        }
    }
}

// ---- Cheating phones

namespace {

// A result that the referee accepts: the ball, with id -1, on the centre spot, and all ten pieces
// once, a metre apart along x from -5 to 4. The tests below spoil one thing at a time.
Match::TurnResult HonestResult(int turn, int shot) {
    Match::TurnResult result{.shotIndex = shot, .turnIndex = turn, .poses = {{-1, 0, 0, 0}}};
    for (int pion = 0; pion < 10; ++pion) result.poses.push_back({pion, float(pion) - 5, 0, 1});
    return result;
}

}  // namespace

TEST_F(RefereeTest, RefusesImpossibleShots) {
    BeginIdleMatch();
    const Match::ShotCommand good{1, 1, 0, 1, 1, 0, 0.5f};
    std::vector<std::pair<int, std::string>> forgeries;
    // Changes one thing in a good shot, so that a refusal can have no other cause.
    const auto forge = [&](int slot, auto change) {
        Match::ShotCommand shot = good;
        change(shot);
        forgeries.emplace_back(slot, ToJson(shot));
    };
    forge(1, [](auto& shot) { shot.playerSlot = 1, shot.pionId = 6; });
    // Phone 1 sends phone 0's own valid shot, so the sender must be checked and not just the slot
    // in the message.
    forge(1, [](auto&) {});
    forge(0, [](auto& shot) { shot.pionId = 6; });
    forge(0, [](auto& shot) { shot.pionId = 77; });
    forge(0, [](auto& shot) { shot.power = 1.01f; });
    // The other part of the direction is already 0, so this leaves no direction at all.
    forge(0, [](auto& shot) { shot.dirX = 0; });
    forge(0, [](auto& shot) { shot.turnIndex = 2; });
    // Valid JSON, but 1e99 is beyond what a float can hold.
    forgeries.emplace_back(0, R"({"turnIndex":1,"pionId":1,"dirX":1e99,"power":0.5})");
    forgeries.emplace_back(0, "[");
    // Seven of these come from phone 0. Ten refusals forfeit the match, so there is room for two
    // more before the good shot below would come too late.
    for (auto& [slot, body] : forgeries) {
        referee->Receive(slot, Op::Shot, body);
        EXPECT_EQ(sent[size_t(slot)].back(), Op::Sync) << body;
    }
    EXPECT_FALSE(WasSent(1, Op::ShotRelay));
    Send(0, Op::Shot, good);
    EXPECT_TRUE(WasSent(1, Op::ShotRelay));
    Send(0, Op::Shot, good);
    EXPECT_EQ(Count(1, Op::ShotRelay), 1) << "a second copy is dropped";
}

TEST_F(RefereeTest, RefusesImpossibleResults) {
    BeginIdleMatch();
    const auto refuse = [&](int slot, Op op, const std::string& body) {
        referee->Receive(slot, op, body);
        EXPECT_EQ(sent[size_t(slot)].back(), Op::Sync) << body;
    };
    refuse(0, Op::Result, ToJson(HonestResult(1, 1)));  // no shot was made
    // A hard shot, which the pass further down needs in order to be impossible.
    Shoot(0.8f);
    // The shot is real, but phone 1 didn't make it and hasn't been asked to finish it.
    refuse(1, Op::Result, ToJson(HonestResult(1, 1)));
    const auto forge = [&](auto change) {
        auto result = HonestResult(1, 1);
        change(result);
        // Phone 0 is refused nine times up to the last of these. One more forged result would make
        // ten and end the match by forfeit.
        refuse(0, Op::Result, ToJson(result));
    };
    forge([](auto& result) { result.poses.pop_back(); });
    // Piece 4 now appears twice and another piece is missing, although the number of poses is
    // right.
    forge([](auto& result) { result.poses[3].pieceId = 4; });
    forge([](auto& result) { result.poses[1] = {0, 10.2f, 0, 4}; });  // behind the line, beside the goal
    forge([](auto& result) { result.poses[1] = {0, 10, 0, 6}; });     // behind the round corner
    forge([](auto& result) { result.poses[1].y = 4; });
    forge([](auto& result) { result.foulSlot = 1; });
    // The ball lies on the centre spot and no goal was reported, so nothing supports the score.
    forge([](auto& result) { result.scoringSlot = 0; });
    forge([](auto& result) {
        result.passReceived = true;  // impossible after such a hard shot
        result.actions = {{Match::MatchAction::Pass, 2, 1}};
    });
    EXPECT_FALSE(WasSent(1, Op::ResultRelay));

    Send(0, Op::Goal, OnlineGoalMessage{.shot_index = 1, .turn_index = 1, .slot = 0, .scorer = 1});
    // The repeated goal must neither count twice nor stop the honest result after it.
    Send(0, Op::Goal, OnlineGoalMessage{.shot_index = 1, .turn_index = 1, .slot = 0, .scorer = 1});
    Send(0, Op::Result, HonestResult(1, 1));
    ASSERT_TRUE(WaitUntil([&] { return Phone(1).turn == 2; }, 5));
    EXPECT_EQ(Phone(1).scores, (std::array{1, 0})) << "one goal a shot";
}

TEST_F(RefereeTest, RefusesPowersThatNobodyCarries) {
    BeginIdleMatch();
    // The command is well formed and comes in the right turn; what it lacks is a piece with this
    // power in the line-up.
    Send(0, Op::Power, Match::PowerCommand{.turnIndex = 1, .pionId = 1, .power = Match::PowerId::MoabiWall});
    EXPECT_FALSE(WasSent(1, Op::PowerRelay));
    EXPECT_EQ(sent[0].back(), Op::Sync);
}

/// A stalled connection may deliver a power and its whole shot at once, just before half-time.
TEST_F(RefereeTest, DoesNotHoldTheSecondHalfForAnEarlierPower) {
    terms.config.halves = 2;
    terms.config.match_duration = 20;
    const Phones nobody{[](int, Op, const std::string&) {}};
    // Uses the turns without a referee, as the starter cards carry no powers; here every piece has
    // the same one.
    Turns turns(
        terms.config, false, [](int) { return Match::PowerId::MoabiWall; }, nobody);
    turns.Begin(1);
    // 240 steps of 0.05 s make 12 s, more than the 10 s of a half. The running turn is allowed to
    // finish, so half-time waits for its result.
    for (int step = 0; step < 240; ++step) turns.Tick(0.05f);
    const Match::PowerCommand power{.turnIndex = 1, .pionId = 1, .power = Match::PowerId::MoabiWall};
    turns.Handle(0, Op::Power, ToJson(power));
    // Makes sure that the power did stop the clock, or the last check would prove nothing.
    EXPECT_GT(turns.BuildSync(0).freeze_time, 0);
    turns.Handle(0, Op::Shot, ToJson(Match::ShotCommand{1, 1, 0, 1, 1, 0, 0.5f}));
    turns.Handle(0, Op::Result, ToJson(HonestResult(1, 1)));
    EXPECT_EQ(turns.BuildSync(0).half, 2);
    EXPECT_EQ(turns.BuildSync(0).freeze_time, 0);
}

TEST_F(RefereeTest, ForfeitsAfterTenRefusals) {
    Open("idle", "shoot");
    ASSERT_TRUE(WaitUntil([&] { return WasSent(0, Op::Turn); }));
    // The tenth refusal ends the match within Receive, without waiting for a Tick.
    for (int i = 0; i < 10; ++i) referee->Receive(0, Op::Result, "nonsense");
    ASSERT_TRUE(referee->Result());
    EXPECT_EQ(referee->Result()->forfeitSlot, 0);
}

TEST_F(RefereeTest, LimitsFramesPerSecond) {
    BeginIdleMatch();
    Shoot(0.8f);
    // No match time passes between the 500 frames, so this measures how many may come in one
    // burst. The lower bound keeps the limit from cutting into normal play.
    for (int i = 0; i < 500; ++i) Send(0, Op::Frame, Match::CompactFrame{.i = 1, .s = 1, .k = 1, .p = {-1, 0, 0, 0}});
    EXPECT_LE(Count(1, Op::FrameRelay), 24);
    EXPECT_GT(Count(1, Op::FrameRelay), 11);
}

/// The other phone replays a shot up to its last frame, so frames with impossible times or places are dropped.
TEST_F(RefereeTest, DropsImpossibleFrames) {
    struct Case {
        const char* what;
        int time;
        std::vector<int> ball;  // id and position in mm
        bool shown;
    };
    BeginIdleMatch();
    Shoot(0.8f);
    // The order matters. The frame at 500 makes the one at 400 old, and a dropped frame must not
    // move the time on: if the one at 1,000,000 did, the last frame at 700 would be dropped as
    // well.
    for (const Case& c : {Case{"a good one", 500, {-1, 1000, 200, 0}, true},
                          {"an older one", 400, {-1, 1000, 200, 0}, false},
                          {"from after the longest shot", 1'000'000, {-1, 1000, 200, 0}, false},
                          {"from the stands", 600, {-1, 1000, 200, 9000}, false},
                          {"from the air", 600, {-1, 1000, 4000, 0}, false},
                          {"in the net", 700, {-1, 10'900, 200, 0}, true}}) {
        const int before = Count(1, Op::FrameRelay);
        Send(0, Op::Frame, Match::CompactFrame{.i = 1, .s = 1, .t = c.time, .k = 1, .p = c.ball});
        // Frames are dropped without a refusal, so the count is what tells them apart; shown
        // counts as 1 or 0.
        EXPECT_EQ(Count(1, Op::FrameRelay) - before, c.shown) << c.what;
    }
    EXPECT_FALSE(referee->Result());
}

namespace {

// A received pass leaves the turn with the same side, so another shot with the next index may
// follow in the same turn.
Match::TurnResult HonestPass(int turn, int shot) {
    Match::TurnResult result = HonestResult(turn, shot);
    result.passReceived = true;
    result.actions = {{Match::MatchAction::Pass, 2, 1}};
    return result;
}

Match::CompactFrame FrameAt(int shot, int milliseconds) {
    return {.i = 1, .s = shot, .t = milliseconds, .k = 1, .p = {-1, 0, 0, 0}};
}

}  // namespace

/// Three shots are sent at once, each with a frame at its start and one `lasts` ms later.
TEST_F(RefereeTest, DropsFramesAheadOfRealTime) {
    struct Case {
        const char* what;
        double waited;  // seconds since the turn began
        int lasts, shown;
    };
    // Shots may use the time that has really passed, plus a small allowance below 1.5 s. After 2.5
    // s, one shot of 2 s fits but not a second, while after 4 s three of 1.2 s do, 3.6 s in all.
    // Saved time has a limit: after 14 s, three shots of 4 s would need 12, yet one is shown.
    for (const Case& c : {Case{"all of them made up", 0, 8000, 0},
                          {"short ones, made up", 0, 1500, 0},
                          {"each in time, but not all together", 2.5, 2000, 1},
                          {"a stalled connection", 4, 1200, 3},
                          {"saved up for a whole turn", 14, 4000, 1}}) {
        BeginIdleMatch();
        Wait(c.waited);
        for (int shot : {1, 2, 3}) {
            Shoot(0.3f, shot);
            for (int time : {0, c.lasts}) Send(0, Op::Frame, FrameAt(shot, time));
            // The first two shots end in a pass to keep the turn; the third ends it.
            Send(0, Op::Result, shot < 3 ? HonestPass(1, shot) : HonestResult(1, shot));
        }
        Wait(0.5);
        // The three frames at time 0 are shown in all cases.
        EXPECT_EQ(Count(1, Op::FrameRelay), 3 + c.shown) << c.what;
        EXPECT_EQ(Count(1, Op::ResultRelay), 3) << c.what;
        // A bad connection can look the same, so frames that are too early are dropped without
        // correcting the phone.
        EXPECT_FALSE(WasSent(0, Op::Sync)) << c.what;
    }
}

/// Replaying a shot takes a moment even without frames, so a flood of shots must be limited.
TEST_F(RefereeTest, LimitsShotsToWhatCanBeShown) {
    BeginIdleMatch();
    for (int shot = 1; shot <= 60; ++shot) {
        // All sixty shots and results arrive before the clock moves. About eight get through in
        // the second that follows.
        Shoot(0.3f, shot);
        Send(0, Op::Result, HonestPass(1, shot));
    }
    Wait(1);
    EXPECT_NEAR(Count(1, Op::ResultRelay), 8, 1);
}

/// From the centre spot, the fastest ball needs 0.31 s to the goal line.
TEST_F(RefereeTest, DelaysAGoalUntilTheBallCanBeThere) {
    const OnlineGoalMessage goal{.shot_index = 1, .turn_index = 1, .slot = 0, .scorer = 1};
    // With the ball last seen at the centre, the goal is still held back at 0.2 s and is out by
    // 0.4, around the 0.31 s needed. Seen 9.7 m along, the ball is almost there, so the goal
    // follows within the next 0.2 s.
    for (const auto& [seenAt, seconds] : {std::pair(0, 0.2), {9700, 0.0}}) {
        BeginIdleMatch();
        Shoot(0.8f);
        Match::CompactFrame frame{.i = 1, .s = 1, .k = 1, .p = {-1, seenAt, 300, 0}};
        // The list holds four numbers for each thing: its id, then x, height and z in millimetres.
        // The pieces stand 3 m to the side, out of the ball's way.
        for (int pion = 0; pion < 10; ++pion) frame.p.insert(frame.p.end(), {pion, 1000 * pion - 5000, 300, 3000});
        Send(0, Op::Frame, frame);
        Send(0, Op::Goal, goal);
        Wait(seconds);
        EXPECT_FALSE(WasSent(1, Op::GoalRelay)) << seenAt;
        Wait(0.2);
        EXPECT_TRUE(WasSent(1, Op::GoalRelay)) << seenAt;
        EXPECT_FALSE(WasSent(0, Op::Sync)) << "it isn't refused";
    }
}

/// After an own goal the same side kicks off, so a phone that reports nothing else would keep its opponent waiting.
TEST_F(RefereeTest, LastsTwiceItsTimeAtMost) {
    BeginIdleMatch();
    const double start = now;
    // Acts once in each turn of slot 0: the exchange notes the turn, so later steps in it find no
    // higher number. The goal names slot 1 as the side that gains, which gives slot 0 the next
    // kick-off.
    const auto scoreOwnGoal = [&, last = 0]() mutable {
        const int turn = Phone(0).turn;
        if (Phone(0).active == 0 && turn > std::exchange(last, turn)) {
            Send(0, Op::Shot, Match::ShotCommand{turn, 1, 0, 1, 1, 0, 0.5f});
            Send(0, Op::Goal, OnlineGoalMessage{.shot_index = 1, .turn_index = turn, .slot = 1, .scorer = 1});
        }
        return Ended();
    };
    EXPECT_TRUE(WaitUntil(scoreOwnGoal, 1000));
    // Such a match goes on past its normal time, and the referee stops it at twice that.
    EXPECT_NEAR(now - start, 2 * terms.config.match_duration, 4);
}

/// A foul of the previous shot must not count for this one.
TEST_F(RefereeTest, FindsNoFoulInAShotThatNobodyFinishes) {
    terms.seats[1].player.bot = true;
    // One phone plays both sides here, and its foul in turn 1 gives the other side an extra turn.
    Open("foul idle");
    ASSERT_TRUE(WaitUntil([&] { return Phone(0).turn == 2; }));
    Phone(0).Receive(Op::End, "{}");  // this phone stops answering
    Send(0, Op::Shot, Match::ShotCommand{2, 1, 1, 6, 1, 0, 0.3f});
    // A restarted game can't finish the shot, so the referee ends it without a result.
    Reconnect(0, true);
    Wait(0.2);
    EXPECT_EQ(LastSync(0).turn_index, 3);
    EXPECT_EQ(LastSync(0).active, 1) << "the turn that is owed";
    // Turn 3 is the extra turn being played. If the old foul had counted again, another one would
    // still be owed here.
    EXPECT_EQ(LastSync(0).owed_turns, (std::array{0, 0}));
}

/// Ratings and ownership come from the server; cards that aren't in the squad are replaced.
TEST_F(RefereeTest, ReplacesCardsThatArentInTheSquad) {
    Open("idle", "idle");
    ASSERT_TRUE(WaitUntil([&] { return WasSent(0, Op::Kickoff); }));
    const auto& squad = terms.seats[0].cards.squad;
    LineupMessage claimed{.slot = 0, .formation = "2-2"};
    // All five places claim the same card with a power of 120. The next lines add a card from
    // outside the squad and one valid claim that differs.
    for (int pion = 0; pion < 5; ++pion) claimed.lineup.push_back({.pion = pion, .card = squad[0], .power = 120});
    claimed.lineup[1].card = "Ndzima";
    claimed.lineup[2].card = squad[4];
    Send(0, Op::Lineup, claimed);
    Wait(0.1);
    const auto& cards = terms.seats[0].cards;
    // The same check is called directly, because its answer shows the cards that take the field.
    const LineupMessage fielded = Lineups::Check(terms.seats[0], 0, terms.config, claimed);
    ASSERT_EQ(fielded.lineup.size(), 5u);
    std::set<std::string> different;
    for (const LineupCard& card : fielded.lineup) {
        different.insert(card.card);
        EXPECT_TRUE(cards.Has(card.card));
        // The claimed 120 is ignored; the card's own value from the catalogue is used.
        EXPECT_LT(card.power, 60);
    }
    EXPECT_EQ(different.size(), 5u);
    EXPECT_EQ(fielded.lineup[2].card, squad[4]) << "what may be, stays";
}

// ---- Against the computer

TEST_F(RefereeTest, LetsOnePhonePlayBothSides) {
    terms.seats[1].player.bot = true;
    Open("shoot goal");
    ASSERT_TRUE(WaitUntil([&] { return Ended(); }));
    // The script has two words, so more than three goals mean that it is used several times over.
    EXPECT_GT(Phone(0).end->scores[0], 3);
    EXPECT_EQ(Phone(0).end->scores[1], 0);
    // The phone knows its own line-up and needs just the computer's.
    EXPECT_EQ(Count(0, Op::LineupRelay), 1);
    EXPECT_FALSE(WasSent(0, Op::Sync));
}

/// The phone of the only player sleeps during a call, loses its connection, or its game is killed.
TEST_F(RefereeTest, WaitsForThePlayerAgainstTheComputer) {
    terms.seats[1].player.bot = true;
    enum { Call, LostConnection, Killed };
    for (const int cause : {Call, LostConnection, Killed}) {
        SCOPED_TRACE(cause);
        BeginIdleMatch();
        Wait(10);
        // During a call the phone says that it is away but its connection isn't closed, so the
        // referee gets a Ping in place of a disconnect. Closing open here only stops the delivery.
        if (cause == Call) Send(0, Op::Ping, PingMessage{.away = true});
        cause == Call ? void(open[0] = false) : Disconnect(0);
        // Against a person 30 s would be too long; against the computer nobody is kept waiting,
        // and both clocks stand still.
        Wait(20 * 60);
        ASSERT_FALSE(referee->Result());
        Reconnect(0, cause == Killed);
        Wait(0.5);
        Reconnect(0);  // to get a Sync
        EXPECT_EQ(LastSync(0).turn_index, 1);
        // Of the match time, only the 10 s before the absence are gone, not the 20 minutes.
        EXPECT_NEAR(LastSync(0).match_time, terms.config.match_duration - 10, 0.6);
        EXPECT_NEAR(LastSync(0).turn_time, terms.config.turn_duration, 0.6) << "time to look at the pitch again";
        Wait(5);
        Disconnect(0);
        Wait(60);
        Reconnect(0);
        // The fresh turn time is given once. After 5 more seconds of play and a second absence,
        // those seconds stay used, or a player could renew the turn without end.
        EXPECT_LT(LastSync(0).turn_time, terms.config.turn_duration - 4) << "once a turn";
        Disconnect(0);
        // Absences add up: 20 + 1 + 8 minutes are still allowed, and 2 more pass the limit of
        // about 30.
        Wait(8 * 60);
        EXPECT_FALSE(referee->Result());
        Wait(2 * 60);
        ASSERT_TRUE(referee->Result()) << "but not for ever";
        EXPECT_EQ(referee->Result()->forfeitSlot, 0);
    }

    BeginIdleMatch();
    Wait(10);
    Shoot();
    // The goal comes with its shot, before the ball can have reached the line, so the referee
    // holds it back. The phone goes before it is due, and it must count all the same.
    Send(0, Op::Goal, OnlineGoalMessage{.shot_index = 1, .turn_index = 1, .slot = 0, .scorer = 1});
    Disconnect(0);
    Wait(60);
    Reconnect(0, true);
    EXPECT_EQ(LastSync(0).scores, (std::vector{1, 0})) << "it was reported a moment too early";
}

/// After a stall, a pass, the next shot and its goal arrive at once, right after the kick-off.
TEST_F(RefereeTest, DelaysAShotsEndThatComesTooEarly) {
    terms.seats[1].player.bot = true;
    Open("idle");
    ASSERT_TRUE(WaitUntil([&] { return WasSent(0, Op::Turn); }));
    Shoot(0.3f);
    Send(0, Op::Result, HonestPass(1, 1));
    Send(0, Op::Shot, Match::ShotCommand{1, 2, 0, 2, 1, 0, 0.8f});
    Send(0, Op::Goal, OnlineGoalMessage{.shot_index = 2, .turn_index = 1, .slot = 0, .scorer = 2});
    struct Moment {
        double later;
        int shots, goals;
    };
    // The checks come at 0.27, 0.54, 0.81 and 1.08 s. The second shot begins only when the pass
    // has had its time, and its goal counts only when the ball has had time too, so the score
    // changes at the last check.
    for (const auto& [later, shots, goals] : {Moment{0.27, 1, 0}, {0.27, 2, 0}, {0.27, 2, 0}, {0.27, 2, 1}}) {
        Wait(later);
        EXPECT_FALSE(WasSent(0, Op::Sync));
        Reconnect(0);  // rejoins to get a Sync with the current state
        EXPECT_EQ(LastSync(0).shot_index, shots);
        EXPECT_EQ(LastSync(0).scores[0], goals);
        // Removes the Sync that the reconnect asked for, so that the next round finds only one
        // sent as a correction.
        sent = {};
    }
}

/// Random messages at any time from both phones: the match state must stay valid, and the match must end.
TEST_F(RefereeTest, SurvivesRandomMessages) {
    for (int seed = 1; seed <= 60 && !HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        // The seed fixes all choices, so a failing match can be played again from the number in
        // the trace.
        Random random(seed);
        terms.config.halves = 1 + seed % 2;
        terms.config.match_duration = 30;
        Open("goal keep power", "keep emote away shoot");
        // Reaches beyond the valid pieces and shots on both sides, but includes them, so that some
        // messages pass the first checks.
        const auto number = [&] { return random.Range(-3, 12); };
        const auto send = [&](int slot) {
            // Close to the phone's current turn, as messages for distant turns would all be
            // refused for the same reason.
            const int turn = Phone(slot).turn + random.Range(-1, 2), side = random.Range(-1, 3);
            switch (random.Range(0, 9)) {
                case 0: return Send(slot, Op::Shot, Match::ShotCommand{turn, number(), side, number(), 1, 0, 0.3f});
                case 1: return Send(slot, Op::Result, HonestResult(turn, number()));
                case 2: return Send(slot, Op::Goal, OnlineGoalMessage{number(), {}, false, turn, side, number(), side});
                case 3: return Send(slot, Op::Frame, Match::CompactFrame{.i = turn, .s = number(), .p = {number()}});
                case 4:
                    return Send(slot, Op::Power,
                                Match::PowerCommand{turn, side, number(), Match::PowerId(number()), {number()}});
                case 5: return Send(slot, Op::Pass, OnlinePassMessage{turn, side});
                case 6: return Send(slot, Op::Lineup, LineupMessage{side, {{.pion = number(), .card = "x"}}, "9-9"});
                // Includes numbers that are no operation at all, and operations that a phone never
                // sends.
                case 7: return referee->Receive(slot, Op(random.Range(0, 120)), "{\"slot\":-5}");
                default: return Send(slot, Op::Emote, OnlineEmoteMessage{side, "joie"});
            }
        };
        // 8000 steps are 400 s, far more than a match of 30 s needs, even with its pauses and
        // absences.
        for (int step = 0; step < 8000 && !Ended(); ++step) {
            // About one step in sixty sends something, or once in 3 s, so the scripts still get to
            // play in between.
            if (random.Range(0, 60) == 0) send(random.Range(0, 2));
            Step();
        }
        EXPECT_TRUE(Ended());
    }
}
