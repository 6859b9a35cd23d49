/*
 * Collects objects under one common root, which Make creates when it is missing.
 */
#include "match_scene/looks/GroundLayer.h"

#include "engine/World.h"

namespace Vorlane::Match::Runtime {

SceneObject& GroundLayer::Make(std::string name) {
    constexpr const char* RootName = "Au sol";
    // Looked up on each call, not kept, so no reference outlives its scene.
    SceneObject* root = Scenes::Active().Find(RootName);
    return (root ? *root : Scenes::NewObject(RootName)).AddChild(std::move(name));
}

void GroundLayer::Release(SceneObject* item) {
    if (item) item->Destroy();
}

}  // namespace Vorlane::Match::Runtime
