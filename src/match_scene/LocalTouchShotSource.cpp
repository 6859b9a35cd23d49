#include "match_scene/LocalTouchShotSource.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>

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
    fingers.reserve(10);
}

/// Restarting the match or opening its menu doesn't call OnTurnEnded, so the aim is cancelled here.
void LocalTouchShotSource::OnFrame() {
    const bool paused = Time::Paused(), aiming = runner->State().phase == MatchPhase::Aiming;
    if (selectedPion && (paused || !aiming)) CancelAim();
    FollowFingers();
}

PionView* LocalTouchShotSource::Selected() const {
    return resting ? nullptr : selectedPion.Get();
}

bool LocalTouchShotSource::TappedBesideOwn(double since) const {
    return std::ranges::any_of(fingers, [=, this](const Finger& finger) {
        return finger.landedAt > since && Taps(finger) && !MayShoot(finger.pion);
    });
}

// ---- What the runner asks

double LocalTouchShotSource::PendingShotAge() const {
    return hasPendingShot ? Time::RealNow() - pendingShotCreatedAt : 0;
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
    CancelAim();                                         // the other player's aim, when both share this source
    for (Finger& finger : fingers) finger.read = false;  // the pieces have moved
    // Touches of this frame count, too: it may be long, as after the phone has hung.
    turnStartedAt = Time::RealNow() - Time::RealDelta();
}

void LocalTouchShotSource::OnTurnEnded() {
    armed = false;
    CancelAim();
}

void LocalTouchShotSource::SampleInput() {
    if (!armed || hasPendingShot || Time::Paused()) return;
    for (Finger& finger : fingers)
        if (!finger.read) TouchBegan(finger);
    LetFarthestAim();
    if (selectedPion) FollowAim();
}

// ---- Which finger shoots which piece

/// Shares of the screen's height. A tap moves less, and so does a finger that holds still. A resting thumb may slip
/// far.
static constexpr float TapSlop = 0.012f, RestSlop = 0.045f, LongSlip = 0.07f;

/// Null if the touch was cancelled or is gone. A lifted finger is still found in its last frame, as Ended.
static const Touch* FindTouch(int id) {
    for (const Touch& touch : Input::Touches())
        if (touch.id == id) return touch.phase == TouchPhase::Cancelled ? nullptr : &touch;
    return nullptr;
}

/// A share of the screen's height.
float LocalTouchShotSource::Moved(const Finger& finger) {
    return Length(finger.position - finger.landed) / Screen::Size().y;
}

/// Called outside the turn, too: players may already hold or drag their piece when it begins.
void LocalTouchShotSource::FollowFingers() {
    std::erase_if(fingers, [](const Finger& finger) {
        const Touch* touch = FindTouch(finger.id);
        return !touch || touch->phase == TouchPhase::Began;
    });
    for (const Touch& touch : Input::Touches())
        if (touch.phase == TouchPhase::Began && !UiHits::Any(touch.position)) fingers.push_back({touch});
    for (Finger& finger : fingers) static_cast<Touch&>(finger) = *FindTouch(finger.id);
}

/// The nearest piece that the fingertip covers. Those that may shoot now are easier to hit.
void LocalTouchShotSource::FindPion(Finger& finger) const {
    constexpr float FingertipRadius = 0.7f, Advantage = 0.4f;
    finger.pion = nullptr;
    const auto ground = ProjectOnGround(finger.landed);
    if (!ground) return;
    float least = FingertipRadius;
    for (const Collider* covered : Physics::OverlapSphere(*ground, FingertipRadius)) {
        PionView* pion = PionOn(*covered);
        if (!pion) continue;
        const float beside = Length(Flat(pion->Object().Position() - *ground)) - FlatRadius(pion->Bounds());
        const float away = beside + (MayShoot(pion) ? 0 : Advantage);
        if (away > least) continue;
        least = away;
        finger.pion = pion;
    }
}

/// The finger whose piece this one shoots: itself, or an earlier one that holds a piece. Null if it shoots nothing.
const LocalTouchShotSource::Finger* LocalTouchShotSource::HolderFor(const Finger& finger) const {
    if (IsOtherPlayers(finger.pion)) return nullptr;
    for (const Finger& earlier : std::span(fingers.data(), &finger) | std::views::reverse)
        if (twoFingerAim && Holds(earlier, finger)) return &earlier;
    return MayShoot(finger.pion) ? &finger : nullptr;
}

/// Whether `other` pulls for the piece that `holder` touches. A resting one gives way to any finger that touches
/// another own piece.
bool LocalTouchShotSource::Holds(const Finger& holder, const Finger& other) const {
    const bool still = holder.IsDown() && Moved(holder) <= anchorSlopShare;
    if (!still || !MayShoot(holder.pion)) return false;
    const bool onOwn = other.pion && other.pion->ownerSlot == playerSlot;
    return !Rests(holder) || (!onOwn && CameThisTurn(holder));
}

/// Whether it may be a thumb that only holds the phone: near the left or right edge, or at a piece near the goals.
bool LocalTouchShotSource::Rests(const Finger& finger) {
    constexpr float NearEdge = 0.17f;  // of the screen's width: 2 cm on a phone
    constexpr float NearGoal = 0.8f;   // of the way from the centre
    const float width = Screen::Size().x;
    return std::min(finger.landed.x, width - finger.landed.x) < NearEdge * width ||
           (finger.pion && std::abs(finger.pion->Object().Position().x) > NearGoal * Pitch::HalfLength);
}

const LocalTouchShotSource::Finger* LocalTouchShotSource::Find(int id) const {
    const auto found = std::ranges::find(fingers, id, &Finger::id);
    return found == fingers.end() ? nullptr : &*found;
}

bool LocalTouchShotSource::MayShoot(const PionView* pion) const {
    const int required = runner->Simulation().RequiredShooter();
    return pion && pion->ownerSlot == playerSlot && (required < 0 || required == pion->pionId);
}

bool LocalTouchShotSource::IsOtherPlayers(const PionView* pion) const {
    return pion && pion->ownerSlot != playerSlot && runner->IsPlayedHere(pion->ownerSlot);
}

// ---- The gesture

/// Called in the finger's first frame, and again for fingers that are there when the turn begins.
void LocalTouchShotSource::TouchBegan(Finger& finger) {
    finger.read = true;
    FindPion(finger);
    finger.answers = runner->Powers().Chooser() >= 0;
    if (pulling) return;
    const Finger* holder = HolderFor(finger);
    if (holder) Grab(*holder, finger);
    if (!holder && finger.pion && finger.pion->ownerSlot == playerSlot) OtherTouched();
}

void LocalTouchShotSource::LetFarthestAim() {
    const Finger* drag = Find(dragId);
    float farthest = drag ? Moved(*drag) : 0;
    for (const Finger& finger : fingers) {
        const float moved = Moved(finger);
        const bool pulls = moved > std::max(farthest, Rests(finger) ? LongSlip : RestSlop);
        const Finger* holder = pulls ? HolderFor(finger) : nullptr;
        if (!holder) continue;
        farthest = moved;
        Grab(*holder, finger);
    }
}

/// A touch that the system cancels (a call, a system gesture) never shoots.
void LocalTouchShotSource::FollowAim() {
    const Finger *anchor = Find(anchorId), *drag = Find(dragId);
    if (!anchor) return CancelAim();
    if (!drag) return Grab(*anchor, *anchor);
    pulling = pulling || Pulls(*drag);
    resting = resting && !pulling;
    if (!anchor->IsDown() && anchor != drag)
        pulling ? CancelAim() : Tap(*anchor);
    else if (!drag->IsDown())
        Release(*anchor, *drag);
    else if (pulling)
        Aim(drag->position);
}

/// Small movements are a tap, even near the screen's edge, where short pulls already shoot. A thumb that may only rest
/// there slips, so it must move far, or at least as far as a shot needs if it has just touched the piece itself: pulls
/// are measured from the piece, and one that rests behind it would shoot at once.
bool LocalTouchShotSource::Pulls(const Finger& drag) {
    if (!Rests(drag)) return Moved(drag) > TapSlop;
    if (drag.id != anchorId || !CameThisTurn(drag)) return Moved(drag) > LongSlip;
    return Moved(drag) > TapSlop && Length(PullBetween(Follow(drag.landed), Follow(drag.position))) >= cancelDistance;
}

/// `anchor` holds its piece while `drag` aims. Usually they are the same finger.
void LocalTouchShotSource::Grab(const Finger& anchor, const Finger& drag) {
    const bool other = selectedPion.Get() != anchor.pion.Get();
    selectedPion = anchor.pion;
    anchorId = anchor.id;
    dragId = drag.id;
    pulling = false;
    resting = Rests(anchor);
    cancelDistance = CancelDistanceOf(*selectedPion);
    lastGround = selectedPion->Object().Position();
    dragStartWorld = &anchor == &drag ? StartOnPion(drag.landed) : Follow(drag.landed);
    aimVisual->HideAim();
    if (!other) return;
    runner->ClearShotPreview();
    selectedPion->Bounce();
    aimVisual->Select(selectedPion->Object().Position());
}

void LocalTouchShotSource::Release(const Finger& anchor, const Finger& drag) {
    const Vec3 pull = PullBetween(dragStartWorld, Follow(drag.position));
    if (pulling && Length(pull) >= cancelDistance)
        Fire(pull);
    else if (&anchor == &drag)
        Tap(anchor);
    else
        Grab(anchor, anchor);
}

/// Lifted on or near the piece: no shot, but the tap may choose the ally that a power protects. The piece stays
/// selected for one frame, in which the display notices the tap. A second finger may still shoot the piece that it
/// touched itself.
void LocalTouchShotSource::Tap(const Finger& anchor) {
    anchorId = dragId = -1;
    if (resting && !Taps(anchor)) return CancelAim();
    resting = false;
    if (anchor.answers) runner->Powers().Choose(*selectedPion);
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
    pendingShotCreatedAt = Time::RealNow();
    CancelAim();
    // Whatever stays on the screen after the shot only rests there, unless the other player is getting ready.
    std::erase_if(fingers, [this](const Finger& finger) { return !IsOtherPlayers(finger.pion); });
}

void LocalTouchShotSource::CancelAim() {
    runner->ClearShotPreview();
    std::erase_if(fingers, [this](const Finger& finger) { return finger.id == anchorId || finger.id == dragId; });
    selectedPion = nullptr;
    anchorId = dragId = -1;
    pulling = false;
    aimVisual->Hide();
}

// ---- The aim

/// Where a pull begins that starts on the piece, or beside it: that counts as on its rim.
Vec3 LocalTouchShotSource::StartOnPion(Vec2 screen) {
    const Vec3 centre = selectedPion->Object().Position();
    const Vec3 beside = Flat(Follow(screen) - centre);
    return centre + beside - ClampLength(beside, FlatRadius(selectedPion->Bounds()));
}

float LocalTouchShotSource::CancelDistanceOf(const PionView& pion) const {
    return std::max({minDragDistance, aimVisual->CancelRadius(), FlatRadius(pion.Bounds())});
}

void LocalTouchShotSource::Aim(Vec2 screen) {
    PionView& pion = *selectedPion;
    const Vec3 pull = ClampLength(PullBetween(dragStartWorld, Follow(screen)), maxDragDistance);
    const float length = Length(pull), power = PowerFor(length);
    const bool cancelling = length < cancelDistance;
    runner->PreviewShot(pion, cancelling ? 0 : power);
    if (!cancelling) runner->Powers().CallOffChoice();

    const Vec3 from = pion.Object().Position();
    const PowerId carried = runner->Powers().CarriedByShot(pion.pionId);
    if (cancelling) {
        aimVisual->HideAim();
    } else {
        aimVisual->Show(from, from + pull);
        aimVisual->ShowPrediction(pion, pull, power, runner->PreviewAimSpread(pion), carried == PowerId::FernVeil);
    }
    const bool bonus = runner->State().rattanBonusPion >= 0;
    aimVisual->ShowPower(from, aimCamera, power, cancelling, carried, bonus);
}

/// Like a slingshot: from the finger back to where the pull began. Where the screen leaves little room, a short pull
/// counts like a long one.
Vec3 LocalTouchShotSource::PullBetween(Vec3 start, Vec3 finger) const {
    const Vec3 pull = Flat(start - finger);
    const float length = Length(pull);
    if (length == 0) return pull;
    const Vec3 direction = pull / length;
    const PullLengths pulls = PullLengthsOf(start, direction, cancelDistance);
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
    const Vec2 start(aimCamera->WorldToScreen(from));
    const Vec2 way = Vec2(aimCamera->WorldToScreen(from - shotDirection * maxDragDistance)) - start;
    const Vec2 low(Edge * Screen::Size().y), high = Screen::Size() - low;
    for (int axis : {0, 1})
        if (way[axis] != 0) share = std::min(share, ((way[axis] > 0 ? high : low)[axis] - start[axis]) / way[axis]);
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
    const Camera::Ray ray = aimCamera->ScreenRay(screen);
    const float distance = (groundHeight - ray.origin.y) / ray.direction.y;
    const Vec3 point = ray.origin + ray.direction * distance;
    if (distance > 0 && IsFinite(point)) return point;
    return {};
}

}  // namespace Vorlane::Match::Runtime
