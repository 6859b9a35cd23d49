/*
 * Plays the opponent's turns in a drill. Begin sets the drill but leaves it disarmed,
 * OnTurnStarted arms it, and repeated calls to TryTakeShot then count down to one shot or one
 * pass.
 */
#include "match_hud/PracticeOpponent.h"

#include "engine/Time.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

void PracticeOpponent::Begin(MatchRunner& match, PionView& piece, TrainingDrill practised) {
    runner = match;
    shooter = piece;
    drill = practised;
    playing = true;
    armed = false;
}

void PracticeOpponent::OnTurnStarted(int turnIndex) {
    turn = turnIndex;
    age = 0;
    armed = true;
}

bool PracticeOpponent::TryTakeShot(ShotCommand& command) {
    command = {};
    if (!armed || !playing || !runner || !shooter) return false;
    // Time adds up only in calls that get this far, so the thinking pause assumes one call per
    // frame.
    age += Time::Delta();
    if (age < ThinkingSeconds) return false;
    // Disarmed before acting, so further calls in the same turn neither shoot nor pass again.
    armed = false;
    if (!Attacks()) {
        runner->Simulation().PassTurn(PlayerSlot());
        return false;
    }
    const Vec3 toBall = Normalize(Flat(runner->arena->Ball()->Object().Position() - shooter->Object().Position()));
    command = {.turnIndex = turn,
               .shotIndex = runner->Simulation().ShotIndex() + 1,
               .playerSlot = PlayerSlot(),
               .pionId = shooter->pionId,
               .dirX = toBall.x,
               .dirZ = toBall.z,
               .power = 0.85f};
    return true;
}

}  // namespace Vorlane::Match::Runtime
