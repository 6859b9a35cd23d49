/*
 * Drives the match simulation with real time and tells both phones what comes of it. `Tick`
 * advances the clocks in a fixed order: half-time first, then a turn end that is held back, then
 * the simulation and the limits for shots, goals and the whole match. The simulation answers
 * through the callbacks set in the constructor, which send Turn messages or begin the break.
 * `shot` exists only while a shot is under way, and `pitch` holds the last known places.
 * `BuildSync` puts all of this into one message for a phone that lost track.
 */
#include "referee/Turns.h"

#include <algorithm>

#include "match/Pieces.h"
#include "protocol/MatchTimes.h"

namespace Vorlane {

using namespace Match;

namespace {

constexpr float PitchResetSeconds = 0.5f;
// Limits for `playbackBudget`: a reserve for clocks that differ, and the most that a stalled connection may deliver at
// once.
constexpr float PlaybackReserve = 1, MostPlayback = 5;

}  // namespace

// The callbacks below capture `this`, and `phones` is kept as a reference: the object must stay at
// its address, and the phones must outlive it.
Turns::Turns(const OnlineConfig& rules, bool againstComputer, PowerOfPion powerOf, const Phones& phones)
    : phones(phones),
      rules(rules),
      againstComputer(againstComputer),
      powerOf(std::move(powerOf)),
      match(RulesOf(rules)) {
    for (int slot : {0, 1})
        for (int i = 0; i < rules.pions; ++i) match.RegisterPion(Pieces::Id(slot, i), slot);
    match.carriedPower = [this](int pion) {
        // The computer's pieces have no known powers here, so the one its phone last reported
        // stands in for whichever piece is asked about.
        return this->againstComputer && match.GetPionOwner(pion) == 1 ? computerPower : this->powerOf(pion);
    };
    match.TurnStarted.Add([this](int) { HandleTurnStarted(); });
    match.GoalScored.Add([this](int, int) { essence.ForgetPasses(); });
    match.PassContinued.Add([this](int) { SendTurn(); });
    match.FinalPossessionsStarted.Add([this] {
        // A turn that is already running needs its new times at once. In other phases, the next
        // turn start sends them.
        if (match.State().phase == MatchPhase::Aiming) SendTurn();
    });
    // Stays empty for other kinds of match, which makes `TimeLeft` fall back to the match clock.
    if (match.Config().endCondition == MatchEndCondition::FirstToGoals) goldenTime = rules.match_duration;
}

void Turns::Begin(float countdown) {
    match.Config().countdownDuration = countdown;
    match.StartMatch();
}

// ---- Clocks

void Turns::Tick(float dt) {
    if (Over()) return;
    now += dt;
    // Both budgets grow with real time, even during breaks and freezes, but only up to a cap, so a
    // long silence can't save up for an endless burst.
    playbackBudget = std::min(playbackBudget + dt, MostPlayback);
    frameBudget = std::min(frameBudget + dt * MatchTimes::MostFramesPerSecond, MostFramesAtOnce);
    if (pause > 0) {
        pause -= dt;
        if (pause <= 0) BeginSecondHalf();
        return;
    }
    // While a turn end is held back, the simulation doesn't tick at all, so the match clock waits
    // too.
    if (HoldsTurnEnd(dt)) return;
    // Read before the tick, which may end the freeze. A tick that began frozen counts neither for
    // the age of a shot nor for the reset or the golden time.
    const bool frozen = match.State().Frozen();
    match.Tick(dt);
    if (frozen) return;
    if (shot) CheckShotTime(dt);
    if (match.State().phase == MatchPhase::Resetting) ResetPitch(dt);
    if (goldenTime) CheckGoldenTime(dt);
    if (IsOverdue()) match.EndMatch();
}

/// The match clock stops for goals and powers, so without this limit a phone could hold its opponent for as long as it
/// likes. Honest matches stay far below.
bool Turns::IsOverdue() const {
    constexpr float FinalPossessions = 60;  // the most that a short match needs beyond its time
    const float longestTurn = rules.turn_duration + MatchTimes::LongestShot;
    const float time = match.Config().endCondition == MatchEndCondition::TurnCount
                           ? float(match.Config().maxTurns) * longestTurn
                           : rules.match_duration;
    // Short matches get the fixed reserve, long ones twice their time: 40 s allows max(80, 100) =
    // 100 s, 600 s allows 1200 s. It waits for the aiming phase, so a running shot can still
    // finish.
    return now >= std::max(2 * time, time + FinalPossessions) && match.State().phase == MatchPhase::Aiming;
}

/// Holds back the end of a turn for a moment: a shot taken in time may still be on its way.
bool Turns::HoldsTurnEnd(float dt) {
    const MatchState& state = match.State();
    const bool timed = match.Config().endCondition == MatchEndCondition::TotalTime;
    // When the match time runs out in the same tick, the simulation must go on to start the final
    // possessions instead of a timeout.
    const bool becomesFinalPossession = timed && state.matchTimeRemaining <= dt && !match.InFinalPossessions();
    // Holding starts with the tick that would use up the turn: with 0.05 s left and a `dt` of 0.1,
    // it holds. A shot that arrives meanwhile changes the phase, which clears the held time here.
    if (state.phase != MatchPhase::Aiming || state.Frozen() || state.turnTimeRemaining > dt || becomesFinalPossession) {
        turnEndHeld = 0;
        return false;
    }
    turnEndHeld += dt;
    if (turnEndHeld < MatchSimulation::LateShotGrace) return true;
    turnEndHeld = 0;
    // After a pass the side has already shot in this turn, so letting the rest run out isn't a
    // missed turn.
    if (match.ShotIndex() == 0) ++turnsMissed[size_t(state.activeSlot)];
    // Sent before the simulation ticks, so both phones hear of the timeout before the next Turn
    // message.
    phones.SendToBoth(OnlineOp::Timeout, OnlineTimeoutMessage{.turn_index = state.turnIndex,
                                                              .shot_index = match.ShotIndex(),
                                                              .powered = essence.LastPowerTurn() == state.turnIndex});
    return false;
}

void Turns::CheckShotTime(float dt) {
    shot->age += dt;
    // Two stages: after `ResultTimeout` the other phone is asked once to finish the shot, and
    // after `OtherPhoneTimeout` more, the last positions decide. Against the computer nobody can
    // be asked, so the shot just waits for the whole sum.
    if (shot->age >= MatchTimes::ResultTimeout + MatchTimes::OtherPhoneTimeout) return EndWithLastPositions();
    if (shot->age < MatchTimes::ResultTimeout || shot->otherPhoneFinishes || againstComputer) return;
    shot->otherPhoneFinishes = true;
    phones.Send(1 - shot->reporter, OnlineOp::Timeout, OnlineTimeoutMessage{match.State().turnIndex, true});
}

void Turns::HandleRestart(int phone) {
    if (!shot || shot->reporter != phone) return;
    const float otherPhone = againstComputer ? MatchTimes::OtherPhoneTimeout : 0;  // there is none to wait for
    // Ages the shot so that the next check acts at once: it asks the other phone or, against the
    // computer, ends the shot. `max` keeps a shot that has waited longer from getting younger.
    shot->age = std::max(shot->age, MatchTimes::ResultTimeout + otherPhone);
}

void Turns::RestartTurnTime() {
    const int turn = match.State().turnIndex;
    // The exchange runs only while aiming, so a call in another phase doesn't use up the turn's
    // one restart. In turn 7, the first call stores 7 and the second finds it and returns.
    if (match.State().phase != MatchPhase::Aiming || std::exchange(restartedTurn, turn) == turn) return;
    match.State().turnTimeRemaining =
        match.InFinalPossessions() ? match.Config().finalPossessionDuration : match.Config().turnDuration;
}

/// Neither phone has reported the end of the shot: everything stays at its last known place.
void Turns::EndWithLastPositions() {
    // Needs the masks in `shot`, so it comes before the reset. The Syncs go last, to describe the
    // state after the turn's end.
    BreakPowers(shot->walls, shot->shields);
    shot.reset();
    match.CompleteTurn({});
    for (int slot : {0, 1}) phones.Send(slot, OnlineOp::Sync, BuildSync(slot));
}

void Turns::ResetPitch(float dt) {
    pitchResetTime += dt;
    if (pitchResetTime < PitchResetSeconds) return;
    pitchResetTime = 0;
    // The pieces must stand ready before the simulation is told: `HandleTurnStarted` recognises a
    // kick-off by the pitch.
    pitch.PlaceForKickoff();
    match.NotifyResetCompleted();
}

/// When the time of a match that is decided by goals is over, the leading side wins. At a draw, the side with the ball
/// in its own half loses.
void Turns::CheckGoldenTime(float dt) {
    const MatchState& state = match.State();
    if (state.BallInPlay()) goldenTime = std::max(*goldenTime - dt, 0.0f);
    // A shot under way when the time runs out may still score, so the decision waits for the
    // aiming phase.
    if (*goldenTime > 0 || state.phase != MatchPhase::Aiming) return;
    auto [score0, score1] = state.scores;
    // Changes only the local copies. At 1:1 with the ball in the half of slot 0, the match ends
    // 1:2.
    if (score0 == score1) ++(BallIsInHalfOf(0) ? score1 : score0);
    match.ForceFinish(score0, score1);
}

/// Which goal line it is: 1 or -1.
float Turns::EndAttackedBy(int slot) const {
    // Slot 0 attacks 1 in the first half and -1 in the second; slot 1 the other way round.
    return (half == 1) == (slot == 0) ? 1.0f : -1.0f;
}

bool Turns::BallIsInHalfOf(int slot) const {
    const float x = pitch.Ball().x;
    // A ball exactly on the centre line counts as in slot 0's half, before and after the change of
    // ends, so exactly one side has it.
    return (half == 1 ? x <= 0 : x >= 0) == (slot == 0);
}

float Turns::TimeLeft() const {
    return goldenTime.value_or(match.State().matchTimeRemaining);
}

// ---- Turns

void Turns::HandleTurnStarted() {
    // Checked only when a turn starts, so the turn running at half of the time is played to its
    // end. The new turn isn't announced; `BeginSecondHalf` gives it away after the break.
    if (HalfIsOver()) return BeginHalfTime();
    // Playback left over from the last turn doesn't carry over.
    playbackBudget = PlaybackReserve;
    if (pitch.AtKickoff()) kickedOffAt = now;
    const MatchState& state = match.State();
    for (int owner : {0, 1}) {
        if (!state.HasStoneObstacles(owner)) continue;
        StoneRise rise{owner, state.stoneOpponentTurnsLeft[size_t(owner)], state.stoneFields[size_t(owner)]};
        if (state.HasRockPrison()) rise.prison = state.rockPrison;
        pitch.AddRisenStones(std::move(rise));
    }
    SendTurn();
}

// Also used within a turn: after a pass, `turn_index` stays and `shot_index` tells how many shots
// were taken.
void Turns::SendTurn() {
    const MatchState& state = match.State();
    phones.SendToBoth(OnlineOp::Turn, OnlineTurnMessage{.rattanBonusPion = state.rattanBonusPion,
                                                        .shot_index = match.ShotIndex(),
                                                        .turn_index = state.turnIndex,
                                                        .slot = state.activeSlot,
                                                        .turn_time = state.turnTimeRemaining,
                                                        .match_time = TimeLeft(),
                                                        .owed_turns = match.OwedTurns(),
                                                        .essence = {essence.Essence(0), essence.Essence(1)}});
}

bool Turns::HalfIsOver() const {
    // Only matches decided by total time have a break: of 600 s, it is due once 300 or less
    // remain.
    return half == 1 && rules.halves == 2 && match.Config().endCondition == MatchEndCondition::TotalTime &&
           match.State().matchTimeRemaining <= rules.match_duration / 2;
}

void Turns::BeginHalfTime() {
    // Set first: the checks of ends depend on it, and it keeps `HalfIsOver` from being true again.
    half = 2;
    pause = MatchTimes::HalfTime;
    match.State().freezeRemaining = 0;  // the power before a late shot is shown during the break
    match.ChangeEnds();
    pitch.PlaceForKickoff();
    phones.SendToBoth(OnlineOp::HalfTime, OnlineHalfTimeMessage{half, SecondHalfKickoff, pause});
}

/// Gives the turn that has begun to the side that didn't kick off the first half.
void Turns::BeginSecondHalf() {
    const MatchState& state = match.State();
    // The last tick of the break usually takes it below 0.
    pause = 0;
    match.SyncTurn(state.turnIndex, SecondHalfKickoff, rules.turn_duration, state.matchTimeRemaining, 0);
}

PongMessage Turns::Clocks() const {
    const MatchState& state = match.State();
    // While the clocks stand still, the answer carries no times.
    if (!state.BallInPlay() || state.Frozen()) return {};
    return {.turn_index = state.turnIndex,
            .shot_index = match.ShotIndex(),
            .turn_time = state.turnTimeRemaining,
            .match_time = TimeLeft()};
}

// ---- For a phone that has missed something

namespace {

template <class Snapshot>
void AddStanding(std::vector<Snapshot>& list, const std::optional<Snapshot>& one) {
    // Skips powers that have run out but are still stored.
    if (one && one->remaining > 0) list.push_back(*one);
}

}  // namespace

const char* Turns::PhaseWord() const {
    switch (match.State().phase) {
        case MatchPhase::Aiming: return "aiming";
        case MatchPhase::Goal:
        // A phone needn't tell the celebration from the reset after it.
        case MatchPhase::Resetting: return "goal";
        case MatchPhase::Finished: return "settling";
        default: return "resolving";
    }
}

// Changes nothing, and apart from `slot` both phones get the same content.
OnlineSyncMessage Turns::BuildSync(int receiver) const {
    const MatchState& state = match.State();
    OnlineSyncMessage sync;
    // `armed` keeps its old value after its turn, so the turn number decides whether it still
    // matters.
    if (armed.turnIndex == state.turnIndex && state.BallInPlay()) sync.pendingDjalondePower = armed;
    sync.rattanBonusPion = state.rattanBonusPion;
    sync.shot_index = match.ShotIndex();
    for (int slot : {0, 1}) {
        AddStanding(sync.moabiWalls, state.moabiWalls[size_t(slot)]);
        AddStanding(sync.sanctuaries, state.sanctuaries[size_t(slot)]);
        if (state.HasStoneField(slot))
            sync.stoneFields.push_back(
                {slot, state.stoneOpponentTurnsLeft[size_t(slot)], state.stoneFields[size_t(slot)]});
        // Order matters to the reader: all pieces of slot 0 come before those of slot 1, and
        // `passChains` has one entry per slot.
        for (int i = 0; i < rules.pions; ++i) sync.powers.push_back(essence.ProgressionOf(Pieces::Id(slot, i), slot));
        sync.passChains.push_back(essence.PassesInARow(slot));
    }
    if (state.HasRockPrison())
        sync.prisons.push_back({state.rockPrison.playerSlot, state.rockPrisonOpponentTurnsLeft, state.rockPrison});
    for (const auto& [pion, turns] : state.boundPions) sync.roots.push_back({pion, turns});
    sync.progressionReady = true;
    sync.lastPowerTurn = essence.LastPowerTurn();
    sync.passBonus.assign(essence.PassBonuses().begin(), essence.PassBonuses().end());
    sync.slot = receiver;
    sync.phase = PhaseWord();
    sync.turn_index = state.turnIndex;
    sync.active = state.activeSlot;
    sync.scores.assign(state.scores.begin(), state.scores.end());
    // Uses `TimeLeft`, as the Turn messages do, so matches decided by goals show their golden time
    // here too.
    sync.match_time = TimeLeft();
    sync.turn_time = state.turnTimeRemaining;
    sync.freeze_time = state.freezeRemaining;
    sync.owed_turns = match.OwedTurns();
    sync.scorers = match.Scorers();
    sync.half = half;
    pitch.AddTo(sync);
    return sync;
}

}  // namespace Vorlane
