/*
 * Gives the physics world its material and works out, from the same constants, the velocity after
 * several walls are hit at once.
 */
#include "match_scene/VorlPhysics.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Vorlane::Match::Runtime {

void VorlPhysics::Install() {
    Physics::SetMaterial({.friction = Friction, .bounciness = Bounciness, .bounceThreshold = BounceThreshold});
}

/// Like the physics' solver: each wall in turn pushes until the piece leaves all of them fast enough.
Vec3 VorlPhysics::Bounce(Vec3 velocity, std::span<const Vec3> normals) {
    constexpr int Rounds = 10;
    std::vector<float> pushes(normals.size());
    Vec3 bounced = velocity;
    for (int round = 0; round < Rounds; ++round)
        for (size_t i = 0; i < normals.size(); ++i) {
            // Measured from the incoming velocity, not from `bounced`, so it is the same in each
            // round. Head-on at 10, one wall pushes 16 and the piece leaves at 6.
            const float into = -glm::dot(velocity, normals[i]);
            const float back = into > BounceThreshold ? Bounciness * into : 0;
            const float push = std::max(0.0f, pushes[i] + back - glm::dot(bounced, normals[i]));
            // Only the difference from this wall's last push is added; a push may shrink again,
            // but not below zero, as walls don't pull.
            bounced += normals[i] * (push - std::exchange(pushes[i], push));
        }
    for (size_t i = 0; i < normals.size(); ++i)
        bounced -= ClampLength(bounced - normals[i] * glm::dot(bounced, normals[i]), Friction * pushes[i]);
    return bounced;
}

}  // namespace Vorlane::Match::Runtime
