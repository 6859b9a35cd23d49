#include "match/EssenceLedger.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace Vorlane::Match {

int EssenceLedger::Essence(int slot) const {
    return MatchState::IsValidSlot(slot) ? essence[size_t(slot)] : 0;
}

void EssenceLedger::Add(int slot, int points) {
    if (MatchState::IsValidSlot(slot))
        essence[size_t(slot)] = std::clamp(essence[size_t(slot)] + points, 0, PowerEssenceCosts::Capacity);
}

// ---- Powers

int EssenceLedger::Cooldown(int pionId, int turn) const {
    const int usedNow = powerTurn == turn ? 1 : 0;
    const auto ready = readyTurn.find(pionId);
    return ready == readyTurn.end() ? usedNow : std::max(ready->second - turn, usedNow);
}

bool EssenceLedger::CanArm(PowerId power, int pionId, int slot, int turn) const {
    return Cooldown(pionId, turn) == 0 && PowerEssenceCosts::CanAfford(power, Essence(slot));
}

void EssenceLedger::Spend(const PowerCommand& command) {
    Add(command.playerSlot, -PionPower::For(command.power).EnergyCost());
    readyTurn[command.pionId] = command.turnIndex + CooldownTurns;
    powerTurn = command.turnIndex;
}

// ---- Useful actions

std::vector<EssenceLedger::Earning> EssenceLedger::Credit(const TurnResult& result, const MatchSimulation& match) {
    std::vector<Earning> earnings;
    const std::pair credited{creditedTurn, creditedShot}, now{result.turnIndex, result.shotIndex};
    if (now <= credited) return earnings;
    std::tie(creditedTurn, creditedShot) = now;
    std::set<int> paid;  // each piece earns once a shot
    for (const MatchAction& action : result.actions)
        if (paid.insert(action.pionId).second && Counts(action, match))
            earnings.push_back(Pay(action, result.finalRush, match));
    return earnings;
}

/// Attackers pass to each other, defenders take the ball from the attackers. Checked, since another phone may claim
/// anything.
bool EssenceLedger::Counts(const MatchAction& action, const MatchSimulation& match) const {
    const int actor = match.GetPionOwner(action.pionId), origin = match.GetPionOwner(action.fromPionId);
    if (actor < 0 || origin < 0 || action.pionId == action.fromPionId) return false;
    const bool attacks = actor == match.State().activeSlot;
    if (action.kind == MatchAction::Pass) return attacks && actor == origin;
    return (action.kind == MatchAction::Interception || action.kind == MatchAction::Save) && !attacks &&
           actor != origin;
}

static int PointsFor(int kind, bool finalRush) {
    const int points = kind == MatchAction::Pass ? 30 : kind == MatchAction::Interception ? 25 : 40;
    return finalRush ? int(std::ceil(float(points) * 1.25f)) : points;
}

EssenceLedger::Earning EssenceLedger::Pay(const MatchAction& action, bool finalRush, const MatchSimulation& match) {
    const int slot = match.GetPionOwner(action.pionId), points = PointsFor(action.kind, finalRush);
    Add(slot, points);
    if (action.kind == MatchAction::Pass) {
        passBonus.insert(action.pionId);
        chain.Pass(slot);
    } else {
        chain.Intercept(slot);
        std::erase_if(passBonus, [&](int pion) { return match.GetPionOwner(pion) != slot; });
    }
    return {action, slot, points, chain.Count(slot)};
}

void EssenceLedger::ForgetPasses() {
    chain.Reset();
    passBonus.clear();
}

// ---- After a reconnection

PowerProgression EssenceLedger::ProgressionOf(int pionId, int slot) const {
    const auto ready = readyTurn.find(pionId);
    return {pionId, Essence(slot), ready == readyTurn.end() ? 0 : ready->second};
}

void EssenceLedger::Restore(std::span<const PowerProgression> powers, std::span<const int> bonuses,
                            std::span<const int> chains, int turn, bool afterGoal, int lastPowerTurn,
                            const MatchSimulation& match) {
    *this = {};
    if (!afterGoal) chain.Restore(chains);
    for (const PowerProgression& power : powers) {
        readyTurn[power.pionId] = power.readyTurn;
        const int slot = match.GetPionOwner(power.pionId);
        if (slot >= 0) Add(slot, std::min(power.energy - Essence(slot), 0));  // shared by the side: the lowest counts
    }
    passBonus.insert(bonuses.begin(), bonuses.end());
    creditedTurn = afterGoal ? turn : turn - 1;
    powerTurn = lastPowerTurn;
}

}  // namespace Vorlane::Match
