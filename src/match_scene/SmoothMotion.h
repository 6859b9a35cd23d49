#pragma once
#include <optional>

#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

/// Physics steps are less frequent than frames. This extrapolates a sliding body's visual from the last step, so that
/// it moves smoothly and a shot is visible in the very next frame.
///
/// A body that is placed elsewhere is there at once; its visual may take some time to follow.
class SmoothMotion : public Component {
public:
    static constexpr int CreationOrder = -40;  // before pieces, whose shadows follow the visual

    /// Moves the visual from `place` to the body within `seconds`, after `wait` seconds, in an arc `height` units high.
    void AnimateFrom(Vec3 place, float seconds, float height = 0, float wait = 0);
    /// The same on a curve around `centre`.
    void AnimateAround(Vec3 centre, Vec3 place, float seconds);
    void FinishAnimation() { animation = {}; }
    /// Shows a resting body's new velocity in this frame, although its visual was already placed.
    void ShowLaunch() { PlaceVisual(offset + Extrapolate()); }
    /// Where the object's visual is now, at the body's height: marks on the ground around it belong there.
    static Vec3 VisiblePosition(const SceneObject& object);

private:
    struct Animation {
        Vec3 from{0};  // relative to the body
        float seconds = 0, height = 0;
        float progress = 0;               // 0 to 1; below 0 while waiting
        std::optional<Vec3> centre = {};  // of a curve, relative to the body

        Vec3 At(float left) const;
    };

    void OnCreated() override;
    void OnLateFrame() override;
    SceneObject* FindVisual() const;
    void PlaceVisual(Vec3 fromBody);
    Vec3 Extrapolate() const;
    Vec3 AdvanceAnimation();

    Ref<RigidBody> body;
    Ref<Collider> shape;
    Ref<SceneObject> visual;  // a child of the body
    Vec3 rest{0};             // its local position while nothing moves
    Vec3 offset{0};           // of the visual from the body
    bool displaced = false;   // the visual isn't at rest
    Animation animation;
};

}  // namespace Vorlane::Match::Runtime
