#include "match_scene/SmoothMotion.h"

#include <algorithm>
#include <cmath>

#include "engine/Renderers.h"
#include "engine/Time.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

void SmoothMotion::OnCreated() {
    body = Get<RigidBody>();
    shape = Get<Collider>();
}

/// The child that holds all visuals, pivots included.
SceneObject* SmoothMotion::FindVisual() const {
    for (SceneObject* child : Object().Children())
        if (child->GetInChildren<MeshRenderer>()) return child;
    return nullptr;
}

void SmoothMotion::AnimateFrom(Vec3 place, float seconds, float height, float wait) {
    const Vec3 from = place - Object().Position();
    animation = Length(from) > 0.05f && seconds > 0 ? Animation{from, seconds, height, -wait / seconds} : Animation{};
    PlaceVisual(animation.from);  // shadows and marks on the ground may follow it before the next late frame
}

void SmoothMotion::AnimateAround(Vec3 centre, Vec3 place, float seconds) {
    AnimateFrom(place, seconds);
    animation.centre = Flat(centre - Object().Position());
}

/// The visual's offset when the share `left` of the way is still to go.
Vec3 SmoothMotion::Animation::At(float left) const {
    if (!centre) return from * left;
    const Vec3 end = -*centre, start = from - *centre;
    const float turn = std::atan2(end.z * start.x - end.x * start.z, end.x * start.x + end.z * start.z);
    return *centre + TurnAboutY(Normalize(end), turn * RadToDeg * left) * Lerp(Length(end), Length(start), left);
}

Vec3 SmoothMotion::AdvanceAnimation() {
    if (animation.seconds <= 0) return Vec3(0);
    animation.progress += Time::Delta() / animation.seconds;
    if (animation.progress >= 1) {
        FinishAnimation();
        return Vec3(0);
    }
    const float left = 1 - SmoothStep(animation.progress);
    return animation.At(left) + Up * (animation.height * std::sin(Pi * left));
}

Vec3 SmoothMotion::VisiblePosition(const SceneObject& object) {
    const auto* motion = object.Get<SmoothMotion>();
    return object.Position() + (motion ? Flat(motion->offset) : Vec3(0));
}

void SmoothMotion::OnLateFrame() {
    PlaceVisual(Extrapolate() + AdvanceAnimation());
}

void SmoothMotion::PlaceVisual(Vec3 fromBody) {
    offset = fromBody;
    if (offset == Vec3(0) && !displaced) return;
    if (!visual) {
        visual = FindVisual();
        if (!visual) return;
        rest = visual->LocalPosition();
    }
    visual->SetLocalPosition(rest + Object().DirectionToLocal(offset) / Object().WorldScale());
    displaced = offset != Vec3(0);
}

/// How far the body has moved since the last physics step. Stops at the next obstacle: only physics computes the
/// bounce.
Vec3 SmoothMotion::Extrapolate() const {
    if (!body || !shape || body->Kinematic()) return Vec3(0);
    const Vec3 way = body->Velocity() * Time::SinceFixedStep();
    const float length = Length(way);
    if (length < 0.0001f) return Vec3(0);
    float free = length;
    for (const CastHit& hit : SphereObstacles(*shape, Object().Position(), FlatRadius(shape), way))
        if (glm::dot(hit.normal, way) < 0) free = std::min(free, hit.distance);
    return way * (free / length);
}

}  // namespace Vorlane::Match::Runtime
