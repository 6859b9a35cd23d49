#pragma once
#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

/// How pieces and ball bounce and slide, off each other and off walls.
struct VorlPhysics {
    static constexpr float Bounciness = 0.6f;
    static constexpr float Friction = 0.05f;
    static constexpr float BounceThreshold = 0.5f;  // slower contacts don't bounce

    /// Sets up the current world.
    static void Install();
    /// A piece's velocity after it has hit a wall with that normal.
    static Vec3 Bounce(Vec3 velocity, Vec3 normal);
};

}  // namespace Vorlane::Match::Runtime
