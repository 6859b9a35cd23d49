#pragma once
#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

struct BallTrapProbe {
    /// Whether pieces and walls bar the ball's way in every direction.
    static bool IsEnclosed(const Collider* ball);
};

}  // namespace Vorlane::Match::Runtime
