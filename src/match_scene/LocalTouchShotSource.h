#pragma once
// Turns the player's gesture into a shot. Put a finger on a piece, drag away from where it shall fly, let go: the
// longer the pull, the harder the shot. Let go near the piece to call it off. A second finger may take over the pull
// while the first holds the piece. In a match of two on one phone it serves both sides in turn.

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
    uint32_t pionLayer = ~0u;
    float maxDragDistance = 3;                     // for full power; less near the screen's edge
    float minDragDistance = 0.45f;                 // shorter drags cancel the shot
    float groundHeight = PionModel::CentreHeight;  // of the plane that touches are projected onto: the pieces' centres
    bool twoFingerAim = true;
    float anchorSlopShare = 0.03f;  // of the screen's height: less movement counts as holding still

    int PlayerSlot() const override { return playerSlot; }
    void SetPlayerSlot(int slot) { playerSlot = slot; }
    PionView* Selected() const { return selectedPion; }  // null while nothing is grabbed
    AimMode Mode() const { return mode; }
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
    struct Landing {  // where a finger came down
        int finger;
        Vec2 place;
    };

    void OnCreated() override;
    void OnFrame() override;

    // the gesture
    void NoteLandings();
    void TakeUpEarlyFinger();
    void TouchBegan(const Touch& touch);
    void FollowOneFinger();
    void FollowTwoFingers();
    void Grab(PionView& pion, int finger, Vec2 place);
    void Tap();
    void AimFromPion();
    void TakeOverPull(const Touch& touch);
    void Release();
    void ReleaseSecondFinger();
    void ReturnToOneFinger();
    void Fire(Vec3 pull);
    void CancelAim();

    // the aim
    void Aim(Vec2 screen);
    Vec3 PullTo(Vec2 screen);
    PullLengths PullLengthsOf(Vec3 from, Vec3 shotDirection, float cancelAt) const;
    float CancelDistanceOf(const PionView& pion) const;
    float PowerFor(float pullLength) const;
    Vec3 Follow(Vec2 screen);
    std::optional<Vec3> ProjectOnGround(Vec2 screen) const;
    PionView* OwnPionAt(Vec2 screen) const;
    PionView* PionUnder(Vec2 screen) const;
    bool MayShoot(const PionView& pion) const;
    bool AnchorStill() const;
    bool Pulls(Vec2 landed, Vec2 now);

    Ref<MatchRunner> runner;
    int playerSlot = 0;
    bool armed = false;  // its side is aiming
    bool turnBegins = false;
    std::vector<Landing> landings;  // of the fingers on the pitch that haven't held a piece yet
    int currentTurnIndex = 0;

    AimMode mode = AimMode::None;
    Ref<PionView> selectedPion;
    int anchorId = -1, dragId = -1;  // the finger on the piece, and the second one
    Vec2 anchorStartScreen{0}, lastAnchorScreen{0}, dragStartScreen{0}, lastDragScreen{0};
    bool pulling = false;    // the finger that aims has moved
    Vec3 dragStartWorld{0};  // where the pull is measured from
    Vec3 lastGround{0};
    float cancelDistance = 0.45f;

    ShotCommand pendingShot;
    bool hasPendingShot = false;
    double pendingShotCreatedAt = 0;
};

}  // namespace Vorlane::Match::Runtime
