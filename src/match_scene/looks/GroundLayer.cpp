#include "match_scene/looks/GroundLayer.h"

#include "engine/World.h"

namespace Vorlane::Match::Runtime {

SceneObject& GroundLayer::Root() {
    constexpr const char* Name = "Au sol";
    SceneObject* root = Scenes::Active().Find(Name);
    return root ? *root : Scenes::NewObject(Name);
}

SceneObject& GroundLayer::Make(std::string name) {
    return Root().AddChild(std::move(name));
}

void GroundLayer::Release(SceneObject* item) {
    if (item) item->Destroy();
}

}  // namespace Vorlane::Match::Runtime
