#pragma once
#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

struct Sliding {
    /// Constant braking for everything on the pitch; below `stopSpeed`, a body stops completely.
    static void Brake(RigidBody& body, float deceleration, float stopSpeed, float deltaTime);
    /// How far a body slides from that speed until Brake has stopped it.
    static float Distance(float speed, float deceleration, float stopSpeed);
    static void Stop(RigidBody& body);
};

}  // namespace Vorlane::Match::Runtime
