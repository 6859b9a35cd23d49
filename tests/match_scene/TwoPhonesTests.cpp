// One match on two phones with a bad network: delays, and results and frames that arrive before their shot.

#include <deque>

#include "match_scene/BallDissolve.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/RemoteShotSource.h"
#include "match_scene/powers/PlantPowerEffect.h"
#include "protocol/MatchPlay.h"

namespace Vorlane::Match::Runtime {

namespace {

// Two simulated phones, each with a world of its own, play one match over two one-way connections
// that hold messages back and put them in the receiver's inbox. A connection listens to the
// sender's events, so the phones don't share any match state. TwoPhones steps both phones at
// different frame rates and then the connections, and makes the next shot when both phones wait
// for the same one and nothing is under way. The later tests use one phone and fill its inbox or
// call its remote side by hand, which fixes the order of arrival. Calls that look something up in
// a scene need that phone's world to be the current one.
class OnlinePhone : public Phone {
public:
    explicit OnlinePhone(int slot, bool showFrames)
        : Phone({.opponent = OpponentKind::Remote, .localSlot = slot, .powers = AllPowers(), .tune = [=](auto& runner) {
                     runner.Remote().Join();
                     runner.Remote().playRemoteTrajectories = showFrames;
                 }}) {
        Rules().externalClock = true;
        Rules().Config().matchDuration = 3600;  // avoids the last turns, which only a server can assign
    }
    /// Starts a match in which it's the other phone's turn.
    RemoteShotSource& AwaitOtherPhone(int turn = 2) {
        StartPlay();
        World::Use here(world);
        Rules().SyncTurn(turn, 1, 15, 60);
        return Runner().Remote().Inbox();
    }
    /// The current turn and shot number; equal on both phones when they agree.
    std::pair<int, int> Moment() const { return {State().turnIndex, Rules().ShotIndex()}; }
    bool Aims() const { return State().phase == MatchPhase::Aiming; }
    // The phase alone isn't enough, because the ball may still be dissolving while the phone
    // already aims. InProgress takes no phone, so this phone's world must be the current one when
    // it is asked.
    bool AwaitsShot() {
        World::Use here(world);
        return Aims() && !BallDissolve::InProgress();
    }

private:
    // Steps of 3 through ten pieces give each a different power, since 3 and 10 have no common
    // factor: pieces 0 to 4 get 1, 4, 7, 10 and 3.
    static std::array<PowerId, Pieces> AllPowers() {
        std::array<PowerId, Pieces> powers;
        for (int i = 0; i < Pieces; ++i) powers[size_t(i)] = PowerId((i * 3) % Pieces + 1);
        return powers;
    }
};

/// Delivers all messages from one phone to the other.
class Connection {
public:
    // The handlers keep this connection and a reference to the receiver's inbox, so both must stay
    // where they are for as long as the sender raises events.
    Connection(OnlinePhone& from, OnlinePhone& to, Random& random) : to(to), random(random) {
        const int slot = from.Runner().Context().localSlot;
        RemoteShotSource& source = to.Runner().Remote().Inbox();
        // Shots and powers arrive in order, as the server sends them.
        from.Rules().ShotAccepted.Add([=, this, &source](const ShotCommand& shot) {
            // ShotAccepted is also raised for a shot that came from the other phone. Without the
            // check of the slot, it would be sent back to where it came from. The shot is copied,
            // because it is delivered later.
            if (shot.playerSlot == slot) Send(actions, [=, &source] { source.EnqueueShot(shot); });
        });
        from.Rules().PowerArmed.Add([=, this, &source](const PowerCommand& power) {
            if (power.playerSlot == slot) Send(actions, [=, &source] { source.EnqueuePower(power); });
        });
        // Frames, results and goals need no check of the slot, since these events are about local
        // shots. They go into the other queue and may therefore overtake their shot and one
        // another.
        from.Runner().Remote().LocalFrameCaptured.Add(
            [this, &source](const TurnFrame& frame) { Send(results, [=, &source] { source.EnqueueFrame(frame); }); });
        from.Runner().Remote().LocalTurnResolved.Add([this, &source](const TurnResult& result) {
            Send(results, [=, &source] { source.EnqueueTurnResult(result); });
        });
        from.Runner().Remote().LocalGoalReported.Add([this, &source](const TurnResult& goal, int scorer) {
            Send(results, [=, &source] { source.EnqueueGoal(goal, scorer); });
        });
    }

    bool Empty() const { return actions.empty() && results.empty(); }

    // Deliveries act on the receiver, so its world is the current one. Only the front of the
    // actions is looked at: a shot due at 0.2 behind one due at 0.4 waits until 0.4. A result due
    // at 0.1 passes both.
    void Step(float seconds) {
        World::Use here(to.world);
        now += seconds;
        while (!actions.empty() && actions.front().due <= now) {
            actions.front().deliver();
            actions.pop_front();
        }
        // The condition also delivers: for a message that is due, it runs the delivery and then
        // yields true, so the message is removed. One that isn't due yet stops at the comparison
        // and stays.
        std::erase_if(results, [&](Message& m) { return m.due <= now && (m.deliver(), true); });
    }

private:
    struct Message {
        // A time on the connection's own clock, which Step advances, not on that of a phone.
        double due;
        std::function<void()> deliver;
    };
    void Send(std::deque<Message>& queue, std::function<void()> deliver) {
        queue.push_back({now + random.Range(0.03f, 0.5f), std::move(deliver)});
    }

    OnlinePhone& to;
    Random& random;
    double now = 0;
    std::deque<Message> actions, results;
};

}  // namespace

class TwoPhones : public testing::TestWithParam<bool> {
protected:
    // The fixed seed repeats the same delays and shots in every run. The order of the members
    // matters: the connections keep a reference to the generator and read both phones when they
    // are built.
    Random random{7};
    OnlinePhone left{0, GetParam()}, right{1, GetParam()};
    Connection leftToRight{left, right, random}, rightToLeft{right, left, random};

    // The right phone gets longer frames and so runs ahead: 60 steps are 1 s on the left but 1.33
    // s on the right. The phones have to agree although their frames never match.
    void Step() {
        left.Step(1 / 60.0f);
        right.Step(1 / 45.0f);
        leftToRight.Step(1 / 60.0f);
        rightToLeft.Step(1 / 60.0f);
    }
    // Equal turns and shots don't suffice while a message is under way, since it could still
    // change one of the phones.
    bool Agree() {
        return left.AwaitsShot() && right.AwaitsShot() && left.Moment() == right.Moment() && leftToRight.Empty() &&
               rightToLeft.Empty();
    }
    void WaitForNextShot() {
        // Gives up after 2400 steps, which are 40 s for the left phone.
        for (int frame = 0; frame < 60 * 40 && !Agree(); ++frame) Step();
        for (int frame = 0; frame < 30; ++frame) Step();  // overlapping pieces move apart
        // The phones must still agree after the extra steps. A failed ASSERT leaves just this
        // function, so a test that loops has to look at HasFatalFailure.
        ASSERT_TRUE(Agree()) << left.State().turnIndex << " / " << right.State().turnIndex;
    }
    void ExpectSamePitch() {
        EXPECT_EQ(left.State().scores, right.State().scores);
        EXPECT_EQ(left.State().activeSlot, right.State().activeSlot);
        for (int slot : {0, 1}) EXPECT_EQ(left.Runner().Powers().Essence(slot), right.Runner().Powers().Essence(slot));
        // Number -1 is the ball.
        for (int id = -1; id < Phone::Pieces; ++id) {
            const Vec2 here = left.At(id), there = right.At(id);
            EXPECT_LT(Length(here - there), 0.001f) << "piece " << id << " in turn " << left.State().turnIndex;
        }
    }
    // Acts on the phone whose turn it is; the other one learns of the power and the shot through
    // its connection. Both phones must agree before the call, because the side to play is read
    // from the left one.
    void PlayShot() {
        OnlinePhone& player = left.State().activeSlot == 0 ? left : right;
        const int slot = player.State().activeSlot;
        if (player.State().IsBound(BestPlaced(player, slot))) return EndTurn();  // then every piece is bound
        {
            World::Use here(player.world);
            // Stops at the first piece whose power can be used, so a shot is preceded by one power
            // at most.
            for (int id = slot * 5; id < slot * 5 + 5; ++id)
                if (player.Runner().Powers().Use(id)) break;
        }
        const int required = player.Rules().RequiredShooter();
        // A required shooter leaves no choice. Otherwise the best piece is looked for again,
        // because the power just used may have changed the pitch.
        const int shooter = required >= 0 ? required : BestPlaced(player, slot);
        // From the shooter to the ball, turned a little to one side so that the shots differ.
        const Vec2 aim = player.At(-1) - player.At(shooter) + Vec2(0, random.Range(-0.3f, 0.3f));
        ASSERT_TRUE(player.Shoot(shooter, aim, random.Range(0.2f, 1.0f)));
    }
    void EndTurn() {  // as the server does when the time is up
        // The connections carry no message for a turn that is given up, so both phones are told
        // directly.
        for (OnlinePhone* phone : {&left, &right}) {
            World::Use here(phone->world);
            phone->Rules().ForfeitTurn();
        }
    }
    /// The piece whose shot through the ball points best at the goal.
    static int BestPlaced(const Phone& phone, int slot) {
        const Vec2 ball = phone.At(-1), goal(slot == 0 ? 10 : -10, 0);
        auto straightness = [&](int id) {
            // Straightness lies between -1 and 1, so -2 loses to every free piece. A bound piece
            // is returned only if all five are bound, which PlayShot relies on.
            if (phone.State().IsBound(id)) return -2.0f;
            // 1 means that piece, ball and goal are in line. With the ball at (2, 0) and the goal
            // at (10, 0), a piece at (0, 0) gets 1 and one at (4, 0) gets -1, as it would shoot
            // away from the goal.
            return glm::dot(glm::normalize(ball - phone.At(id)), glm::normalize(goal - ball));
        };
        int best = slot * 5;
        for (int id = best; id < slot * 5 + 5; ++id)
            if (straightness(id) > straightness(best)) best = id;
        return best;
    }
};

TEST_P(TwoPhones, ShowTheSameAfterEveryShot) {
    left.StartPlay();
    right.StartPlay();
    for (int shot = 0; shot < 150 && !HasFatalFailure(); ++shot) {
        WaitForNextShot();
        ExpectSamePitch();
        PlayShot();
        Step();
    }
}

TEST_P(TwoPhones, CountAGoalOnceAndKickOffAgain) {
    left.StartPlay();
    right.StartPlay();
    // Positions set by hand aren't sent, so both pitches are laid out alike. Piece 2, the ball and
    // the goal at x = 10 are in line for a shot along x.
    for (OnlinePhone* phone : {&left, &right}) {
        phone->ClearPitch({2});
        phone->Put(2, {7, 0});
        phone->PutBall({8, 0});
    }
    left.Shoot(2, {1, 0}, 0.7f);
    Step();
    WaitForNextShot();
    ExpectSamePitch();
    // The goal reaches the right phone as a report and again in the result of the turn, yet it
    // must count once.
    EXPECT_EQ(right.State().scores, (std::array{1, 0}));
    EXPECT_EQ(right.Runner().GoalScorerId(), 2);
}

TEST_P(TwoPhones, UntieTheBraidBeforeTheBonusShot) {
    left.StartPlay();
    right.StartPlay();
    constexpr int caster = 2, receiver = 3;
    // The test depends on how AllPowers deals out the powers: piece 2 gets number 2 * 3 % 10 + 1 =
    // 7.
    ASSERT_EQ(left.Piece(caster).Power(), PowerId::RattanWeave);
    for (OnlinePhone* phone : {&left, &right}) {
        phone->ClearPitch({caster, receiver});
        // The ball lies between the two pieces on one line, so a shot along x drives it from the
        // caster to the receiver.
        phone->Put(caster, {-4, 0});
        phone->Put(receiver, {2, 0});
        phone->PutBall({-3, 0});
    }
    {
        World::Use here(left.world);
        ASSERT_TRUE(left.Runner().Powers().Use(caster));
    }
    const auto braided = [](OnlinePhone& phone) {
        World::Use here(phone.world);
        return Scenes::FindFirst<PlantPowerEffect>() != nullptr;
    };
    WaitForNextShot();
    EXPECT_TRUE(braided(left) && braided(right));
    ASSERT_TRUE(left.Shoot(caster, {1, 0}, 1));
    Step();
    WaitForNextShot();
    EXPECT_EQ(right.State().rattanBonusPion, receiver);
    EXPECT_FALSE(braided(left) || braided(right));
}

INSTANTIATE_TEST_SUITE_P(RemoteShots, TwoPhones, testing::Bool(),
                         [](auto& info) { return info.param ? "ArePlayedBack" : "AreSimulated"; });

/// The server starts the second half when it knows the shot's result; this phone may still be showing the shot.
TEST(RemoteShots, EndBeforeTheSidesChangeEnds) {
    OnlinePhone phone(0, true);
    RemoteShotSource& source = phone.AwaitOtherPhone();
    World::Use here(phone.world);
    const Vec2 keeper = phone.At(0);
    source.EnqueueShot({.turnIndex = 2, .shotIndex = 1, .playerSlot = 1, .pionId = 7, .dirX = -1, .power = 0.2f});
    ASSERT_TRUE(phone.RunUntil([&] { return phone.Runner().Remote().PlaysShot(); }, 1));
    TurnResult result = phone.Arena().CaptureTurnResult(2, -1, -1);
    // The result must carry the number of the shot under way, or it wouldn't belong to it.
    result.shotIndex = 1;
    // The change of ends has to wait: the keeper stays where it is until the result has ended the
    // shot, and then its x changes sign.
    phone.Runner().Remote().PlayHalf(2);
    EXPECT_EQ(phone.At(0), keeper);
    source.EnqueueTurnResult(result);
    phone.Settle();
    EXPECT_EQ(phone.At(0), Vec2(-keeper.x, keeper.y));
}

/// The frames before a goal may get lost.
TEST(RemoteGoals, CountWhenTheShotIsGivenUp) {
    OnlinePhone phone(0, true);
    RemoteShotSource& source = phone.AwaitOtherPhone();
    World::Use here(phone.world);
    TurnResult goal;
    goal.turnIndex = 2;
    goal.shotIndex = goal.scoringSlot = 1;
    source.EnqueueGoal(goal, 7);  // arrives before its own shot
    phone.Run(0.5f);
    EXPECT_EQ(phone.State().scores[1], 0);
    source.EnqueueShot({.turnIndex = 2, .shotIndex = 1, .playerSlot = 1, .pionId = 7, .dirX = -1, .power = 0.2f});
    // The frames leave a gap. After half a second the playback is past 0.1 s but far from 5 s, so
    // the goal still has to wait.
    for (float t : {0.1f, 5.0f}) {
        TurnFrame frame = phone.Arena().CaptureFrame(2, t);
        frame.shotIndex = 1;
        source.EnqueueFrame(frame);
    }
    phone.Run(0.5f);
    EXPECT_EQ(phone.State().scores[1], 0) << "its frames come first";
    // Gives up the shot of turn 2 without the frame at 5 s. The goal that was held back must count
    // now rather than be lost with the shot.
    phone.Runner().Remote().TimeIsUp(2, true);
    phone.Run(0.5f);
    EXPECT_EQ(phone.State().scores[1], 1);
}

/// The result of a shot that was given up must not end the next shot.
TEST(RemoteResults, ThatComeTooLateAreDropped) {
    OnlinePhone phone(0, false);
    phone.StartPlay();
    World::Use here(phone.world);
    RemoteShotSource& source = phone.Runner().Remote().Inbox();
    // In turn 2 the late result comes after its shot was given up, in turn 4 during another shot.
    // Both shots have number 1, so only the turn tells them apart.
    for (int turn : {2, 4}) {
        phone.Rules().SyncTurn(turn, 1, 15, 60);
        ShotCommand shot{.turnIndex = turn, .shotIndex = 1, .playerSlot = 1, .pionId = 7, .dirX = 1, .power = 0.2f};
        source.EnqueueShot(shot);
        ASSERT_TRUE(phone.RunUntil([&] { return phone.Runner().Remote().PlaysShot(); }, 1));
        if (turn == 2) {
            phone.Runner().Remote().TimeIsUp(2, true);
            phone.Settle();
        }
        TurnResult late;
        late.turnIndex = 2;
        late.shotIndex = 1;
        // Piece 7 at x = 3 and z = 3. If the late result were applied, the piece would stand at
        // (3, 3), which the last check rules out.
        late.poses = {{7, 3, 0.3f, 3}};
        source.EnqueueTurnResult(late);
    }
    phone.Run(3);
    EXPECT_TRUE(phone.Runner().Remote().PlaysShot()) << "still waits for its own result";
    EXPECT_GT(Length(phone.At(7) - Vec2(3, 3)), 0.1f);
}

/// A phone that reconnects in turn 6; the server says where piece 7 is.
class Reconnect : public testing::Test {
protected:
    // Leaves the phone in the middle of the other side's shot in turn 2, so a restore has to deal
    // with a shot that is being shown.
    Reconnect() {
        phone.AwaitOtherPhone().EnqueueShot(
            {.turnIndex = 2, .shotIndex = 1, .playerSlot = 1, .pionId = 7, .dirX = -1, .power = 0.2f});
        phone.RunUntil([&] { return phone.Runner().Remote().PlaysShot(); }, 1);
    }
    static TurnResult Field(Vec2 place) {
        TurnResult field;
        field.turnIndex = 6;
        field.shotIndex = 1;
        field.poses = {{7, place.x, 0.3f, place.y}};
        return field;
    }
    void Restore(const std::string& phase, int active, int turn = 6) {
        World::Use here(phone.world);
        OnlineSyncMessage sync;
        sync.phase = phase;
        sync.turn_index = turn;
        // Becomes 1 while a shot resolves and 0 while the side aims. Field uses shot 1 as well, so
        // its result belongs to the resolving shot.
        sync.shot_index = phase == "resolving";
        sync.active = active;
        sync.scores = {1, 2};
        sync.match_time = sync.turn_time = 10;
        sync.last_result = ToJson(Field({3, 3}));
        sync.half = 2;
        phone.Runner().Remote().Restore(sync);
    }
    void ExpectPiece7At(Vec2 place) { EXPECT_LT(Length(phone.At(7) - place), 0.01f); }

    OnlinePhone phone{0, true};
};

TEST_F(Reconnect, ShowsWhatTheServerHas) {
    const Vec2 keeper = phone.At(0);
    Restore("aiming", 0);
    EXPECT_EQ(phone.Moment(), std::pair(6, 0));
    EXPECT_TRUE(phone.Aims());
    EXPECT_EQ(phone.State().scores, (std::array{1, 2}));
    ExpectPiece7At({3, 3});
    phone.Run(1);
    // The restored field names piece 7 alone, so the keeper's new place follows from the second
    // half.
    EXPECT_LT(Length(phone.At(0) - Vec2(-keeper.x, keeper.y)), 0.01f) << "they changed ends meanwhile";
    EXPECT_TRUE(phone.Shoot(2, {1, 0}, 0.3f));
}

TEST_F(Reconnect, FollowsAShotThatBeganWithoutIt) {
    Restore("resolving", 1);
    ExpectPiece7At({3, 3});
    // No shot was ever announced to this phone, so the result alone must place the piece.
    phone.Runner().Remote().Inbox().EnqueueTurnResult(Field({1, 2}));
    phone.Step();
    ExpectPiece7At({1, 2});
}

/// The phone used a power too late. The server's correction arrives during the other side's shot.
TEST_F(Reconnect, TakesTheServersEssenceDuringAShotThatItShows) {
    World::Use here(phone.world);
    phone.Rules().State().moabiWalls[0] = MoabiWallSnapshot{};
    // Turn 2 and shot 1 are what the phone is showing, so the playback goes on. The message has no
    // wall, so the phone's own disappears, and the energy of 70 replaces its essence.
    phone.Runner().Remote().Restore({.shot_index = 1,
                                     .progressionReady = true,
                                     .powers = {{.pionId = 0, .energy = 70}},
                                     .phase = "resolving",
                                     .turn_index = 2,
                                     .active = 1});
    EXPECT_TRUE(phone.Runner().Remote().PlaysShot());
    EXPECT_FALSE(phone.State().HasMoabiWall(0));
    EXPECT_EQ(phone.Runner().Powers().Essence(0), 70);
}

TEST_F(Reconnect, KeepsItsOwnShotWhileItIsUnderWay) {
    Restore("aiming", 0);
    ASSERT_TRUE(phone.Shoot(2, {1, 0}, 0.3f));
    // A place that differs from the server's (3, 3) shows whether the restore moved the piece.
    phone.Put(7, {5, 0});
    Restore("resolving", 0);
    ExpectPiece7At({5, 0});
    phone.Settle();
    // The phone's own shot is over by now, so the same message takes effect and the server's
    // positions replace its own.
    Restore("resolving", 0);  // the server hasn't received its result
    ExpectPiece7At({3, 3});
}

}  // namespace Vorlane::Match::Runtime
