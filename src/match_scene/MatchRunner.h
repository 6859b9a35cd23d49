#pragma once
// The central component of the match scene: runs one match on the pitch. MatchSimulation holds the rules. The runner
// sets the match up, asks each side's IShotSource for shots, launches the accepted ones, waits until all pieces lie
// still and reports the result to the rules. Three helpers do the rest:
//
//   Shot()     what ball, pieces, goals and powers do during a shot
//   Powers()   essence, and the use of powers
//   Remote()   the side that is played on another phone
//
//   frame:       clocks run; a shot under way settles, or follows the other phone
//   late frame:  while aiming, the active side's source is asked for a shot
//   contacts:    pieces, ball and goals report to Shot()
//
// Displays, atmosphere and menus are attached through MatchCompanions.h.

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/Physics.h"
#include "match/EmoteChannel.h"
#include "match/MatchSimulation.h"
#include "match_scene/PowerManager.h"
#include "match_scene/RemoteSide.h"
#include "match_scene/ShotWatch.h"
#include "protocol/MatchTimes.h"

namespace Vorlane::Match::Runtime {

class AiShotSource;
class ArenaSetup;
class IShotSource;
class LocalTouchShotSource;
class PionView;

class MatchRunner : public Component {
public:
    static constexpr int CreationOrder = -10;  // after pieces, ball and arena; before everything that reads it

    // --- set by the scene; the rules come from the match's plan ---
    MatchConfig& Config() { return simulation.Config(); }
    const MatchConfig& Config() const { return simulation.Config(); }
    Ref<ArenaSetup> arena;  // if empty, found in the scene
    Ref<LocalTouchShotSource> localSource;
    Ref<AiShotSource> aiSource;
    bool autoStart = true;

    float stopThreshold = 0.2f;                      // slower pieces count as still; scaled by MatchPace
    float settleGraceTime = 0.18f;                   // before standstill is checked; all times are seconds
    float settleConfirmTime = 0.2f;                  // how long everything must stay still
    float maxResolveTime = MatchTimes::LongestShot;  // then everything is stopped by force; 0 for no limit
    int trappedBallTurns = 8;  // shots that an enclosed ball may stay stuck before it is put back; 0: forever
    float trappedBallDistance = 0.6f;

    // --- the match ---
    MatchSimulation& Simulation() { return simulation; }
    const MatchSimulation& Simulation() const { return simulation; }
    const MatchState& State() const { return simulation.State(); }
    MatchContext& Context() { return simulation.Context(); }
    const MatchContext& Context() const { return simulation.Context(); }
    Emotes::EmoteChannel& Emotes() { return emotes; }
    bool PresentationReady() const { return presentationReady; }  // the match has started and all pieces are in place
    bool LineupsApplied() const { return lineupsApplied; }

    /// May be called again at any time, even during a shot, to restart the match.
    void StartMatch();
    void ApplyLineups();
    /// Sets the formation and moves the side's pieces there. Only in the first turn and not during a shot; otherwise it
    /// does nothing and returns false.
    bool ApplyFormation(int slot, const Formation& formation);
    void ReplaceLineup(int slot, const MatchLineup& lineup);
    /// At half-time.
    void ChangeEnds();

    PionView* Piece(int pionId) const;  // null when it isn't on the pitch

    ShotWatch& Shot() { return shot; }
    PowerManager& Powers() { return powers; }
    const PowerManager& Powers() const { return powers; }
    RemoteSide& Remote() { return remote; }

    /// Lets a drill's source play slot 1, for as long as `owner`, the component that owns the source, exists.
    void UsePracticeSource(IShotSource& source, Component& owner);
    void ConfigureSources();
    IShotSource* SourceOf(int slot) const;

    void RefreshFrameRatePreference();
    void SetEmoteTransport(std::shared_ptr<Emotes::IEmoteTransport> transport);
    bool SendEmote(std::string_view emoteId);
    int EmoteSenderSlot() const;

    bool IsPlayedHere(int slot) const;
    bool MyTurnToAim() const;
    void PreviewShot(PionView& pion, float power);
    void ClearShotPreview();

    // --- turns (MatchRunnerTurns.cpp) ---
    bool PassTurn();
    float PreviewAimSpread(const PionView& pion) const;  // degrees to either side
    /// Tidies the pitch after a shot, for example moves pieces out of the goals, and returns where everything stands.
    TurnResult CaptureField(bool passReceived);
    void AbandonShot();  // without a result
    /// Takes over the result's count of trapped shots, which is the same on both phones. At the limit, the ball goes
    /// back to its kick-off place.
    void CheckTrappedBall(const TurnResult& result);
    void ResetTrappedBall();
    void CountGoal(int scoringSlot, int scorerPionId);
    int GoalScorerId() const { return goalScorerId; }  // -1 when unknown
    // For finding out why a player's shot came late: how long the last one waited, and why one waits now (or empty).
    double LastLocalShotDispatchMilliseconds() const { return localShotAge; }
    std::string_view LastLocalShotWaitReason() const { return localShotWait; }

    Event<> MatchStarting;
    Event<> LineupsReady;
    Event<> GoalsSwapped;                      // at half-time; after a lost connection, possibly later
    Event<PionView*, float> ShotPreview;       // the aimed piece and its power; null and 0 when aiming ends
    Event<const std::string&> ActionFeedback;  // a line to show, translated

private:
    /// Detects when everything has come to rest after a shot.
    struct Settling {
        float graceLeft = 0, stillFor = 0;  // seconds
        bool forced = false;
    };

    /// Counts the shots for which an enclosed ball hasn't moved.
    struct TrappedBall {
        Vec3 lastRest{0};
        int stillTurns = 0;
        bool movedThisTurn = false;
    };

    /// Who plays a side. The source exists as long as its owner.
    struct SideSource {
        Ref<Component> owner;
        IShotSource* source = nullptr;
    };

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnFocus(bool focused) override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // MatchRunner.cpp
    void SubscribeToRules();
    void BindArena();
    void ForgetLastMatch();
    void ApplyTeamSize();
    void ApplyChosenFormations();
    void SetFormation(int slot, const Formation& wanted);
    void ComposeLineup(int slot);
    void WarnOnSquadSize(int slot, int count) const;
    template <class Source>
    void SetSource(int slot, Source* source);
    void HoldMatchFrameRate();
    void ReleaseFrameRate();
    void ReceiveEmote(const Emotes::EmoteMessage& message);

    // MatchRunnerTurns.cpp
    void PollActiveSource();
    void TurnBegins(int activeSlot);
    void PassContinues(int activeSlot);
    void PhaseChanges(MatchPhase phase);
    void MatchEnds(const MatchOutcome& outcome);
    void ShotBegins(const ShotCommand& command);
    void LaunchShooter(const ShotCommand& command);
    float TakeAimDeviation(const PionView& pion, int turnIndex);
    void Resolve(float dt);
    bool IsSettled(float dt);
    void CompleteResolution();
    TurnResult ShowResult(TurnResult result);
    TurnResult CaptureOwnShot();
    void ObserveBallMovement();
    int CountTrappedShots() const;
    bool BallIsEnclosed() const;

    MatchSimulation simulation;
    Emotes::EmoteChannel emotes;
    std::shared_ptr<Emotes::IEmoteTransport> emoteTransport;
    std::array<SideSource, 2> sources;
    bool presentationReady = false, lineupsApplied = false;
    int previousFrameRate = 0;
    bool frameRateHeld = false;

    Settling settling;
    TrappedBall trappedBall;
    int goalScorerId = -1;
    double localShotAge = 0;
    std::string_view localShotWait;

    ShotWatch shot{*this};
    PowerManager powers{*this};
    RemoteSide remote{*this};
};

}  // namespace Vorlane::Match::Runtime
