#pragma once
// The referee of one match: phases, clocks, the order of turns, which shots and powers are allowed, fouls, goals and
// the end. It knows nothing of physics. The scene feeds it the frame time, the players' shots, the goals and what each
// shot did, and follows its events; the same rules run on the server and in tests.
//
// A turn:  Aiming --TryApplyShot--> Resolving --CompleteTurn--> Aiming (same side after a pass, else the next turn)
// A goal:  RegisterGoal --> Goal --clock--> Resetting --NotifyResetCompleted--> Aiming
//
// An event's handler may call back in, even to end the match: the function that raised the event then stops. Calls that
// make no sense in the current phase do nothing; refusals are return values.

#include <array>
#include <functional>
#include <map>
#include <vector>

#include "base/Event.h"
#include "match/FinalPossessions.h"
#include "match/MatchConfig.h"
#include "match/MatchContext.h"
#include "match/MatchOutcome.h"
#include "match/MatchState.h"
#include "match/ShotCommand.h"
#include "match/TurnResult.h"

namespace Vorlane::Match {

/// What one piece has scored.
struct GoalTally {
    int pionId = 0;
    int goals = 0, ownGoals = 0;

    VORLANE_RECORD(pionId, goals, ownGoals)
};

class MatchSimulation {
public:
    explicit MatchSimulation(MatchConfig config = {}, MatchContext context = {});
    MatchSimulation(const MatchSimulation&) = delete;
    MatchSimulation& operator=(const MatchSimulation&) = delete;

    /// Online, the server decides about time, turns and the end: the clocks here only count down for display.
    bool externalClock = false;
    /// When a turn runs out, the server's clocks stop for so many seconds: a shot taken in time may still arrive.
    static constexpr float LateShotGrace = 1;
    /// The power that a piece's card carries. Without it no power can be armed.
    std::function<PowerId(int pionId)> carriedPower;

    MatchState& State() { return state; }
    const MatchState& State() const { return state; }
    MatchConfig& Config() { return config; }
    const MatchConfig& Config() const { return config; }
    MatchContext& Context() { return context; }
    const MatchContext& Context() const { return context; }

    // The pieces on the pitch, registered before the match starts.
    void RegisterPion(int pionId, int ownerSlot);
    void UnregisterPion(int pionId);
    int GetPionOwner(int pionId) const;  // -1 for an unknown piece
    /// Whether the action is a pass between two pieces of the side that plays.
    bool IsPass(const MatchAction& action) const;

    // The flow of a match, in the order in which the scene calls it.
    void StartMatch();
    void Tick(float deltaTime);
    bool TryApplyShot(const ShotCommand& command, ShotRejection& rejection);
    void RegisterFoul(int offendingSlot);
    void RegisterGoal(int scoringSlot, int scorerPionId);
    void CompleteTurn(const TurnResult& result);
    bool SkipGoalCelebration();
    void NotifyResetCompleted();
    bool PassTurn(int slot);
    void ForfeitTurn();

    /// Half-time: everything rests until SyncTurn begins the second half.
    void ChangeEnds();

    // Ending and overriding.
    void Forfeit(int slot);
    void EndMatch();
    void ForceFinish(int score0, int score1);
    void SetScores(int score0, int score1);
    /// Takes over the server's current turn. False while a shot or a goal is being played: then only the match clock is
    /// updated, so send it again later. `shotIndex` -1 keeps the local shot count.
    bool SyncTurn(int turnIndex, int slot, float turnTime, float matchTime, int shotIndex = -1,
                  int rattanBonusPion = -1);

    /// The same after a lost connection: whatever is being played here is abandoned.
    void RestoreTurn(int turnIndex, int slot, float turnTime, float matchTime, int shotIndex, int rattanBonusPion);
    /// The same while the server prepares a kick-off: pauses as at half-time, so that no side begins a wrong turn.
    void RestorePause(int turnIndex, int slot, float matchTime);
    /// Extra turns that each side still gets after fouls.
    const std::array<int, MatchState::SlotCount>& OwedTurns() const { return extraTurns; }
    void SetOwedTurns(std::array<int, MatchState::SlotCount> turns) { extraTurns = turns; }
    std::vector<GoalTally> Scorers() const;
    void SetScorers(const std::vector<GoalTally>& scorers);
    /// In the whole match, by side.
    const std::array<int, MatchState::SlotCount>& ShotsTaken() const { return shotsTaken; }
    /// Takes over the totals of a server that has followed the whole match.
    void SetTotals(std::array<int, MatchState::SlotCount> shots, int turns) {
        shotsTaken = shots;
        serverTurn = turns;
    }

    int ShotIndex() const { return shotIndex; }  // shots accepted in this turn
    /// Whose turn it is; after a goal, the side that kicks off.
    int SideToPlay() const { return kickoffSlot >= 0 ? kickoffSlot : state.activeSlot; }
    bool InFinalPossessions() const;
    /// Whether a foul now gives the other side an extra turn for certain: near the end, it may not come.
    bool FoulBringsTurn() const;
    /// The last seconds of a timed match, in which useful actions earn more.
    bool InFinalRush() const;
    float FinalRushWindow() const;
    /// Online, a match that goals decide ends after its time, too. If nobody leads then, the side with the ball in its
    /// own half loses.
    bool InLastMinuteForGoals() const;
    /// The only piece that may shoot now, -1 when any may.
    int RequiredShooter() const;
    /// Whether powers allow the piece to shoot; ignores whose turn it is.
    bool MayShoot(int pionId) const;
    MatchOutcome BuildOutcome() const;

    // Powers. A refused one changes nothing and raises nothing.
    bool TryArmPower(const PowerCommand& command, PowerRejection& rejection);
    /// The power of the shot being played.
    PowerId ShotPower() const { return shotPower; }
    /// The ball met the walls of the sides in `mask` (see MatchState::IsSideMask); returns those that fired.
    int TriggerMoabiWalls(int mask);

    // After a reconnect. `authoritativeTurn` is the server's turn: the snapshots have already aged up to it.
    void RestoreStoneFields(const std::vector<StoneFieldSnapshot>& snapshots, int authoritativeTurn);
    void RestoreSanctuaries(const std::vector<ForestSanctuarySnapshot>& snapshots, int authoritativeTurn);
    void RestoreMoabiWalls(const std::vector<MoabiWallSnapshot>& snapshots, int authoritativeTurn);
    void RestoreRockPrisons(const std::vector<RockPrisonSnapshot>& snapshots, int authoritativeTurn);
    void RestoreRoots(const std::vector<RootsSnapshot>& snapshots, int authoritativeTurn);
    void RestoreShotPower(const PowerCommand& command);

    Event<> FinalPossessionsStarted;
    Event<MatchPhase> PhaseChanged;
    Event<int> TurnStarted;                  // the side to play
    Event<int, int> GoalScored;              // the scoring side, its new score
    Event<int> FoulCommitted;                // the side that fouled
    Event<const ShotCommand&> ShotAccepted;  // with its number in the turn
    Event<int> PassContinued;                // the side that shoots again
    Event<const ShotCommand&, ShotRejection> ShotRejected;
    Event<const PowerCommand&> PowerArmed;
    Event<const MatchOutcome&> MatchEnded;  // for the side on this device
    Event<int, int> TurnPassed;             // the turn, the side that gave it up

private:
    // MatchSimulation.cpp
    bool Enter(MatchPhase phase);
    void BeginTurn();
    int NextSide();
    bool ShouldEndMatch() const;
    void EndOrBeginTurn();
    void AbandonShot();
    void ApplyPendingFoul();
    bool RattanSucceeded(const TurnResult& result) const;
    bool Continues(const TurnResult& result, bool rattan) const;
    void ContinueTurn(int rattanReceiver);
    bool ShotPowerArmed() const;
    ShotRejection Validate(const ShotCommand& command) const;
    std::vector<PlayerContribution> BuildContributions() const;

    // MatchSimulationClocks.cpp
    void TickAiming(float deltaTime);
    void TickResolving(float deltaTime);
    void AdvanceMatchClock(float deltaTime, bool allowEnd);
    float FinalPossessionTime() const;

    // MatchSimulationPowers.cpp
    PowerRejection Validate(const PowerCommand& command) const;
    bool TargetsAreValid(const PowerCommand& command) const;
    bool OwnedBy(const std::vector<int>& pions, int slot) const;
    bool PlacementsAreValid(const PowerCommand& command) const;
    void Store(const PowerCommand& command);
    void AgeLastingPowers();

    MatchState state;
    MatchConfig config;
    MatchContext context;
    std::map<int, int> pionOwners;
    std::map<int, GoalTally> tallies;  // by piece
    std::array<int, MatchState::SlotCount> shotsTaken{};

    std::array<int, MatchState::SlotCount> extraTurns{};  // owed after fouls
    int kickoffSlot = -1;
    int lastActiveSlot = 1;
    int pendingFoulSlot = -1;
    float phaseTimer = 0;  // of the countdown and the goal celebration
    int shotIndex = 0;
    int serverTurn = 0;   // the latest turn that the server has begun, with an external clock
    float outOfTime = 0;  // seconds since the turn ran out, with an external clock
    FinalPossessions finalPossessions;

    PowerCommand pendingShotPower;  // used by its caster's next shot
    PowerId shotPower = PowerId::None;
    int rattanPasser = -1;  // took the shot under way with a RattanWeave
    int restoredTurn = -1;  // lasting powers have already aged up to this turn
};

}  // namespace Vorlane::Match
