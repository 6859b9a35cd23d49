#include "match_scene/VorlPhysics.h"

#include <algorithm>

namespace Vorlane::Match::Runtime {

void VorlPhysics::Install() {
    Physics::SetMaterial({.friction = Friction, .bounciness = Bounciness, .bounceThreshold = BounceThreshold});
}

Vec3 VorlPhysics::Bounce(Vec3 velocity, Vec3 normal) {
    const float into = -glm::dot(velocity, normal);
    if (into <= 0) return velocity;
    const float back = into > BounceThreshold ? Bounciness * into : 0;
    const Vec3 along = velocity + normal * into;
    const float rubbed = std::min(Friction * (into + back), Length(along));
    return along - ClampLength(along, rubbed) + normal * back;
}

}  // namespace Vorlane::Match::Runtime
