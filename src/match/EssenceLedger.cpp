/*
 * Keeps the accounts behind the powers: essence for each side, cooldowns for each piece, passes in
 * a row and the pieces with a pass bonus. `Credit` adds what a shot has earned, `Spend` books a
 * power that `CanArm` has allowed, and `Restore` rebuilds the accounts after a reconnection.
 * Changes of essence go through `Add`, which holds it between 0 and the capacity.
 */
#include "match/EssenceLedger.h"

#include <algorithm>
#include <cmath>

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
    // Once a power has been used in this turn, every piece has at least 1 turn to wait, so
    // `CanArm` refuses a second one. A piece that used its power in turn 5 is ready in turn 9, and
    // in turn 7 still has 2 to go.
    const int usedNow = powerTurn == turn ? 1 : 0;
    const auto ready = readyTurn.find(pionId);
    return ready == readyTurn.end() ? usedNow : std::max(ready->second - turn, usedNow);
}

bool EssenceLedger::CanArm(PowerId power, int pionId, int slot, int turn) const {
    return Cooldown(pionId, turn) == 0 && PowerEssenceCosts::CanAfford(power, Essence(slot));
}

void EssenceLedger::Spend(const PowerCommand& command) {
    int left = 0;
    const bool paid = PowerEssenceCosts::TrySpend(command.power, Essence(command.playerSlot), left);
    SetEssence(command.playerSlot, paid ? left : 0);  // the server may accept a power that looks too dear on this phone
    readyTurn[command.pionId] = command.turnIndex + CooldownTurns;
    powerTurn = command.turnIndex;
}

// ---- Useful actions

std::vector<EssenceLedger::CreditedAction> EssenceLedger::Credit(const TurnResult& result,
                                                                 const MatchSimulation& match) {
    // Pairs compare the turn first, then the shot, so a result that comes twice or after a newer
    // one earns nothing.
    const std::pair shot{result.turnIndex, result.shotIndex};
    if (shot <= lastCredited) return {};
    lastCredited = shot;
    std::vector<CreditedAction> earnings;
    std::set<int> pieces;  // each earns once a shot
    // The piece is noted before its action is judged, so only its first action in the shot is
    // looked at.
    for (const MatchAction& action : result.actions)
        if (pieces.insert(action.pionId).second && IsUseful(action, match))
            earnings.push_back(CreditAction(action, result.finalRush, match));
    return earnings;
}

/// Attackers pass to each other, defenders take the ball from the attackers. Checked, since another phone may claim
/// anything.
bool EssenceLedger::IsUseful(const MatchAction& action, const MatchSimulation& match) const {
    if (action.kind == MatchAction::Pass) return match.IsPass(action);
    if (action.kind != MatchAction::Interception && action.kind != MatchAction::Save) return false;
    const int attackers = match.State().activeSlot;
    return match.GetPionOwner(action.pionId) == MatchState::Opponent(attackers) &&
           match.GetPionOwner(action.fromPionId) == attackers;
}

int EssenceLedger::PointsFor(int kind, bool finalRush) {
    const int points = kind == MatchAction::Pass ? 30 : kind == MatchAction::Interception ? 25 : 40;
    // Rounded up: in the final rush a pass earns 37.5, so 38, and an interception 31.25, so 32.
    return finalRush ? int(std::ceil(float(points) * (1 + FinalRushBonus / 100.0f))) : points;
}

EssenceLedger::CreditedAction EssenceLedger::CreditAction(const MatchAction& action, bool finalRush,
                                                          const MatchSimulation& match) {
    const int slot = match.GetPionOwner(action.pionId), points = PointsFor(action.kind, finalRush);
    Add(slot, points);
    if (action.kind == MatchAction::Pass) {
        passBonus.insert(action.pionId);
        chain.Pass(slot);
    } else {
        chain.Intercept(slot);
        // The side that lost the ball also loses its pass bonuses, while those of the side that
        // won it remain.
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
    // Both sides start at full capacity here, and an entry can only lower its side. Entries 20 and
    // 40 below the capacity leave the side 40 below it, in either order.
    for (const PowerProgression& power : powers) {
        readyTurn[power.pionId] = power.readyTurn;
        const int slot = match.GetPionOwner(power.pionId);
        if (slot >= 0) Add(slot, std::min(power.energy - Essence(slot), 0));  // shared by the side: the lowest counts
    }
    passBonus.insert(bonuses.begin(), bonuses.end());
    // Shot -1 sorts before shot 0. When restoring at turn 7, shot 0 of turn 6 can still be
    // credited; after a goal, crediting starts with turn 7.
    lastCredited = {afterGoal ? turn : turn - 1, -1};
    powerTurn = lastPowerTurn;
}

}  // namespace Vorlane::Match
