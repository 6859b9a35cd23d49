#pragma once
#include "engine/SceneObject.h"

namespace Vorlane::Match::Runtime {

/// What is seen of a physics object stands on an object of its own, so that squash, stretch and lean never touch the
/// body.
struct VisualProxy {
    /// The object to deform. A mesh on the owner itself moves to a new child "Visuel".
    static SceneObject& Resolve(SceneObject& owner);
};

}  // namespace Vorlane::Match::Runtime
