/*
 * Sizes the camera's view so that the corners of the framing boxes fit, writing to half height or
 * field of view depending on the projection. On a late frame, the aspect, projection, object
 * transform and current view value are compared with those of the last framing, and a difference
 * leads to Frame. Frame gathers the boxes, has NeededView turn them into one size, and applies the
 * larger of that and the base value. If NeededView gives no size, the camera keeps the view it
 * has.
 */
#include "match_scene/PitchCameraFramer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Log.h"
#include "engine/Living.h"
#include "engine/Physics.h"
#include "engine/World.h"
#include "match_scene/GoalTrigger.h"

namespace Vorlane::Match::Runtime {

void PitchCameraFramer::OnCreated() {
    camera = Get<Camera>();
    if (camera) AdoptMissingBases();
}

void PitchCameraFramer::AdoptMissingBases() {
    if (baseOrthographicSize <= 0) baseOrthographicSize = camera->halfHeight;
    if (baseFieldOfView <= 0) baseFieldOfView = camera->fieldOfView;
}

float& PitchCameraFramer::AppliedValue() const {
    return camera->orthographic ? camera->halfHeight : camera->fieldOfView;
}

void PitchCameraFramer::OnLateFrame() {
    if (!enforceFraming || !camera) return;
    const float aspect = camera->Aspect();
    const uint32_t transform = Object().TransformVersion();
    // The applied value is compared too, so a zoom set by other code is framed over on the next
    // late frame. OnEnabled stores an aspect of -1 to force a framing. Borders or goals that move
    // by themselves aren't noticed here; that takes FrameNow.
    if (Approximately(aspect, last.aspect) && Approximately(AppliedValue(), last.applied) &&
        camera->orthographic == last.orthographic && transform == last.transform)
        return;
    last.aspect = aspect;
    last.orthographic = camera->orthographic;
    last.transform = transform;
    Frame(aspect);
}

void PitchCameraFramer::FrameNow() {
    if (!camera) camera = Get<Camera>();
    if (camera) Frame(camera->Aspect());
}

void PitchCameraFramer::Frame(float aspect) {
    // Put as a negation so that a NaN aspect is turned away along with zero and negative ones:
    // NeededView divides by it.
    if (!(aspect > 0)) return;
    AdoptMissingBases();
    const std::optional<float> needed = NeededView(FramingBoxes(), aspect);
    if (!needed) return;
    // In perspective the needed size is the tangent of half the vertical angle: 0.5 gives 2 *
    // atan(0.5), about 53 degrees. The clamp keeps the angle short of 0 and 180, where a
    // perspective view breaks down.
    AppliedValue() = camera->orthographic
                         ? std::max(baseOrthographicSize, *needed)
                         : std::clamp(std::max(baseFieldOfView, 2 * std::atan(*needed) * RadToDeg), 1.0f, 179.0f);
    // Remembered so that the framer's own change doesn't look like someone else's in the next
    // frame.
    last.applied = AppliedValue();
}

std::vector<Bounds> PitchCameraFramer::MeasuredBoxes() const {
    std::vector<Bounds> boxes;
    if (!borderTag.empty())
        for (SceneObject* border : Scenes::WithTag(borderTag))
            for (Collider* collider : border->GetAllInChildren<Collider>())
                if (collider->Enabled()) boxes.push_back(collider->WorldBounds());
    for (GoalTrigger* goal : Scenes::FindAll<GoalTrigger>())
        if (Collider* volume = goal->Get<Collider>()) boxes.push_back(volume->WorldBounds());
    for (const Renderer& extra : Living(framingGeometry))
        if (extra.ActiveAndEnabled()) boxes.push_back(extra.WorldBounds());
    return boxes;
}

std::vector<Bounds> PitchCameraFramer::FramingBoxes() {
    std::vector<Bounds> boxes;
    if (measurePitch) boxes = MeasuredBoxes();
    if (!boxes.empty()) return boxes;
    if (measurePitch && !warnedNoPitch) {
        warnedNoPitch = true;
        LogWarning("[PitchCameraFramer] Aucune bande « " + borderTag +
                   " » ni aucune cage trouvée : les dimensions saisies sont utilisées.");
    }
    // Also the answer when measuring finds nothing: one flat box around the world's origin.
    return {Bounds{Vec3(0), {pitchHalfLength, 0, pitchHalfWidth}}};
}

/// Half the view's height that shows every corner: in units, or for a perspective camera as a share of the distance.
/// None when something lies behind the camera.
std::optional<float> PitchCameraFramer::NeededView(const std::vector<Bounds>& boxes, float aspect) {
    float needed = 0;
    for (const Bounds& box : boxes)
        for (int corner = 0; corner < 8; ++corner) {
            const Vec3 sign{corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1};
            // The low three bits of `corner` choose the signs: 5 is binary 101 and gives +x, -y,
            // +z. The margin widens the box along the ground but not upwards. In the camera's
            // local space, its tilt and position are already accounted for.
            const Vec3 at = Object().ToLocal(box.centre + sign * (box.extents + Vec3{margin, 0, margin}));
            if (!camera->orthographic && at.z <= camera->nearPlane) {
                WarnOfCornerBehind();
                return {};
            }
            const float distance = camera->orthographic ? 1 : at.z;
            // Width is divided by the aspect to compare it with height. In an orthographic view
            // with aspect 2, a corner at x 12, y 3 needs max(3, 12 / 2) = 6.
            needed = std::max({needed, std::abs(at.y) / distance, std::abs(at.x) / (distance * aspect)});
        }
    return needed;
}

void PitchCameraFramer::WarnOfCornerBehind() {
    if (std::exchange(warnedBehind, true)) return;
    LogWarning(
        "[PitchCameraFramer] Une partie du terrain est derrière la caméra ou avant son plan proche : le recadrage est "
        "ignoré.");
}

}  // namespace Vorlane::Match::Runtime
