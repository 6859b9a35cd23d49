#pragma once
#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

/// Physics moves in steps of its own, fewer than there are pictures. This shows a sliding body where it has got to
/// since the last step, so that it never stutters and a shot is seen to leave in the very next picture.
class SmoothMotion : public Component {
private:
    void OnCreated() override;
    void OnLateFrame() override;
    SceneObject* FindVisual() const;
    Vec3 Lead() const;

    Ref<RigidBody> body;
    Ref<Collider> shape;
    Ref<SceneObject> visual;  // a child of the body
    Vec3 rest{0};             // its place there while nothing moves
    bool leads = false;
};

}  // namespace Vorlane::Match::Runtime
