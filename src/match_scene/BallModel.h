#pragma once
#include "engine/SceneObject.h"

namespace Vorlane::Match::Runtime {

class BallView;

/// The game's standard ball.
struct BallModel {
    static constexpr float Radius = 0.3f;

    /// Turns an object, active or not, into a complete ball. Its centre belongs at PionModel::CentreHeight.
    static BallView& Build(SceneObject& object);
};

}  // namespace Vorlane::Match::Runtime
