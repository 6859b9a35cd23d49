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
    landings.reserve(10);
}

/// Restarting the match or opening its menu doesn't call OnTurnEnded, so the aim is cancelled here.
void LocalTouchShotSource::OnFrame() {
    const bool paused = Time::Paused(), aiming = !runner || runner->State().phase == MatchPhase::Aiming;
    if (selectedPion && (paused || !aiming)) CancelAim();
    NoteLandings();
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
    turnBegins = true;
    CancelAim();  // the other player's aim, when both share this source
}

void LocalTouchShotSource::OnTurnEnded() {
    armed = false;
    CancelAim();
}

void LocalTouchShotSource::SampleInput() {
    if (!armed || hasPendingShot || Time::Paused()) return;
    if (std::exchange(turnBegins, false)) TakeUpEarlyFinger();
    for (const Touch& touch : Input::Touches())
        if (touch.phase == TouchPhase::Began) TouchBegan(touch);
    if (mode == AimMode::OneFinger)
        FollowOneFinger();
    else if (mode == AimMode::TwoFingers)
        FollowTwoFingers();
}

// ---- The gesture

/// Null if the touch was cancelled or is gone. A lifted finger is still found in its last frame, as Ended.
static const Touch* FindTouch(int id) {
    for (const Touch& touch : Input::Touches())
        if (touch.id == id) return touch.phase == TouchPhase::Cancelled ? nullptr : &touch;
    return nullptr;
}

void LocalTouchShotSource::NoteLandings() {
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase == TouchPhase::Moved || touch.phase == TouchPhase::Still) continue;
        std::erase_if(landings, [&](const Landing& landing) { return landing.finger == touch.id; });
        if (touch.phase == TouchPhase::Began && !UiHits::Any(touch.position))
            landings.push_back({touch.id, touch.position});
    }
}

/// Players may already hold or drag their piece before their turn begins; that finger counts from now on.
void LocalTouchShotSource::TakeUpEarlyFinger() {
    for (const Touch& touch : Input::Touches()) {
        const auto landing = std::ranges::find(landings, touch.id, &Landing::finger);
        if (landing == landings.end() || touch.phase == TouchPhase::Began || touch.phase == TouchPhase::Ended) continue;
        if (PionView* pion = OwnPionAt(landing->place)) return Grab(*pion, touch.id, landing->place);
    }
}

void LocalTouchShotSource::TouchBegan(const Touch& touch) {
    if (UiHits::Any(touch.position)) return;
    if (mode == AimMode::None) {
        if (PionView* pion = OwnPionAt(touch.position)) return Grab(*pion, touch.id, touch.position);
        const PionView* other = aimCamera ? PionUnder(touch.position) : nullptr;
        if (other && other->ownerSlot == playerSlot) OtherTouched();
    } else if (mode == AimMode::OneFinger && twoFingerAim && touch.id != anchorId && AnchorStill()) {
        TakeOverPull(touch);
    }
}

void LocalTouchShotSource::Grab(PionView& pion, int finger, Vec2 place) {
    std::erase_if(landings, [&](const Landing& landing) { return landing.finger == finger; });
    selectedPion = pion;
    anchorId = finger;
    anchorStartScreen = lastAnchorScreen = place;
    AimFromPion();
    mode = AimMode::OneFinger;
    pion.Bounce();
    if (aimVisual) aimVisual->Select(pion.Object().Position());
}

void LocalTouchShotSource::TakeOverPull(const Touch& touch) {
    dragId = touch.id;
    dragStartScreen = lastDragScreen = touch.position;
    pulling = false;
    dragStartWorld = Follow(touch.position);
    mode = AimMode::TwoFingers;
    if (aimVisual) aimVisual->HideAim();
}

/// Whether the finger on the piece has hardly moved.
bool LocalTouchShotSource::AnchorStill() const {
    return Length(lastAnchorScreen - anchorStartScreen) <= anchorSlopShare * Screen::Size().y;
}

/// Small movements are a tap, even near the screen's edge, where short pulls already shoot.
bool LocalTouchShotSource::Pulls(Vec2 landed, Vec2 now) {
    constexpr float TapSlop = 0.012f;  // of the screen's height
    pulling = pulling || Length(now - landed) > TapSlop * Screen::Size().y;
    return pulling;
}

/// A touch that the system cancels (a call, a system gesture) never shoots.
void LocalTouchShotSource::FollowOneFinger() {
    const Touch* anchor = FindTouch(anchorId);
    if (!anchor || !selectedPion) return CancelAim();
    lastAnchorScreen = anchor->position;
    const bool pulls = Pulls(anchorStartScreen, lastAnchorScreen), lifted = anchor->phase == TouchPhase::Ended;
    if (lifted)
        pulls ? Release() : Tap();
    else if (pulls)
        Aim(lastAnchorScreen);
}

/// The finger that moves more aims: the second one may just be a thumb resting on the screen.
void LocalTouchShotSource::FollowTwoFingers() {
    const Touch* anchor = FindTouch(anchorId);
    if (!anchor || !selectedPion) return CancelAim();
    const Touch* drag = FindTouch(dragId);
    lastAnchorScreen = anchor->position;
    if (drag) lastDragScreen = drag->position;
    const float moved = Length(lastAnchorScreen - anchorStartScreen);
    if (!AnchorStill() && moved > Length(lastDragScreen - dragStartScreen)) {
        ReturnToOneFinger();
        return FollowOneFinger();
    }
    if (anchor->phase == TouchPhase::Ended) return pulling ? CancelAim() : Tap();
    if (!drag) return ReturnToOneFinger();
    const bool pulls = Pulls(dragStartScreen, lastDragScreen);
    if (drag->phase == TouchPhase::Ended)
        pulls ? ReleaseSecondFinger() : ReturnToOneFinger();
    else if (pulls)
        Aim(lastDragScreen);
}

void LocalTouchShotSource::Release() {
    const Vec3 pull = PullTo(lastAnchorScreen);
    if (Length(pull) >= cancelDistance)
        Fire(pull);
    else
        Tap();
}

/// Lifted on or near the piece: no shot, but the tap may choose the ally that a power protects.
void LocalTouchShotSource::Tap() {
    if (runner) runner->Powers().Choose(*selectedPion);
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
    pulling = false;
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
    if (runner) runner->ClearShotPreview();
    selectedPion = nullptr;
    mode = AimMode::None;
    anchorId = dragId = -1;
    pulling = false;
    if (aimVisual) aimVisual->Hide();
}

// ---- The aim

/// A touch beside the piece counts as one on its rim.
void LocalTouchShotSource::AimFromPion() {
    const Vec3 centre = selectedPion->Object().Position();
    lastGround = centre;
    const Vec3 beside = Flat(Follow(anchorStartScreen) - centre);
    dragStartWorld = centre + beside - ClampLength(beside, FlatRadius(selectedPion->Bounds()));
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
    if (runner && !cancelling) runner->Powers().CallOffChoice();
    if (!aimVisual) return;

    const Vec3 from = pion.Object().Position();
    const PowerId carried = runner ? runner->Powers().CarriedByShot(pion.pionId) : PowerId::None;
    if (cancelling) {
        aimVisual->HideAim();
    } else {
        aimVisual->Show(from, from + pull);
        aimVisual->ShowPrediction(&pion, pull, power,
                                  runner ? runner->PreviewAimSpread(&pion) : pion.AimSpreadDegrees(),
                                  carried == PowerId::FernVeil);
    }
    const bool bonus = runner && runner->State().rattanBonusPion >= 0;
    aimVisual->ShowPower(from, aimCamera, power, cancelling, carried, bonus);
}

/// Like a slingshot: from the finger back to where the pull began. Where the screen leaves little room, a short pull
/// counts like a long one.
Vec3 LocalTouchShotSource::PullTo(Vec2 screen) {
    const Vec3 pull = Flat(dragStartWorld - Follow(screen));
    const float length = Length(pull);
    if (length == 0) return pull;
    const Vec3 direction = pull / length;
    const PullLengths pulls = PullLengthsOf(dragStartWorld, direction, cancelDistance);
    return length < pulls.shortest
               ? direction * (length / pulls.shortest * cancelDistance)
               : direction * LerpUnclamped(cancelDistance, maxDragDistance,
                                           (length - pulls.shortest) / (pulls.full - pulls.shortest));
}

/// Near the screen's edge, shorter pulls give full power, so that a piece there can shoot as hard as any other.
LocalTouchShotSource::PullLengths LocalTouchShotSource::PullLengthsOf(Vec3 from, Vec3 shotDirection,
                                                                      float cancelAt) const {
    constexpr float Edge = 0.035f;  // of the screen's height: touches closer to the edge are unreliable
    constexpr float Shortest = 0.3f, LeastShare = 0.5f;
    float share = 1;
    if (aimCamera) {
        const Vec2 start(aimCamera->WorldToScreen(from));
        const Vec2 way = Vec2(aimCamera->WorldToScreen(from - shotDirection * maxDragDistance)) - start;
        const Vec2 low(Edge * Screen::Size().y), high = Screen::Size() - low;
        for (int axis : {0, 1})
            if (way[axis] != 0) share = std::min(share, ((way[axis] > 0 ? high : low)[axis] - start[axis]) / way[axis]);
    }
    const float full = std::max(share * maxDragDistance, Shortest);
    return {std::min(cancelAt, LeastShare * full), full};
}

float LocalTouchShotSource::PowerFor(float pullLength) const {
    const float share = (pullLength - cancelDistance) / std::max(maxDragDistance - cancelDistance, 0.01f);
    return Lerp(MinPower, 1.0f, share);
}

float LocalTouchShotSource::PullFor(const PionView& pion, Vec3 shotDirection, float power) const {
    if (power < MinPower) return 0;
    const PullLengths pulls = PullLengthsOf(pion.Object().Position(), shotDirection, CancelDistanceOf(pion));
    return Lerp(pulls.shortest, pulls.full, (power - MinPower) / (1 - MinPower));
}

/// The touched point on the ground; above the horizon, the last valid one.
Vec3 LocalTouchShotSource::Follow(Vec2 screen) {
    lastGround = ProjectOnGround(screen).value_or(lastGround);
    return lastGround;
}

std::optional<Vec3> LocalTouchShotSource::ProjectOnGround(Vec2 screen) const {
    if (!aimCamera) return {};
    const Camera::Ray ray = aimCamera->ScreenRay(screen);
    const float distance = (groundHeight - ray.origin.y) / ray.direction.y;
    const Vec3 point = ray.origin + ray.direction * distance;
    if (distance > 0 && IsFinite(point)) return point;
    return {};
}

/// The piece under the finger, or else the nearest one that its tip covers.
PionView* LocalTouchShotSource::OwnPionAt(Vec2 screen) const {
    const auto finger = ProjectOnGround(screen);
    if (!finger) return nullptr;
    if (PionView* under = PionUnder(screen); under && MayShoot(*under)) return under;
    const auto away = [&](const PionView& pion) { return Length(Flat(pion.Object().Position() - *finger)); };
    constexpr float FingertipRadius = 0.7f;
    PionView* nearest = nullptr;
    for (const Collider* covered : Physics::OverlapSphere(*finger, FingertipRadius)) {
        PionView* pion = PionOn(*covered);
        if (pion && MayShoot(*pion) && (!nearest || away(*pion) < away(*nearest))) nearest = pion;
    }
    return nearest;
}

PionView* LocalTouchShotSource::PionUnder(Vec2 screen) const {
    const Camera::Ray ray = aimCamera->ScreenRay(screen);
    CastHit hit;
    const bool met = Physics::RayCast(ray.origin, ray.direction, aimCamera->farPlane, hit, pionLayer);
    return met ? PionOn(*hit.collider) : nullptr;
}

bool LocalTouchShotSource::MayShoot(const PionView& pion) const {
    const int required = runner ? runner->Simulation().RequiredShooter() : -1;
    return pion.ownerSlot == playerSlot && (required < 0 || required == pion.pionId);
}

}  // namespace Vorlane::Match::Runtime
