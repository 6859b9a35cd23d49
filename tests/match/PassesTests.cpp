/*
 * Tests the rules that turn a shot into a pass: how hard it may be, who may receive it, when the
 * ball enters a piece's reach and how passes add up to a chain. The reception checks are plain
 * functions of their arguments. PassReleaseGuard, PassChain and TrainingAttempt remember earlier
 * calls, so the order of calls in their tests is part of what is tested.
 */
#include "match/Passes.h"

#include <gtest/gtest.h>

#include <limits>

#include "match/TrainingAttempt.h"
#include "match/TurnResult.h"

namespace Vorlane::Match {
namespace {

TEST(Passes, AreSoftShotsToATeamMate) {
    EXPECT_TRUE(PassReception::AllowsReception(0.5f, false));
    // The limit of 0.5 is inclusive, while zero is excluded. NaN fails every comparison, so the
    // range has to be tested for what is allowed, not for what is refused.
    for (float power : {0.51f, 0.0f, std::numeric_limits<float>::quiet_NaN()})
        EXPECT_FALSE(PassReception::AllowsReception(power, false)) << power;
    EXPECT_FALSE(PassReception::AllowsReception(0.3f, true));

    // Passer and its slot, receiver and its slot, then the slot whose turn it is. Each refused
    // call below breaks one condition of this accepted one.
    EXPECT_TRUE(PassReception::Eligible(1, 0, 2, 0, 0, false));
    EXPECT_FALSE(PassReception::Eligible(1, 0, 1, 0, 0, false)) << "to oneself";
    EXPECT_FALSE(PassReception::Eligible(1, 0, 6, 1, 0, false)) << "to an opponent";
    EXPECT_FALSE(PassReception::Eligible(6, 1, 7, 1, 0, false)) << "out of turn";
    EXPECT_FALSE(PassReception::Eligible(-1, 0, 2, 0, 0, false)) << "from nobody";
}

TEST(Passes, EnterAPiecesReach) {
    struct Case {
        float fromX, toX, z, radius;
        bool enters;
        float fraction;
    };
    // In the first case the ball runs 4 units from -2 to 2 and meets the circle of radius 1 at -1,
    // after 1 of 4 units: 0.25. A ball that starts inside enters at 0 if it heads for the centre,
    // and not at all if it heads out.
    const Case cases[] = {
        {-2, 2, 0, 1, true, 0.25f},  {0.5f, 2, 0, 1, false, 0},
        {0.5f, -2, 0, 1, true, 0},   {-2, 2, 1.1f, 1, false, 0},
        {-2, -1.5f, 0, 1, false, 0}, {-2, -2, 0, 1, false, 0},
        {-2, 2, 0, 0, false, 0},     {-2, std::numeric_limits<float>::infinity(), 0, 1, false, 0},
    };
    for (const Case& c : cases) {
        // No case expects 9, so a refused entry also has to write 0 to the result.
        float fraction = 9;
        EXPECT_EQ(PassReception::TryEnter(c.fromX, c.z, c.toX, c.z, 0, 0, c.radius, fraction), c.enters)
            << c.fromX << " to " << c.toX;
        EXPECT_FLOAT_EQ(fraction, c.fraction);
    }
}

TEST(Passes, WaitUntilTheBallHasLeftANeighbour) {
    PassReleaseGuard guard;
    guard.Block(3);
    EXPECT_TRUE(guard.CanReceive(4, 0, 0, 0, 0, 1));
    EXPECT_FALSE(guard.CanReceive(3, 1.04f, 0, 0, 0, 1));
    // This call still answers false, yet the next one is accepted at distance 0. CanReceive
    // therefore notes that the ball has left, and the last check depends on the calls before it.
    EXPECT_FALSE(guard.CanReceive(3, 1.06f, 0, 0, 0, 1));
    EXPECT_TRUE(guard.CanReceive(3, 0, 0, 0, 0, 1));
}

TEST(Passes, MakeAChainThatTheOtherSideBreaks) {
    PassChain chain;
    for (int i = 0; i < 120; ++i) chain.Pass(0);
    chain.Pass(1);
    // There is no slot 2; the call changes neither count. Nor does the pass of slot 1 shorten the
    // chain of slot 0, which stays at its limit of 99 until the interception.
    chain.Pass(2);
    EXPECT_EQ(chain.Count(0), 99);
    chain.Intercept(1);
    EXPECT_EQ(chain.Count(0), 0);
    EXPECT_EQ(chain.Count(1), 1);
    chain.Restore(std::array{150, -3});
    EXPECT_EQ(chain.Count(0), 99);
    EXPECT_EQ(chain.Count(1), 0);
    chain.Pass(1);
    // A list that is too short clears the slots it leaves out: slot 1 had just made a pass.
    chain.Restore(std::array{4});
    EXPECT_EQ(chain.Count(1), 0);
}

TEST(TrainingDrills, AreCompletedByTheirAction) {
    struct Case {
        const char* what;
        TrainingDrill drill;
        // Lambdas without captures convert to this plain function pointer, so a script can reach
        // nothing but the attempt it is given.
        void (*play)(TrainingAttempt&);
        bool complete;
    };
    using enum TrainingDrill;
    // Progress can be lost again. A turn of the other side drops the pass, a second shot drops the
    // rebound of the first, and a goal of slot 1 undoes an interception that was already made.
    const Case cases[] = {
        {"pass, goal", PassAndScore, [](auto& a) { a.UsefulAction(1, 0), a.Goal(0, false); }, true},
        {"pass, their turn, goal", PassAndScore, [](auto& a) { a.UsefulAction(1, 0), a.Turn(1), a.Goal(0, false); },
         false},
        {"their pass and goal", PassAndScore, [](auto& a) { a.UsefulAction(1, 1), a.Goal(0, false); }, false},
        {"bank, goal", BankShot, [](auto& a) { a.Shot(0), a.Rebound(), a.Goal(0, false); }, true},
        {"bank, target", BankShot, [](auto& a) { a.Shot(0), a.Rebound(), a.BankTargetReached(); }, true},
        {"their bank", BankShot, [](auto& a) { a.Shot(1), a.Rebound(), a.BankTargetReached(); }, false},
        {"the shot after", BankShot, [](auto& a) { a.Shot(0), a.Rebound(), a.Shot(0), a.Goal(0, true); }, false},
        {"interception", Intercept, [](auto& a) { a.UsefulAction(MatchAction::Interception, 0); }, true},
        {"save", Intercept, [](auto& a) { a.UsefulAction(MatchAction::Save, 0); }, true},
        {"grazed on its way in", Intercept,
         [](auto& a) { a.UsefulAction(MatchAction::Interception, 0), a.Goal(1, true); }, false},
        {"parry", Parry, [](auto& a) { a.Parry(0); }, true},
        {"their parry", Parry, [](auto& a) { a.Parry(1), a.Goal(0, true); }, false},
        {"round the shield", BypassShield, [](auto& a) { a.Goal(0, true); }, true},
        {"through it", BypassShield, [](auto& a) { a.Goal(0, false); }, false},
    };
    for (const Case& c : cases) {
        TrainingAttempt attempt(c.drill);
        c.play(attempt);
        EXPECT_EQ(attempt.Complete(), c.complete) << c.what;
    }
}

}  // namespace
}  // namespace Vorlane::Match
