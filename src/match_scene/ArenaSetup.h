#pragma once
// The pitch of a match: its pieces, ball and goals, the kick-off places, and everything that is done to all of them at
// once. While the other phone's shot is shown, the bodies are frozen (kinematic) and their positions are set directly.
//
// x runs along the pitch between the goals, z across it; nothing here assumes which end a side defends.

#include <functional>
#include <map>
#include <vector>

#include "engine/Living.h"
#include "engine/Physics.h"
#include "match/Formation.h"
#include "match/Pitch.h"
#include "match/TurnFrame.h"
#include "match/TurnResult.h"

namespace Vorlane::Match::Runtime {

class BallView;
class GoalTrigger;
class PionView;

class ArenaSetup : public Component {
public:
    static constexpr int CreationOrder = -20;  // after the pieces, the ball and the goals; before the runner

    // Looked up when the scene leaves them out.
    std::vector<Ref<PionView>> pions;  // their order decides which piece gets which marker
    Ref<BallView> ball;
    std::vector<Ref<GoalTrigger>> goals;

    // Kick-off markers: each side's in its own half, the keeper's nearest to its goal. Without any, a piece kicks off
    // where it was put.
    std::vector<Ref<SceneObject>> spawnPointsSlot0, spawnPointsSlot1;
    Ref<SceneObject> ballSpawnPoint;

    float outOfBoundsY = -5;  // anything lower has fallen off the pitch
    float pitchHalfLength = Pitch::HalfLength, pitchHalfWidth = Pitch::HalfWidth;
    float lineSpread = 0.9f;  // of the half width, for a side whose markers stand in one row

    BallView* Ball() const { return ball; }
    PionView* FindPion(int pionId) const;  // null when it isn't on the pitch
    /// The goal that this side attacks; the other one after half-time.
    GoalTrigger* GoalOf(int scoringSlot) const;
    bool Inside(Vec3 spot, float marginX, float marginZ) const;
    bool Inside(Vec3 spot, float margin) const { return Inside(spot, margin, margin); }
    /// The nearest spot to `wanted` where the collider fits between all others; its current place if there is none.
    Vec3 FreeSpotNear(const Collider& shape, Vec3 wanted) const;
    /// The same for what a power pushes aside: never in a goal, and only where `allowed`.
    using SpotTest = std::function<bool(Vec3)>;
    Vec3 FreeSpotOnPitch(const Collider& shape, Vec3 wanted, const SpotTest& allowed = {}) const;

    // --- lining up ---
    /// Benches each side's most advanced pieces beyond that number; returns those it benched.
    std::vector<PionView*> SetTeamSize(int perSide);
    /// Takes one piece off the pitch until the next SetTeamSize.
    void Bench(PionView& piece);
    /// The side's pieces from its own goal outwards: the keeper first.
    std::vector<PionView*> OrderedTeam(int slot) const;
    /// Moves the side's kick-off places only; ResetTeam sends the pieces there.
    void ApplyFormation(int slot, const Formation& formation);
    void SwapSides();
    Vec3 BallKickoffPosition() const { return ballSpawnPosition; }
    /// For arranging the scene: moves the markers to where everything stands now.
    void SyncSpawnPointsToCurrentPositions();

    // --- putting back ---
    void ResetAll();
    void ResetTeam(int slot);
    void ResetBall();
    void ReturnStrayPiecesInside();
    /// Keepers go home, others `share` of the way from the goal to the centre line; returns how many had to leave.
    int EvictPionsFromGoals(float share);

    // --- all at once ---
    void StopAllPieces();
    bool AreAllPiecesStopped(float threshold) const;
    std::vector<PiecePose> CapturePoses() const;
    TurnResult CaptureTurnResult(int turnIndex, int scoringSlot, int foulSlot) const;
    /// Like everything that places pieces by another phone's word, it leaves their height alone.
    void ApplyTurnResult(const TurnResult& result);

    // --- shown instead of simulated (ArenaSetupBodies.cpp) ---
    TurnFrame CaptureFrame(int turnIndex, float time) const;
    bool IsFrozen() const { return !frozen.empty(); }
    void Freeze();
    void Unfreeze();
    /// Sets all positions between those of two received frames; without `from`, to those of `to`.
    void ApplyFrames(const TurnFrame* from, const TurnFrame& to, float blend);
    /// Gives everything the speed at which it came from its place between these frames within `seconds`. Call it after
    /// Unfreeze.
    void MoveOn(const TurnFrame* from, const TurnFrame& to, float blend, float seconds);
    /// Prepares a smooth move of everything to the result's places. The pitch is frozen until Unfreeze.
    void BeginGlide(const TurnResult& result);
    void UpdateGlide(float progress);

private:
    /// `authored` never changes with a formation: widths and the order of a side are measured on it, so that it doesn't
    /// matter how often, and in which order, formations were applied.
    struct Kickoff {
        Vec3 authored, current;
    };
    struct FrozenBody {
        Ref<RigidBody> body;
        bool kinematic;
        CollisionDetection detection;
    };
    struct GlidingPiece {
        int pieceId;
        Vec3 from, to;
    };

    void OnCreated() override;

    // ArenaSetup.cpp
    template <class Visit>
    void ForEachMarker(Visit visit) const;  // with each piece; the marker may be null
    Vec3 NearestFreeSpot(const Collider& shape, Vec3 wanted, const SpotTest& allowed) const;
    void BuildSpawnMap();
    const Kickoff& KickoffOf(const PionView& piece) const;
    bool IsLost(Vec3 place) const;
    void SendHome(float seconds, float wait);
    float AuthoredHalfWidth(const std::vector<PionView*>& team) const;

    // ArenaSetupBodies.cpp
    template <class Visit>
    void ForEachBody(Visit visit) const;
    SceneObject* PieceObject(int pieceId) const;
    void MovePiece(int pieceId, Vec3 position);

    std::map<int, Kickoff> spawnByPionId;
    Vec3 ballSpawnPosition{0};
    std::vector<Ref<PionView>> benched;
    std::vector<FrozenBody> frozen;
    std::vector<GlidingPiece> gliding;
};

}  // namespace Vorlane::Match::Runtime
