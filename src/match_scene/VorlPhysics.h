#pragma once
#include <memory>

#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

/// How pieces and ball bounce and slide.
class VorlPhysics {
public:
    static constexpr float Bounciness = 0.6f;
    static constexpr float Friction = 0.05f;
    static constexpr float BounceThreshold = 0.5f;  // slower contacts don't bounce

    /// Sets up the current world.
    static void Install();
    static const std::shared_ptr<const PhysicsMaterial>& SharedMaterial();
    /// For the collider beside `piece`, unless it has a material of its own.
    static void ApplyTo(const Component& piece);
};

}  // namespace Vorlane::Match::Runtime
