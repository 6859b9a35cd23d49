#pragma once
#include <optional>

#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

/// Physics moves in steps of its own, fewer than there are pictures. This shows a sliding body where it has got to
/// since the last step, so that it never stutters and a shot is seen to leave in the very next picture.
///
/// A body that is put somewhere else is there at once; its picture may take its time.
class SmoothMotion : public Component {
public:
    /// Seen from now on, or after `wait` seconds there: the way from that place, `height` units over the ground in its
    /// middle.
    void ComeFrom(Vec3 place, float seconds, float height = 0, float wait = 0);
    /// The same on a curve around `centre`.
    void ComeAround(Vec3 centre, Vec3 place, float seconds);
    void Arrive() { journey = {}; }
    /// Where an object is seen now, over the ground it stands on: the marks around it belong there.
    static Vec3 SeenAt(const SceneObject& object);

private:
    struct Journey {
        Vec3 from{0};                             // as seen from where the body is
        float seconds = 0, height = 0, gone = 0;  // `gone` is a share; below 0 it hasn't left
        std::optional<Vec3> centre = {};          // of a curve, as seen from where the body is

        Vec3 At(float left) const;
    };

    void OnCreated() override;
    void OnLateFrame() override;
    SceneObject* FindVisual() const;
    Vec3 Lead() const;
    Vec3 StillToGo();

    Ref<RigidBody> body;
    Ref<Collider> shape;
    Ref<SceneObject> visual;  // a child of the body
    Vec3 rest{0};             // its place there while nothing moves
    Vec3 ahead{0};            // what is seen, of the body
    bool leads = false;
    Journey journey;
};

}  // namespace Vorlane::Match::Runtime
