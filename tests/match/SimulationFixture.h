#pragma once

#include <gtest/gtest.h>

#include "match/MatchSimulation.h"

namespace Vorlane::Match {

/// A match of five against five without a pitch: pieces 0 to 4 belong to slot 0, 5 to 9 to slot 1. `Power` also gives
/// the caster that power.
struct SimulationFixture : MatchSimulation {
    std::map<int, PowerId> cards;

    explicit SimulationFixture(MatchConfig config = {}, MatchContext context = {})
        : MatchSimulation(std::move(config), std::move(context)) {
        for (int pion = 0; pion < 10; ++pion) RegisterPion(pion, pion / 5);
        carriedPower = [this](int pion) { return cards[pion]; };
    }

    /// Starts the match and waits for the first turn.
    SimulationFixture& Kickoff() {
        StartMatch();
        Tick(Config().countdownDuration);
        return *this;
    }

    /// Tries a shot that is valid unless `change` spoils it.
    template <class Change>
    ShotRejection Try(Change change) {
        ShotCommand shot{State().turnIndex, 0, State().activeSlot, State().activeSlot * 5, 1, 0, 0.5f};
        change(shot);
        ShotRejection rejection;
        const bool accepted = TryApplyShot(shot, rejection);
        EXPECT_EQ(accepted, rejection == ShotRejection::None);
        return rejection;
    }
    ShotRejection Shoot(int pion) {
        return Try([pion](ShotCommand& shot) { shot.pionId = pion; });
    }
    void Shoot() { ASSERT_EQ(Shoot(std::max(RequiredShooter(), State().activeSlot * 5)), ShotRejection::None); }

    /// Plays a shot that touches nothing.
    void PlayTurn() {
        Shoot();
        CompleteTurn({});
    }
    void PlayUntil(int turn) {
        while (State().turnIndex < turn && State().IsRunning()) PlayTurn();
    }
    void Score(int slot, int scorer = -1) {
        Shoot();
        RegisterGoal(slot, scorer);
        SkipGoalCelebration();
        NotifyResetCompleted();
    }

    /// A valid command for this power, by default cast by the active side's first piece.
    PowerCommand Power(PowerId power, std::vector<int> affected = {}, int caster = -1) {
        const int slot = State().activeSlot;
        PowerCommand command{State().turnIndex, slot, caster < 0 ? slot * 5 : caster, power, std::move(affected)};
        cards[command.pionId] = power;
        command.prisonRadius = 1.5f;
        command.stoneSeed = 7;
        command.stoneHalfX = 10;
        command.stoneHalfZ = 6;
        command.stoneDiameter = 1;
        return command;
    }
    PowerRejection Arm(const PowerCommand& command) {
        PowerRejection rejection;
        const bool accepted = TryArmPower(command, rejection);
        EXPECT_EQ(accepted, rejection == PowerRejection::None);
        return rejection;
    }
    /// Arms the power and waits until its freeze is over.
    void Cast(const PowerCommand& command) {
        ASSERT_EQ(Arm(command), PowerRejection::None);
        while (State().Frozen()) Tick(1);
    }
};

inline TurnResult PassTo(int receiver, int passer, bool rattan = false) {
    return {.actions = {{MatchAction::Pass, receiver, passer}},
            .passReceived = true,
            .rattanReceiver = rattan ? receiver : -1};
}

}  // namespace Vorlane::Match
