#pragma once
#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

/// How everything on the pitch slows down: by the same amount every second, then dead.
struct Sliding {
    static void Brake(RigidBody& body, float deceleration, float stopSpeed, float deltaTime);
};

}  // namespace Vorlane::Match::Runtime
