/*
 * Follows a drill through match events reported in order. Passed lasts until the opponent's turn
 * or shot, a rebound until the next shot, and completion until the opponent scores.
 */
#include "match/TrainingAttempt.h"

#include "match/TurnResult.h"

namespace Vorlane::Match {

static constexpr int Player = 0;

void TrainingAttempt::Turn(int slot) {
    if (slot != Player) passed = false;
}

void TrainingAttempt::Shot(int slot) {
    shooter = slot;
    rebounded = false;
    if (slot != Player) passed = false;
}

void TrainingAttempt::UsefulAction(int kind, int slot) {
    if (slot != Player) return;
    // Recorded in every drill, since Goal reads it later; a pass alone completes nothing.
    if (kind == MatchAction::Pass) passed = true;
    CompleteIf(TrainingDrill::Intercept, kind == MatchAction::Interception || kind == MatchAction::Save);
}

void TrainingAttempt::Rebound() {
    // Counts only after a shot by the player, so Shot must be reported before its rebounds.
    if (shooter == Player) rebounded = true;
}

void TrainingAttempt::BankTargetReached() {
    CompleteIf(TrainingDrill::BankShot, rebounded);
}

void TrainingAttempt::Parry(int slot) {
    CompleteIf(TrainingDrill::Parry, slot == Player);
}

void TrainingAttempt::Goal(int slot, bool shieldIntact) {
    if (slot != Player) {
        complete = false;  // a ball that still went in after a touch wasn't stopped
        return;
    }
    // At most one of these can apply, because CompleteIf ignores drills other than the current
    // one.
    CompleteIf(TrainingDrill::PassAndScore, passed);
    CompleteIf(TrainingDrill::BankShot, rebounded);
    CompleteIf(TrainingDrill::BypassShield, shieldIntact);
}

}  // namespace Vorlane::Match
