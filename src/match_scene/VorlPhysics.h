#pragma once
#include <span>

#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

/// How pieces and ball bounce and slide, off each other and off walls.
struct VorlPhysics {
    static constexpr float Bounciness = 0.6f;
    static constexpr float Friction = 0.05f;
    static constexpr float BounceThreshold = 0.5f;  // slower contacts don't bounce

    /// Sets up the current world.
    static void Install();
    /// A piece's velocity after it has hit walls with these normals, all in the same physics step.
    static Vec3 Bounce(Vec3 velocity, std::span<const Vec3> normals);
};

}  // namespace Vorlane::Match::Runtime
