/*
 * Finds the object that may be deformed in an owner's place, and splits the owner's own mesh off
 * into a child if need be.
 */
#include "match_scene/VisualProxy.h"

#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

static SceneObject& MoveMeshToChild(SceneObject& owner, MeshRenderer& own) {
    SceneObject& child = owner.AddChild("Visuel");
    auto& copy = child.Add<MeshRenderer>();
    copy.mesh = own.mesh;
    copy.materials = own.materials;
    copy.castShadows = own.castShadows;
    copy.receiveShadows = own.receiveShadows;
    // The owner's renderer stays but is disabled: the mesh isn't drawn twice, and a second Resolve
    // looks among the children instead.
    own.SetEnabled(false);
    return child;
}

SceneObject& VisualProxy::Resolve(SceneObject& owner) {
    if (auto* own = owner.Get<MeshRenderer>(); own && own->mesh && own->Enabled()) return MoveMeshToChild(owner, *own);
    for (Renderer* renderer : owner.GetAllInChildren<Renderer>())
        if (&renderer->Object() != &owner && renderer->Enabled()) return renderer->Object();
    return owner;
}

}  // namespace Vorlane::Match::Runtime
