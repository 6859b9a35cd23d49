#pragma once
#include "engine/SceneObject.h"

namespace Vorlane::Match::Runtime {

/// Keeps the visuals of a physics object on an object of their own, so that squash, stretch and lean never change the
/// body.
struct VisualProxy {
    /// The object to deform. A mesh on the owner itself moves to a new child "Visuel".
    static SceneObject& Resolve(SceneObject& owner);
};

}  // namespace Vorlane::Match::Runtime
