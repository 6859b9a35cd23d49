#pragma once
#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

struct Sliding {
    /// Constant braking for everything on the pitch; below `stopSpeed`, a body stops completely.
    static void Brake(RigidBody& body, float deceleration, float stopSpeed, float deltaTime);
    static void Stop(RigidBody& body);
};

}  // namespace Vorlane::Match::Runtime
