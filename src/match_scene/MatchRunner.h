#pragma once
// Plays one match on the pitch: the spine of the match scene. The rules (MatchSimulation) decide what may happen; the
// runner asks the players for shots, turns an accepted one into a push, watches the pieces until they lie still and
// tells the rules what came of it. Ball, pieces and goals report to it; the interface, the computer and the online
// driver read it and listen to its events.
//
//   frame:       clocks run; a shot under way settles, or follows the other phone
//   late frame:  while aiming, the active side's source is asked for a shot
//   contacts:    pieces, ball and goals call the Report… and Try… hooks below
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
#include "match/EssenceLedger.h"
#include "match/MatchSimulation.h"
#include "match_scene/RemoteSide.h"

namespace Vorlane::Match {
struct AiBoard;
}

namespace Vorlane::Match::Runtime {

class AiShotSource;
class ArenaSetup;
class BallView;
class IShotSource;
class LocalTouchShotSource;
class PionView;
class RockPrisonEffect;
class StoneFieldEffect;
struct MatchImpact;

class MatchRunner : public Component {
public:
    static constexpr int CreationOrder = -10;  // after the pieces, the ball and the arena; before all that reads it

    MatchRunner();
    ~MatchRunner() override;

    // --- set by the scene ---
    MatchConfig& Config() { return simulation.Config(); }
    const MatchConfig& Config() const { return simulation.Config(); }
    Ref<ArenaSetup> arena;  // looked up when missing
    bool overrideFormation = false;
    Formation formation;  // for both sides, with overrideFormation
    Ref<LocalTouchShotSource> localSource;
    Ref<AiShotSource> aiSource;
    bool autoStart = true;
    bool laboratoryMode = false;  // bare: no displays, no menu, no cosmetics

    float stopThreshold = 0.2f;      // slower pieces count as still; before the match's pace
    float settleGraceTime = 0.18f;   // seconds, as all times here
    float settleConfirmTime = 0.2f;  // how long everything must stay still
    float maxResolveTime = 8;        // then everything is stopped; 0 never stops it
    int trappedBallTurns = 8;        // shots that leave an enclosed ball where it is, before it is put back; 0 never
    float trappedBallDistance = 0.6f;

    // --- set by whoever leads the match (the online driver, the lessons) ---
    std::function<bool(int slot)> shotGate;  // false keeps that side's shots and powers waiting
    std::function<void()> quitHandler;       // replaces the menu's way out
    std::string quitWarning;

    // --- the match ---
    MatchSimulation& Simulation() { return simulation; }
    const MatchSimulation& Simulation() const { return simulation; }
    const MatchState& State() const { return simulation.State(); }
    MatchContext& Context() { return simulation.Context(); }
    const MatchContext& Context() const { return simulation.Context(); }
    Emotes::EmoteChannel& Emotes() { return emotes; }
    bool IsTraining() const { return Context().gameMode == "training"; }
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

    RemoteSide& Remote() { return remote; }
    const RemoteSide& Remote() const { return remote; }
    void UseAiSource(AiShotSource* source);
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

    // --- a shot (MatchRunnerTurns.cpp, MatchRunnerContacts.cpp) ---
    bool PassTurn();
    float PreviewAimSpread(const PionView* pion) const;  // degrees to either side
    float FinalRushWindow() const;
    bool IsFinalRush() const;
    int GoalScorerId() const { return goalScorerId; }  // -1 when nobody is known
    double LastLocalShotDispatchMilliseconds() const { return localShotAge; }
    std::string_view LastLocalShotWaitReason() const { return localShotWait; }  // empty when nothing waits

    // What the ball, the pieces and the goals tell while a shot is under way. Velocities are the ball's, seen from the
    // piece that it meets.
    void ReportBallContact(PionView& pion, Vec3 relativeVelocity);
    /// The piece that the ball would be passed to on its way `from` → `to`, and where.
    bool TryFindPassReceiver(Vec3 from, Vec3 to, float ballRadius, PionView*& receiver, Vec3& contact);
    bool ReportPassReception(PionView& receiver);
    void ReportFoul(int offendingSlot);
    void ReportGoal(int scoringSlot);
    void ReportImpact(const MatchImpact& impact) { Impacted(impact); }
    void ReportBallRebound(Vec3 point) { BallRebounded(point); }

    // --- essence and powers (MatchRunnerPowers.cpp, MatchRunnerParries.cpp) ---
    int TeamPowerEnergy(int slot) const { return essence.Essence(slot); }  // 0..100
    int PowerEnergy(int pionId) const;                                     // its side's
    int PowerCooldown(int pionId) const;                                   // turns
    bool PowerChargesLeft(int pionId) const;                               // may arm its power now
    /// `sanctuaryTarget` is the ally to protect, -1 for the nearest.
    bool TryArmPower(int pionId, int sanctuaryTarget = -1);
    /// The player is to touch the ally that a sanctuary protects; asked twice, it is called off.
    bool BeginSanctuarySelection(int pionId);
    /// Whether the touch on that piece was an answer to it.
    bool SelectSanctuaryAlly(const PionView* target);
    int SanctuarySelectionCaster() const { return sanctuaryCaster; }
    bool PreviewUsesShotPower(const PionView* pion) const;
    bool HasPassBonus(int pionId) const { return essence.HasPassBonus(pionId); }
    int PassChainCount(int slot) const { return essence.PassesInARow(slot); }
    void ResetPassChains() { essence.ForgetPasses(); }
    void RestoreActions(std::span<const PowerProgression> powers, std::span<const int> bonuses, int turn, bool goal,
                        int powerTurn, std::span<const int> chains);
    void RefreshStoneField();
    void AddPowerObstacles(AiBoard& board) const;
    /// Pays a shot's useful actions with essence, once.
    void ApplyActions(const TurnResult& result);

    bool RattanLive() const { return shot.rattanLive; }
    bool FernVeilActive() const { return bool(fernVeil.caster); }
    PowerId LastCounterPower() const { return lastCounterPower; }
    const std::string& LastPowerCounterMessage() const { return lastCounterMessage; }

    void DjalondeBallContact(const PionView& toucher);
    bool TryMoabiStop(Vec3 from, Vec3 to, Vec3& point);
    bool TryFindPowerParry(Vec3 from, Vec3 to, float ballRadius, PionView*& defender, Vec3& point);
    bool TryBlockWithPower(PionView& pion, Vec3 point);
    void ReportPowerCounter(Vec3 point);

    // --- for the remote side ---
    void RecordImpact(int pieceId, Vec3 point, Vec3 normal, float strength, bool involvesBall, bool involvesScenery);
    /// A picture of the shot under way, without what hit what.
    TurnFrame DescribeShot();
    void CountGoal(int scoringSlot, int scorerPionId);
    /// What walls and shields did on the other phone, bit 0 for slot 0's. What this phone saw itself has fired already.
    void ReplayCounters(int moabiMask, int sanctuaryMask);

    Event<> MatchStarting;
    Event<> LineupsReady;
    Event<PionView*, float> ShotPreview;       // the piece being aimed and its power; none and 0 when it ends
    Event<int, int, int> UsefulAction;         // MatchAction's kind, the side, its passes in a row
    Event<const std::string&> ActionFeedback;  // a line to show, translated
    Event<Vec3> PowerCountered;
    Event<int, Vec3> SanctuaryBurst;  // that side's sanctuary parried there
    Event<const MatchImpact&> Impacted;
    Event<Vec3> BallRebounded;
    Event<int> PionsEvictedFromGoal;  // how many

private:
    /// Everything that is forgotten when the next shot begins.
    struct Shot {
        int pion = -1;
        int lastContact = -1;  // the piece that last touched the ball
        bool finalRush = false;
        bool ignoresReception = false;  // can't become a pass
        std::vector<MatchAction> actions;
        std::vector<int> rewarded;   // pieces with an action already
        std::vector<int> presented;  // pieces whose action the player has read already
        PassReleaseGuard releaseGuard;
        int foulSlot = -1;

        float elapsed = 0;
        float graceLeft = 0;
        float stillFor = 0;
        bool forcedToStop = false;

        bool rattanLive = false;
        int rattanReceiver = -1;
        int moabiMask = 0, sanctuaryMask = 0;  // sides whose wall or shield stopped the ball

        void Begin(int shooter);  // -1 when a shot is over; the lists keep their memory
    };

    /// A ball that can't get out of a corner is put back after some turns.
    struct TrappedBall {
        Vec3 lastRest{0};
        int stillTurns = 0;
        bool movedThisTurn = false;
    };

    /// A power that rides on its caster's next shot.
    struct ArmedBallPower {
        int pion = -1, turn = -1;
        PowerActionKind kind = PowerActionKind::None;
    };

    /// The caster passes through the other side's pieces.
    struct FernVeil {
        struct IgnoredPair {
            Ref<Collider> a, b;
            bool previous;
        };
        Ref<PionView> caster;
        std::vector<IgnoredPair> pairs;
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
    Formation ChosenFormation(int slot) const;
    void SetFormation(int slot, const Formation& wanted);
    void ComposeLineup(int slot);
    void WarnOnSquadSize(int slot, int count) const;
    template <class Source>
    void Occupy(int slot, Source* source);
    void HoldMatchFrameRate();
    void ReleaseFrameRate();
    void ReceiveEmote(const Emotes::EmoteMessage& message);

    // MatchRunnerTurns.cpp
    bool MayAct(int slot) const { return !shotGate || shotGate(slot); }
    void PollActiveSource();
    void TurnBegins(int activeSlot);
    void PassContinues(int activeSlot);
    void PhaseChanges(MatchPhase phase);
    void MatchEnds(const MatchOutcome& outcome);
    void ShotBegins(const ShotCommand& command);
    void BeginActions(const ShotCommand& command);
    void BlockNeighbours(const ShotCommand& command);
    void LaunchShooter(const ShotCommand& command);
    float TakeAimDeviation(const PionView& pion, int turnIndex);
    void Resolve(float dt);
    bool IsSettled(float dt);
    void CompleteResolution();
    TurnResult CaptureOwnResult(bool passReceived);
    void DescribeLocalShot(TurnResult& result, bool passReceived);
    void ObserveBallMovement();
    void CheckTrappedBall();
    void ResetTrappedBall();

    // MatchRunnerContacts.cpp
    bool WatchesContacts() const;
    PionView* Piece(int pionId) const;
    bool Reward(int kind, int pionId, int fromPionId);
    bool Present(int pionId);
    void ReportDefence(PionView& defender, const PionView* previous, Vec3 relativeVelocity);
    bool IsReleased(const PionView& pion, Vec3 ball, float reach);

    // MatchRunnerPowers.cpp
    PowerId UsablePower(int pionId) const;
    void Announce(const EssenceLedger::Earning& earning);
    PowerCommand BuildPowerCommand(const PionView& caster, int sanctuaryTarget) const;
    void DescribeStoneField(const PionView& caster, PowerCommand& command) const;
    void PowerIsArmed(const PowerCommand& command);
    void MakeRoomFor(BallView& ball, const PowerCommand& command);
    void ShowPower(const PowerCommand& command);
    template <class Effect>
    Effect& AddEffect(const char* name, const PowerCommand& command);
    void ClosePowerVisuals();

    // MatchRunnerParries.cpp
    void BeginFernVeil(PionView& caster);
    void EndFernVeil();
    bool AttackUnderWay() const;
    PowerId ParryProtection(const PionView& pion) const;
    void Counter(PowerId power, std::string message, Vec3 point);
    void ShowPowerParry(PowerId protection, Vec3 point);
    void ReplayMoabi(int mask);
    void ReplaySanctuaryBreaks(int mask);

    MatchSimulation simulation;
    Emotes::EmoteChannel emotes;
    std::shared_ptr<Emotes::IEmoteTransport> emoteTransport;
    std::array<Seat, 2> seats;
    bool presentationReady = false, lineupsApplied = false;
    int previousFrameRate = 0;
    bool frameRateHeld = false;

    Shot shot;
    TrappedBall trappedBall;
    int goalScorerId = -1;
    double localShotAge = 0;
    std::string_view localShotWait;

    EssenceLedger essence;
    ArmedBallPower armedBallPower;
    FernVeil fernVeil;
    int sanctuaryCaster = -1;
    PowerId lastCounterPower = PowerId::None;
    std::string lastCounterMessage;
    Ref<RockPrisonEffect> prisonEffect;
    Ref<StoneFieldEffect> stoneEffect;

    RemoteSide remote{*this};
};

}  // namespace Vorlane::Match::Runtime
