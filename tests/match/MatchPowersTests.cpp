/*
 * Plays short matches through the simulation and checks what powers do to prices, clocks, targets,
 * ratings and later turns. Most tests build a PowerCommand with match.Power or CommandFor, then
 * give it to Arm to read the rejection, or to Cast to play on with its effect. Turn numbers carry
 * the meaning: after the kick-off, turn 1 belongs to slot 0 with pieces 0 to 4 and turn 2 to slot
 * 1 with pieces 5 to 9, alternating until a foul or goal changes the order.
 */
#include <limits>

#include "SimulationFixture.h"

namespace Vorlane::Match {
namespace {

constexpr float NotANumber = std::numeric_limits<float>::quiet_NaN();
constexpr PowerId Unknown{99};

TEST(PowerPrices, FollowThePowerAndItsTurns) {
    using enum PowerId;
    const std::pair<PowerId, int> prices[] = {{Roots, 60},       {Eruption, 40},   {RockPrison, 50},
                                              {StoneField, 60},  {RockSphere, 70}, {ForestSanctuary, 60},
                                              {RattanWeave, 60}, {MoabiWall, 70},  {BambooBurst, 50},
                                              {FernVeil, 40},    {None, 0},        {Unknown, 0}};
    for (auto [power, points] : prices) EXPECT_EQ(PionPower::For(power).EnergyCost(), points) << int(power);
    EXPECT_EQ(PowerEssenceCosts::Units(Eruption, 3), 6);
    EXPECT_EQ(PowerEssenceCosts::Units(StoneField, 9), 6);
    EXPECT_EQ(PowerEssenceCosts::Calculate(0, 0, 0, 0), 3);
    EXPECT_EQ(PowerEssenceCosts::Calculate(3, 2, 5, 10), 10);

    int left = 0;
    EXPECT_TRUE(PowerEssenceCosts::TrySpend(MoabiWall, 150, left));
    EXPECT_EQ(left, 30);
    // FernVeil costs 40, so 39 is one short. The refused call still writes left, here the whole
    // budget, so the returned value alone tells whether anything was paid.
    EXPECT_FALSE(PowerEssenceCosts::TrySpend(FernVeil, 39, left));
    EXPECT_EQ(left, 39);
}

TEST(Powers, AreArmedInOnesOwnTurnWhileAiming) {
    SimulationFixture match;
    match.Kickoff();
    const auto refusal = [&](auto change) {
        PowerCommand command = match.Power(PowerId::Eruption);
        change(command);
        return match.Arm(command);
    };
    // Both the turn and the side are wrong, and StaleTurn is reported: the turn number is checked
    // before the side.
    EXPECT_EQ(refusal([](auto& c) { c.turnIndex = 2, c.playerSlot = 1; }), PowerRejection::StaleTurn);
    EXPECT_EQ(refusal([](auto& c) { c.playerSlot = 1; }), PowerRejection::NotYourTurn);
    EXPECT_EQ(refusal([](auto& c) { c.power = Unknown; }), PowerRejection::UnknownPower);
    // An expired clock alone doesn't forbid arming; the phase does. With 0 left the command
    // passes, and with 9 left it's refused once a shot is under way.
    match.State().turnTimeRemaining = 0;
    EXPECT_EQ(refusal([](auto&) {}), PowerRejection::None);
    match.State().turnTimeRemaining = 9;
    match.Shoot();
    EXPECT_EQ(refusal([](auto&) {}), PowerRejection::WrongPhase);
}

TEST(Powers, FreezeEveryClockForTheirOwnTime) {
    SimulationFixture match;
    match.Kickoff();
    const float matchTime = match.State().matchTimeRemaining;
    PowerCommand command = match.Power(PowerId::Eruption);
    // The million asked for is cut to 1.2, so a command can't stop the clocks at will.
    command.freezeTenths = 1'000'000;
    match.Arm(command);
    EXPECT_FLOAT_EQ(match.State().freezeRemaining, 1.2f);
    // After the first step 0.2 of the freeze is left. The next step uses it up, and its extra 0.1
    // is dropped instead of being charged to the turn or the match.
    match.Tick(1);
    match.Tick(0.3f);
    EXPECT_EQ(match.State().freezeRemaining, 0);
    EXPECT_EQ(match.State().turnTimeRemaining, 15) << "the freeze takes its last step whole";
    EXPECT_EQ(match.State().matchTimeRemaining, matchTime);
}

TEST(Powers, LeaveTimeForTheirShot) {
    for (auto [power, left] : {std::pair{PowerId::FernVeil, 4.0f}, {PowerId::MoabiWall, 0.2f}}) {
        SimulationFixture match;
        match.Kickoff();
        match.State().turnTimeRemaining = 0.2f;
        ASSERT_EQ(match.Arm(match.Power(power)), PowerRejection::None);
        EXPECT_EQ(match.State().turnTimeRemaining, left) << "its wall stands in the opponent's turn anyway";
    }
}

/// A valid command if the targets are: a BambooBurst also needs their new places.
PowerCommand CommandFor(SimulationFixture& match, PowerId power, std::vector<int> targets, int caster = 0) {
    PowerCommand command = match.Power(power, std::move(targets), caster);
    // A piece's number serves as its x, so pieces 5 to 9 get distinct places on the pitch, with y
    // 0 keeping them on the ground.
    if (power == PowerId::BambooBurst)
        for (int pion : command.affected) command.displaced.push_back({pion, float(pion), 0, 1});
    return command;
}

TEST(Powers, AreCheckedForTheirTargets) {
    using enum PowerId;
    struct Case {
        PowerId power;
        std::vector<int> targets;  // the caster is 0, its side 0 to 4
        bool accepted;
    };
    const Case cases[] = {
        {Roots, {5, 6}, true},         {Roots, {5, 1}, false},       {Roots, {50}, false},
        {RockSphere, {5}, false},      {RockPrison, {5}, true},      {RockPrison, {1}, false},
        {RockPrison, {5, 6}, false},   {ForestSanctuary, {1}, true}, {ForestSanctuary, {0}, false},
        {ForestSanctuary, {5}, false}, {StoneField, {}, true},       {BambooBurst, {5, 6, 7, 8, 9}, true},
        {BambooBurst, {}, false},
    };
    for (const auto& [power, targets, accepted] : cases) {
        // An accepted power changes the match, so every case starts from a new one.
        SimulationFixture match;
        match.Kickoff();
        EXPECT_EQ(match.Arm(CommandFor(match, power, targets)) == PowerRejection::None, accepted)
            << PionPower::For(power).word << " on " << testing::PrintToString(targets);
    }
}

TEST(Powers, AreCheckedForTheirPlaces) {
    using enum PowerId;
    // Applies one change to an ordinary command. StoneField without targets and RockPrison on
    // piece 5 are accepted in the test above, so for them the change alone explains the refusal.
    const auto expectRefusal = [](PowerId power, auto change, const char* what) {
        SimulationFixture match;
        match.Kickoff();
        PowerCommand command = CommandFor(match, power, power == StoneField ? std::vector<int>{} : std::vector{5});
        change(command);
        EXPECT_EQ(match.Arm(command), PowerRejection::InvalidTarget) << what;
    };
    expectRefusal(
        StoneField, [](auto& c) { c.stoneSeed = 0; }, "no such field");
    expectRefusal(
        StoneField, [](auto& c) { c.stoneHalfX = 40; }, "field beyond the pitch");
    expectRefusal(
        RockPrison, [](auto& c) { c.prisonRadius = 2; }, "ring as large as a goal");
    // NaN fails every ordered comparison, so a check for "too small or too large" would let it
    // through. The value has to be required to lie inside its range.
    expectRefusal(
        RockPrison, [](auto& c) { c.prisonX = NotANumber; }, "ring nowhere");
    expectRefusal(
        BambooBurst, [](auto& c) { c.displaced.pop_back(); }, "fewer moved than hit");
    // The burst hits piece 5. A place for piece 9 keeps the counts equal but leaves 5 without one,
    // so comparing sizes isn't enough.
    expectRefusal(
        BambooBurst, [](auto& c) { c.displaced[0].pieceId = 9; }, "others moved than hit");
    expectRefusal(
        BambooBurst, [](auto& c) { c.displaced[0].y = 1; }, "moved into the air");
    // Poses list the piece, then x, y and z. The corner row puts x 9.6 and z 5.6 together, both
    // below the 10.5 and 7 refused in the rows before it.
    const std::pair<const char*, std::vector<PiecePose>> misplaced[] = {{"prisoner moved", {{5, 0, 0, 0}}},
                                                                        {"moved off the pitch", {{1, 0, 0, 7}}},
                                                                        {"moved behind the line", {{1, 10.5f, 0, 3}}},
                                                                        {"moved out at a corner", {{1, 9.6f, 0, 5.6f}}},
                                                                        {"moved nowhere", {{1, NotANumber, 0, 0}}},
                                                                        {"moved twice", {{1, 0, 0, 0}, {1, 1, 0, 0}}},
                                                                        {"stranger moved", {{99, 0, 0, 0}}}};
    for (const auto& [what, poses] : misplaced)
        expectRefusal(
            RockPrison, [&](auto& c) { c.displaced = poses; }, what);
}

TEST(Powers, NeedACasterWhoseCardCarriesThem) {
    for (const PionPower& power : PionPower::All()) {
        SimulationFixture match;
        match.Kickoff();
        std::vector<int> targets;
        if (power.target == PowerTarget::Opponents) targets = {5};
        if (power.id == PowerId::ForestSanctuary) targets = {1};
        EXPECT_EQ(match.Arm(CommandFor(match, power.id, targets, 8)), PowerRejection::InvalidTarget) << power.word;
        const PowerCommand command = CommandFor(match, power.id, targets);
        // The command stays the same while the cards change, so they are looked up on arming. The
        // two refusals leave nothing behind that would block the good attempt.
        match.cards.clear();
        EXPECT_EQ(match.Arm(command), PowerRejection::InvalidTarget) << power.word;
        match.cards[0] = power.id;
        EXPECT_EQ(match.Arm(command), PowerRejection::None) << power.word;
    }
}

TEST(Roots, BindForTheNextTurn) {
    SimulationFixture match;
    match.Kickoff().PlayUntil(7);
    match.Cast(match.Power(PowerId::Roots, {5, 6}));
    EXPECT_TRUE(match.State().IsBound(5));
    match.PlayTurn();
    EXPECT_EQ(match.Shoot(5), ShotRejection::BoundPion);
    EXPECT_TRUE(match.State().IsBound(6));
    EXPECT_EQ(match.Shoot(7), ShotRejection::None);
    match.CompleteTurn({});
    EXPECT_FALSE(match.State().IsBound(5));
}

// Roots wait for a turn of the bound side. Slot 1's foul in turn 2 gives slot 0 turns 3 and 4, so
// roots cast in turn 3 must outlast turn 4 to hold piece 5 in turn 5.
TEST(Roots, HoldWhenTheirCasterPlaysTwice) {
    SimulationFixture match;
    match.Kickoff();
    match.PlayTurn();
    match.Shoot(5);
    match.CompleteTurn({.foulSlot = 1});
    ASSERT_EQ(match.State().activeSlot, 0);
    match.Cast(match.Power(PowerId::Roots, {5}));
    match.PlayTurn();
    ASSERT_EQ(match.State().activeSlot, 0) << "the foul earned another turn";
    match.PlayTurn();
    EXPECT_EQ(match.Shoot(5), ShotRejection::BoundPion);
    match.Cast(match.Power(PowerId::Roots, {2}, 6));
    EXPECT_EQ(match.Shoot(5), ShotRejection::BoundPion) << "others' roots free nobody";
    match.Shoot(7);
    match.CompleteTurn({});
    EXPECT_FALSE(match.State().IsBound(5));
    EXPECT_EQ(match.Shoot(2), ShotRejection::BoundPion);
}

// Cast in turn 3, the prison covers turns 4 and 6 of the prisoner's side and stands through turn 5
// between them. After a goal it's gone at once, and the loop's numbers merely label the checks.
TEST(RockPrison, StandsForTwoTurnsOfThePrisonerOrUntilAGoal) {
    for (bool goal : {false, true}) {
        SimulationFixture match;
        match.Kickoff().PlayUntil(3);
        match.Cast(match.Power(PowerId::RockPrison, {5}));
        match.PlayUntil(4);
        if (goal) match.Score(1);
        for (int turn : {4, 5, 6}) {
            EXPECT_EQ(match.State().HasRockPrison(), !goal) << turn;
            match.PlayTurn();
        }
        EXPECT_FALSE(match.State().HasRockPrison());
    }
}

TEST(MoabiWall, StopsOneBallInTheOpponentsNextTurn) {
    SimulationFixture match;
    match.Kickoff();
    match.Cast(match.Power(PowerId::MoabiWall));
    EXPECT_EQ(match.Arm(match.Power(PowerId::MoabiWall)), PowerRejection::InvalidTarget) << "one is up";
    match.Shoot();
    EXPECT_EQ(match.TriggerMoabiWalls(1), 0) << "never in one's own turn";
    match.CompleteTurn({});
    EXPECT_EQ(match.TriggerMoabiWalls(1), 0) << "no ball on its way";
    match.Shoot();
    // Masks hold one bit per slot, 1 for slot 0 and 2 for slot 1, so 4 names nobody. Mask 3 names
    // both, but slot 0 has the only wall: 1 comes back, then 0 once it's spent.
    EXPECT_EQ(match.TriggerMoabiWalls(4), 0);
    EXPECT_EQ(match.TriggerMoabiWalls(3), 1);
    EXPECT_EQ(match.TriggerMoabiWalls(3), 0);
    match.CompleteTurn({});
    match.Cast(match.Power(PowerId::MoabiWall));
    match.PlayUntil(5);
    EXPECT_FALSE(match.State().HasMoabiWall(0)) << "it fell unused";
}

TEST(AreaPowers, ChangeRatingsAndParryWhileTheyLast) {
    SimulationFixture match;
    match.Kickoff();
    const MatchState& state = match.State();
    match.Cast(match.Power(PowerId::ForestSanctuary, {1}));
    EXPECT_FLOAT_EQ(state.RatingFactor(0, 2), 1.2f);
    EXPECT_EQ(state.RatingFactor(0, 0), 1) << "not the caster";
    EXPECT_FALSE(state.HasSanctuaryShield(1)) << "one's own turn";
    match.PlayTurn();
    match.Cast(match.Power(PowerId::StoneField));
    // The areas multiply: the sanctuary's 1.2 times 0.8 for the opponent's field gives 0.96.
    EXPECT_FLOAT_EQ(state.RatingFactor(0, 2), 0.96f);
    EXPECT_FALSE(state.HasStoneObstacles(1));

    match.Shoot();
    EXPECT_EQ(PowerParry::Protection(state, 1, 0, PowerId::None), PowerId::ForestSanctuary);
    EXPECT_EQ(PowerParry::Protection(state, 2, 0, PowerId::StoneField), PowerId::None) << "the field is slot 1's";
    // Breaking the shield ends the parry but not the sanctuary, which HasSanctuary still reports
    // in turn 4.
    EXPECT_EQ(match.State().BreakSanctuaryShields(3), 1);
    EXPECT_EQ(match.State().BreakSanctuaryShields(3), 0);
    EXPECT_EQ(PowerParry::Protection(state, 1, 0, PowerId::None), PowerId::None);
    match.CompleteTurn({});

    EXPECT_TRUE(state.HasStoneObstacles(1));
    match.Shoot();
    EXPECT_EQ(PowerParry::Protection(state, 5, 1, PowerId::StoneField), PowerId::StoneField);
    EXPECT_EQ(PowerParry::Protection(state, 5, 1, PowerId::Roots), PowerId::None);
    match.CompleteTurn({});

    EXPECT_TRUE(state.HasSanctuary(0));
    // The sanctuary of turn 1 counts turns 2 and 4. The field of turn 2 counts turns 3, 5, 7 and
    // 9, so it still stands in turn 9.
    match.PlayUntil(5);
    EXPECT_FALSE(state.HasSanctuary(0)) << "after two turns of the opponent";
    match.PlayUntil(9);
    EXPECT_TRUE(state.HasStoneField(1));
    match.PlayUntil(10);
    EXPECT_FALSE(state.HasStoneField(1)) << "after four";
}

TEST(RattanWeave, EarnsItsReceiverABonusShot) {
    SimulationFixture match;
    match.Kickoff();
    match.Cast(match.Power(PowerId::RattanWeave));
    EXPECT_EQ(match.RequiredShooter(), 0);
    EXPECT_EQ(match.Shoot(1), ShotRejection::InvalidShot);
    match.Shoot();
    EXPECT_EQ(match.ShotPower(), PowerId::RattanWeave);
    // The turn's whole time runs out during the shot, so the 8 seconds found afterwards come from
    // the bonus.
    match.Tick(15);
    match.CompleteTurn(PassTo(3, 0, true));
    EXPECT_EQ(match.State().turnTimeRemaining, 8);
    EXPECT_EQ(match.RequiredShooter(), 3);
    EXPECT_EQ(match.Shoot(0), ShotRejection::InvalidShot);
    EXPECT_EQ(match.Arm(match.Power(PowerId::FernVeil, {}, 3)), PowerRejection::InvalidTarget);
    match.Shoot();
    EXPECT_EQ(match.ShotPower(), PowerId::None);
    // Nothing ticked since the bonus began, so an ordinary pass would let the side go on. After a
    // bonus shot it ends the turn.
    match.CompleteTurn(PassTo(1, 3));
    EXPECT_EQ(match.State().turnIndex, 2) << "one bonus is all";

    match.Cast(match.Power(PowerId::FernVeil));
    match.Shoot();
    match.CompleteTurn(PassTo(6, 5, true));
    EXPECT_EQ(match.RequiredShooter(), -1) << "another power earns none";

    // Roots cast in turn 3 hold piece 5 in turn 4, when the weave's pass reaches it. A bonus would
    // demand a shot that piece can't play, so the choice stays free.
    match.PlayTurn();
    match.Cast(match.Power(PowerId::Roots, {5}));
    match.PlayTurn();
    match.Cast(match.Power(PowerId::RattanWeave, {}, 6));
    match.Shoot();
    match.CompleteTurn(PassTo(5, 6, true));
    EXPECT_EQ(match.Shoot(7), ShotRejection::None) << "the receiver is bound: an ordinary pass";
}

TEST(LastingPowers, AreRestoredFromTheServersState) {
    SimulationFixture match;
    match.externalClock = true;
    match.StartMatch();
    match.SyncTurn(4, 0, 15, 60);
    const MatchState& state = match.State();
    const auto of = [&](PowerId power, int slot, std::vector<int> affected = {}) {
        PowerCommand command = match.Power(power, std::move(affected), slot * 5);
        command.playerSlot = slot;
        return command;
    };
    // The last argument is the snapshot's turn, 5, while the match is still in turn 4. Slot 1's 9
    // turns are cut to 4. The entry filed under slot 0 with slot 1's command and the empty one are
    // dropped.
    match.RestoreStoneFields({{1, 9, of(PowerId::StoneField, 1)}, {0, 2, of(PowerId::StoneField, 1)}, {}}, 5);
    // Slot 0's sanctuary names no teammate and is dropped, as is the wall below for slot 5, which
    // doesn't exist.
    match.RestoreSanctuaries(
        {{1, 2, false, of(PowerId::ForestSanctuary, 1, {6})}, {0, 2, true, of(PowerId::ForestSanctuary, 0)}}, 5);
    match.RestoreMoabiWalls({{1, 7, true, of(PowerId::MoabiWall, 1)}, {5, 1, true, of(PowerId::MoabiWall, 0)}}, 5);
    PowerCommand prison = of(PowerId::RockPrison, 1, {2});
    prison.prisonRadius = 1;
    match.RestoreRockPrisons({{1, 1, prison}}, 5);
    match.RestoreRoots({{1, 1}, {2, 2}, {6, 1}}, 5);
    EXPECT_EQ(state.stoneOpponentTurnsLeft, (std::array{0, 4}));
    EXPECT_TRUE(state.HasSanctuary(1) && !state.HasSanctuary(0));
    EXPECT_TRUE(state.HasMoabiWall(1) && !state.HasMoabiWall(0));

    match.SyncTurn(5, 0, 15, 60);
    EXPECT_EQ(state.stoneOpponentTurnsLeft[1], 4) << "the snapshot had counted turn 4 already";
    EXPECT_TRUE(state.HasMoabiWall(1));
    EXPECT_TRUE(state.HasRockPrison());
    EXPECT_EQ(match.Shoot(1), ShotRejection::BoundPion);
    // Slot 0's turn 5 is the first to be counted: the field goes from 4 to 3, the sanctuary from 2
    // to 1, and the roots on piece 2 from 2 to 1. Piece 6 stays bound because its side hasn't
    // played yet.
    match.SyncTurn(6, 1, 15, 60);
    EXPECT_FALSE(state.HasRockPrison());
    EXPECT_TRUE(state.IsBound(6) && state.IsBound(2) && !state.IsBound(1));
    EXPECT_EQ(state.stoneOpponentTurnsLeft[1], 3);
    EXPECT_EQ(state.sanctuaries[1]->remaining, 1);
    EXPECT_FALSE(state.HasMoabiWall(1));

    match.RestoreRoots({}, 6);
    EXPECT_FALSE(state.IsBound(6)) << "none left";

    // FernVeil ties the shot to its caster, here piece 5. Eruption leaves the shooter open, so
    // restoring it must clear that demand.
    match.RestoreShotPower(of(PowerId::FernVeil, 1));
    EXPECT_EQ(match.RequiredShooter(), 5);
    match.RestoreShotPower(of(PowerId::Eruption, 1));
    EXPECT_EQ(match.RequiredShooter(), -1);
}

}  // namespace
}  // namespace Vorlane::Match
