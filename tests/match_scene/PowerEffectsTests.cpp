// Obstacles made by powers are solid, with or without their visual effects.

#include <algorithm>

#include "match/AiBoard.h"
#include "match/AllocationCount.h"
#include "match_fx/PowerShow.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/PionModel.h"
#include "match_scene/powers/PlantPowerEffect.h"
#include "match_scene/powers/StoneFieldEffect.h"

namespace Vorlane::Match::Runtime {
namespace {

// Slot 0 scores towards positive x, so its piece 2 shoots Ahead and piece 7 of slot 1 shoots Back.
constexpr Vec2 Ahead{1, 0}, Back{-1, 0};

/// Gives the tested powers to piece 2 of slot 0 and piece 7 of slot 1.
Phone::Setup With(PowerId second, PowerId seventh = PowerId::None) {
    Phone::Setup setup;
    setup.powers[2] = second;
    setup.powers[7] = seventh;
    return setup;
}

/// Adds the visual effects of powers.
void ShowPowers(Phone& phone) {
    World::Use here(phone.world);
    phone.Runner().Object().Add<PowerShow>();
}

// The result is false if the power was refused. The phone's world is entered only for this call,
// so tests can work with two phones in turn.
bool Arm(Phone& phone, int pionId) {
    World::Use here(phone.world);
    return phone.Runner().Powers().Use(pionId);
}

// The board starts empty, so what comes back was put there by powers alone and doesn't include the
// players' pieces.
std::vector<AiPiece> Obstacles(Phone& phone) {
    World::Use here(phone.world);
    AiBoard board;
    phone.Runner().Powers().AddObstacles(board);
    return board.pieces;
}

TEST(RockPrison, OpensWhenTheRulesLetGo) {
    Phone phone(With(PowerId::RockPrison));
    phone.StartPlay();
    phone.ClearPitch({2, 7});
    phone.Put(7, {-3, 2});
    ASSERT_TRUE(Arm(phone, 2));
    const auto rocks = Obstacles(phone);
    ASSERT_EQ(rocks.size(), 24u);
    EXPECT_EQ(rocks.front().id, -1000);
    // The 24 rocks count downwards from -1000, so the last is -1000 - 23 = -1023. Negative numbers
    // keep them apart from the pieces.
    EXPECT_EQ(rocks.back().id, -1023);

    EXPECT_TRUE(phone.RunUntil([&] { return !phone.State().Frozen(); }, 5));
    // The turn passes back and forth until the rules release the prison, at most six times. If it
    // were still closed then, the next check would fail.
    for (int turn = 0; turn < 6 && phone.State().HasRockPrison(); ++turn)
        phone.GiveTurnTo(MatchState::Opponent(phone.State().activeSlot));
    // The rocks stop being obstacles at once, while their objects stay a little longer to sink
    // into the ground.
    EXPECT_TRUE(Obstacles(phone).empty());
    phone.Run(0.6f);
    World::Use here(phone.world);
    EXPECT_FALSE(Scenes::Find("Prison de pierre")) << "its rocks have sunk";
}

TEST(StoneField, StandsInTheOpponentsTurnsTheSameOnBothPhones) {
    Random::SeedShared(7);
    Phone first(With(PowerId::StoneField));
    first.StartPlay();
    ASSERT_TRUE(Arm(first, 2));
    EXPECT_TRUE(Obstacles(first).empty()) << "not in its owner's own turn";
    // The armed command is copied from the first phone and given to the second. Both must derive
    // the same walls from it, even though only the first had its power used through a piece.
    PowerCommand command = first.State().stoneFields[0];

    Phone second(With(PowerId::StoneField));
    second.StartPlay();
    {
        World::Use here(second.world);
        PowerRejection rejection;
        ASSERT_TRUE(second.Rules().TryArmPower(command, rejection));
    }
    std::vector<AiPiece> before;
    // In the first round there is nothing to compare with, so the check for movement only has
    // weight in the second, when the walls of the earlier turn are known.
    for (int turn = 0; turn < 2; ++turn) {
        for (Phone* phone : {&first, &second}) phone->GiveTurnTo(1);
        const auto walls = Obstacles(first), theirs = Obstacles(second);
        ASSERT_EQ(walls.size(), 16u);
        EXPECT_EQ(walls.back().id, -2015);
        // Only the positions are compared, because they decide where a shot bounces.
        const auto place = [](const AiPiece& piece) { return piece.position; };
        EXPECT_TRUE(std::ranges::equal(walls, theirs, {}, place, place));
        EXPECT_FALSE(std::ranges::equal(walls, before, {}, place, place)) << "they move every turn";
        before = walls;
        for (Phone* phone : {&first, &second}) phone->GiveTurnTo(0);
    }
}

TEST(StoneField, PushesOutWhoeverStandsWhereAWallRises) {
    Phone phone(With(PowerId::StoneField));
    phone.StartPlay();
    phone.ClearPitch({});
    ASSERT_TRUE(Arm(phone, 2));
    phone.GiveTurnTo(1);
    const AiPiece rock = Obstacles(phone)[1];
    const Vec2 wall{rock.position.x, rock.position.z};
    // This is the distance at which a piece just clears the rock, with a gap of 0.05 between their
    // edges.
    const float beside = rock.radius + PionModel::Radius + 0.05f;
    {
        World::Use here(phone.world);
        // The walls are taken away first so that pieces can be put where one stood. The refresh
        // then raises them again under piece 3.
        Scenes::FindFirst<StoneFieldEffect>()->Close();
        // The small shift from the centre gives the push a direction, and it points straight at
        // piece 4, which stands beside the rock.
        phone.Put(3, wall + Ahead * 0.01f);
        phone.Put(4, wall + Ahead * beside);
        phone.Step();
        phone.Runner().Powers().RefreshStoneField();
    }
    EXPECT_GT(Length(phone.At(3) - wall), 0.5f);
    // Two pieces touch when their centres are two radii apart, so a shorter distance would mean
    // that one was pushed into the other. The 0.01 allows for small errors of the physics.
    EXPECT_GE(Length(phone.At(3) - phone.At(4)), 2 * PionModel::Radius - 0.01f) << "not into whoever stands beside";
}

// If a power can't be armed, the values stay at zero. Both uses then fail, as one expects the ball
// beyond 3 and the other expects one counter.
struct SphereShot {
    int counters = 0;
    Vec2 ball{0}, bystander{0}, wall{0};
};

/// Shoots a ball wrapped in rock at a stone wall, or past it.
SphereShot ShootSphere(bool atWall) {
    Phone phone(With(PowerId::RockSphere, PowerId::StoneField));
    phone.StartPlay();
    phone.ClearPitch({2, 7});
    // A stone field is armed in its owner's turn but stands in the opponent's. Slot 1 therefore
    // goes first, and the turn then returns to slot 0 for the shot.
    phone.GiveTurnTo(1);
    SphereShot shot;
    phone.Runner().Shot().PowerCountered.Add([&](const PowerCounter&) { ++shot.counters; });
    if (atWall && !Arm(phone, 7)) return shot;
    phone.GiveTurnTo(0);
    phone.Put(7, {9, 5});
    if (atWall) {
        const auto walls = Obstacles(phone);
        shot.wall = {walls.at(1).position.x, walls.at(1).position.z};
    }
    // Shooter and ball stand in line with the wall, one unit apart. Without a wall its place stays
    // at the origin, so the same distances give -2.7 and -1.7.
    phone.Put(2, shot.wall - Vec2(2.7f, 0));
    phone.PutBall(shot.wall - Vec2(1.7f, 0));
    // The bystander stands only 0.1 beside the ball's line, so it is sure to be hit and the side
    // to which it should give way is clear.
    if (!atWall) phone.Put(8, {0.5f, 0.1f});
    if (!Arm(phone, 2)) return shot;
    // Arming the sphere freezes play for a moment, and the shot has to wait until that is over.
    phone.RunUntil([&] { return !phone.State().Frozen(); }, 5);
    phone.Shoot(2, Ahead, 0.8f);
    phone.Run(0.5f);
    // The number -1 stands for the ball.
    shot.ball = phone.At(-1);
    shot.bystander = phone.At(8);
    return shot;
}

TEST(RockSphere, PushesPiecesAsideAndBreaksOnStone) {
    const SphereShot past = ShootSphere(false);
    EXPECT_EQ(past.counters, 0);
    EXPECT_GT(past.ball.x, 3);
    EXPECT_NEAR(past.ball.y, 0, 0.3f) << "it keeps its line";
    EXPECT_GT(past.bystander.y, 0.4f) << "to the side that it stood on";

    const SphereShot stopped = ShootSphere(true);
    EXPECT_EQ(stopped.counters, 1);
    EXPECT_LT(stopped.ball.x, stopped.wall.x);
}

TEST(MoabiWall, RaisesSolidRootsForTheRestOfTheShot) {
    Phone phone(With(PowerId::MoabiWall));
    phone.StartPlay();
    phone.ClearPitch({7});
    ASSERT_TRUE(Arm(phone, 2));
    phone.GiveTurnTo(1);
    phone.Put(7, {1, 0});
    phone.PutBall({0, 0});
    phone.Shoot(7, Back, 0.9f);
    World::Use here(phone.world);
    // Only enabled colliders count, and a missing ring counts as none. The same question can
    // therefore be asked before, during and after the shot.
    const auto roots = [] {
        const SceneObject* ring = Scenes::Find("Contreforts du Moabi");
        return ring ? int(std::ranges::count_if(ring->GetAllInChildren<BoxCollider>(), &Collider::Enabled)) : 0;
    };
    ASSERT_TRUE(phone.RunUntil([&] { return roots() > 0; }, 3));
    EXPECT_EQ(roots(), 6);
    phone.Settle();
    phone.Step();
    // The roots stop being solid as soon as the shot is over, although their object is still in
    // the scene and disappears within the next 0.6 seconds.
    EXPECT_EQ(roots(), 0);
    phone.Run(0.6f);
    EXPECT_FALSE(Scenes::Find("Contreforts du Moabi"));
}

TEST(MoabiWall, IsSeenAsLongAsItActs) {
    Phone phone(With(PowerId::MoabiWall));
    phone.StartPlay();
    phone.ClearPitch({2});
    ASSERT_TRUE(Arm(phone, 2));
    phone.Put(2, {7, 0});
    phone.PutBall({8.5f, 0});
    phone.Shoot(2, Ahead, 0.8f);
    const auto seen = [&] {
        World::Use here(phone.world);
        return Scenes::FindFirst<PlantPowerEffect>() != nullptr;
    };
    ASSERT_TRUE(phone.RunUntil([&] { return phone.State().scores[0] == 1; }, 5));
    // A goal and the new kick-off that follows must not remove the wall, because its owner's next
    // turn hasn't come yet.
    ASSERT_TRUE(phone.RunUntil([&] { return phone.State().phase == MatchPhase::Aiming; }, 10));
    phone.Run(1);
    EXPECT_TRUE(phone.State().HasMoabiWall(0));
    EXPECT_TRUE(seen());
    // The wall ends when the turn comes back to its owner, and its visible effect has to go with
    // it.
    phone.GiveTurnTo(0);
    phone.Run(1);
    EXPECT_FALSE(seen());
}

TEST(Eruption, BurnsUntilItsCasterStrikesTheBall) {
    Phone phone(With(PowerId::Eruption));
    ShowPowers(phone);
    phone.StartPlay();
    phone.ClearPitch({2});
    phone.Put(2, {-3, 0});
    phone.PutBall({0, 0});
    ASSERT_TRUE(Arm(phone, 2));
    World::Use here(phone.world);
    const auto burns = [] { return Scenes::Find("Éruption cartoon") != nullptr; };
    phone.Run(3);
    EXPECT_TRUE(burns()) << "as long as its side takes to aim";
    phone.Shoot(2, Ahead, 0.9f);
    // The ball starts at 0, so passing 0.1 shows that it has been struck. The following times are
    // measured from there: still burning after 0.4 seconds, gone after 0.65.
    ASSERT_TRUE(phone.RunUntil([&] { return phone.At(-1).x > 0.1f; }, 3));
    phone.Run(0.4f);
    EXPECT_TRUE(burns()) << "the last embers are in the air";
    phone.Run(0.25f);
    EXPECT_FALSE(burns());
}

TEST(PowerEffects, StandWithoutTouchingTheHeap) {
    using enum PowerId;
    for (PowerId power : {Eruption, RockPrison, StoneField, RattanWeave, MoabiWall, FernVeil}) {
        Phone phone(With(power));
        ShowPowers(phone);
        phone.StartPlay();
        ASSERT_TRUE(Arm(phone, 2)) << int(power);
        // A stone field has no walls during its owner's turn, so the turn must pass for there to
        // be anything to measure.
        if (power == StoneField) phone.GiveTurnTo(1);
        phone.Run(2.5f);
        // The count is taken only after 2.5 seconds, when the effect has been built and has
        // appeared. Allocations made for that are allowed; those of the 30 frames after it are
        // not.
        const size_t before = AllocationCount();
        for (int frame = 0; frame < 30; ++frame) phone.Step();
        EXPECT_EQ(AllocationCount() - before, 0u) << int(power);
    }
}

TEST(PowerEffects, EndWithTheMatchThatTheyBelongTo) {
    for (PowerId power : {PowerId::MoabiWall, PowerId::RockPrison, PowerId::StoneField}) {
        Phone phone(With(power));
        phone.StartPlay();
        phone.Put(7, {-3, 2});
        ASSERT_TRUE(Arm(phone, 2)) << int(power);
        phone.GiveTurnTo(1);
        {
            World::Use here(phone.world);
            // The new match begins on the same runner in the same scene, so nothing is unloaded
            // and each power has to clean up after itself.
            phone.Runner().StartMatch();
        }
        // Obstacles must be gone before another frame runs. What can still be seen of them gets
        // 0.6 seconds to disappear.
        EXPECT_TRUE(Obstacles(phone).empty()) << int(power);
        phone.Run(0.6f);
        World::Use here(phone.world);
        EXPECT_FALSE(Scenes::FindFirst<PlantPowerEffect>());
        EXPECT_FALSE(Scenes::Find("Prison de pierre"));
    }
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
