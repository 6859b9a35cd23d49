/*
 * Runs the rules of a match as a state machine over its phases. A shot is validated in
 * `TryApplyShot`, its result comes back through `CompleteTurn`, and the turn then continues,
 * passes on or ends the match; a goal takes the way through `NotifyResetCompleted` instead. Events
 * are raised in the middle of these steps and their handlers may call back in, so the code checks
 * the phase again afterwards. With `externalClock` the server decides on turns and on the end, and
 * `SyncTurn` and the restore methods adopt its values.
 */
#include "match/MatchSimulation.h"

#include <algorithm>
#include <utility>

#include "match/Passes.h"

namespace Vorlane::Match {

MatchSimulation::MatchSimulation(MatchConfig config, MatchContext context)
    : config(std::move(config)), context(std::move(context)) {}

void MatchSimulation::RegisterPion(int pionId, int ownerSlot) {
    // An invalid slot is ignored; registering a piece again replaces its owner.
    if (MatchState::IsValidSlot(ownerSlot)) pionOwners[pionId] = ownerSlot;
}

void MatchSimulation::UnregisterPion(int pionId) {
    pionOwners.erase(pionId);
}

int MatchSimulation::GetPionOwner(int pionId) const {
    auto found = pionOwners.find(pionId);
    return found == pionOwners.end() ? -1 : found->second;
}

bool MatchSimulation::IsPass(const MatchAction& action) const {
    return action.kind == MatchAction::Pass &&
           PassReception::Eligible(action.fromPionId, GetPionOwner(action.fromPionId), action.pionId,
                                   GetPionOwner(action.pionId), state.activeSlot, false);
}

/// False if a handler of PhaseChanged has already moved the match on.
bool MatchSimulation::Enter(MatchPhase phase) {
    // The phase is stored before the event, so handlers see the new one. Entering the current
    // phase raises nothing and still returns true.
    if (std::exchange(state.phase, phase) != phase) PhaseChanged(phase);
    return state.phase == phase;
}

// ---- Turns

void MatchSimulation::StartMatch() {
    state = MatchState{.phase = state.phase};  // the old phase, so that `Enter` reports the change
    state.matchTimeRemaining = config.matchDuration;
    state.turnTimeRemaining = config.turnDuration;

    finalPossessions.Reset();
    pendingShotPower = {};
    shotPower = PowerId::None;
    rattanPasser = -1;
    restoredTurn = -1;

    tallies.clear();
    shotsTaken = {};
    extraTurns = {};
    kickoffSlot = pendingFoulSlot = -1;
    lastActiveSlot = 1;  // so that slot 0 begins
    shotIndex = 0;
    // Set before `Enter`, so that a handler finds the match fully prepared.
    phaseTimer = config.countdownDuration;
    Enter(MatchPhase::Countdown);
}

void MatchSimulation::BeginTurn() {
    rattanPasser = -1;
    state.rattanBonusPion = -1;
    pendingShotPower = {};
    AgeLastingPowers();

    // `NextSide` uses up the kick-off or an extra turn, so it must run just once per turn.
    state.activeSlot = lastActiveSlot = NextSide();
    shotIndex = 0;
    // Remembered because a handler in `Enter` may begin another turn. The phase would be `Aiming`
    // again, and only the number shows that this turn is over and must not be announced.
    const int turn = ++state.turnIndex;
    state.turnTimeRemaining = finalPossessions.Active() ? FinalPossessionTime() : config.turnDuration;
    if (Enter(MatchPhase::Aiming) && state.turnIndex == turn) TurnStarted(state.activeSlot);
}

int MatchSimulation::NextSide() {
    // Taken even when a rule below decides otherwise, so that an old kick-off can't reappear in a
    // later turn.
    const int kickoff = std::exchange(kickoffSlot, -1);
    if (finalPossessions.Active() && !finalPossessions.Finished()) return finalPossessions.NextSlot();
    if (externalClock && InFinalPossessions()) return MatchState::Opponent(lastActiveSlot);  // one each, despite fouls
    // Extra turns stay in store while a kick-off decides.
    if (kickoff >= 0) return kickoff;
    // If side 0 fouls in its own turn, side 1 gets one extra turn. Side 1 plays next as usual,
    // then again from this store, and then side 0 is back.
    if (extraTurns[lastActiveSlot] > 0) {
        --extraTurns[lastActiveSlot];
        return lastActiveSlot;
    }
    return MatchState::Opponent(lastActiveSlot);
}

void MatchSimulation::EndOrBeginTurn() {
    // Comes before `ShouldEndMatch`, which asks whether the final possessions are finished.
    finalPossessions.Complete(state.activeSlot);
    if (ShouldEndMatch())
        EndMatch();
    else
        BeginTurn();
}

void MatchSimulation::ForfeitTurn() {
    if (state.phase == MatchPhase::Aiming) EndOrBeginTurn();
}

bool MatchSimulation::PassTurn(int slot) {
    if (state.phase != MatchPhase::Aiming || slot != state.activeSlot) return false;
    // Raised first, while the turn number still belongs to the turn that was passed.
    TurnPassed(state.turnIndex, slot);
    ForfeitTurn();
    return true;
}

/// A prison's rocks don't move when the pieces change ends, so the prison ends.
void MatchSimulation::ChangeEnds() {
    state.rockPrisonUntilTurn = -1;
    Enter(MatchPhase::HalfTime);
}

// False means that the phase can't take a turn now, for instance while a shot is resolving; the
// match time has been taken over even so. True also covers messages that were dropped.
bool MatchSimulation::SyncTurn(int turnIndex, int slot, float turnTime, float matchTime, int shots, int rattanBonus) {
    if (!MatchState::IsValidSlot(slot)) return true;
    // With two shots played here, a message for this turn that knows of one is dropped. A negative
    // count skips the check.
    if (shots >= 0 && turnIndex == state.turnIndex && shots < shotIndex) return true;  // an outdated message
    state.matchTimeRemaining = matchTime > 0 ? matchTime : 0;
    if (state.phase != MatchPhase::Aiming && state.phase != MatchPhase::Countdown &&
        state.phase != MatchPhase::HalfTime)
        return false;

    // For the same turn only the clocks, the bonus piece and the shot count are refreshed, and no
    // event is raised.
    const bool sameTurn = state.phase == MatchPhase::Aiming && turnIndex == state.turnIndex && slot == state.activeSlot;
    if (!sameTurn) {
        kickoffSlot = -1;
        // Must run before the new number is stored. A repeated or earlier turn ages nothing.
        if (turnIndex > state.turnIndex) AgeLastingPowers();
        state.turnIndex = turnIndex;
        state.activeSlot = lastActiveSlot = slot;
        shotIndex = 0;
    }
    serverTurn = state.turnIndex;
    state.turnTimeRemaining = turnTime > 0 ? turnTime : 0;
    state.rattanBonusPion = rattanBonus;
    // Within a turn the count never goes back, and a negative `shots` leaves it alone.
    shotIndex = std::max(shotIndex, shots);
    if (!sameTurn && Enter(MatchPhase::Aiming) && state.turnIndex == turnIndex) TurnStarted(slot);
    return true;
}

void MatchSimulation::AbandonShot() {
    // Set directly, without an event. `SyncTurn` would refuse a turn during `Resolving` or `Goal`.
    state.phase = MatchPhase::Countdown;  // from which any turn may begin
    state.freezeRemaining = 0;
    pendingFoulSlot = rattanPasser = -1;
    shotPower = PowerId::None;
    // Otherwise `SyncTurn` would take a restored turn with fewer shots for an outdated message.
    shotIndex = 0;
}

void MatchSimulation::RestoreTurn(int turnIndex, int slot, float turnTime, float matchTime, int shots,
                                  int rattanBonus) {
    if (!state.IsRunning()) return;
    AbandonShot();
    SyncTurn(turnIndex, slot, turnTime, matchTime, shots, rattanBonus);
}

void MatchSimulation::RestorePause(int turnIndex, int slot, float matchTime) {
    if (!state.IsRunning() || !MatchState::IsValidSlot(slot)) return;
    AbandonShot();
    state.turnIndex = serverTurn = turnIndex;
    state.activeSlot = slot;
    state.matchTimeRemaining = matchTime;
    // `AbandonShot` has left the phase at `Countdown`, so this reports the change even if the
    // match was already paused.
    Enter(MatchPhase::HalfTime);
}

// ---- Shots

/// The server may give the turn to the other side after a power was armed: that side plays without it.
bool MatchSimulation::ShotPowerArmed() const {
    // A power armed for turn 4 is no longer armed in turn 5, even if nothing has cleared it.
    return pendingShotPower.power != PowerId::None && pendingShotPower.turnIndex == state.turnIndex &&
           pendingShotPower.playerSlot == state.activeSlot;
}

int MatchSimulation::RequiredShooter() const {
    // The bonus shot takes precedence over an armed power; -1 leaves the choice of piece open.
    if (state.rattanBonusPion != -1) return state.rattanBonusPion;
    return ShotPowerArmed() ? pendingShotPower.pionId : -1;
}

bool MatchSimulation::MayShoot(int pionId) const {
    const int required = RequiredShooter();
    return !state.IsBound(pionId) && (required < 0 || required == pionId);
}

// The first rule that fails gives the reason, so the order decides what the player is told.
ShotRejection MatchSimulation::Validate(const ShotCommand& command) const {
    if (state.phase != MatchPhase::Aiming) return ShotRejection::WrongPhase;
    // The server's clock decides online: a shot made in time may reach us when our copy has run out.
    if (!externalClock && state.turnTimeRemaining <= 0) return ShotRejection::WrongPhase;
    if (command.turnIndex != state.turnIndex) return ShotRejection::StaleTurn;
    // Zero stands for a command without a number. Otherwise it must be the next one: after two
    // accepted shots, only 3 fits.
    if (command.shotIndex != 0 && command.shotIndex != shotIndex + 1) return ShotRejection::StaleTurn;
    if (command.playerSlot != state.activeSlot) return ShotRejection::NotYourTurn;
    if (RequiredShooter() >= 0 && command.pionId != RequiredShooter()) return ShotRejection::InvalidShot;
    if (!command.IsPlayable()) return ShotRejection::InvalidShot;
    if (GetPionOwner(command.pionId) == MatchState::Opponent(command.playerSlot)) return ShotRejection::ForeignPion;
    if (state.IsBound(command.pionId)) return ShotRejection::BoundPion;
    return ShotRejection::None;
}

bool MatchSimulation::TryApplyShot(const ShotCommand& command, ShotRejection& rejection) {
    rejection = Validate(command);
    if (rejection != ShotRejection::None) {
        ShotRejected(command, rejection);
        return false;
    }
    ShotCommand accepted = command;
    accepted.shotIndex = ++shotIndex;
    // `Validate` has made sure that this is the active side.
    ++shotsTaken[size_t(accepted.playerSlot)];
    pendingFoulSlot = -1;
    // Read before `pendingShotPower` is cleared below, because `ShotPowerArmed` depends on it.
    shotPower = ShotPowerArmed() ? pendingShotPower.power : PowerId::None;
    // Kept until the result arrives, so that `RattanSucceeded` knows whose pass to look for.
    rattanPasser = shotPower == PowerId::RattanWeave ? accepted.pionId : -1;
    pendingShotPower = {};
    // The shot counts as applied even if a handler has moved the match on; only the event is left
    // out then.
    if (Enter(MatchPhase::Resolving)) ShotAccepted(accepted);
    return true;
}

void MatchSimulation::CompleteTurn(const TurnResult& result) {
    if (state.phase != MatchPhase::Resolving) return;
    RegisterFoul(result.foulSlot);
    if (state.phase != MatchPhase::Resolving) return;  // a handler has ended the match
    // Must precede `EndOrBeginTurn`, whose choice of side reads the extra turns.
    ApplyPendingFoul();

    const bool rattan = RattanSucceeded(result);
    // `TurnCount` is left out because the turn number reaches the limit when the last turn begins:
    // with 20 turns, a pass in turn 20 could never be followed by a shot.
    const bool overdue = config.endCondition != MatchEndCondition::TurnCount && ShouldEndMatch();
    if (Continues(result, rattan) && !overdue)
        ContinueTurn(rattan ? result.rattanReceiver : -1);
    else
        EndOrBeginTurn();
}

bool MatchSimulation::RattanSucceeded(const TurnResult& result) const {
    if (rattanPasser < 0 || result.rattanReceiver < 0 || GetPionOwner(result.rattanReceiver) != state.activeSlot)
        return false;
    if (state.IsBound(result.rattanReceiver)) return false;  // it couldn't take the bonus shot
    // The pass must come from the piece that shot with the power; a receiver reached from another
    // piece earns no bonus.
    const MatchAction pass{MatchAction::Pass, result.rattanReceiver, rattanPasser};
    return std::ranges::find(result.actions, pass) != result.actions.end();
}

bool MatchSimulation::Continues(const TurnResult& result, bool rattan) const {
    // A bonus shot always ends the turn, so bonuses can't be chained.
    if (state.rattanBonusPion >= 0 || !result.passReceived || result.HasGoal() || result.HasFoul()) return false;
    const bool timeLeft = state.turnTimeRemaining > 0;
    // In final possessions only the time left counts. Otherwise a successful weave goes on even at
    // zero, and with the server's clock the local time doesn't stop a pass.
    return finalPossessions.Active() ? timeLeft : timeLeft || rattan || externalClock;
}

void MatchSimulation::ContinueTurn(int rattanReceiver) {
    if (rattanReceiver >= 0) {
        state.rattanBonusPion = rattanReceiver;
        // A final possession keeps its own clock, which the bonus must not refill.
        if (!finalPossessions.Active())
            state.turnTimeRemaining = float(PionPower::For(PowerId::RattanWeave).bonusSeconds);
    }
    // The turn number and shot count stay, so the next shot is numbered on from this one.
    if (Enter(MatchPhase::Aiming)) PassContinued(state.activeSlot);
}

// ---- Fouls and goals

void MatchSimulation::RegisterFoul(int offendingSlot) {
    // Only the first foul counts until it is applied or the next shot is accepted.
    if (!MatchState::IsValidSlot(offendingSlot) || !config.foulEnabled || pendingFoulSlot >= 0) return;
    pendingFoulSlot = offendingSlot;
    FoulCommitted(offendingSlot);
}

void MatchSimulation::ApplyPendingFoul() {
    // The side that was fouled gains the turn.
    if (pendingFoulSlot >= 0) ++extraTurns[MatchState::Opponent(pendingFoulSlot)];
    pendingFoulSlot = -1;
}

void MatchSimulation::RegisterGoal(int scoringSlot, int scorerPionId) {
    if (!MatchState::IsValidSlot(scoringSlot) || !state.BallInPlay()) return;
    const MatchPhase before = state.phase;
    ++state.scores[scoringSlot];
    state.rockPrisonUntilTurn = -1;
    // The side that conceded begins the next turn, unless a final possession decides.
    kickoffSlot = MatchState::Opponent(scoringSlot);
    const int owner = GetPionOwner(scorerPionId);
    if (scorerPionId >= 0 && owner >= 0) {
        // The tally belongs to the piece, whichever side gets the point: a piece of side 0 that
        // scores for side 1 gets an own goal.
        GoalTally& tally = tallies.try_emplace(scorerPionId, GoalTally{scorerPionId}).first->second;
        ++(owner == scoringSlot ? tally.goals : tally.ownGoals);
    }
    // The score already counts here, but the phase is still the old one, which is how the next
    // line notices a handler's change.
    GoalScored(scoringSlot, state.GetScore(scoringSlot));
    if (state.phase != before) return;  // a handler has ended the match
    phaseTimer = config.goalCelebrationDuration;
    Enter(MatchPhase::Goal);
}

std::vector<GoalTally> MatchSimulation::Scorers() const {
    std::vector<GoalTally> scorers;
    for (const auto& [pion, tally] : tallies) scorers.push_back(tally);
    return scorers;
}

void MatchSimulation::SetScorers(const std::vector<GoalTally>& scorers) {
    tallies.clear();
    // If a piece is listed twice, its last entry wins.
    for (const GoalTally& tally : scorers) tallies[tally.pionId] = tally;
}

bool MatchSimulation::SkipGoalCelebration() {
    // With the server's clock the celebration can't be cut short locally, nor can it during a
    // freeze.
    if (externalClock || state.phase != MatchPhase::Goal || state.Frozen()) return false;
    Enter(MatchPhase::Resetting);
    return true;
}

void MatchSimulation::NotifyResetCompleted() {
    // A second report of the same reset does nothing.
    if (state.phase != MatchPhase::Resetting) return;
    // After a goal `CompleteTurn` returns early, so a foul from the same shot is turned into an
    // extra turn here.
    ApplyPendingFoul();
    EndOrBeginTurn();
}

// ---- The end

bool MatchSimulation::InFinalPossessions() const {
    if (finalPossessions.Active()) return true;
    // With the server's clock, the final possessions are also recognised by a match time that has
    // run out.
    return externalClock && config.endCondition == MatchEndCondition::TotalTime && state.matchTimeRemaining <= 0 &&
           state.IsRunning();
}

bool MatchSimulation::FoulBringsTurn() const {
    constexpr float LongRoll = 4.5f;  // seconds that a hard shot lasts: this one, and the first of the two
    switch (config.endCondition) {
        case MatchEndCondition::FirstToGoals: return true;
        // The other side would have the next turn anyway, so the extra one is the turn after it.
        // With 20 turns, a foul in turn 18 still brings it, one in turn 19 doesn't.
        case MatchEndCondition::TurnCount: return state.turnIndex + 2 <= config.maxTurns;
        // With turns of 15 s, more than 15 + 9 = 24 s must be left.
        default: return state.matchTimeRemaining > config.turnDuration + 2 * LongRoll;
    }
}

/// A quarter of the match, at most 30 s.
float MatchSimulation::FinalRushWindow() const {
    // A match of 60 s gives 15 s; from 120 s on it stays at 30.
    return std::min(0.25f * config.matchDuration, 30.0f);
}

bool MatchSimulation::InFinalRush() const {
    const float left = state.matchTimeRemaining;
    return config.endCondition == MatchEndCondition::TotalTime && left > 0 && left <= FinalRushWindow();
}

bool MatchSimulation::InLastMinuteForGoals() const {
    return externalClock && config.endCondition == MatchEndCondition::FirstToGoals && state.IsRunning() &&
           state.matchTimeRemaining <= 60;
}

bool MatchSimulation::ShouldEndMatch() const {
    // The end then comes through `ForceFinish` or `Forfeit`, which don't ask this method.
    if (externalClock) return false;
    switch (config.endCondition) {
        case MatchEndCondition::FirstToGoals: return std::max(state.scores[0], state.scores[1]) >= config.goalsToWin;
        case MatchEndCondition::TurnCount: return state.turnIndex >= config.maxTurns;
        // With fair final possessions, running out of time isn't enough: they must be finished
        // too.
        default: return state.matchTimeRemaining <= 0 && (!config.fairFinalPossessions || finalPossessions.Finished());
    }
}

void MatchSimulation::EndMatch() {
    // Keeps `MatchEnded` from being raised twice.
    if (state.phase == MatchPhase::Finished) return;
    if (Enter(MatchPhase::Finished)) MatchEnded(BuildOutcome());
}

void MatchSimulation::SetScores(int score0, int score1) {
    state.scores = {std::max(0, score0), std::max(0, score1)};
}

void MatchSimulation::ForceFinish(int score0, int score1) {
    // Before `EndMatch`, which builds the outcome from these scores.
    SetScores(score0, score1);
    EndMatch();
}

void MatchSimulation::Forfeit(int slot) {
    // A finished match keeps its score, whoever leaves afterwards.
    if (!MatchState::IsValidSlot(slot) || state.phase == MatchPhase::Finished) return;
    state.scores = ForfeitScore::Apply(state.scores[0], state.scores[1], slot);
    EndMatch();
}

MatchOutcome MatchSimulation::BuildOutcome() const {
    const int opponent = context.OpponentSlot();
    MatchOutcome outcome;
    outcome.localSlot = context.localSlot;
    outcome.goalsFor = state.GetScore(context.localSlot);
    outcome.goalsAgainst = state.GetScore(opponent);
    outcome.result = ResultOf(outcome.goalsFor, outcome.goalsAgainst);
    outcome.pointsEarned = config.PointsFor(outcome.result);
    // The local number may differ from the server's, so the last one received from there counts.
    outcome.turnsPlayed = externalClock ? serverTurn : state.turnIndex;
    outcome.shots = shotsTaken;
    outcome.teamIdFor = context.GetTeamId(context.localSlot);
    outcome.teamIdAgainst = context.GetTeamId(opponent);
    outcome.contributions = BuildContributions();
    return outcome;
}

std::vector<PlayerContribution> MatchSimulation::BuildContributions() const {
    std::vector<PlayerContribution> contributions;
    for (int slot : {0, 1}) {
        for (const LineupSlot& player : context.GetLineup(slot).players) {
            auto found = tallies.find(player.pionId);
            // Players without a goal are listed too, with zeros. A scorer who isn't in either
            // lineup doesn't appear.
            const GoalTally tally = found == tallies.end() ? GoalTally{} : found->second;
            contributions.push_back({player.playerId, player.pionId, slot, tally.goals, tally.ownGoals});
        }
    }
    return contributions;
}

}  // namespace Vorlane::Match
