#pragma once
#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

/// Constant braking for everything on the pitch; below `stopSpeed`, a body stops completely.
struct Sliding {
    static void Brake(RigidBody& body, float deceleration, float stopSpeed, float deltaTime);
};

}  // namespace Vorlane::Match::Runtime
