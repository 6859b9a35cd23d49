#include "match_scene/LocalTouchShotSource.h"

#include <algorithm>

#include "engine/Physics.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "engine/ui/Controls.h"
#include "match_scene/AimVisual.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

void LocalTouchShotSource::OnCreated() {
    runner = Scenes::FindFirst<MatchRunner>(Include::Inactive);
    if (!aimCamera) aimCamera = Camera::Main();
}

// ---- What the runner asks

double LocalTouchShotSource::PendingShotAge() const {
    return hasPendingShot ? Time::SinceStart() - pendingShotCreatedAt : 0;
}

bool LocalTouchShotSource::TryTakeShot(ShotCommand& command) {
    command = std::exchange(pendingShot, {});
    return std::exchange(hasPendingShot, false);
}

void LocalTouchShotSource::OnTurnStarted(int turnIndex) {
    currentTurnIndex = turnIndex;
    armed = true;
    hasPendingShot = false;
    pendingShot = {};
    ResetAim();
}

void LocalTouchShotSource::OnTurnEnded() {
    armed = false;
    CancelAim();
}

void LocalTouchShotSource::SampleInput() {
    if (!armed || hasPendingShot) return;
    for (const Touch& touch : Input::Touches())
        if (touch.phase == TouchPhase::Began) TouchBegan(touch);
    if (mode == AimMode::OneFinger)
        FollowOneFinger();
    else if (mode == AimMode::TwoFingers)
        FollowTwoFingers();
}

// ---- The gesture

/// Null once the finger is off the screen without having told where it was lifted.
static const Touch* FindTouch(int id) {
    for (const Touch& touch : Input::Touches())
        if (touch.id == id) return touch.phase == TouchPhase::Cancelled ? nullptr : &touch;
    return nullptr;
}

void LocalTouchShotSource::TouchBegan(const Touch& touch) {
    if (UiHits::Any(touch.position)) return;
    if (mode == AimMode::None) {
        if (PionView* pion = OwnPionAt(touch.position)) Grab(*pion, touch);
    } else if (mode == AimMode::OneFinger && twoFingerAim && touch.id != anchorId && AnchorStill()) {
        TakeOverPull(touch);
    }
}

void LocalTouchShotSource::Grab(PionView& pion, const Touch& touch) {
    if (runner && runner->SelectSanctuaryAlly(&pion)) return CancelAim();
    selectedPion = pion;
    anchorId = touch.id;
    anchorStartScreen = lastAnchorScreen = touch.position;
    AimFromPion();
    mode = AimMode::OneFinger;
    pion.Bounce();
    if (aimVisual) aimVisual->Select(pion.Object().Position());
}

void LocalTouchShotSource::TakeOverPull(const Touch& touch) {
    dragId = touch.id;
    lastDragScreen = touch.position;
    dragStartWorld = ProjectOnGround(touch.position);
    mode = AimMode::TwoFingers;
    if (aimVisual) aimVisual->HideAim();
}

/// Whether the finger on the piece merely trembles.
bool LocalTouchShotSource::AnchorStill() const {
    return Length(lastAnchorScreen - anchorStartScreen) <= anchorSlopShare * Screen::Size().y;
}

/// A finger that the system took away (a call, a gesture of the phone's own) never shoots.
void LocalTouchShotSource::FollowOneFinger() {
    const Touch* anchor = FindTouch(anchorId);
    if (!anchor || !selectedPion) return CancelAim();
    lastAnchorScreen = anchor->position;
    if (anchor->phase == TouchPhase::Ended)
        Release();
    else if (Length(lastAnchorScreen - anchorStartScreen) > 1)
        Aim(lastAnchorScreen);
}

void LocalTouchShotSource::FollowTwoFingers() {
    const Touch* anchor = FindTouch(anchorId);
    if (!anchor || anchor->phase == TouchPhase::Ended || !selectedPion) return CancelAim();
    const Touch* drag = FindTouch(dragId);
    if (!drag) return ReturnToOneFinger();
    lastDragScreen = drag->position;
    if (drag->phase == TouchPhase::Ended)
        ReleaseSecondFinger();
    else
        Aim(lastDragScreen);
}

void LocalTouchShotSource::Release() {
    const Vec3 pull = PullTo(lastAnchorScreen);
    if (Length(pull) >= cancelDistance)
        Fire(pull);
    else
        CancelAim();
}

void LocalTouchShotSource::ReleaseSecondFinger() {
    const Vec3 pull = PullTo(lastDragScreen);
    if (Length(pull) >= cancelDistance)
        Fire(pull);
    else
        ReturnToOneFinger();
}

void LocalTouchShotSource::ReturnToOneFinger() {
    dragId = -1;
    mode = AimMode::OneFinger;
    AimFromPion();
    if (aimVisual) aimVisual->HideAim();
}

void LocalTouchShotSource::Fire(Vec3 pull) {
    const Vec3 direction = Normalize(pull);
    pendingShot = {.turnIndex = currentTurnIndex,
                   .playerSlot = playerSlot,
                   .pionId = selectedPion->pionId,
                   .dirX = direction.x,
                   .dirZ = direction.z,
                   .power = PowerFor(Length(pull))};
    hasPendingShot = true;
    pendingShotCreatedAt = Time::SinceStart();
    CancelAim();
}

void LocalTouchShotSource::CancelAim() {
    ResetAim();
    if (aimVisual) aimVisual->Hide();
}

void LocalTouchShotSource::ResetAim() {
    if (runner) runner->ClearShotPreview();
    selectedPion = nullptr;
    mode = AimMode::None;
    anchorId = dragId = -1;
}

// ---- The aim

void LocalTouchShotSource::AimFromPion() {
    dragStartWorld = lastGround = selectedPion->Object().Position();
    cancelDistance = CancelDistanceOf(*selectedPion);
}

float LocalTouchShotSource::CancelDistanceOf(const PionView& pion) const {
    const float circle = aimVisual ? aimVisual->CancelRadius() : 0;
    return std::max({minDragDistance, circle, FlatRadius(pion.Bounds())});
}

void LocalTouchShotSource::Aim(Vec2 screen) {
    PionView& pion = *selectedPion;
    const Vec3 pull = ClampLength(PullTo(screen), maxDragDistance);
    const float length = Length(pull), power = PowerFor(length);
    const bool cancelling = length < cancelDistance;
    if (runner) runner->PreviewShot(pion, cancelling ? 0 : power);
    if (!aimVisual) return;

    const Vec3 from = pion.Object().Position();
    aimVisual->Show(from, from + pull);
    if (cancelling)
        aimVisual->HideAim();
    else
        aimVisual->ShowPrediction(&pion, pull, power,
                                  runner ? runner->PreviewAimSpread(&pion) : pion.AimSpreadDegrees());
    aimVisual->ShowPower(from, aimCamera, power, cancelling, runner && runner->HasPassBonus(pion.pionId),
                         runner && runner->PreviewUsesShotPower(&pion));
}

/// Like a slingshot: from the finger back to where the pull began.
Vec3 LocalTouchShotSource::PullTo(Vec2 screen) {
    return Flat(dragStartWorld - ProjectOnGround(screen));
}

float LocalTouchShotSource::PowerFor(float pullLength) const {
    const float share = (pullLength - cancelDistance) / std::max(maxDragDistance - cancelDistance, 0.01f);
    return Lerp(MinPower, 1.0f, share);
}

float LocalTouchShotSource::PullFor(const PionView& pion, float power) const {
    return Lerp(CancelDistanceOf(pion), maxDragDistance, (power - MinPower) / (1 - MinPower));
}

/// Where the finger can't point at the ground, above the horizon, it stays where it last did.
Vec3 LocalTouchShotSource::ProjectOnGround(Vec2 screen) {
    if (!aimCamera) return lastGround;
    const Camera::Ray ray = aimCamera->ScreenRay(screen);
    const float distance = (groundHeight - ray.origin.y) / ray.direction.y;
    const Vec3 point = ray.origin + ray.direction * distance;
    if (distance > 0 && IsFinite(point)) lastGround = point;
    return lastGround;
}

PionView* LocalTouchShotSource::OwnPionAt(Vec2 screen) const {
    if (!aimCamera) return nullptr;
    const Camera::Ray ray = aimCamera->ScreenRay(screen);
    CastHit hit;
    if (!Physics::RayCast(ray.origin, ray.direction, aimCamera->farPlane, hit, pionLayer)) return nullptr;
    PionView* pion = PionOn(*hit.collider);
    if (!pion || pion->ownerSlot != playerSlot) return nullptr;
    const int required = runner ? runner->Simulation().RequiredShooter() : -1;
    return required < 0 || required == pion->pionId ? pion : nullptr;
}

}  // namespace Vorlane::Match::Runtime
