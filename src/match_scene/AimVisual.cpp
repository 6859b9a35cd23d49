// The circle, the line and the arrow. Where the shot leads is drawn in AimVisualPrediction.cpp.

#include "match_scene/AimVisual.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "engine/Time.h"
#include "match/Passes.h"
#include "match_scene/looks/FeedbackMaterial.h"
#include "match_scene/looks/RingMesh.h"

namespace Vorlane::Match::Runtime {

// Builds the shapes of an aimed shot from what the scene provides and moves them while the player
// aims. The line is prepared first, since a generated arrow head and circle take its material and
// colour. Show starts `shownWay` anew, ShowPrediction extends it and ShowPower hands it to the
// badge, so they belong in that order. The circle runs apart from this: Select starts its pop,
// OnFrame carries it on, and HideAim leaves it alone.
void AimVisual::OnCreated() {
    PrepareLine();
    PrepareArrow();
    PrepareCircle();
    Hide();
}

void AimVisual::OnDestroyed() {
    badge.Release();
}

// ---- Made once

void AimVisual::PrepareLine() {
    if (!line) line = Get<LineRenderer>();
    if (!line) {
        line = AddSibling<LineRenderer>();
        line->materials = {FeedbackMaterial::Resolve(nullptr)};
        line->castShadows = line->receiveShadows = false;
        line->startColor = {1, 0.95f, 0.8f, 0.1f};  // the piece's face shines through
        line->endColor = {1, 0.95f, 0.8f, 0.95f};
    }
    line->worldSpace = true;
    line->widthScale = 1;
    line->width = {{0, lineStartWidth}, {1, lineEndWidth}};
}

void AimVisual::PrepareArrow() {
    if (arrow) {
        // ShowArrow scales from this size; scaling the current one would shrink the arrow further
        // with each short shot.
        arrowRestScale = arrow->LocalScale();
        arrowSprite = arrow->GetInChildren<SpriteRenderer>(Include::Inactive);
        if (!arrowSprite || !arrowSprite->sprite) return;
        const Vec2 half = arrowSprite->sprite->Size() / (2 * arrowSprite->sprite->pixelsPerUnit);
        const float angle = arrowSpriteAngle * DegToRad;
        // Half the sprite's extent along the way it points: half.x at 0 degrees, half.y at 90.
        // Halves of 0.5 and 0.3 at 45 degrees give about 0.57.
        arrowHalfLength = (half.x * std::abs(std::cos(angle)) + half.y * std::abs(std::sin(angle))) *
                          std::abs(arrowSprite->Object().WorldScale().x);
        return;
    }
    arrowHead = Object().AddChild("Pointe de flèche").Add<LineRenderer>();
    arrowHead->materials = line->materials;
    arrowHead->castShadows = arrowHead->receiveShadows = false;
    arrowHead->width = {{0, 1}, {1, 0}};
    arrowHead->startColor = arrowHead->endColor = line->endColor;
}

void AimVisual::PrepareCircle() {
    if (!selectionCircle) {
        selectionCircle = Object().AddChild("Cercle de sélection");
        LineRenderer& ring = RingMesh::Attach(*selectionCircle, line->MainMaterial(), 36, generatedCircleRadius);
        ring.widthScale = 1;
        ring.width = lineStartWidth / 2;  // around the piece, not over it
        ring.startColor = ring.endColor = line->endColor;
    }
    // Read before MeasureCircle, which falls back on it, and before Select can set the scale to
    // zero.
    circleRestScale = selectionCircle->LocalScale();
    cancelRadius = MeasureCircle();
}

float AimVisual::MeasureCircle() const {
    float radius = 0;
    for (const Renderer* part : selectionCircle->GetAllInChildren<Renderer>(Include::Inactive)) {
        // A circle made of lines alone is measured by its scale instead: (2, 1, 1.5) gives twice
        // `generatedCircleRadius`.
        if (dynamic_cast<const LineRenderer*>(part)) continue;
        const Vec3 half = part->WorldBounds().extents;
        radius = std::max({radius, half.x, half.z});
    }
    if (radius > 0) return radius;
    const float scale = std::max(std::abs(circleRestScale.x), std::abs(circleRestScale.z));
    return (scale > 0 ? scale : 1) * generatedCircleRadius;
}

// ---- The circle

void AimVisual::Select(Vec3 pionPosition) {
    selectionCircle->SetActive(true);
    selectionCircle->SetPosition(pionPosition);
    // Without a duration the circle has its full size at once, and OnFrame returns before it would
    // divide by zero.
    popRemaining = std::max(selectionPopDuration, 0.0f);
    selectionCircle->SetLocalScale(popRemaining > 0 ? Vec3(0) : circleRestScale);
}

void AimVisual::OnFrame() {
    if (popRemaining <= 0 || !selectionCircle) return;
    popRemaining -= Time::RealDelta();
    const float progress = 1 - Clamp01(popRemaining / selectionPopDuration);
    selectionCircle->SetLocalScale(circleRestScale * Pop(progress, selectionPopOvershoot));
}

// ---- The line and its arrow

void AimVisual::Show(Vec3 pionPosition, Vec3 aimTarget) {
    const Vec3 aimed = aimTarget - pionPosition;
    const float length = Length(aimed);
    // With the finger on the piece there is no direction, and dividing by the length would give
    // NaN.
    const Vec3 direction = length > 0.0001f ? aimed / length : Forward;
    // The finger is opposite the target: a piece at x 0 aimed at x 3 gives -3 and 3.
    shownWay = {pionPosition - aimed, aimTarget};

    // A short shot has a short arrow: never more than half of it.
    const float spriteScale = arrowHalfLength > 0 ? std::min(length / 4 / arrowHalfLength, 1.0f) : 1;
    // A shot of length 0.8 gets a drawn head of 0.4 instead of 0.55. For a sprite this is half its
    // length, as ShowArrow puts it at the line's end and its front half covers the rest.
    const float headLength = arrowHead ? std::min(arrowHeadLength, length / 2) : arrowHalfLength * spriteScale;
    const Vec3 lineEnd = aimTarget - direction * headLength;
    line->points = {pionPosition, lineEnd};
    line->SetEnabled(true);
    if (arrowHead) {
        arrowHead->points = {lineEnd, aimTarget};
        arrowHead->widthScale = arrowHeadWidth * (arrowHeadLength > 0 ? headLength / arrowHeadLength : 1);
        arrowHead->SetEnabled(headLength > 0.0001f);
    } else if (arrow) {
        ShowArrow(lineEnd, aimTarget, direction, spriteScale);
    }
    selectionCircle->SetActive(true);
    selectionCircle->SetPosition(pionPosition);
}

void AimVisual::ShowArrow(Vec3 lineEnd, Vec3 target, Vec3 direction, float spriteScale) {
    arrow->SetActive(true);
    if (!arrowSprite) {
        arrow->SetPosition(target);
        arrow->SetRotation(LookAlong(direction));
        return;
    }
    // Heading counts from +x towards +z and yaw runs the other way, hence the subtraction below: a
    // sprite that points up in its picture (90) needs no yaw for a shot along +z (90).
    const float heading = std::atan2(direction.z, direction.x) * RadToDeg;
    arrow->SetPosition(lineEnd);
    arrow->SetLocalScale(arrowRestScale * spriteScale);
    arrow->SetRotation(Euler(90, arrowSpriteAngle - heading, 0));  // flat on the ground
}

// ---- The power

void AimVisual::ShowPower(Vec3 origin, const Camera* camera, float power, bool cancelling, PowerId carried,
                          bool bonus) {
    if (!camera) return;
    const bool pass = PassReception::MayBecomePass(power, carried, bonus);
    badge.Show({power, cancelling, pass}, origin, shownWay, *camera);
}

// ---- Over

void AimVisual::HideAim() {
    for (const Ref<LineRenderer>& part : {line, arrowHead, prediction, spread})
        if (part) part->SetEnabled(false);
    if (arrow) arrow->SetActive(false);
    badge.Hide();
    shownWay.clear();
}

void AimVisual::Hide() {
    HideAim();
    popRemaining = 0;
    if (!selectionCircle) return;
    // Hiding may cut a pop short, and a later Show doesn't set the scale, so the circle would stay
    // small.
    selectionCircle->SetLocalScale(circleRestScale);
    selectionCircle->SetActive(false);
}

}  // namespace Vorlane::Match::Runtime
