/*
 * Plays powers in a simulated match and checks what they do to pieces, ball, score and turn order.
 * Begin builds a new phone whose only power sits on Caster; the test then places pieces and ball,
 * arms the power, shoots or gives the turn away, and lets the simulation run before reading the
 * result. Slot 0 plays towards positive x, so Ahead is its way to the goal and Back is that of
 * slot 1. As an argument of At and Gap, -1 means the ball. Code that arms a power or searches the
 * scene first makes the phone's world current with World::Use.
 */
#include "base/Random.h"
#include "engine/Renderers.h"
#include "engine/Time.h"
#include "match/AiBoard.h"
#include "match/PowerGeometry.h"
#include "match_scene/BallDissolve.h"
#include "match_scene/BambooThrow.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/SmoothMotion.h"

namespace Vorlane::Match::Runtime {

static constexpr Vec2 Ahead{1, 0}, Back{-1, 0};

/// Piece 2 of slot 0 carries the tested power; piece 7 is its target.
class PowersOnPitch : public testing::Test {
protected:
    // May run several times in one test: each call replaces the phone and reseeds the random
    // numbers, so the rounds start alike. The counters below are not reset, so a test that checks
    // their total must begin only once.
    void Begin(PowerId power) {
        std::array<PowerId, Phone::Pieces> powers{};
        powers[Caster] = power;
        Random::SeedShared(1);  // fixed seed: stone walls are placed at random
        phone = std::make_unique<Phone>(Phone::Setup{.powers = powers});
        phone->StartPlay();
        phone->ClearPitch({Caster, Ally, Victim});
        phone->Runner().Shot().PowerCountered.Add([this](const PowerCounter& counter) {
            ++counters;
            lastCounter = counter.power;
        });
    }
    // Returns whether the power was accepted, so tests also use a false result to check when
    // arming must be refused.
    bool Arm() {
        World::Use here(phone->world);
        return phone->Runner().Powers().Use(Caster);
    }
    // Measures between positions, not between edges: a piece that just touches the ball is still
    // about 0.9 away from it.
    float Gap(int a, int b) const { return Length(phone->At(a) - phone->At(b)); }

    static constexpr int Caster = 2, Ally = 3, Victim = 7;
    std::unique_ptr<Phone> phone;
    int counters = 0;
    PowerId lastCounter = PowerId::None;
};

TEST_F(PowersOnPitch, CostEssenceAndRest) {
    Begin(PowerId::MoabiWall);
    MatchRunner& runner = phone->Runner();
    EXPECT_TRUE(Arm());
    // Both sides start with 100, so arming the wall has cost slot 0 70, while slot 1 has paid
    // nothing.
    EXPECT_EQ(runner.Powers().Essence(0), 30);
    EXPECT_EQ(runner.Powers().Essence(1), 100);
    EXPECT_FALSE(Arm());
    EXPECT_EQ(runner.Powers().Cooldown(Caster), 4);
    EXPECT_EQ(runner.Powers().Cooldown(Ally), 1) << "one power a turn, whoever carries it";
    phone->GiveTurnTo(1);
    EXPECT_EQ(runner.Powers().Cooldown(Caster), 3);

    // Actions are paid once, even if their result arrives again.
    TurnResult result;
    result.turnIndex = phone->State().turnIndex;
    result.actions = {{MatchAction::Interception, Ally, Victim}, {MatchAction::Save, Ally, Victim}};
    runner.Powers().Credit(result);
    // The turn and shot are the same as in the first call, so this one must add nothing.
    runner.Powers().Credit(result);
    EXPECT_EQ(runner.Powers().Essence(0), 55);
    // Another shot index makes the same two actions a new result, which is paid again. With the
    // final rush they bring 32, from 55 to 87.
    result.shotIndex = 1;
    result.finalRush = true;
    runner.Powers().Credit(result);
    EXPECT_EQ(runner.Powers().Essence(0), 87);
}

TEST_F(PowersOnPitch, WaitUntilTheirSideMayAct) {
    Begin(PowerId::Eruption);
    bool may = false;
    // Captures the flag by reference, so setting it below changes the answer without installing a
    // new function.
    phone->lead->mayAct = [&](int) { return may; };
    EXPECT_FALSE(Arm());
    // A refused arming must cost nothing.
    EXPECT_EQ(phone->Runner().Powers().Essence(0), 100);
    may = true;
    EXPECT_TRUE(Arm());
}

/// The price comes from the rules, not from the other phone's message.
TEST_F(PowersOnPitch, CostTheSameWhenTheOtherPhoneArmsThem) {
    Begin(PowerId::Eruption);
    // Hands the command straight to the rules, as a message from the other phone would arrive,
    // without passing through Use. The command carries no price, so the rules have to find it
    // themselves.
    const auto relay = [this] {
        World::Use here(phone->world);
        PowerRejection rejection;
        return phone->Rules().TryArmPower(
            {.turnIndex = phone->State().turnIndex, .playerSlot = 0, .pionId = Caster, .power = PowerId::Eruption},
            rejection);
    };
    // One round takes four turn changes. The second attempt falls in the middle, when the caster
    // is still resting; after the other two it may arm again. By the third round it has rested
    // just as long as before the second, so only the lack of essence can refuse it.
    for (bool affordable : {true, true, false}) {
        EXPECT_EQ(relay(), affordable) << phone->Runner().Powers().Essence(0);
        phone->GiveTurnTo(1);
        phone->GiveTurnTo(0);
        EXPECT_FALSE(relay()) << "its caster rests, or can't pay";
        phone->GiveTurnTo(1);
        phone->GiveTurnTo(0);
    }
}

TEST_F(PowersOnPitch, RootsBindOpponentsInTheOwnHalf) {
    Begin(PowerId::Roots);
    EXPECT_FALSE(Arm()) << "nobody to bind";
    phone->Put(Victim, {-3, 2});
    EXPECT_TRUE(Arm());
    phone->GiveTurnTo(1);
    // The binding holds for single pieces, not for the side: piece 7 lies in slot 0's half and
    // can't shoot, while its team-mate 8 can.
    EXPECT_FALSE(phone->Shoot(Victim, Ahead, 0.3f));
    EXPECT_TRUE(phone->Shoot(8, Ahead, 0.3f));
}

TEST_F(PowersOnPitch, EruptionMakesEvenASoftShotAShot) {
    Begin(PowerId::Eruption);
    phone->Put(Caster, {-4, 0});
    phone->PutBall({-3, 0});
    // The ally lies in the ball's path, where a shot this soft would normally end as a received
    // pass.
    phone->Put(Ally, {-1, 0});
    ASSERT_TRUE(Arm());
    EXPECT_TRUE(phone->Runner().Powers().RidesOnShot(Caster));
    phone->Shoot(Caster, Ahead, 0.4f);
    EXPECT_FALSE(phone->Settle().passReceived);
}

TEST_F(PowersOnPitch, EruptionSendsTheBallOffFaster) {
    // Returns the speed at which the ball leaves the shooter. Each call begins a new match, so the
    // two sides of a ratio don't influence each other, whichever is computed first.
    const auto leaving = [this](bool erupts, int shooter, float gap, float power) {
        Begin(PowerId::Eruption);
        // Piece and ball touch at a distance of 0.9. With the ball at -8 and a gap of 0.3, the
        // shooter starts at -9.2.
        phone->Put(shooter, {-8.9f - gap, 3});
        phone->PutBall({-8, 3});
        phone->Put(shooter == Ally ? Caster : Ally, {0, -3});
        phone->Run(0.2f);
        // Arms only if the shot is to erupt; otherwise the left side is already true and Arm is
        // not called.
        EXPECT_TRUE(!erupts || Arm());
        phone->Shoot(shooter, Ahead, power);
        phone->RunUntil([&] { return phone->Ball().IsMoving(1); }, 1);
        phone->Step(Time::FixedStep);
        // Adds back the speed lost to braking in one step. Both shots lose the same amount, which
        // would distort their ratio: 3.2 to 2 is 1.6, but 3.1 to 1.9 is already 1.63, outside the
        // tolerance.
        return Length(phone->Ball().Body()->Velocity()) + phone->Ball().EffectiveDeceleration() * Time::FixedStep;
    };
    for (float gap : {0.3f, 0.01f, -0.002f})  // at the last gap, the piece already touches the ball
        for (float power : {0.15f, 0.4f})
            EXPECT_NEAR(leaving(true, Caster, gap, power) / leaving(false, Caster, gap, power), 1.6f, 0.01f)
                << power << " from " << gap;
    // Compared exactly: an armed power that waits for the caster must not change a team-mate's
    // shot at all.
    EXPECT_EQ(leaving(true, Ally, 0.3f, 0.4f), leaving(false, Ally, 0.3f, 0.4f)) << "the caster's shot alone";
    const float hardest = leaving(true, Caster, 0.3f, 1);
    // At full power the boost ends at the ball's top speed. The phone is still the one from the
    // last call, so the limit belongs to the same match.
    EXPECT_NEAR(hardest, phone->Ball().EffectiveMaxSpeed(), 0.01f);
}

/// The ball bounces off the border and hits the caster again.
TEST_F(PowersOnPitch, EruptionIsSpentWithTheFirstTouch) {
    Begin(PowerId::Eruption);
    phone->Put(Caster, {0, 2});
    phone->PutBall({0, 3});
    ASSERT_TRUE(Arm());
    phone->Shoot(Caster, {0, 1}, 0.3f);
    const auto speed = [this] { return phone->Ball().Body()->Velocity().z; };
    // The shot goes towards positive z, so a negative speed means that the ball has come back from
    // the border.
    ASSERT_TRUE(phone->RunUntil([&] { return speed() < 0; }, 2));
    World::Use here(phone->world);
    // The boost is a factor, and 1 leaves the speed unchanged: the first touch has used up the
    // eruption.
    EXPECT_EQ(phone->Runner().Shot().TakeBoost(phone->Piece(Caster)), 1);
}

TEST_F(PowersOnPitch, ThatRideOnAShotWaitForTheirCastersOwn) {
    for (PowerId power : {PowerId::Eruption, PowerId::RockSphere}) {
        Begin(power);
        phone->Put(Ally, {-4, 0});
        phone->PutBall({-3, 0});
        phone->Put(Caster, {0, 0});
        ASSERT_TRUE(Arm());
        phone->Shoot(Ally, Ahead, 0.4f);
        // The pass has to arrive, since the caster takes the next shot in the same turn.
        ASSERT_TRUE(phone->Settle().passReceived);
        EXPECT_TRUE(phone->Runner().Powers().RidesOnShot(Caster));
        ASSERT_TRUE(phone->Shoot(Caster, Ahead, 0.4f));
        // The power leaves the waiting state as soon as the caster shoots, before the piece has
        // reached the ball.
        EXPECT_FALSE(phone->Runner().Powers().RidesOnShot(Caster));
        phone->Run(0.2f);
        EXPECT_EQ(phone->Ball().RockSphereActive(), power == PowerId::RockSphere);
        EXPECT_FALSE(phone->Settle().passReceived);
    }
}

/// In front of both goals, with the ball anywhere between the trapped piece and the goal line.
TEST_F(PowersOnPitch, RockPrisonScoresNoGoal) {
    // A side of -1 mirrors both coordinates through the centre, so each case is played in front of
    // both goals.
    for (float side : {1.0f, -1.0f})
        for (Vec2 cell : {Vec2(8.2f, 0), Vec2(8.6f, 1.2f), Vec2(7.95f, -0.4f)})
            for (float degrees : {0, 25, -50}) {
                // Exactly one unit from the prisoner, so inside the ring that is about to rise:
                // for the first cell at 0 degrees, 8.2 becomes 9.2.
                const Vec2 ball = cell + Vec2(std::cos(degrees * DegToRad), std::sin(degrees * DegToRad));
                Begin(PowerId::RockPrison);
                phone->Put(Victim, side * cell);
                phone->Put(Caster, side * (cell - Vec2(1.7f, 0)));
                phone->PutBall(side * ball);
                ASSERT_TRUE(Arm());
                phone->Run(0.5f);
                SCOPED_TRACE(testing::Message() << side * cell.x << " at " << degrees);
                EXPECT_EQ(phone->State().scores, (std::array{0, 0}));
                // The ball began at a distance of 1, so the ring must have moved it out, and the
                // score above shows that this didn't push it into the goal.
                EXPECT_GT(Gap(Victim, -1), 1.5f) << "nor is it shut in";
            }
}

/// A wall rises under the ball, right in front of a goal.
TEST_F(PowersOnPitch, StoneFieldScoresNoGoal) {
    PowerCommand field{.pionId = Caster,
                       .power = PowerId::StoneField,
                       .stoneHalfX = 10,  // the largest allowed value
                       .stoneHalfZ = 6,
                       .stoneDiameter = 1};
    AiPoint wall;
    // Tries one seed after another until the fourth wall lies at x 8.25 or beyond. The match below
    // gets the same command except for its turn, so the wall rises there too.
    while (wall.x < 8.25f || wall.z > 1.6f) {
        ++field.stoneSeed;
        wall = StoneFieldGeometry::Centres(field, StoneFieldGeometry::OpponentTurns())[3];
    }
    Begin(PowerId::StoneField);
    phone->PutBall({wall.x + 0.1f, 1});
    World::Use here(phone->world);
    field.turnIndex = phone->State().turnIndex;
    PowerRejection rejection;
    // Arms through the rules because Arm only names the caster and couldn't pass on the seed found
    // above.
    ASSERT_TRUE(phone->Rules().TryArmPower(field, rejection));
    // The walls rise when the opponents' turn begins, not when the power is armed.
    phone->GiveTurnTo(1);
    phone->Run(0.5f);
    EXPECT_EQ(phone->State().scores, (std::array{0, 0}));
    EXPECT_GT(Length(phone->At(-1) - Vec2(wall.x + 0.1f, 1)), 0.3f) << "it has made way";
}

/// This phone has started the turn for one side, but the server gives it to the other.
TEST_F(PowersOnPitch, StonesOfAMistakenTurnHaveMovedNobody) {
    Begin(PowerId::StoneField);
    ASSERT_TRUE(Arm());
    const AiPoint wall =
        StoneFieldGeometry::Centres(phone->State().stoneFields[0], StoneFieldGeometry::OpponentTurns())[0];
    // Only 0.1 beside the centre of the first wall, so the piece has to make way when the wall
    // rises.
    const Vec2 place{wall.x + 0.1f, wall.z};
    phone->Put(Victim, place);
    phone->GiveTurnTo(1);
    EXPECT_NE(phone->At(Victim), place);
    phone->Step();
    // The piece's real position has already jumped, but the drawn one must follow gradually: after
    // one step it is still within 0.1 of the old place.
    const Vec3 seen = SmoothMotion::VisiblePosition(phone->Piece(Victim).Object());
    EXPECT_LT(Length(Vec2(seen.x, seen.z) - place), 0.1f) << "it slides";
    World::Use here(phone->world);
    // Assigns the current turn to slot 0 after all. The walls belong to a turn that never was, so
    // the piece must be back exactly where it stood.
    phone->Rules().SyncTurn(phone->State().turnIndex, 0, 15, 60);
    EXPECT_EQ(phone->At(Victim), place);
}

TEST_F(PowersOnPitch, RockPrisonShutsAnOpponentInAndOthersOut) {
    Begin(PowerId::RockPrison);
    phone->Put(Victim, {-3, 2});
    // 1.1 from the victim, and the ball is 0.8 away: both are inside the coming ring and have to
    // be moved out.
    phone->Put(Ally, {-3, 0.9f});
    phone->PutBall({-3, 2.8f});
    ASSERT_TRUE(Arm());
    EXPECT_GT(Gap(Victim, Ally), 1.5f);
    EXPECT_GT(Gap(Victim, -1), 1.5f) << "nor the ball with the prisoner";
    AiBoard board;
    // The computer player must see the ring as well, so it is added to the board as pieces.
    phone->Runner().Powers().AddObstacles(board);
    EXPECT_FALSE(board.pieces.empty());

    phone->GiveTurnTo(1);
    const Vec2 cell = phone->At(Victim);
    phone->Shoot(Victim, Ahead, 1);
    phone->Settle();
    EXPECT_LT(Length(phone->At(Victim) - cell), 2) << "the rocks are solid";
}

/// Even if stone walls rise beside the ring, or bamboo throws other pieces.
TEST_F(PowersOnPitch, RockPrisonKeepsItsPrisoner) {
    for (int seed = 1; seed <= 30; ++seed) {
        Begin(PowerId::RockPrison);
        // Shifts the cell by 0.3 with each seed, from x -4.7 to 4, so that the ring meets the
        // walls in many different places.
        phone->Put(Victim, {-5 + 0.3f * float(seed), 2.5f});
        phone->Put(Caster, {-5 + 0.3f * float(seed), 0});
        ASSERT_TRUE(Arm());
        const Vec2 cell = phone->At(Victim);
        World::Use here(phone->world);
        MatchState& state = phone->Rules().State();
        // Written straight into the state, since the phone was set up with the prison as its only
        // power.
        state.stoneFields[0] = {
            .power = PowerId::StoneField, .stoneSeed = seed, .stoneHalfX = 10, .stoneHalfZ = 6, .stoneDiameter = 1.2f};
        state.stoneOpponentTurnsLeft[0] = StoneFieldGeometry::OpponentTurns();
        phone->GiveTurnTo(1);
        // Compared exactly: rising walls push other pieces aside, but not the prisoner.
        EXPECT_EQ(phone->At(Victim), cell) << seed;
        phone->Shoot(Victim, Ahead, 1);
        phone->Settle();
        EXPECT_LT(Length(phone->At(Victim) - cell), 1) << seed;
        EXPECT_TRUE(BambooThrow::Targets(&phone->Arena(), &phone->Piece(Caster)).empty()) << seed;
    }
}

TEST_F(PowersOnPitch, RockPrisonInACornerLeavesTheBallOnTheGrass) {
    Begin(PowerId::RockPrison);
    phone->Put(Victim, {-8.7f, 4.6f});
    phone->Put(Caster, {-8.6f, 2.3f});
    // About 0.92 from the victim and deep in the corner. The ring can't push the ball straight
    // outwards, where the pitch ends, and has to find a place on the grass.
    phone->PutBall({-9.4f, 5.2f});
    ASSERT_TRUE(Arm());
    EXPECT_TRUE(phone->Arena().Inside(phone->Ball().Object().Position(), phone->Ball().Radius()));
    EXPECT_GT(Gap(Victim, -1), 1.8f);
}

TEST_F(PowersOnPitch, StoneFieldParriesTheOpponentsBall) {
    Begin(PowerId::StoneField);
    phone->Put(Caster, {-6, 1});
    ASSERT_TRUE(Arm());
    phone->GiveTurnTo(1);
    phone->PutBall({-4.6f, 1});
    phone->Put(Victim, {-3.7f, 1});
    phone->Shoot(Victim, Back, 0.6f);
    const TurnResult result = phone->Settle();
    // The stones stop the ball, but the save is credited to the caster as if it had parried the
    // shot itself.
    EXPECT_EQ(result.actions, (std::vector<MatchAction>{{MatchAction::Save, Caster, Victim}}));
    EXPECT_EQ(lastCounter, PowerId::StoneField);
    EXPECT_EQ(counters, 1);
    EXPECT_LT(Gap(Caster, -1), 1.2f) << "the ball stopped where it was parried";
}

TEST_F(PowersOnPitch, RockSphereRollsThroughPieces) {
    Begin(PowerId::RockSphere);
    phone->Put(Caster, {2, 0});
    phone->PutBall({3, 0});
    // In the ball's straight path to the goal, so the goal counted below is only possible if the
    // ball gets past this piece.
    phone->Put(Victim, {5, 0});
    ASSERT_TRUE(Arm());
    phone->Shoot(Caster, Ahead, 1);
    phone->Settle();
    EXPECT_EQ(phone->State().scores[0], 1);
}

/// Near round corners and the walls beside the goals.
TEST_F(PowersOnPitch, RockPrisonThrowsNobodyOffThePitch) {
    for (Vec2 cell : {Vec2(8.2f, 4.2f), Vec2(8.9f, 2.6f), Vec2(-8.2f, -4.2f)}) {
        Begin(PowerId::RockPrison);
        phone->Put(4, {0, -5.4f});
        phone->Put(9, {0, 5.4f});
        phone->Put(Caster, cell - glm::normalize(cell) * 3.0f);
        phone->Put(Victim, cell);
        // Lies on the outer side of the victim, towards the border: for the first cell at about
        // (9.13, 4.68). The ring has to move it where there is hardly any room.
        phone->Put(Ally, cell + glm::normalize(cell) * 1.05f);
        ASSERT_TRUE(Arm());
        const Vec2 thrown = phone->At(Ally);
        phone->Run(1);
        // A piece thrown into a wall would be pushed out by the physics in the following second,
        // so standing still shows that its new place was free.
        EXPECT_LT(Length(phone->At(Ally) - thrown), 0.05f) << "no wall pushed it";
        EXPECT_LE(std::abs(thrown.x), 9.5f);
    }
}

/// The kick-off place, to which a trapped ball goes back, lies inside the ring.
TEST_F(PowersOnPitch, RockPrisonKeepsOutABallThatIsPutBack) {
    Begin(PowerId::RockPrison);
    // About 0.92 from the centre, so the ring covers the kick-off place.
    phone->Put(Victim, {0.9f, 0.2f});
    ASSERT_TRUE(Arm());
    phone->PutBall({-9.69f, 5.69f});
    phone->Put(8, {-8.705f, 5.426f});
    phone->Put(9, {-9.426f, 4.705f});
    phone->Run(0.1f);
    World::Use here(phone->world);
    // Passes the limit itself as the number of trapped shots, so the ball is put back at once and
    // not only after several real shots.
    phone->Runner().CheckTrappedBall({.trappedShots = phone->Runner().trappedBallTurns});
    phone->Run(2);
    EXPECT_GT(Gap(Victim, -1), phone->State().rockPrison.prisonRadius);
    // The ball lay more than 11 from the centre, so it has been put back near the kick-off place,
    // yet outside the ring.
    EXPECT_LT(Length(phone->At(-1)), 3);
}

TEST_F(PowersOnPitch, RockPrisonEndsWhenTheSidesChangeEnds) {
    Begin(PowerId::RockPrison);
    phone->Put(Victim, {-3, 2});
    ASSERT_TRUE(Arm());
    World::Use here(phone->world);
    phone->Runner().ChangeEnds();
    AiBoard board;
    phone->Runner().Powers().AddObstacles(board);
    // The same query finds obstacles while a ring stands, so an empty board means that the prison
    // is gone.
    EXPECT_TRUE(board.pieces.empty());
}

/// Cast while the ball reappears somewhere else.
TEST_F(PowersOnPitch, RockSphereWrapsTheBallAlone) {
    Begin(PowerId::RockSphere);
    phone->PutBall({4, 0});
    phone->Step();
    ASSERT_TRUE(Arm());
    phone->Run(1);
    World::Use here(phone->world);
    const auto plates = Scenes::Find("Sphère de roche")->GetAllInChildren<MeshRenderer>();
    ASSERT_FALSE(plates.empty());
    // Checks each plate by itself, since a single one left at the ball's former place would be
    // enough to look wrong.
    for (const MeshRenderer* plate : plates)
        EXPECT_LT(Distance(plate->WorldBounds().centre, phone->Ball().Object().Position()), 2 * phone->Ball().Radius());
}

TEST_F(PowersOnPitch, RockSphereLeavesTheBallToATeamMatesShot) {
    Begin(PowerId::RockSphere);
    phone->Put(Caster, {-4, 3});
    phone->Put(Ally, {-2, 0});
    phone->PutBall({0, 0});
    phone->Put(Victim, {4, -4});
    ASSERT_TRUE(Arm());
    phone->Run(1);
    const auto wrapped = [this] {
        World::Use here(phone->world);
        return Scenes::Find("Sphère de roche") != nullptr;
    };
    EXPECT_TRUE(wrapped()) << "a warning until the shot";
    ASSERT_TRUE(phone->Shoot(Ally, Ahead, 0.4f));
    phone->Run(0.4f);
    // The turn must still be running, so that the sphere has vanished because of the team-mate's
    // shot and not because the turn ended.
    ASSERT_EQ(phone->State().phase, MatchPhase::Resolving);
    EXPECT_FALSE(wrapped());
}

TEST_F(PowersOnPitch, RockSphereStaysWithABallThatIsPutBack) {
    Begin(PowerId::RockSphere);
    phone->PutBall({-9, 5});
    World::Use here(phone->world);
    // Starts moving the ball to the kick-off place, so the power is armed while the ball is on its
    // way.
    BallDissolve::Play(phone->Runner(), phone->Ball(), phone->Arena().BallKickoffPosition());
    ASSERT_TRUE(Arm());
    phone->Run(3);
    phone->Put(Caster, {-1, 0});
    ASSERT_TRUE(phone->Shoot(Caster, Ahead, 1));
    EXPECT_TRUE(phone->RunUntil([&] { return phone->Ball().RockSphereActive(); }, 1));
}

TEST_F(PowersOnPitch, SanctuaryShieldsTheChosenAllyOnce) {
    Begin(PowerId::ForestSanctuary);
    {
        World::Use here(phone->world);
        // This power needs a target, so it is armed in two steps: BeginChoice opens the choice and
        // Choose ends it. A chooser of -1 means that no choice is open.
        EXPECT_TRUE(phone->Runner().Powers().BeginChoice(Caster));
        EXPECT_TRUE(phone->Runner().Powers().Choose(phone->Piece(Ally)));
        EXPECT_EQ(phone->Runner().Powers().Chooser(), -1);
    }
    phone->Put(Caster, {-6, -3});
    // The first shot breaks the shield and counts as a save. The second meets the ally without it
    // and is a plain interception, so the counter stays at 1.
    for (int shot : {1, 2}) {
        phone->GiveTurnTo(1);
        phone->Put(Ally, {-6, 1});
        phone->PutBall({-4, 1});
        phone->Put(Victim, {-3, 1});
        phone->Shoot(Victim, Back, 0.6f);
        const TurnResult result = phone->Settle();
        ASSERT_EQ(result.actions.size(), 1u);
        EXPECT_EQ(result.actions[0].kind, shot == 1 ? MatchAction::Save : MatchAction::Interception);
        EXPECT_EQ(result.sanctuaryBrokenMask, shot == 1 ? 1 : 0);
        EXPECT_EQ(counters, 1);
    }
}

TEST_F(PowersOnPitch, RattanWeaveCarriesAHardPass) {
    Begin(PowerId::RattanWeave);
    phone->Put(Caster, {-4, 0});
    phone->PutBall({-3, 0});
    phone->Put(Ally, {2, 0});
    ASSERT_TRUE(Arm());
    EXPECT_FALSE(phone->Shoot(Ally, Ahead, 0.5f)) << "only the caster may shoot now";
    phone->Shoot(Caster, Ahead, 1);
    EXPECT_EQ(phone->Settle().rattanReceiver, Ally);
    EXPECT_EQ(phone->State().rattanBonusPion, Ally);
    // The bonus belongs to the receiver alone: before the pass only the caster could shoot, now
    // only the ally can.
    EXPECT_FALSE(phone->Shoot(Caster, Ahead, 0.5f));
    EXPECT_TRUE(phone->Shoot(Ally, Ahead, 0.5f));
}

TEST_F(PowersOnPitch, MoabiWallStopsTheBallAtItsLine) {
    Begin(PowerId::MoabiWall);
    ASSERT_TRUE(Arm());
    phone->GiveTurnTo(1);
    phone->Put(Victim, {1, 0});
    phone->PutBall({0, 0});
    phone->Shoot(Victim, Back, 0.9f);
    const TurnResult result = phone->Settle();
    EXPECT_EQ(result.moabiTriggeredMask, 1);
    EXPECT_EQ(result.actions, (std::vector<MatchAction>{{MatchAction::Save, Caster, Victim}}));
    EXPECT_NEAR(phone->At(-1).x, -10 / 3.0f, 0.05f);
    // The wall is used up by the first ball it stops.
    EXPECT_FALSE(phone->State().HasMoabiWall(0));
    World::Use here(phone->world);
    for (const Collider* near : Physics::OverlapSphere(phone->Ball().Object().Position(), 2))
        EXPECT_NE(near->Object().name, "Racine solide") << "it would be in the way of the next turn's stones";
}

/// Piece 8 hits its team-mate, which lies against the ball and pushes it.
TEST_F(PowersOnPitch, MoabiWallStopsABallPushedByAThirdPiece) {
    // At 0.9 the piece just touches the ball, at 0.92 there is a gap of 0.02: the wall must notice
    // the push in both cases.
    for (float between : {0.9f, 0.92f}) {
        Begin(PowerId::MoabiWall);
        ASSERT_TRUE(Arm());
        phone->GiveTurnTo(1);
        phone->PutBall({0, 0});
        phone->Put(Victim, {between, 0});
        phone->Put(8, {2.5f, 0});
        phone->Run(0.5f);
        phone->Shoot(8, Back, 1);
        EXPECT_EQ(phone->Settle().moabiTriggeredMask, 1) << between;
    }
}

TEST_F(PowersOnPitch, BambooBurstThrowsOpponentsBack) {
    Begin(PowerId::BambooBurst);
    phone->Put(Caster, {0, 1});
    phone->Put(Victim, {6, 1});
    EXPECT_FALSE(Arm()) << "nobody near enough";
    phone->Put(Victim, {1.2f, 1});
    ASSERT_TRUE(Arm());
    // The victim stood 1.2 away, so the burst has moved it by at least 2.2.
    EXPECT_GE(Gap(Caster, Victim), 3.4f);
}

TEST_F(PowersOnPitch, FernVeilLeadsThroughOpponents) {
    Begin(PowerId::FernVeil);
    phone->Put(Caster, {-4, 0});
    phone->Put(Victim, {-2, 0});
    phone->PutBall({0, 0});
    ASSERT_TRUE(Arm());
    phone->Shoot(Caster, Ahead, 0.8f);
    EXPECT_TRUE(phone->Runner().Shot().VeilIsUp());
    const TurnResult result = phone->Settle();
    EXPECT_FALSE(result.HasFoul());
    EXPECT_TRUE(result.ballMovedEnough || phone->State().scores[0] > 0);
    // Compared exactly, because the caster must pass through the opponent without nudging it.
    EXPECT_EQ(phone->At(Victim), Vec2(-2, 0));
    // Collisions between the two must be back after the shot, or they would go on passing through
    // each other in later turns.
    EXPECT_FALSE(Physics::Ignored(*phone->Piece(Caster).Get<Collider>(), *phone->Piece(Victim).Get<Collider>()));
}

}  // namespace Vorlane::Match::Runtime
