/*
 * Connects the inbox of relayed data with the runner, the playback of the other phone's shots and
 * the recorder of this phone's. In normal play, `ShotBegins` decides whether a shot is played back
 * or simulated, and `EndShot` fetches the result sent for it. `Restore` replaces the local state
 * by the server's after a reconnect; if a shot is under way there that isn't shown here,
 * `missesShot` stays set until `TakeMissedResult` has its result or the turn has moved on. Changes
 * of ends are kept in `endsToChange` until the pitch is calm.
 */
#include "match_scene/RemoteSide.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "base/Log.h"
#include "match/MatchWire.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallDissolve.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/RemoteShotSource.h"
#include "protocol/MatchPlay.h"

namespace Vorlane::Match::Runtime {

void RemoteSide::Join() {
    // Creates the inbox first, so that `Source` is no longer null when the runner configures its
    // sources.
    Inbox();
    playRemoteTrajectories = true;
    match.ConfigureSources();
}

RemoteShotSource& RemoteSide::Inbox() {
    if (!source) source = match.Object().Add<RemoteShotSource>();
    return *source;
}

// Without an inbox, neither slot counts as remote.
bool RemoteSide::Plays(int slot) const {
    return source && match.SourceOf(slot) == source.Get();
}

void RemoteSide::Reset() {
    // The playback is reset before the recorder begins, because the recorder takes no picture
    // while `PlaysShot` is true.
    playback.Reset();
    recorder.Begin();
    missedResult = endsToChange = missesShot = false;
}

// ---- The other phone's moves

void RemoteSide::ArmPowers() {
    PowerCommand command;
    PowerRejection rejection;
    while (source->TryTakePower(command))
        if (!match.Simulation().TryArmPower(command, rejection))
            LogWarning(Format("[MatchRunner] Pouvoir adverse refusé : {0}", {int(rejection)}));
}

// Three outcomes: a shot of this phone returns false without starting the playback; a remote one
// shown from frames returns true; a remote one without frames or arena still starts the playback,
// but returns false so that it is simulated here.
bool RemoteSide::ShotBegins(const ShotCommand& command) {
    playback.Reset();
    recorder.Begin();
    if (!Plays(command.playerSlot)) return false;
    const bool showFrames = playRemoteTrajectories && match.arena;
    playback.Begin(command, showFrames);
    return showFrames;
}

std::optional<TurnResult> RemoteSide::EndShot() {
    auto result = playback.TakeResult();
    // Stays set over later shots until `EssenceRestored` or `Reset`, since one lost result can
    // leave the essence too low for good.
    if (!result) missedResult = true;
    return result;
}

// A shot that began during the disconnection has no playback to end, so the field as it stands
// here is reported at once. A forfeit needs the same turn: a limit for turn 6 that arrives during
// turn 7 does nothing.
void RemoteSide::TimeIsUp(int turnIndex, bool resolving) {
    if (resolving && missesShot)
        LocalTurnResolved(match.CaptureField(false));
    else if (resolving)
        playback.ForceOwnResolution();
    else if (match.State().turnIndex == turnIndex)
        match.Simulation().ForfeitTurn();
}

bool RemoteSide::IsBehind() const {
    return source && source->Holds(match.State().turnIndex, match.Simulation().ShotIndex());
}

// ---- Goals

void RemoteSide::TakeGoal() {
    // Checked before taking, because `TryTakeGoal` removes the goal from the inbox. While the ball
    // isn't in play, the goal waits there.
    if (!match.State().BallInPlay() || !source) return;
    TurnResult goal;
    int scorer = -1;
    if (!source->TryTakeGoal(match.State().turnIndex, match.Simulation().ShotIndex(), goal, scorer)) return;
    match.Powers().Credit(goal);
    match.Simulation().RegisterFoul(goal.foulSlot);
    playback.ApplyGoal(goal.scoringSlot, scorer);
}

void RemoteSide::RegisterGoal(int scoringSlot, int scorerPionId) {
    playback.LetPiecesRollOn();
    playback.Reset();
    match.CountGoal(scoringSlot, scorerPionId);
}

// ---- After a lost connection

/// Whether this phone is showing the very shot or goal that the server has.
bool RemoteSide::ShowsSameShot(const OnlineSyncMessage& sync) const {
    const MatchState& state = match.State();
    const std::pair here{state.turnIndex, match.Simulation().ShotIndex()}, there{sync.turn_index, sync.shot_index};
    if (sync.ShotIsUnderWay()) return state.phase == MatchPhase::Resolving && here == there;
    // A goal is recognised by the score alone: if the server has 2-1, a celebration at 2-1 goes
    // on, but one at 1-1 doesn't match.
    return sync.phase == "goal" && state.phase == MatchPhase::Goal && std::ranges::equal(state.scores, sync.scores);
}

void RemoteSide::Restore(const OnlineSyncMessage& sync) {
    if (match.State().phase == MatchPhase::Idle) match.StartMatch();  // the kick-off got lost, too
    // Leaves before anything is abandoned or cleared, so the inbox keeps what it holds.
    if (sync.phase == "settling" || !match.State().IsRunning()) return;
    if (ShowsSameShot(sync)) return CorrectScoresAndPowers(sync);
    match.AbandonShot();
    if (source) source->Clear();  // already part of the server's state
    const bool otherHalf = std::exchange(half, sync.half) != sync.half;
    // A change still waiting here and a different half on the server cancel out. If half 2 was
    // announced but the ends not yet changed, a server in half 2 makes them change now, while a
    // server in half 1 leaves them as they are.
    if (std::exchange(endsToChange, false) != otherHalf) match.ChangeEnds();
    // `ShowsSameShot` was false, so a shot under way on the server is one that this phone can't
    // show.
    missesShot = sync.ShotIsUnderWay();
    RestoreScoresAndPowers(sync);
    if (!match.arena) return RestoreTurn(sync);

    BallDissolve::Cancel();
    const bool goal = sync.phase == "goal";  // a ball in the net would score again; the kick-off comes next
    const auto field = sync.kickoff || goal ? std::nullopt : ReadTurnResult(sync.last_result);
    PlacePieces(field);  // listeners read the pitch when the turn begins
    RestoreTurn(sync);
    PlacePieces(field);  // undo what the turn's new stones pushed: the server decides that
    match.Powers().Rebuild(sync.pendingDjalondePower, goal ? std::vector<StoneRise>{} : sync.stone_rises);
    match.ResetTrappedBall();
    if (field) match.CheckTrappedBall(*field);
}

/// The shot or goal on screen goes on; only scores, powers and essence are corrected. This phone may have used a power
/// or scored after the server had ended its turn.
void RemoteSide::CorrectScoresAndPowers(const OnlineSyncMessage& sync) {
    if (sync.ShotIsUnderWay() && !PlaysShot()) return;  // this phone's own shot: its state is newer than the server's
    RestoreScoresAndPowers(sync);
    if (match.arena) match.Powers().Rebuild(sync.pendingDjalondePower, {});
}

void RemoteSide::RestoreScoresAndPowers(const OnlineSyncMessage& sync) {
    MatchSimulation& rules = match.Simulation();
    // A message without both scores leaves the local ones untouched.
    if (sync.scores.size() >= 2) rules.SetScores(sync.scores[0], sync.scores[1]);
    rules.SetScorers(sync.scorers);
    rules.SetOwedTurns(sync.owed_turns);
    rules.RestoreStoneFields(sync.stoneFields, sync.turn_index);
    rules.RestoreSanctuaries(sync.sanctuaries, sync.turn_index);
    rules.RestoreMoabiWalls(sync.moabiWalls, sync.turn_index);
    rules.RestoreRockPrisons(sync.prisons, sync.turn_index);
    rules.RestoreRoots(sync.roots, sync.turn_index);
    rules.RestoreShotPower(sync.pendingDjalondePower);
    // Until the server's progression is ready, the local powers and essence stay.
    if (sync.progressionReady)
        match.Powers().Restore(sync.powers, sync.passBonus, sync.passChains, sync.turn_index, sync.phase == "goal",
                               sync.lastPowerTurn);
}

void RemoteSide::RestoreTurn(const OnlineSyncMessage& sync) {
    MatchSimulation& rules = match.Simulation();
    // A missed shot is restored like aiming, with its shot index, so that `TakeMissedResult` can
    // ask for the result of that very shot.
    if (sync.phase == "aiming" || sync.ShotIsUnderWay())
        rules.RestoreTurn(sync.turn_index, sync.active, sync.turn_time, sync.match_time, sync.shot_index,
                          sync.rattanBonusPion);
    else
        rules.RestorePause(sync.turn_index, sync.active, sync.match_time);
    rules.State().freezeRemaining = sync.freeze_time;
}

void RemoteSide::PlacePieces(const std::optional<TurnResult>& field) {
    if (field)
        match.arena->ApplyTurnResult(*field);
    else
        match.arena->ResetAll();
}

/// A shot that began while this phone was disconnected can't be shown: only its result is applied.
void RemoteSide::TakeMissedResult() {
    if (!missesShot || !source) return;
    TurnResult result;
    // Once the phase is no longer aiming, the missed shot is over: the flag is dropped and no
    // result is taken or applied.
    const bool over = match.State().phase != MatchPhase::Aiming;
    if (!over && !source->TryTakeTurnResult(match.State().turnIndex, match.Simulation().ShotIndex(), result)) return;
    missesShot = false;
    if (over || !match.arena) return;
    match.arena->ApplyTurnResult(result);
    // Each bit of the mask stands for a slot: a mask of 2 marks the wall of slot 1 as no longer
    // ready and leaves that of slot 0.
    for (int slot : {0, 1})
        if (auto& wall = match.Simulation().State().moabiWalls[slot]; wall && (result.moabiTriggeredMask & (1 << slot)))
            wall->ready = false;
    match.Shot().ReplayCounters(0, result.sanctuaryBrokenMask);
    match.Powers().Credit(result);
    match.CheckTrappedBall(result);
}

// ---- Half-time

void RemoteSide::PlayHalf(int wanted) {
    if (wanted == half) return;
    half = wanted;
    // Toggled rather than set: two new halves before the pitch is calm would leave the teams where
    // they are.
    endsToChange = !endsToChange;
    ChangeEndsWhenCalm();
}

void RemoteSide::ChangeEndsWhenCalm() {
    const MatchPhase phase = match.State().phase;
    const bool busy = phase == MatchPhase::Resolving || phase == MatchPhase::Goal || phase == MatchPhase::Finished;
    // While busy, the exchange isn't evaluated, so the waiting change survives until a later call.
    if (busy || !std::exchange(endsToChange, false)) return;
    match.ChangeEnds();
    EndsChanged();
}

}  // namespace Vorlane::Match::Runtime
