/*
 * Emits dust behind a moving piece, from a particle system on a child of that piece. Tick compares
 * the piece's position with the last one: the direction places the dust, the speed sets its rate.
 * Build has to come first; until then, Tick and Reset do nothing.
 */
#include "match_scene/looks/DustTrail.h"

#include <algorithm>

#include "match_scene/PionView.h"
#include "match_scene/looks/CartoonEffects.h"

namespace Vorlane::Match::Runtime {

void DustTrail::Build(PionView& pion, float width, float height) {
    owner = pion.Object();
    groundOffset = height;
    footprint = width;
    last = owner->Position();

    dust = owner->AddChild("Poussiere").Add<ParticleSystem>();
    dust->maxParticles = 24;
    dust->lifetime = {0.35f, 0.6f};
    dust->speed = {0.05f, 0.3f};
    dust->size = {footprint, 1.5f * footprint};
    dust->rotation = {0, 360};
    dust->colorFrom = dust->colorTo = CartoonEffects::Dust;
    dust->gravity = -0.015f;
    dust->shape = ParticleSystem::Shape::Circle;
    dust->radius = 0.55f * footprint;
    dust->shapeRotation = Euler(90, 0, 0);
    dust->velocityY = {0.08f, 0.2f};
    CartoonEffects::ConfigureCloud(*dust);
    // A zero heading never counts as unchanged, so this sets the first place, right under the
    // piece's centre.
    Follow(Vec3(0));
    dust->Play();
}

/// The dust comes from behind the piece. Most slides are straight: its place on the piece rarely changes.
void DustTrail::Follow(Vec3 newHeading) {
    // Turns of less than about 2.6 degrees are ignored.
    if (glm::dot(heading, newHeading) > 0.999f) return;
    heading = newHeading;
    const Vec3 place = Up * (std::max(0.08f, 0.3f * footprint) - groundOffset) - heading * (0.7f * footprint);
    // `place` is in world units, so the piece's rotation and scale have to be taken out of it.
    dust->Object().SetLocalPosition(owner->DirectionToLocal(place) / owner->WorldScale());
}

float DustTrail::Rate(float speed) {
    constexpr float MinSpeed = 0.6f, FullSpeed = 14, TeleportSpeed = 40;  // faster is a jump
    constexpr float MinRate = 8, MaxRate = 24;
    if (speed < MinSpeed || speed > TeleportSpeed) return 0;
    // At 7.3, halfway between the two speeds, the rate is 16.
    return Lerp(MinRate, MaxRate, (speed - MinSpeed) / (FullSpeed - MinSpeed));
}

void DustTrail::Tick(float deltaTime) {
    if (!dust || !owner) return;
    const Vec3 way = Flat(owner->Position() - last);
    last = owner->Position();
    const float distance = Length(way);
    // Shorter ways give no reliable direction, and a zero one couldn't be divided by.
    if (distance > 0.003f) Follow(way / distance);
    dust->rate = deltaTime > 0 ? Rate(distance / deltaTime) : 0;
}

void DustTrail::Reset() {
    // Otherwise the next Tick would take the move to the new place for a slide.
    if (owner) last = owner->Position();
    if (!dust) return;
    dust->rate = 0;
    dust->Clear();
}

}  // namespace Vorlane::Match::Runtime
