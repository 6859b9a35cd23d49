/*
 * Tells which lasting powers are in force and how they affect ratings and parries, from the counts
 * and flags that MatchSimulation writes. A power ends when its count runs out, though its command
 * may stay stored, so ask these queries instead of reading the fields. Shields and stone obstacles
 * also need the other side to be playing. Only breaking a shield changes the state here.
 */
#include "match/MatchState.h"

namespace Vorlane::Match {

bool MatchState::HasMoabiWall(int owner) const {
    if (!IsValidSlot(owner) || !IsRunning()) return false;
    const auto& wall = moabiWalls[owner];
    return wall && wall->remaining > 0 && wall->ready;
}

bool MatchState::HasSanctuary(int owner) const {
    return IsValidSlot(owner) && IsRunning() && sanctuaries[owner] && sanctuaries[owner]->remaining > 0;
}

bool MatchState::HasStoneField(int owner) const {
    return IsValidSlot(owner) && IsRunning() && stoneOpponentTurnsLeft[owner] > 0 &&
           stoneFields[owner].power == PowerId::StoneField;
}

bool MatchState::HasStoneObstacles(int owner) const {
    return HasStoneField(owner) && activeSlot != owner && BallInPlay();
}

// A goal only hides the prison: its count is kept, so it holds again after the reset if turns are
// left.
bool MatchState::HasRockPrison() const {
    return rockPrison.power == PowerId::RockPrison && rockPrisonUntilTurn >= turnIndex &&
           rockPrisonOpponentTurnsLeft > 0 && phase != MatchPhase::Goal && phase != MatchPhase::Resetting &&
           phase != MatchPhase::Finished;
}

bool MatchState::ShieldStands(int owner) const {
    return HasSanctuary(owner) && sanctuaries[owner]->shieldReady && activeSlot != owner;
}

bool MatchState::HasSanctuaryShield(int pionId) const {
    if (!BallInPlay()) return false;
    for (int owner : {0, 1})
        if (ShieldStands(owner) && sanctuaries[owner]->command.Touches(pionId)) return true;
    return false;
}

int MatchState::BreakSanctuaryShields(int mask) {
    int broken = 0;
    for (int owner : {0, 1}) {
        if (!(mask & (1 << owner)) || !ShieldStands(owner)) continue;
        // Only the shield goes; the sanctuary and its rating bonus last until the count ends.
        sanctuaries[owner]->shieldReady = false;
        broken |= 1 << owner;
    }
    return broken;
}

float MatchState::RatingFactor(int owner, int pionId) const {
    if (!IsValidSlot(owner)) return 1;
    float factor = 1;
    // The caster itself gets no bonus. With shares of 0.1 and 0.2, say, a teammate facing a stone
    // field gets 1.1 * 0.8 = 0.88.
    if (HasSanctuary(owner) && sanctuaries[owner]->command.pionId != pionId)
        factor = 1 + PionPower::For(PowerId::ForestSanctuary).Share();
    if (HasStoneField(Opponent(owner))) factor *= 1 - PionPower::For(PowerId::StoneField).Share();
    return factor;
}

PowerId PowerParry::Protection(const MatchState& state, int pion, int owner, PowerId cardPower) {
    if (!MatchState::IsValidSlot(owner) || owner == state.activeSlot || state.phase != MatchPhase::Resolving)
        return PowerId::None;
    if (state.HasSanctuaryShield(pion)) return PowerId::ForestSanctuary;
    if (cardPower == PowerId::StoneField && state.HasStoneField(owner)) return PowerId::StoneField;
    return PowerId::None;
}

}  // namespace Vorlane::Match
