// The rules for powers. Commands also come from the other phone, so each one is checked completely: the caster's side,
// the power on its card, the targets and their new positions.

#include <algorithm>
#include <cmath>
#include <limits>

#include "match/MatchSimulation.h"
#include "match/Pieces.h"
#include "match/PowerGeometry.h"

namespace Vorlane::Match {

// ---- Arming

PowerRejection MatchSimulation::Validate(const PowerCommand& command) const {
    // The first failing check names the refusal. The turn number is needed besides the side: a
    // command made for turn 7 that arrives in turn 9 could find the same side playing again.
    if (state.phase != MatchPhase::Aiming) return PowerRejection::WrongPhase;
    if (command.turnIndex != state.turnIndex) return PowerRejection::StaleTurn;
    if (command.playerSlot != state.activeSlot) return PowerRejection::NotYourTurn;
    if (!PionPower::For(command.power).Exists()) return PowerRejection::UnknownPower;
    // An unset carriedPower refuses each power here; it is tested before the call because calling
    // an empty std::function throws.
    const bool ownCaster = GetPionOwner(command.pionId) == command.playerSlot && carriedPower &&
                           carriedPower(command.pionId) == command.power;
    // While a piece holds the Rattan bonus shot, no power can be armed; that refusal is reported
    // as InvalidTarget, too.
    if (state.rattanBonusPion >= 0 || !ownCaster || !TargetsAreValid(command)) return PowerRejection::InvalidTarget;
    return PowerRejection::None;
}

// Expects a playerSlot that Validate has already matched to the active side. Sanctuary, stone
// field and wall are refused while the caster's side still has one; a new RockPrison is not, and
// replaces the old one.
bool MatchSimulation::TargetsAreValid(const PowerCommand& command) const {
    const int side = command.playerSlot, others = MatchState::Opponent(side);
    const std::vector<int>& affected = command.affected;
    switch (command.power) {
        case PowerId::Roots: return OwnedBy(affected, others);
        case PowerId::RockPrison:
            return affected.size() == 1 && OwnedBy(affected, others) && PlacementsAreValid(command) &&
                   std::ranges::none_of(command.displaced, [&](auto& pose) { return command.Touches(pose.pieceId); });
        case PowerId::BambooBurst:
            // Equal sizes, together with the search for duplicates in PlacementsAreValid, give
            // each affected piece one new position: three affected pieces need three poses of
            // three different pieces.
            return !affected.empty() && affected.size() <= 10 && affected.size() == command.displaced.size() &&
                   OwnedBy(affected, others) && PlacementsAreValid(command) &&
                   std::ranges::all_of(command.displaced, [&](auto& pose) { return command.Touches(pose.pieceId); });
        case PowerId::ForestSanctuary:
            return !state.HasSanctuary(side) && affected.size() == 1 && affected[0] != command.pionId &&
                   OwnedBy(affected, side);
        case PowerId::StoneField:
            // The half extents are tested separately along x and z, both at the height of the
            // field.
            return !state.HasStoneField(side) && affected.empty() && StoneFieldGeometry::Valid(command) &&
                   Pitch::Contains(command.stoneHalfX, command.stoneY, 0) &&
                   Pitch::Contains(0, command.stoneY, command.stoneHalfZ);
        case PowerId::MoabiWall: return !state.HasMoabiWall(side) && affected.empty();
        default: return affected.empty();
    }
}

bool MatchSimulation::OwnedBy(const std::vector<int>& pions, int slot) const {
    // The size is compared first, so an overlong list is refused without walking it. An empty list
    // passes, so powers that need a target check the size themselves.
    return pions.size() <= pionOwners.size() &&
           std::ranges::all_of(pions, [&](int pion) { return GetPionOwner(pion) == slot; });
}

/// Checks the area of a power that moves pieces, and their new positions.
bool MatchSimulation::PlacementsAreValid(const PowerCommand& command) const {
    constexpr float Rounding = 0.01f;
    const auto& poses = command.displaced;
    const float radius = command.power == PowerId::RockPrison ? RockPrisonGeometry::OuterRadius(Pieces::Radius)
                                                              : BambooBurstGeometry::Reach(Pieces::Radius);
    // Written as a negated range so that NaN fails as well. The tolerance accepts a radius that
    // differs from the local result only by rounding.
    if (!(command.prisonRadius > 0 && command.prisonRadius <= radius + Rounding)) return false;
    if (!Pitch::Contains(command.prisonX, command.prisonY, command.prisonZ)) return false;
    // At least one registered piece must stay where it is: with 10 pieces, 9 poses are the limit.
    // With no pieces registered even an empty list fails, so register them before restoring a
    // prison.
    if (poses.size() >= pionOwners.size()) return false;
    for (auto pose = poses.begin(); pose != poses.end(); ++pose) {
        if (GetPionOwner(pose->pieceId) < 0 || !pose->IsOnPitch()) return false;
        // The search ends just before the current pose, so finding anything means a duplicate.
        // With the ids 4, 7, 4, the third pose finds the first and the command is refused.
        if (std::ranges::find(poses.begin(), pose, pose->pieceId, &PiecePose::pieceId) != pose) return false;
    }
    return true;
}

// Nothing is stored until Validate has accepted the command. The event comes last, so its handlers
// see the finished state and receive the copy with the local freeze time.
bool MatchSimulation::TryArmPower(const PowerCommand& command, PowerRejection& rejection) {
    rejection = Validate(command);
    if (rejection != PowerRejection::None) return false;
    PowerCommand armed = command;
    const PionPower power = PionPower::For(command.power);
    armed.freezeTenths = power.freezeTenths;  // the sender can't choose it
    Store(armed);
    state.freezeRemaining = power.FreezeSeconds();
    constexpr float TimeToShoot = 4;  // seconds: otherwise the turn could end before a paid power is used
    // Only raises the clock: 1.5 seconds left become 4, while 9 stay 9. The freeze doesn't use
    // this time up, as Tick counts nothing else down meanwhile.
    if (power.trigger == PowerTrigger::DuringShot)
        state.turnTimeRemaining = std::max(state.turnTimeRemaining, TimeToShoot);
    PowerArmed(armed);
    return true;
}

// Checks nothing and uses playerSlot as an index, so callers must validate the command first. A
// power that rides on a shot is kept as pending, and the switch still runs for it.
void MatchSimulation::Store(const PowerCommand& command) {
    const int side = command.playerSlot;
    const PionPower power = PionPower::For(command.power);
    const int turns = power.turns;
    if (power.ridesOnShot) pendingShotPower = command;
    switch (command.power) {
        case PowerId::MoabiWall: state.moabiWalls[side] = {side, turns, true, command}; break;
        case PowerId::ForestSanctuary: state.sanctuaries[side] = {side, turns, true, command}; break;
        case PowerId::StoneField:
            state.stoneFields[side] = command;
            state.stoneOpponentTurnsLeft[side] = turns;
            break;
        case PowerId::RockPrison:
            state.rockPrison = command;
            // With the largest int as its last turn, the prison ends by the count of opponent
            // turns below. RestoreRockPrisons uses the same field to switch a prison off.
            state.rockPrisonUntilTurn = std::numeric_limits<int>::max();
            state.rockPrisonOpponentTurnsLeft = turns;
            break;
        case PowerId::Roots:
            // A piece that is already bound gets the new count instead of the sum of both.
            for (int pion : command.affected) state.boundPions[pion] = turns;
            break;
        default: break;  // the scene carries them out at once
    }
}

// ---- While they last

/// Call at the end of a turn, before the state changes to the next. Restored powers have already aged up to the
/// server's turn.
void MatchSimulation::AgeLastingPowers() {
    // After a restore at turn 8, the ends of turns before 8 change nothing here; the end of turn 8
    // is the first to count.
    if (state.turnIndex < restoredTurn) return;
    const int side = state.activeSlot, owner = MatchState::Opponent(side);  // only the opponent's turns count
    // Tests the count and not HasMoabiWall, so a wall that has already fired keeps ageing.
    if (state.moabiWalls[owner] && state.moabiWalls[owner]->remaining > 0) --state.moabiWalls[owner]->remaining;
    if (state.HasSanctuary(owner)) --state.sanctuaries[owner]->remaining;
    if (state.stoneOpponentTurnsLeft[owner] > 0) --state.stoneOpponentTurnsLeft[owner];
    for (auto& [pion, turns] : state.boundPions)
        if (GetPionOwner(pion) == side) --turns;
    // Erased after the loop, because removing entries inside it would invalidate its iterator. A
    // count of 2 drops to 1, then to 0, and the piece is free after two turns of its own side.
    std::erase_if(state.boundPions, [](const auto& bound) { return bound.second <= 0; });
    if (state.rockPrison.power == PowerId::RockPrison && state.rockPrisonUntilTurn >= state.turnIndex &&
        state.rockPrisonOpponentTurnsLeft > 0 && state.rockPrison.playerSlot == owner)
        --state.rockPrisonOpponentTurnsLeft;
}

// The side that shoots never sets off its own wall. With mask 3, side 0 playing and both walls
// ready, only side 1's wall fires and the result is 2. Clearing ready makes it fire once.
int MatchSimulation::TriggerMoabiWalls(int mask) {
    if (!MatchState::IsSideMask(mask) || state.phase != MatchPhase::Resolving) return 0;
    int fired = 0;
    for (int owner : {0, 1}) {
        if (!(mask & (1 << owner)) || owner == state.activeSlot || !state.HasMoabiWall(owner)) continue;
        state.moabiWalls[owner]->ready = false;
        fired |= 1 << owner;
    }
    return fired;
}

// ---- After a reconnection

template <class Snapshot>
static bool Restorable(const Snapshot& snapshot, PowerId power) {
    // The owner is checked first because the callers use it as an array index.
    return MatchState::IsValidSlot(snapshot.owner) && snapshot.owner == snapshot.command.playerSlot &&
           snapshot.command.power == power;
}

// The list replaces what was stored, so an empty one removes both fields. All these restore
// functions that take a turn overwrite the same restoredTurn, so pass them the same number.
void MatchSimulation::RestoreStoneFields(const std::vector<StoneFieldSnapshot>& snapshots, int authoritativeTurn) {
    restoredTurn = authoritativeTurn;
    state.stoneFields = {};
    state.stoneOpponentTurnsLeft = {};
    for (const StoneFieldSnapshot& field : snapshots) {
        if (!Restorable(field, PowerId::StoneField) || !StoneFieldGeometry::Valid(field.command)) continue;
        state.stoneFields[field.owner] = field.command;
        state.stoneOpponentTurnsLeft[field.owner] = std::clamp(field.remaining, 0, StoneFieldGeometry::OpponentTurns());
    }
}

void MatchSimulation::RestoreSanctuaries(const std::vector<ForestSanctuarySnapshot>& snapshots, int authoritativeTurn) {
    restoredTurn = authoritativeTurn;
    state.sanctuaries = {};
    for (const ForestSanctuarySnapshot& sanctuary : snapshots) {
        if (!Restorable(sanctuary, PowerId::ForestSanctuary) || sanctuary.command.AffectedCount() != 1) continue;
        // The whole snapshot is kept, so a shield that was already broken stays broken; only the
        // count is limited.
        state.sanctuaries[sanctuary.owner] = sanctuary;
        int& remaining = state.sanctuaries[sanctuary.owner]->remaining;
        remaining = std::clamp(remaining, 0, PionPower::For(PowerId::ForestSanctuary).turns);
    }
}

void MatchSimulation::RestoreMoabiWalls(const std::vector<MoabiWallSnapshot>& snapshots, int authoritativeTurn) {
    restoredTurn = authoritativeTurn;
    state.moabiWalls = {};
    for (const MoabiWallSnapshot& wall : snapshots) {
        if (!Restorable(wall, PowerId::MoabiWall) || GetPionOwner(wall.command.pionId) != wall.owner) continue;
        state.moabiWalls[wall.owner] = wall;
        state.moabiWalls[wall.owner]->remaining =
            std::clamp(wall.remaining, 0, PionPower::For(PowerId::MoabiWall).turns);
    }
}

void MatchSimulation::RestoreRockPrisons(const std::vector<RockPrisonSnapshot>& snapshots, int authoritativeTurn) {
    restoredTurn = authoritativeTurn;
    // Closes the old prison through its turn limit. The old command stays stored, but no longer
    // counts unless a valid snapshot replaces it.
    state.rockPrisonUntilTurn = -1;
    for (const RockPrisonSnapshot& prison : snapshots) {
        if (!Restorable(prison, PowerId::RockPrison) || !PlacementsAreValid(prison.command)) continue;
        Store(prison.command);
        // Must follow Store, which writes the full duration that serves as the upper limit here.
        // If that is 2, a snapshot with 5 gets 2 and one with 1 keeps 1.
        state.rockPrisonOpponentTurnsLeft = std::clamp(prison.remaining, 0, state.rockPrisonOpponentTurnsLeft);
    }
}

void MatchSimulation::RestoreRoots(const std::vector<RootsSnapshot>& snapshots, int authoritativeTurn) {
    restoredTurn = authoritativeTurn;
    state.boundPions.clear();
    for (const RootsSnapshot& held : snapshots)
        if (held.remaining > 0) state.boundPions[held.pion] = held.remaining;
}

// A command that fails the checks also clears a power that was pending before.
void MatchSimulation::RestoreShotPower(const PowerCommand& command) {
    const bool armed = PionPower::For(command.power).ridesOnShot && MatchState::IsValidSlot(command.playerSlot) &&
                       GetPionOwner(command.pionId) == command.playerSlot;
    pendingShotPower = armed ? command : PowerCommand{};
}

}  // namespace Vorlane::Match
