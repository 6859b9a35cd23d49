#pragma once
#include "engine/SceneObject.h"

namespace Vorlane::Match::Runtime {

/// Parent of marks on the grass (shadows, roots), so that they follow their pieces without turning or tilting with
/// them.
struct GroundLayer {
    static SceneObject& Make(std::string name);
    static void Release(SceneObject* item);
};

}  // namespace Vorlane::Match::Runtime
