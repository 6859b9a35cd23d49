// The ball's set-up, contacts and looks. Holding it still is in BallViewHolds.cpp.

#include "match_scene/BallView.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "match/MatchConfig.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/Sliding.h"
#include "match_scene/SmoothMotion.h"
#include "match_scene/VisualProxy.h"
#include "match_scene/looks/FeedbackMaterial.h"
#include "match_scene/looks/FeedbackTuning.h"
#include "match_scene/powers/RockSphereEffect.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

// Constructor and destructor are defined here because the header only declares RockSphereEffect,
// and the unique_ptr needs the complete type to delete it.
BallView::BallView() = default;
BallView::~BallView() = default;

void BallView::OnCreated() {
    body = Get<RigidBody>();
    shape = Get<Collider>();
    if (body) {
        body->SetMass(mass);
        body->SetDamping(0, 0);
    }
    if (!visualRoot || visualRoot.Get() == &Object()) visualRoot = VisualProxy::Resolve(Object());
    bounce.Bind(visualRoot);
    BuildRoll();
    // Measured once, before any squash or pop-up can scale the visual.
    if (visualRoot) visualScale = std::max(std::abs(visualRoot->WorldScale().x), 0.0001f);
    trail.Build(Object(), FeedbackMaterial::Resolve(trailMaterial), FeedbackTuning::Current());
    lastPosition = Object().Position();
}

/// Rolling turns a pivot above the visual; squashing scales the visual itself.
void BallView::BuildRoll() {
    if (!visualRoot || visualRoot.Get() == &Object()) return;
    roll = Object().AddChild("Roulement");
    visualRoot->SetParent(roll);
    const auto* sphere = Get<SphereCollider>();
    // The collider's radius is local, so the object's scale brings it to world units. Without a
    // sphere collider, a diameter of one local unit is assumed.
    rollRadius = std::max(std::abs(Object().WorldScale().x), 0.0001f) * (sphere ? sphere->Radius() : 0.5f);
}

void BallView::OnDisabled() {
    if (rockSphere) rockSphere->Clear();
}

void BallView::OnDestroyed() {
    if (rockSphere) rockSphere->Dispose();
}

void BallView::Bind(MatchRunner* owner) {
    runner = owner;
}

float BallView::Radius() const {
    return FlatRadius(shape);
}

float BallView::EffectiveDeceleration() const {
    return MatchPace::Braking(deceleration);
}

float BallView::EffectiveMaxSpeed() const {
    return MatchPace::Speed(maxSpeed);
}

float BallView::EffectiveStopSpeed() const {
    return MatchPace::Speed(stopSpeed);
}

bool BallView::IsMoving(float threshold) const {
    return body && Length(body->Velocity()) > threshold;
}

void BallView::Place(Vec3 position) {
    DropRockSphere();
    // Compared before MoveAside overwrites the old position; shorter moves do not restart the
    // pop-up.
    if (Distance(position, Object().Position()) > 1) sinceAppeared = 0;
    MoveAside(position);
}

void BallView::MoveAside(Vec3 position) {
    // A ball that still counted as received would be put back at its reception point by the next
    // OnFixedStep.
    Release();
    if (rockSphere) rockSphere->broken = false;  // or the next shot's first frame would report it
    bounce.Stop();
    if (body) Sliding::Stop(*body);
    MoveTo(position);
    replaySpeed = 0;
    if (runner) runner->Shot().BallWasPlaced();
}

void BallView::Travel(Vec3 position, float seconds) {
    // Read before MoveAside changes it. The body is at its new place at once, and only the visual
    // travels from here.
    const Vec3 before = Object().Position();
    MoveAside(position);
    if (auto* motion = Get<SmoothMotion>()) motion->AnimateFrom(before, seconds);
}

/// Jumps there without rolling or leaving a trail.
void BallView::MoveTo(Vec3 point) {
    if (auto* motion = Get<SmoothMotion>(); motion && point != Object().Position()) motion->FinishAnimation();
    Object().SetPosition(point);
    // Roll and DrawTrail measure movement from this point, so the jump counts as no distance.
    lastPosition = point;
    trail.Clear();
}

void BallView::OnFixedStep() {
    if (!body) return;
    // Tested before the kinematic check, so a received ball is put back in every step, whatever
    // kind of body it has.
    if (passReceived) {
        Object().SetPosition(passReceptionPoint);
        return Sliding::Stop(*body);
    }
    if (body->Kinematic()) return;
    // The order matters: the speed is capped, then braked, and LookAhead works with what the rock
    // sphere's step has left of it.
    body->SetVelocity(ClampLength(body->Velocity(), EffectiveMaxSpeed()));
    Sliding::Brake(*body, EffectiveDeceleration(), EffectiveStopSpeed(), Time::FixedStep);
    if (rockSphere) rockSphere->Step();
    LookAhead();
}

// ---- Contacts

void BallView::OnContact(const Contact& contact) {
    // Once held, the ball ignores contacts, so a late touch neither squashes it nor changes its
    // velocity.
    if (!body || passReceived || stoppedByPower) return;
    PionView* pion = PionOn(*contact.other);
    Deform(contact, !pion);
    if (pion)
        MeetPion(contact, *pion);
    else if (!body->Kinematic())
        MeetScenery(contact);
}

// The shot is asked first and may hold the ball; next the rock sphere may take the contact over.
// Only if neither does is the velocity changed, and only then is a boost taken, so it is not used
// up by a contact handled earlier. A speed of 4 with a multiplier of 1.5 and a boost of 2 becomes
// 12.
void BallView::MeetPion(const Contact& contact, PionView& pion) {
    const bool rollsOver = rockSphere && rockSphere->RollsOver(*contact.other, pion);
    if (runner && HoldIfStopped(runner->Shot().BallMeets(pion, -contact.relativeVelocity, rollsOver))) return;
    if (rockSphere && rockSphere->HandleContact(contact, &pion)) return;
    const float boost = runner ? runner->Shot().TakeBoost(pion) : 1;
    body->SetVelocity(body->Velocity() * (pion.BallStrikeMultiplier() * boost));
    if (rockSphere) rockSphere->Strike(pion);
}

void BallView::MeetScenery(const Contact& contact) {
    if (rockSphere) rockSphere->HandleContact(contact, nullptr);
    if (runner && !contact.points.empty()) ReportSceneryImpact(contact);
    // A speed of 5 drops to 4 at the border and to 4.6 at other scenery with the default values.
    body->SetVelocity(body->Velocity() * (contact.Object().tag == borderTag ? borderDamping : bounceDamping));
    // Stored after the damping, so that the sphere knows the speed that this bounce has left.
    if (RockSphereActive()) rockSphere->incoming = body->Velocity();
}

void BallView::ReportSceneryImpact(const Contact& contact) {
    const float speed = Length(contact.relativeVelocity);
    const float strength = FeedbackTuning::Strength(speed, FeedbackTuning::Current().ballReferenceSpeed);
    const Vec3 point = contact.points[0].point;
    runner->Shot().ReportImpact({.point = point, .strength = strength, .involvesBall = true, .involvesScenery = true});
    if (IsRebound(contact)) runner->Shot().BallRebounded(point);
}

/// Only bounces off the pitch's edge count, not those off goal posts or a power's rocks.
bool BallView::IsRebound(const Contact& contact) const {
    constexpr float SlowestSquared = 0.25f;
    const Vec3 normal = contact.points[0].normal;
    // A wall without the border tag is recognised by its normal, mostly along z, and by its
    // length. With a pitch half-length of 10, a collider 12 units long in x counts, while a narrow
    // post does not. The caller has already made sure of a runner and a contact point.
    const bool sideWall = runner->arena && std::abs(normal.z) > 0.7f &&
                          2 * contact.other->WorldBounds().extents.x > runner->arena->pitchHalfLength;
    if (contact.Object().tag != borderTag && !sideWall) return false;
    // The normal must be fairly level, which rules out floors and tops, and the impact must be
    // faster than 0.5, whose square is 0.25.
    return std::abs(normal.y) < 0.4f && glm::dot(contact.relativeVelocity, contact.relativeVelocity) > SlowestSquared;
}

void BallView::Deform(const Contact& contact, bool scenery) {
    constexpr float Weakest = 0.02f;
    const float speed = Length(contact.relativeVelocity);
    const float strength = FeedbackTuning::Strength(speed, FeedbackTuning::Current().ballReferenceSpeed);
    // Weak touches are neither shown nor recorded. The check for points must come before the first
    // one is read.
    if (strength <= Weakest || contact.points.empty()) return;
    const auto [point, normal] = contact.points[0];
    Squash(normal, strength);
    if (runner) runner->Shot().RecordImpact(TurnResult::BallId, point, normal, strength, true, scenery);
}

void BallView::Squash(Vec3 normal, float strength) {
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    bounce.Impact(normal, tuning.ballShockSquash, tuning.ballShockAmplitude * strength, tuning.ballShockFrequency,
                  tuning.ballShockDamping);
}

void BallView::ReplayImpact(Vec3 normal, float strength) {
    Squash(normal, Clamp01(strength));
}

// ---- What is seen

void BallView::OnFrame() {
    // A hold lasts only while a shot is resolving; in any other phase it is ended in the next
    // frame.
    if (runner && runner->State().phase != MatchPhase::Resolving) Release();
    bounce.Tick(Time::RealDelta());
    // Has to run before DrawTrail, which sets lastPosition to the current place and would leave
    // Roll no distance to turn by.
    Roll();
    Appear();
    if (rockSphere) rockSphere->Animate();
    DrawTrail();
}

void BallView::Roll() {
    if (!roll) return;
    const Vec3 way = Flat(Object().Position() - lastPosition);
    const float distance = Length(way);
    if (distance < 0.0001f || rollRadius <= 0) return;
    // Distance divided by radius is the angle in radians: with a factor of 1, rolling 0.3 units at
    // radius 0.3 turns the ball by about 57 degrees.
    const float degrees = rollFactor * distance / rollRadius * RadToDeg;
    // The axis lies flat and at right angles to the way: moving along +x turns about -z. The new
    // turn is multiplied from the left, so it is applied about fixed axes and not about those that
    // have already rolled.
    roll->SetRotation(AngleAxis(degrees, Vec3(way.z, 0, -way.x) / distance) * roll->Rotation());
}

/// Pop-up animation after Place has moved the ball by more than one unit.
void BallView::Appear() {
    constexpr float GrowSeconds = 0.2f, AllSeconds = 0.32f, Largest = 1.3f;
    if (!roll || sinceAppeared >= AllSeconds) return;
    sinceAppeared += Time::RealDelta();
    // Grows from nothing to 1.3 in 0.2 seconds, then settles to 1 in the remaining 0.12; after
    // 0.26 seconds the scale is 1.15. Scaling the pivot leaves the visual's own scale to the
    // squash.
    roll->SetLocalScale(
        sinceAppeared < GrowSeconds
            ? Largest * SmoothStep(sinceAppeared / GrowSeconds)
            : Lerp(Largest, 1.0f, SmoothStep((sinceAppeared - GrowSeconds) / (AllSeconds - GrowSeconds))));
}

void BallView::DrawTrail() {
    float speed = 0;
    const Vec3 here = Object().Position();
    // A kinematic body is moved by position, so its speed is derived from the distance since the
    // last frame. It is capped and closes half the gap per frame: from 0 towards 8 it goes 4, 6,
    // 7, which evens out irregular frames.
    if (body && body->Kinematic()) {
        const float raw = Time::Delta() > 0 ? Distance(here, lastPosition) / Time::Delta() : 0;
        replaySpeed += (std::min(raw, EffectiveMaxSpeed()) - replaySpeed) * 0.5f;
        speed = replaySpeed;
    } else {
        replaySpeed = 0;
        speed = body ? Length(body->Velocity()) : 0;
    }
    lastPosition = here;
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    trail.Follow(speed, EffectiveMaxSpeed(), tuning);
    StyleTrail(tuning);
}

/// After a pass, the trail takes the colour of the side that plays.
void BallView::StyleTrail(const FeedbackTuning& tuning) {
    if (RockSphereActive()) return trail.SetStyle({1, 0.65f, 0.2f}, 1.35f);
    const int slot = runner ? runner->State().activeSlot : -1;
    // Without a runner the slot is -1, and the validity check keeps the missing runner from being
    // used.
    const int passes = MatchState::IsValidSlot(slot) ? runner->Powers().PassesInARow(slot) : 0;
    if (passes < 1) return trail.SetStyle(tuning.trailColor, 1);
    const Color kit = slot == 1 ? TeamVisuals::AwayKit : TeamVisuals::HomeKit;
    // The kit colour is moved 45% towards white, so a channel of 0.2 becomes 0.56. The width grows
    // by a tenth per pass and stops at 1.3 after three.
    trail.SetStyle(kit + (Color::White - kit) * 0.45f, 1 + float(std::min(passes, 3)) * 0.1f);
}

// ---- Wrapped in rock

RockSphereEffect& BallView::RockSphere() {
    if (!rockSphere) rockSphere = std::make_unique<RockSphereEffect>(*this);
    return *rockSphere;
}

void BallView::ArmRockSphere(const PowerCommand& command) {
    RockSphereEffect& sphere = RockSphere();
    // Whatever an earlier sphere left is cleared before the new caster and turn are set. `broken`
    // is reset too, or TakeRockSphereBreak would report an old break for the new sphere.
    sphere.Clear();
    sphere.runner = runner;
    sphere.broken = false;
    sphere.caster = command.pionId;
    sphere.turn = command.turnIndex;
}

bool BallView::PrepareRockSphereAim(const ShotCommand& shot) {
    return rockSphere && rockSphere->PrepareAim(shot);
}

void BallView::ReplayRockSphere(bool active) {
    // Switching off a sphere that was never created needs no effect object, so none is made for
    // it.
    if (active || rockSphere) RockSphere().Replay(active, runner);
}

bool BallView::RockSphereActive() const {
    return rockSphere && rockSphere->Active();
}

void BallView::DropRockSphere() {
    if (rockSphere) rockSphere->Clear();
}

bool BallView::TakeRockSphereBreak() {
    // Reading the flag also resets it, so each break is reported to one caller only.
    return rockSphere && std::exchange(rockSphere->broken, false);
}

}  // namespace Vorlane::Match::Runtime
