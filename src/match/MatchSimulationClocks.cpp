// The clocks of a match. They stop while a power is shown.

#include <algorithm>

#include "match/MatchSimulation.h"

namespace Vorlane::Match {

static float CountDown(float time, float deltaTime) {
    return std::max(0.0f, time - deltaTime);
}

void MatchSimulation::Tick(float deltaTime) {
    if (!(deltaTime > 0) || !state.IsRunning()) return;
    if (state.Frozen()) {
        state.freezeRemaining = CountDown(state.freezeRemaining, deltaTime);
        return;
    }
    switch (state.phase) {
        case MatchPhase::Countdown:
            phaseTimer -= deltaTime;
            if (phaseTimer <= 0) BeginTurn();
            break;
        case MatchPhase::Aiming: TickAiming(deltaTime); break;
        case MatchPhase::Resolving: TickResolving(deltaTime); break;
        case MatchPhase::Goal:
            phaseTimer -= deltaTime;
            if (phaseTimer <= 0) Enter(MatchPhase::Resetting);
            break;
        default: break;  // the scene is resetting the pitch
    }
}

void MatchSimulation::TickAiming(float deltaTime) {
    if (externalClock && serverTurn != state.turnIndex) return;  // the server hasn't begun this turn yet
    if (state.turnTimeRemaining > 0)
        outOfTime = 0;
    else if (externalClock && (outOfTime += deltaTime) <= LateShotGrace)
        return;  // the server's clocks stand, too; if the connection is lost, count on after that
    AdvanceMatchClock(deltaTime, true);
    if (state.phase != MatchPhase::Aiming) return;
    state.turnTimeRemaining = CountDown(state.turnTimeRemaining, deltaTime);
    if (state.turnTimeRemaining <= 0 && !externalClock) ForfeitTurn();
}

void MatchSimulation::TickResolving(float deltaTime) {
    state.turnTimeRemaining = CountDown(state.turnTimeRemaining, deltaTime);
    AdvanceMatchClock(deltaTime, false);
}

void MatchSimulation::AdvanceMatchClock(float deltaTime, bool allowEnd) {
    // Online, matches that goals or turns decide end after their time, too.
    if (config.endCondition != MatchEndCondition::TotalTime && !externalClock) return;
    state.matchTimeRemaining = CountDown(state.matchTimeRemaining, deltaTime);
    if (state.matchTimeRemaining > 0 || externalClock) return;
    if (!config.fairFinalPossessions) {
        if (allowEnd) EndMatch();
    } else if (finalPossessions.Start()) {
        state.turnTimeRemaining = FinalPossessionTime();
        FinalPossessionsStarted();
    }
}

float MatchSimulation::FinalPossessionTime() const {
    return std::max(0.1f, config.finalPossessionDuration);
}

}  // namespace Vorlane::Match
