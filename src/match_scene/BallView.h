#pragma once
// The match's ball. While it rolls, it asks ShotWatch in every physics step and at every contact whether a team-mate
// receives it or a power stops it. Then it is held still until the shot is over. The rest is visual: rolling, squash
// and trail.

#include <memory>
#include <string>

#include "engine/Material.h"
#include "engine/Physics.h"
#include "match/MatchConfig.h"
#include "match/Powers.h"
#include "match/ShotCommand.h"
#include "match_scene/BallTrail.h"
#include "match_scene/looks/ElasticBounce.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PionView;
class RockSphereEffect;
struct BallOutcome;

class BallView : public Component {
public:
    static constexpr int CreationOrder = -30;

    BallView();
    ~BallView() override;

    // Speeds and braking are scaled by MatchPace.
    float deceleration = 4.5f;
    float stopSpeed = 0.15f;
    float mass = 0.3f;
    float maxSpeed = MatchPace::FastestBall;
    float bounceDamping = 0.92f;  // share of the speed that is left after hitting scenery
    float borderDamping = 0.8f;   // the same for scenery with this tag
    std::string borderTag = "Border";
    Ref<SceneObject> visualRoot;  // found when missing
    std::shared_ptr<Material> trailMaterial;
    float rollFactor = 1;

    void Bind(MatchRunner* owner);
    RigidBody* Body() const { return body; }
    float Radius() const;  // 0 without a collider
    float EffectiveDeceleration() const;
    float EffectiveMaxSpeed() const;
    float EffectiveStopSpeed() const;
    bool IsMoving(float threshold) const;
    /// Puts the ball down at rest, no longer held and without a last toucher. Drops an armed rock sphere.
    void Place(Vec3 position);
    /// Like Place, but keeps an armed rock sphere, which still waits for its caster's shot.
    void MoveAside(Vec3 position);
    /// Like MoveAside, but the visual rolls there.
    void Travel(Vec3 position, float seconds);
    /// Shows a squash that happened on the other phone.
    void ReplayImpact(Vec3 normal, float strength);

    // --- held still (BallViewHolds.cpp) ---
    bool PassReceived() const { return passReceived; }
    /// Holds the ball if it was received or stopped, and returns whether it was.
    bool HoldIfStopped(const BallOutcome& outcome);
    void Release();
    /// Whether nothing but `target` is in the ball's way.
    bool ClearPath(Vec3 from, Vec3 to, const PionView& target) const;
    /// Puts a received ball beside its receiver, on the side of the goal to attack.
    void PreparePassContinuation();
    /// Lets the visual roll round the receiver, from `from` to where the ball already lies.
    void RollAround(const PionView& receiver, Vec3 from);

    // --- wrapped in rock ---
    void ArmRockSphere(const PowerCommand& command);
    bool PrepareRockSphereAim(const ShotCommand& shot);
    void ReplayRockSphere(bool active);
    bool RockSphereActive() const;
    bool TakeRockSphereBreak();  // whether it broke since the last call
    void DropRockSphere();
    /// The visual's world scale without any pop-up or squash.
    float VisualScale() const { return visualScale; }

private:
    void OnCreated() override;
    void OnFixedStep() override;
    void OnFrame() override;
    void OnContact(const Contact& contact) override;
    void OnDisabled() override;
    void OnDestroyed() override;

    void MoveTo(Vec3 point);
    void BuildRoll();
    void MeetPion(const Contact& contact, PionView& pion);
    void MeetScenery(const Contact& contact);
    void ReportSceneryImpact(const Contact& contact);
    bool IsRebound(const Contact& contact) const;
    void Deform(const Contact& contact, bool scenery);
    void Squash(Vec3 normal, float strength);
    void Roll();
    void Appear();
    void DrawTrail();
    void StyleTrail(const FeedbackTuning& tuning);
    RockSphereEffect& RockSphere();

    // BallViewHolds.cpp
    void LookAhead();
    void HoldAt(Vec3 point);

    Ref<RigidBody> body;
    Ref<Collider> shape;
    Ref<MatchRunner> runner;
    ElasticBounce bounce;
    BallTrail trail;
    std::unique_ptr<RockSphereEffect> rockSphere;  // created when first needed

    Ref<SceneObject> roll;  // turns the visual
    float rollRadius = 0, visualScale = 1;
    Vec3 lastPosition{0};
    float sinceAppeared = 1;  // real seconds
    float replaySpeed = 0;    // smoothed; while the body is kinematic

    bool passReceived = false, stoppedByPower = false;
    Vec3 passReceptionPoint{0};
    int passReceiverId = -1;
};

}  // namespace Vorlane::Match::Runtime
