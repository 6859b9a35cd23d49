// The turn loop: asks for shots, launches them, waits until everything lies still and closes the shot.

#include <algorithm>
#include <optional>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Time.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallDissolve.h"
#include "match_scene/BallTrapProbe.h"
#include "match_scene/BallView.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

// Each frame moves the rules' clock, takes what the other phone sent and advances a shot under
// way; the late step reads input and asks the active side's source for a shot. An accepted shot is
// launched here or left to the remote side, then Resolve runs until the pieces settle or the
// remote side reports the end. CompleteResolution turns the field into one TurnResult, credits it
// and hands it to the simulation, which moves the match on. The methods in between react to turns,
// phases and the end of the match. The trapped ball's count spans several shots, while the
// settling state starts afresh with each.
void MatchRunner::OnFrame() {
    // Goals play in slow motion, the rules' clock doesn't. The server's clock never stops.
    const bool cheers = State().phase == MatchPhase::Goal && Time::Delta() > 0;
    // A delta of zero, as in a pause, doesn't count as cheering, so the rules' clock stands still
    // then. With an external clock, real time passes even so.
    simulation.Tick(cheers || simulation.externalClock ? Time::RealDelta() : Time::Delta());
    remote.TakeMissedResult();
    remote.TakeGoal();
    // The phase is read after the goal was taken, so a shot that the goal has already ended isn't
    // resolved any further.
    if (State().phase == MatchPhase::Resolving) Resolve(Time::Delta());
}

void MatchRunner::OnLateFrame() {
    if (State().phase != MatchPhase::Aiming) return;
    if (localSource && SourceOf(State().activeSlot) == localSource.Get()) {
        // The slot must be set before sampling, so the input is read for the side whose turn it
        // is.
        localSource->SetPlayerSlot(State().activeSlot);  // in hot seat, one source serves both sides
        localSource->SampleInput();
    }
    PollActiveSource();
}

void MatchRunner::PollActiveSource() {
    if (BallDissolve::InProgress()) {
        localShotWait = "ballon en cours de replacement";
        return;
    }
    const int slot = State().activeSlot;
    IShotSource* source = SourceOf(slot);
    if (!source) return;
    if (!Matches::Lead().MayAct(slot)) {
        localShotWait = "confirmation du tour serveur";
        return;
    }
    const bool local = source == localSource.Get(), received = remote.Plays(slot);
    if (received) {
        // Powers come before the shot they belong to. If one freezes the match, the shot stays in
        // its source and is taken in a later frame.
        remote.ArmPowers();
        if (State().Frozen()) return;  // show the power's effect before the shot that follows it
    }
    // Read before TryTakeShot, after which the shot is no longer pending.
    const double age = local ? localSource->PendingShotAge() : 0;
    ShotCommand command;
    if (!source->TryTakeShot(command)) return;
    // A received shot keeps the value it came with; for others this phone's simulation decides.
    if (!received) command.finalRush = simulation.InFinalRush();
    if (local) {
        localShotAge = age * 1000;
        localShotWait = {};
    }
    ShotRejection rejection;
    if (!simulation.TryApplyShot(command, rejection))
        LogWarning(Format("[MatchRunner] Tir refusé ({0}) : {1}", {int(rejection), command.ToText()}));
}

void MatchRunner::CountGoal(int scoringSlot, int scorerPionId) {
    if (State().BallInPlay()) goalScorerId = scorerPionId;
    simulation.RegisterGoal(scoringSlot, scorerPionId);
}

bool MatchRunner::PassTurn() {
    // The simulation is asked last, because its call is the one that really passes the turn.
    return MyTurnToAim() && Matches::Lead().MayAct(State().activeSlot) && simulation.PassTurn(State().activeSlot);
}

// ---- What the rules announce

void MatchRunner::TurnBegins(int activeSlot) {
    shot.EndPowers();
    powers.TurnBegins();
    localShotWait = {};
    if (arena)
        for (PionView& pion : Living(arena->pions)) pion.ResetTurnFlags();
    IShotSource* active = SourceOf(activeSlot);
    for (int slot : {0, 1})
        if (IShotSource* source = SourceOf(slot); source && source != active) source->OnTurnEnded();
    if (active) active->OnTurnStarted(State().turnIndex);
}

void MatchRunner::PassContinues(int activeSlot) {
    if (arena && arena->Ball()) arena->Ball()->Release();
    localShotWait = {};
    if (IShotSource* source = SourceOf(activeSlot)) source->OnTurnStarted(State().turnIndex);
    if (State().rattanBonusPion >= 0 && IsPlayedHere(activeSlot))
        ActionFeedback(Texts::Get("Power_BonusShot", "TIR BONUS : SANS POUVOIR"));
}

void MatchRunner::PhaseChanges(MatchPhase phase) {
    if (phase == MatchPhase::Idle || phase == MatchPhase::Goal || phase == MatchPhase::Finished) shot.EndPowers();
    remote.ChangeEndsWhenCalm();
    powers.RefreshStoneField();
    if (phase != MatchPhase::Resetting) return;
    powers.DropPassBonuses();
    // The pieces must be back in place before ResetTrappedBall notes where the ball rests. The
    // rules are told last, since they may go on at once.
    if (arena) arena->ResetAll();
    ResetTrappedBall();
    simulation.NotifyResetCompleted();
}

void MatchRunner::MatchEnds(const MatchOutcome& outcome) {
    for (int slot : {0, 1})
        if (IShotSource* source = SourceOf(slot)) source->OnTurnEnded();
    Matches::Ended(*this, outcome);
}

// ---- A shot begins

void MatchRunner::ShotBegins(const ShotCommand& command) {
    shot.Begin(command);
    powers.ShotBegins(command);
    settling = {.graceLeft = settleGraceTime};
    // The count of still turns and the last rest stay, so movement is measured from where the ball
    // was last noted.
    trappedBall.movedThisTurn = false;
    if (arena) {
        for (PionView& pion : Living(arena->pions)) pion.ResetTurnFlags();
        arena->Unfreeze();
    }
    if (remote.ShotBegins(command))
        powers.DropPassBonus(command.pionId);
    else
        LaunchShooter(command);
}

void MatchRunner::LaunchShooter(const ShotCommand& command) {
    PionView* shooter = Piece(command.pionId);
    if (!shooter) {
        LogWarning(Format("[MatchRunner] Pion {0} introuvable sur le terrain.", {command.pionId}));
        return;
    }
    const Vec3 aimed = Normalize(Vec3{command.dirX, 0, command.dirZ});
    const bool sphereGuides = arena->Ball() && arena->Ball()->PrepareRockSphereAim(command);
    const float strays = TakeAimDeviation(*shooter, command.turnIndex);
    constexpr float SphereHelp = 0.2f;  // share of the aim error that a rock sphere removes when aimed at the goal
    // An error of 5 degrees shrinks to 4 when the sphere guides the shot.
    const Vec3 direction = TurnAboutY(aimed, sphereGuides ? strays * (1 - SphereHelp) : strays);
    shooter->Launch(direction * shooter->ShotSpeed(command.power));
}

float MatchRunner::PreviewAimSpread(const PionView& pion) const {
    // A precision of 30 would give a factor of 0.7 and turn a spread of 10 degrees into 7. Asking
    // for the preview doesn't use up the bonus.
    constexpr float PassBonus = float(100 - EssenceLedger::PassPrecision) / 100;
    return pion.AimSpreadDegrees() * (powers.HasPassBonus(pion.pionId) ? PassBonus : 1);
}

/// The shot's aim error in degrees. Computed from turn and piece, not random: both phones must see the same shot.
float MatchRunner::TakeAimDeviation(const PionView& pion, int turnIndex) {
    // The spread must be read before the next line drops the bonus that narrows it.
    const float spread = PreviewAimSpread(pion);
    powers.DropPassBonus(pion.pionId);
    if (spread <= 0.01f) return 0;
    // Unsigned arithmetic wraps in a defined way, so equal inputs give equal bits on every device.
    uint32_t hash = (uint32_t(turnIndex) * 73856093u) ^ 0x9E3779B9u ^ (uint32_t(pion.pionId) * 19349663u);
    hash ^= hash >> 15;
    hash *= 0x85EBCA77u;
    hash ^= hash >> 13;
    // The remainder runs from 0 to 2000 and maps to -1 to 1. With a spread of 8 degrees, a
    // remainder of 500 gives -0.5 and so -4 degrees.
    return spread * (float(hash % 2001) / 1000 - 1);
}

// ---- A shot under way

void MatchRunner::Resolve(float dt) {
    if (!remote.PlaysShot()) ObserveBallMovement();  // the other phone tells whether its ball moved
    if (arena && !arena->IsFrozen()) arena->ReturnStrayPiecesInside();
    shot.Advance(dt);
    remote.Recorder().Advance(dt);
    // While the remote side moves the pieces IsSettled isn't called, so its grace and stillness
    // times stand still as well.
    const bool settled = !remote.MovesPieces() && IsSettled(dt);
    if (remote.PlaysShot() ? remote.Advance(dt, settled) : settled) CompleteResolution();
}

bool MatchRunner::IsSettled(float dt) {
    if (maxResolveTime > 0 && shot.Elapsed() >= maxResolveTime) {
        // The exchange stops the pieces and logs once per shot. Later frames still report settled,
        // which matters when a remote shot goes on waiting for its result.
        if (arena && !std::exchange(settling.forced, true)) {
            arena->StopAllPieces();
            LogWarning(
                Format("[MatchRunner] Tour clos d'autorité après {0:0.0} s : des pièces ne s'immobilisaient pas.",
                       {shot.Elapsed()}));
        }
        return true;
    }
    // Right after the launch the pieces may still count as stopped; the grace time keeps the shot
    // from ending before it has begun.
    settling.graceLeft -= dt;
    const bool still =
        settling.graceLeft <= 0 && (!arena || arena->AreAllPiecesStopped(MatchPace::Speed(stopThreshold)));
    if (!still) {
        settling.stillFor = 0;
        return false;
    }
    constexpr float DeadStill = 0.01f, ShortConfirmation = 0.08f;
    settling.stillFor += dt;
    const bool deadStill = !arena || arena->AreAllPiecesStopped(DeadStill);
    // With a confirmation time of 0.3, creeping pieces must stay below the threshold that long,
    // while motionless ones need 0.08. Time already counted while creeping is kept.
    return settling.stillFor >= (deadStill ? std::min(settleConfirmTime, ShortConfirmation) : settleConfirmTime);
}

// ---- A shot ends

void MatchRunner::CompleteResolution() {
    // Both answers are needed further down and must be read before EndShot and ShotEnds change the
    // remote state.
    const bool theirs = remote.PlaysShot(), timedOut = remote.EndsOnOwnField();
    const std::optional<TurnResult> received = theirs ? remote.EndShot() : std::nullopt;
    const bool lost = theirs && !received;  // the other phone's result never arrived
    const TurnResult result = received ? ShowResult(*received) : lost ? CaptureField(false) : CaptureOwnShot();
    remote.ShotEnds();

    shot.EndPowers();
    shot.ReplayCounters(result.moabiTriggeredMask, result.sanctuaryBrokenMask);
    powers.Credit(result);
    if (!theirs || (lost && timedOut)) remote.LocalTurnResolved(result);  // the server needs one result
    CheckTrappedBall(result);
    shot.End();
    // This comes last because it moves the rules on, and the next turn must find this shot closed.
    simulation.CompleteTurn(result);
}

TurnResult MatchRunner::ShowResult(TurnResult result) {
    if (!arena) return result;
    arena->Unfreeze();
    BallView* ball = arena->Ball();
    // Noted before ApplyTurnResult moves the ball, so RollAround can start from where it was seen
    // last.
    const Vec3 received = ball ? ball->Object().Position() : Vec3(0);
    arena->ApplyTurnResult(result);
    const auto pass = std::ranges::find(result.actions, MatchAction::Pass, &MatchAction::kind);
    const PionView* receiver = result.passReceived && pass != result.actions.end() ? Piece(pass->pionId) : nullptr;
    if (ball && receiver) ball->RollAround(*receiver, received);
    return result;
}

TurnResult MatchRunner::CaptureField(bool passReceived) {
    if (!arena) return {.turnIndex = State().turnIndex};
    arena->Unfreeze();
    if (PionView* veiled = shot.VeiledPion())  // it may have stopped inside another piece
        veiled->Travel(arena->FreeSpotNear(*veiled->Get<Collider>(), veiled->Object().Position()), 0.3f);
    if (Config().goalEvictionEnabled) arena->EvictPionsFromGoals(Config().goalEvictionShare);
    if (passReceived) arena->Ball()->PreparePassContinuation();
    // Captured after the veiled piece, the eviction and the pass have moved things, so the result
    // holds the final places.
    TurnResult result = arena->CaptureTurnResult(State().turnIndex, -1, shot.FoulSlot());
    result.shotIndex = simulation.ShotIndex();
    return result;
}

TurnResult MatchRunner::CaptureOwnShot() {
    // Asked before CaptureField, which already prepares the ball for the continuation of the pass.
    const bool passReceived = arena && arena->Ball() && arena->Ball()->PassReceived();
    TurnResult result = CaptureField(passReceived);
    if (arena && Context().opponentKind == OpponentKind::Remote)
        arena->ApplyTurnResult(result);  // both phones then show exactly what was sent
    // A last look at the resting ball. It must precede the lines below, which write the movement
    // flag and derive the trapped count from it.
    ObserveBallMovement();
    shot.WriteTo(result);
    result.passReceived = passReceived;
    result.ballMovedEnough = trappedBall.movedThisTurn;
    result.trappedShots = CountTrappedShots();
    return result;
}

// The shot ends without a result: nothing is credited and the simulation isn't told that a turn
// was completed.
void MatchRunner::AbandonShot() {
    if (arena) arena->Unfreeze();
    shot.End();
    remote.ShotEnds();
}

// ---- A ball that nobody can reach

void MatchRunner::ObserveBallMovement() {
    if (trappedBall.movedThisTurn || trappedBallTurns < 1 || !arena || !arena->Ball()) return;
    const float moved = Length(Flat(arena->Ball()->Object().Position() - trappedBall.lastRest));
    // The floor of 0.001 keeps a distance setting of zero from counting a motionless ball as
    // moved. A ball being put back doesn't count either.
    if (moved < std::max(trappedBallDistance, 0.001f) || BallDissolve::InProgress()) return;
    trappedBall.movedThisTurn = true;
}

bool MatchRunner::BallIsEnclosed() const {
    return trappedBallTurns > 0 && arena && arena->Ball() && BallTrapProbe::IsEnclosed(arena->Ball()->Get<Collider>());
}

int MatchRunner::CountTrappedShots() const {
    // After one still turn, another shot that leaves the ball enclosed and unmoved gives 2.
    // Otherwise the answer is 0, which makes CheckTrappedBall start over.
    return !trappedBall.movedThisTurn && BallIsEnclosed() ? trappedBall.stillTurns + 1 : 0;
}

void MatchRunner::CheckTrappedBall(const TurnResult& result) {
    if (result.trappedShots < 1) return ResetTrappedBall();
    if (result.trappedShots < trappedBallTurns) {
        // The last rest isn't renewed here, so small shifts over several shots add up. With a
        // limit of 3, counts of 1 and 2 end here and the third replaces the ball.
        trappedBall.stillTurns = result.trappedShots;
        return;
    }
    ResetTrappedBall();
    if (!BallIsEnclosed()) return;  // after a reconnect it may have been put back already
    // The new spot becomes the last rest before the ball gets there, so being put back isn't taken
    // for movement later.
    trappedBall.lastRest = powers.FreeSpotFor(*arena->Ball(), arena->BallKickoffPosition());
    BallDissolve::Play(*this, *arena->Ball(), trappedBall.lastRest);
}

void MatchRunner::ResetTrappedBall() {
    trappedBall = {};
    if (arena && arena->Ball()) trappedBall.lastRest = arena->Ball()->Object().Position();
}

}  // namespace Vorlane::Match::Runtime
