#pragma once
// Turns the player's gesture into a shot. Put a finger on a piece, drag away from where it shall fly, let go: the
// longer the pull, the harder the shot. Let go near the piece to call it off. In a match of two on one phone it serves
// both sides in turn.
//
// One rule tells which finger shoots which piece: a finger shoots the piece that it touched, unless another finger
// holds one; then it pulls for that piece, wherever it came down. A thumb that only rests on the screen gives way: see
// Holds(). Of several fingers, the one that has moved farthest aims.

#include <optional>
#include <vector>

#include "engine/Input.h"
#include "engine/Renderers.h"
#include "match_scene/IShotSource.h"
#include "match_scene/PionModel.h"

namespace Vorlane::Match::Runtime {

class AimVisual;
class MatchRunner;

class LocalTouchShotSource : public Component, public IShotSource {
public:
    enum class AimMode { None, OneFinger, TwoFingers };
    static constexpr float MinPower = 0.05f;

    // --- set by the scene; distances are on the ground ---
    Ref<Camera> aimCamera;  // the main one when missing
    Ref<AimVisual> aimVisual;
    float maxDragDistance = 3;                     // for full power; less near the screen's edge
    float minDragDistance = 0.45f;                 // shorter drags cancel the shot
    float groundHeight = PionModel::CentreHeight;  // of the plane that touches are projected onto: the pieces' centres
    bool twoFingerAim = true;
    float anchorSlopShare = 0.03f;  // of the screen's height: less movement counts as holding still

    int PlayerSlot() const override { return playerSlot; }
    void SetPlayerSlot(int slot) { playerSlot = slot; }
    PionView* Selected() const;  // null while nothing is grabbed, or only by a finger that may just rest there
    /// In this frame, on the pitch but not on a piece that may shoot, by a finger that came down after that real time.
    bool TappedBesideOwn(double since) const;
    AimMode Mode() const {
        return !selectedPion ? AimMode::None : anchorId == dragId ? AimMode::OneFinger : AimMode::TwoFingers;
    }
    double PendingShotAge() const;  // seconds, real time; 0 when none waits

    Event<> OtherTouched;  // the player touched an own piece that may not take this shot

    /// The drag distance on the ground for a shot of that power, short enough to stay on the screen; 0 if the power is
    /// too weak for a shot.
    float PullFor(const PionView& pion, Vec3 shotDirection, float power) const;

    /// Reads this frame's touches; the runner calls it while its side is aiming, right before it asks for a shot.
    void SampleInput();
    bool TryTakeShot(ShotCommand& command) override;
    void OnTurnStarted(int turnIndex) override;
    void OnTurnEnded() override;

private:
    /// How far to pull on the ground in one direction.
    struct PullLengths {
        float shortest, full;  // for the weakest shot, and for full power
    };
    struct Finger : Touch {  // one that came down on the pitch, not on a control
        // what it touched, found out once this side aims
        bool read = false;
        Ref<PionView> pion;    // of either side; null on the grass
        bool answers = false;  // a power was waiting for the choice of an ally
    };

    void OnCreated() override;
    void OnFrame() override;

    // which finger shoots which piece
    void FollowFingers();
    void FindPion(Finger& finger) const;
    const Finger* HolderFor(const Finger& finger) const;
    bool Holds(const Finger& holder, const Finger& other) const;
    static bool Rests(const Finger& finger);
    static float Moved(const Finger& finger);
    bool CameThisTurn(const Finger& finger) const { return finger.landedAt >= turnStartedAt; }
    bool Taps(const Finger& finger) const { return finger.IsTap() && CameThisTurn(finger); }
    const Finger* Find(int id) const;
    bool MayShoot(const PionView* pion) const;
    bool IsOtherPlayers(const PionView* pion) const;

    // the gesture
    void TouchBegan(Finger& finger);
    void LetFarthestAim();
    void FollowAim();
    bool Pulls(const Finger& drag);
    void Grab(const Finger& anchor, const Finger& drag);
    void Release(const Finger& anchor, const Finger& drag);
    void Tap(const Finger& anchor);
    void Fire(Vec3 pull);
    void CancelAim();

    // the aim
    void Aim(Vec2 screen);
    Vec3 StartOnPion(Vec2 screen);
    Vec3 PullBetween(Vec3 start, Vec3 finger) const;
    PullLengths PullLengthsOf(Vec3 from, Vec3 shotDirection, float cancelAt) const;
    float CancelDistanceOf(const PionView& pion) const;
    float PowerFor(float pullLength) const;
    Vec3 Follow(Vec2 screen);
    std::optional<Vec3> ProjectOnGround(Vec2 screen) const;

    Ref<MatchRunner> runner;
    int playerSlot = 0;
    bool armed = false;  // its side is aiming
    int currentTurnIndex = 0;
    double turnStartedAt = 0;     // real time
    std::vector<Finger> fingers;  // in the order in which they came down

    Ref<PionView> selectedPion;
    int anchorId = -1, dragId = -1;  // the finger that holds the piece, and the one that aims; often the same
    bool pulling = false;            // the finger that aims has moved
    bool resting = false;            // the finger that holds the piece may be a thumb that only rests there
    Vec3 dragStartWorld{0};          // where the pull is measured from
    Vec3 lastGround{0};
    float cancelDistance = 0;  // shorter pulls cancel the shot

    ShotCommand pendingShot;
    bool hasPendingShot = false;
    double pendingShotCreatedAt = 0;
};

}  // namespace Vorlane::Match::Runtime
