/*
 * Makes contacts and goals felt through rings on the pitch, a shaken picture and a short stop of
 * time. Contacts are only collected when they happen; OnLateFrame then shows the strongest and
 * advances every running effect. The effects count in real seconds, because the game's own time
 * may be held. The camera shake preference also governs the stop of time, but not the rings.
 */
#include "match_fx/MatchFeedback.h"

#include <algorithm>

#include "base/Random.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/looks/FeedbackMaterial.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void MatchFeedback::OnCreated() {
    burst.Build(Object(), FeedbackMaterial::Resolve(burstMaterial), burstCount, burstColor);
}

void MatchFeedback::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    if (!shakeCamera) shakeCamera = Camera::Main();
    runner->Shot().Impacted.Add(this, &MatchFeedback::HandleImpact);
    runner->Simulation().GoalScored.Add(this, &MatchFeedback::HandleGoal);
}

/// Only the strongest contact of a frame has an effect.
void MatchFeedback::HandleImpact(const MatchImpact& impact) {
    if (impact.strength > strongest.strength) strongest = {impact.strength, impact.point, impact.involvesBall};
    // Kept apart, because the strongest contact may be between two pieces. With 0.9 there and 0.4
    // on the ball, the ring shows 0.9, but with ballContactsOnly the shake uses 0.4.
    if (impact.involvesBall) strongestOnBall = std::max(strongestOnBall, impact.strength);
}

// Drops the contacts still waiting, so that they can't restart the shake with their own duration.
// A wait of 0 lets the first ring appear at the next update.
void MatchFeedback::HandleGoal() {
    ReleaseTime();
    strongest = {};
    strongestOnBall = -1;
    ArmShake(goalShakeStrength, goalShakeDuration);
    goalRings = {runner->arena->Ball()->Object().Position(), goalBurstCount, 0};
}

void MatchFeedback::OnLateFrame() {
    // Runs before ShowHits, so a stop that begins in this frame isn't shortened by the frame's own
    // time.
    AdvanceHitStop();
    ShowHits();
    AdvanceGoalRings();
    AdvanceShake();
    burst.Tick(Time::RealDelta());
}

void MatchFeedback::ShowHits() {
    const Hit hit = std::exchange(strongest, {});
    const float onBall = std::exchange(strongestOnBall, -1.0f);
    if (hit.strength >= burstThreshold)
        burst.Emit(hit.point, hit.strength, burstRadius * (hit.ball ? 1 : pionBurstScale), burstWidth, burstDuration);
    const float felt = ballContactsOnly ? onBall : hit.strength;
    if (felt < effectThreshold) return;
    ArmShake(felt, shakeDuration);
    ArmHitStop(felt);
}

void MatchFeedback::ArmShake(float strength, float seconds) {
    // A weaker hit during a shake restarts the clock but keeps the greater strength.
    if (UiExperiencePreferences::CameraShake()) shake = {std::max(shake.strength, strength), seconds, seconds};
}

void MatchFeedback::ArmHitStop(float strength) {
    if (!runner->State().BallInPlay()) return;
    if (runner->Context().opponentKind == OpponentKind::Remote) return;  // online, time can't stop on one phone
    if (!UiExperiencePreferences::CameraShake() || strength < hitStopThreshold || hitStopMax <= 0) return;
    // With a threshold of 0.5 and a longest stop of 0.08 s, a strength of 0.75 gives 0.04 s.
    // Several hits don't add up; the longest remaining time counts.
    hitStopLeft = std::max(hitStopLeft, hitStopMax * InverseLerp(hitStopThreshold, 1, strength));
    if (!stoppedTime.Active()) stoppedTime = TimeScale::HitStop(this);
}

void MatchFeedback::AdvanceHitStop() {
    if (!stoppedTime.Active()) return;
    hitStopLeft -= Time::RealDelta();
    if (hitStopLeft <= 0) ReleaseTime();
}

void MatchFeedback::ReleaseTime() {
    stoppedTime.Release();
    hitStopLeft = 0;
}

void MatchFeedback::AdvanceGoalRings() {
    if (goalRings.left <= 0) return;
    goalRings.wait -= Time::RealDelta();
    if (goalRings.wait > 0) return;
    burst.Emit(goalRings.point, 1, burstRadius, burstWidth, burstDuration);
    goalRings.wait = goalBurstInterval;
    --goalRings.left;
}

void MatchFeedback::AdvanceShake() {
    if (!UiExperiencePreferences::CameraShake() || shake.left <= 0) shake = {};
    shake.left -= Time::RealDelta();
    const float left = shake.duration > 0 ? Clamp01(shake.left / shake.duration) : 0;
    // Squared, so the shake dies away softly: at half time a quarter of the reach is left.
    const float reach = left * left * shakeAmplitude * shake.strength;
    if (reach > 0)
        ShiftPicture(Random::Shared().InUnitSphere() * Vec3(reach, reach / 2, reach), reach);
    else if (shakeCamera)
        shakeCamera->shown = {0, 0, 1, 1};
}

/// As if the camera had moved by `offset`, of at most `reach`. The picture is enlarged by as much, so that nothing
/// beyond its borders comes into sight.
void MatchFeedback::ShiftPicture(Vec3 offset, float reach) {
    if (!shakeCamera) return;
    const Quat turn = shakeCamera->Object().Rotation();
    const Vec3 pitch = Object().Position();
    const float unit =  // one unit on the pitch, as a share of the picture's height
        (shakeCamera->PlaceInPicture(pitch + turn * Up) - shakeCamera->PlaceInPicture(pitch)).y / 2;
    // The unit is a share of the height, so the sideways part is divided by the aspect to become a
    // share of the width.
    const Vec2 aside{glm::dot(offset, turn * Right) / shakeCamera->Aspect(), glm::dot(offset, turn * Up)};
    // With a reach of 0.1 and a unit of 0.05, the size is 0.99 and the upward shift moves the
    // corner between 0 and 0.01, so the part shown stays inside the picture.
    const Vec2 corner = (reach + aside) * unit;
    const float size = 1 - 2 * reach * unit;
    shakeCamera->shown = {corner.x, corner.y, size, size};
}

}  // namespace Vorlane::Match::Runtime
