#pragma once
// Plays one match on the pitch: the spine of the match scene. The rules (MatchSimulation) decide what may happen; the
// runner sets the match up, seats the players, asks them for shots, turns an accepted one into a push, waits until the
// pieces lie still and tells the rules what came of it. Three desks do the rest:
//
//   Shot()     what ball, pieces, goals and powers do during a shot
//   Powers()   essence, and the use of powers
//   Remote()   the side that is played on another phone
//
//   frame:       clocks run; a shot under way settles, or follows the other phone
//   late frame:  while aiming, the active side's source is asked for a shot
//   contacts:    pieces, ball and goals report to Shot()
//
// What else joins a match (displays, atmosphere, menus) is added through MatchCompanions.h.

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/Physics.h"
#include "match/EmoteChannel.h"
#include "match/MatchSimulation.h"
#include "match_scene/PowerDesk.h"
#include "match_scene/RemoteSide.h"
#include "match_scene/ShotWatch.h"

namespace Vorlane::Match::Runtime {

class AiShotSource;
class ArenaSetup;
class IShotSource;
class LocalTouchShotSource;
class PionView;

class MatchRunner : public Component {
public:
    static constexpr int CreationOrder = -10;  // after the pieces, the ball and the arena; before all that reads it

    MatchRunner();
    ~MatchRunner() override;

    // --- set by the scene ---
    MatchConfig& Config() { return simulation.Config(); }
    const MatchConfig& Config() const { return simulation.Config(); }
    Ref<ArenaSetup> arena;  // looked up when missing
    Ref<LocalTouchShotSource> localSource;
    Ref<AiShotSource> aiSource;
    bool autoStart = true;

    float stopThreshold = 0.2f;      // slower pieces count as still; before the match's pace
    float settleGraceTime = 0.18f;   // seconds, as all times here
    float settleConfirmTime = 0.2f;  // how long everything must stay still
    float maxResolveTime = 8;        // then everything is stopped; 0 never stops it
    int trappedBallTurns = 8;        // shots that leave an enclosed ball where it is, before it is put back; 0 never
    float trappedBallDistance = 0.6f;

    // --- the match ---
    MatchSimulation& Simulation() { return simulation; }
    const MatchSimulation& Simulation() const { return simulation; }
    const MatchState& State() const { return simulation.State(); }
    MatchContext& Context() { return simulation.Context(); }
    const MatchContext& Context() const { return simulation.Context(); }
    Emotes::EmoteChannel& Emotes() { return emotes; }
    bool PresentationReady() const { return presentationReady; }  // started, with everybody in place
    bool LineupsApplied() const { return lineupsApplied; }

    /// Starts the match, or starts it again at any time.
    void StartMatch();
    void ApplyLineups();
    /// False once the first shot was taken.
    bool ApplyFormation(int slot, const Formation& formation);
    void ReplaceLineup(int slot, const MatchLineup& lineup);
    /// At half-time.
    void ChangeEnds();

    PionView* Piece(int pionId) const;  // null for none

    ShotWatch& Shot() { return shot; }
    PowerDesk& Powers() { return powers; }
    const PowerDesk& Powers() const { return powers; }
    RemoteSide& Remote() { return remote; }

    /// The drills' opponent for slot 1; `keeper` is the component that it lives in.
    void UsePracticeSource(IShotSource& source, Component& keeper);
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
    float PreviewAimSpread(const PionView* pion) const;  // degrees to either side
    /// The field as this phone shows it.
    TurnResult CaptureField(bool passReceived);
    void AbandonShot();  // without a result
    /// Goes on from that result's count, which is the same on both phones, and puts the ball back when it is full.
    void CheckTrappedBall(const TurnResult& result);
    void ResetTrappedBall();
    void CountGoal(int scoringSlot, int scorerPionId);
    int GoalScorerId() const { return goalScorerId; }  // -1 when nobody is known
    double LastLocalShotDispatchMilliseconds() const { return localShotAge; }
    std::string_view LastLocalShotWaitReason() const { return localShotWait; }  // empty when nothing waits

    Event<> MatchStarting;
    Event<> LineupsReady;
    Event<> GoalsSwapped;                      // each side defends the other goal: at half-time, or learnt of it late
    Event<PionView*, float> ShotPreview;       // the piece being aimed and its power; none and 0 when it ends
    Event<const std::string&> ActionFeedback;  // a line to show, translated

private:
    /// How long a shot has been coming to rest.
    struct Settling {
        float graceLeft = 0, stillFor = 0;  // seconds
        bool forced = false;
    };

    /// A ball that can't get out of a corner is put back after some turns.
    struct TrappedBall {
        Vec3 lastRest{0};
        int stillTurns = 0;
        bool movedThisTurn = false;
    };

    /// One side's source, with the component that keeps it alive.
    struct Seat {
        Ref<Component> keeper;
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
    void FollowRules();
    void BindArena();
    void ForgetLastMatch();
    void ApplyTeamSize();
    void ApplyChosenFormations();
    void SetFormation(int slot, const Formation& wanted);
    void ComposeLineup(int slot);
    void WarnOnSquadSize(int slot, int count) const;
    template <class Source>
    void Occupy(int slot, Source* source);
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
    std::array<Seat, 2> seats;
    bool presentationReady = false, lineupsApplied = false;
    int previousFrameRate = 0;
    bool frameRateHeld = false;

    Settling settling;
    TrappedBall trappedBall;
    int goalScorerId = -1;
    double localShotAge = 0;
    std::string_view localShotWait;

    ShotWatch shot{*this};
    PowerDesk powers{*this};
    RemoteSide remote{*this};
};

}  // namespace Vorlane::Match::Runtime
