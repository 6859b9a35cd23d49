#include "match_scene/BallModel.h"

#include "engine/Physics.h"
#include "engine/Renderers.h"
#include "engine/Resources.h"
#include "match_scene/BallView.h"
#include "match_scene/SmoothMotion.h"

namespace Vorlane::Match::Runtime {

BallView& BallModel::Build(SceneObject& object) {
    auto skin = Material::Make("Ballon", "Lit");
    if (auto panels = Resources::Load<Texture>("Match/ball")) skin->SetTexture(panels);
    SceneObject& visual = object.AddChild("Visuel");
    visual.Add<MeshRenderer>(Mesh::Sphere(0.5f), skin);
    visual.SetLocalScale(2 * Radius);  // its scale is its diameter

    object.Add<SphereCollider>(Radius);
    auto& body = object.Add<RigidBody>();
    body.SetUseGravity(false);
    body.SetFreedom({.moveY = false, .turnX = false, .turnZ = false});
    body.contactOrder = -1;  // reported first: touching the ball and an opponent at once is no foul
    object.Add<SmoothMotion>();
    return object.Add<BallView>();
}

}  // namespace Vorlane::Match::Runtime
