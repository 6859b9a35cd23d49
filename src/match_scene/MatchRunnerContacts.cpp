// What happens on the pitch during a shot: touches, passes, defences, fouls and goals, as ball, pieces and goals tell.

#include <algorithm>

#include "base/Texts.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchPowers.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

/// What the other phone's shot does is told by the other phone.
bool MatchRunner::WatchesContacts() const {
    // True also means that the arena is there, so code that has passed this check uses it without
    // another test.
    return arena && !remote.PlaysShot() && State().phase == MatchPhase::Resolving;
}

PionView* MatchRunner::Piece(int pionId) const {
    return arena && pionId >= 0 ? arena->FindPion(pionId) : nullptr;
}

/// Notes a useful action; each piece earns one a shot.
bool MatchRunner::Reward(int kind, int pionId, int fromPionId) {
    // The piece alone counts, not the kind: a keeper who has made a save earns no interception in
    // the same shot.
    if (std::ranges::find(shot.rewarded, pionId) != shot.rewarded.end()) return false;
    shot.rewarded.push_back(pionId);
    shot.actions.push_back({kind, pionId, fromPionId});
    return true;
}

/// Whether the player hasn't read about this piece yet.
bool MatchRunner::Present(int pionId) {
    // Asking also marks the piece, so a second call for it in the same shot returns false.
    if (std::ranges::find(shot.presented, pionId) != shot.presented.end()) return false;
    shot.presented.push_back(pionId);
    return true;
}

void MatchRunner::ReportBallContact(PionView& pion, Vec3 relativeVelocity) {
    if (!WatchesContacts() || pion.pionId == shot.lastContact) return;
    // The last contact changes before the speed is checked. Even a touch too slight to report
    // therefore ends the ball's straight way from the shooter, on which passes depend.
    const PionView* previous = Piece(std::exchange(shot.lastContact, pion.pionId));
    constexpr float SlightTouch = 1;
    if (Length(relativeVelocity) < SlightTouch) return;

    const int active = State().activeSlot;
    if (pion.ownerSlot != active) {
        // When the ball goes from one defender to another, the second touch isn't reported; it
        // belongs to the same defence.
        if (!previous || previous->ownerSlot != pion.ownerSlot) ReportDefence(pion, previous, relativeVelocity);
    } else if (shot.ignoresReception && previous && pion.pionId != shot.pion && Present(pion.pionId)) {
        ActionFeedback(Texts::Get("Feedback_FriendlyDeflection", "TIR DÉVIÉ PAR UN COÉQUIPIER"));
    }
}

/// A keeper saves what flies towards the own goal; any other touch of the attackers' ball is an interception.
void MatchRunner::ReportDefence(PionView& defender, const PionView* previous, Vec3 relativeVelocity) {
    // The side's sign makes the test the same for both goals. For a keeper on side 1, a relative x
    // velocity of 3 gives 3 and counts as a save; -3 gives -3 and counts as an interception.
    const float towardsGoal = relativeVelocity.x * MatchPowers::DefendedSide(arena, defender.ownerSlot);
    const bool save = defender.role == PlayerRole::Gardien && towardsGoal > 0.5f;
    // Without a known earlier toucher, the action is credited against the shooter.
    const int from = previous ? previous->pionId : shot.pion;
    // A piece that already has its action in this shot gets no second message either.
    if (!Reward(save ? MatchAction::Save : MatchAction::Interception, defender.pionId, from)) return;
    Present(defender.pionId);
    ActionFeedback(save ? Texts::Get("Feedback_ImmediateSave", "PARADE DU GARDIEN")
                        : Texts::Get("Feedback_ImmediateDeflection", "TIR DÉVIÉ · INTERCEPTION"));
}

// Looks along one step of the ball, from one point to the next, for a team-mate who can take the
// pass. It only finds the receiver and the point; ReportPassReception is what counts the pass. On
// failure the receiver is null and the contact point is left untouched.
bool MatchRunner::TryFindPassReceiver(Vec3 from, Vec3 to, float ballRadius, PionView*& receiver, Vec3& contact) {
    receiver = nullptr;
    const bool straightFromShooter = shot.pion >= 0 && shot.lastContact == shot.pion;
    // Once another piece has touched the ball it is no longer a direct pass. A live rattan is
    // handled in ReportPassReception instead.
    if (!WatchesContacts() || shot.rattanLive || shot.ignoresReception || !straightFromShooter) return false;
    const PionView* shooter = Piece(shot.pion);
    if (!shooter || shooter->ownerSlot != State().activeSlot) return false;
    FirstReached first(from, to);
    for (PionView& pion : Living(arena->pions)) {
        const bool teamMate = &pion != shooter && pion.ownerSlot == shooter->ownerSlot;
        if (!teamMate || !pion.Object().Active()) continue;
        const float reach = pion.PassReceptionRadius() + ballRadius;
        // The guard is asked about the start of the step, with the same reach that the search
        // uses: the piece's reception radius plus the ball's.
        if (IsReleased(pion, from, reach)) first.Consider(pion, reach);
    }
    receiver = first.Pion();
    if (receiver) contact = first.Point();
    return receiver;
}

/// A team-mate who stood over the ball may receive it once it has left their reach.
bool MatchRunner::IsReleased(const PionView& pion, Vec3 ball, float reach) {
    const Vec3 centre = pion.Object().Position();
    return shot.releaseGuard.CanReceive(pion.pionId, ball.x, ball.z, centre.x, centre.z, reach);
}

bool MatchRunner::ReportPassReception(PionView& receiver) {
    // Checks everything again rather than relying on TryFindPassReceiver, because a call may come
    // without that search.
    if (!WatchesContacts() || shot.ignoresReception || shot.lastContact < 0 || shot.lastContact != shot.pion)
        return false;
    const PionView* shooter = Piece(shot.pion);
    if (!shooter || shooter == &receiver || receiver.pionId < 0) return false;
    if (shooter->ownerSlot != State().activeSlot || receiver.ownerSlot != shooter->ownerSlot) return false;

    if (shot.rattanLive) {
        // One reception uses it up. This way in skips the release guard, so a team-mate who stood
        // over the ball can also receive.
        shot.rattanLive = false;
        shot.rattanReceiver = receiver.pionId;
    } else {
        const BallView* ball = arena->Ball();
        const float reach = receiver.PassReceptionRadius() + (ball ? ball->Radius() : 0);
        if (!ball || !IsReleased(receiver, ball->Object().Position(), reach)) return false;
    }
    Reward(MatchAction::Pass, receiver.pionId, shot.pion);
    // The receiver is now the last contact, so no further pass counts unless the shooter touches
    // the ball again.
    shot.lastContact = receiver.pionId;
    return true;
}

void MatchRunner::ReportFoul(int offendingSlot) {
    // Only the shooting side can commit a foul here. In a shot told by the other phone, nothing is
    // counted from local contacts.
    const bool counts = Config().foulEnabled && !remote.PlaysShot() && State().phase == MatchPhase::Resolving &&
                        offendingSlot == State().activeSlot;
    if (!counts) return;
    shot.foulSlot = offendingSlot;
    simulation.RegisterFoul(offendingSlot);
}

void MatchRunner::ReportGoal(int scoringSlot) {
    if (!State().BallInPlay() || remote.PlaysShot()) return;
    const int scorer = arena && arena->Ball() ? arena->Ball()->LastToucherPionId() : -1;
    // The recorder takes its picture first, before the goal changes the shot or the state.
    remote.Recorder().Capture();

    TurnResult result;
    // The turn and shot numbers and the shot's actions are copied now, because below the shot
    // starts anew without a shooter and the rules take the goal.
    result.turnIndex = State().turnIndex;
    result.shotIndex = simulation.ShotIndex();
    result.actions = shot.actions;
    result.finalRush = shot.finalRush;
    result.scoringSlot = scoringSlot;
    result.foulSlot = shot.foulSlot;
    ApplyActions(result);
    // The other phone's side gets the result while this shot is still the current one; the local
    // rules count the goal last.
    remote.LocalGoalReported(result, scorer);
    shot.Begin(-1);
    CountGoal(scoringSlot, scorer);
}

void MatchRunner::RecordImpact(int pieceId, Vec3 point, Vec3 normal, float strength, bool involvesBall,
                               bool involvesScenery) {
    // Stamped with the shot's elapsed time, the same clock that DescribeShot puts on its frames.
    if (State().phase == MatchPhase::Resolving)
        remote.Recorder().Record({pieceId, shot.elapsed, point.x, point.y, point.z, normal.x, normal.y, normal.z,
                                  strength, involvesBall, involvesScenery});
}

TurnFrame MatchRunner::DescribeShot() {
    // The arena must exist here; unlike the ball, it isn't checked.
    TurnFrame frame = arena->CaptureFrame(State().turnIndex, shot.elapsed);
    frame.shotIndex = simulation.ShotIndex();
    // During a shot, bits are added to these masks as shields break and walls fire, so a later
    // frame repeats what earlier ones told.
    frame.sanctuaryBrokenMask = shot.sanctuaryMask;
    frame.moabiTriggeredMask = shot.moabiMask;
    if (BallView* ball = arena->Ball()) {
        frame.rockSphere = ball->RockSphereActive();
        frame.rockSphereBroken = ball->TakeRockSphereBreak();
    }
    return frame;
}

void MatchRunner::CountGoal(int scoringSlot, int scorerPionId) {
    // Stored before the rules hear of the goal, so their listeners already find the right scorer.
    // A goal reported while the ball is out of play keeps the former scorer.
    if (State().BallInPlay()) goalScorerId = scorerPionId;
    simulation.RegisterGoal(scoringSlot, scorerPionId);
}

}  // namespace Vorlane::Match::Runtime
