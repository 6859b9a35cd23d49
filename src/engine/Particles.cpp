/*
 * Emits particles and moves them once per frame. OnLateFrame first ages and moves the living ones,
 * then removes the expired, and only then emits new ones, so that these start at age 0 in their
 * place of birth. Emit(int) picks a place and direction from the shape and hands them to the other
 * Emit, which fills in the rest from the ranges. Stopping ends just the emission, not the
 * movement.
 */
#include "engine/Particles.h"

#include <algorithm>
#include <cmath>

#include "base/Random.h"
#include "engine/Time.h"

namespace Vorlane {
namespace {

/// A random generator of their own: effects must not change the numbers that the match's rules get.
Random& Dice() {
    // The fixed seed gives the same sequence in each run; all systems draw from it.
    static Random dice(20);
    return dice;
}

}  // namespace

// A constant draws no random number, and the limits may come in either order.
float Range::Pick() const {
    return from == to ? from : Dice().Range(std::min(from, to), std::max(from, to));
}

void ParticleSystem::OnStarted() {
    if (playOnStart) Play();
}

void ParticleSystem::Play() {
    // Calling this again while playing doesn't restart the time.
    if (playing) return;
    playing = true;
    due = playedSeconds = 0;
}

void ParticleSystem::Stop() {
    playing = false;
}

void ParticleSystem::Clear() {
    particles.clear();
}

void ParticleSystem::Emit(const Particle& particle) {
    if (Count() >= maxParticles) return;
    // Reserves the full count once, so that emitting doesn't move the list again. A negative
    // maximum has already returned above.
    if (particles.capacity() < size_t(maxParticles)) particles.reserve(size_t(maxParticles));
    const Color born = Lerp(colorFrom, colorTo, Dice().Value());
    particles.push_back({.position = particle.position,
                         .velocity = particle.velocity,
                         .drift = {velocityX.Pick(), velocityY.Pick(), velocityZ.Pick()},
                         .size = particle.size ? *particle.size : Vec3(size.Pick()),
                         .rotation = particle.rotation ? *particle.rotation : Vec3(0, 0, rotation.Pick()),
                         .turning = spin ? Dice().OnUnitSphere() * spin : Vec3(0),
                         .color = particle.color.value_or(born),
                         .age = 0,
                         .lifetime = particle.lifetime ? *particle.lifetime : lifetime.Pick()});
}

void ParticleSystem::Emit(int count) {
    for (int i = 0; i < count && Count() < maxParticles; ++i) {
        const float a = Dice().Range(0.0f, 2 * Pi);
        const Vec3 out(std::cos(a), std::sin(a), 0);
        Vec3 place(0), direction(0);
        if (shape == Shape::Point) {
            direction = Dice().OnUnitSphere();
        } else if (shape == Shape::Circle) {
            // The area grows with the square of the radius, hence the root: a value of 0.25 gives
            // half the radius, which encloses a quarter of the disc.
            place = out * (radius * std::sqrt(Dice().Value()));  // even over the disc
            direction = out;
        } else {
            // The angle around the tube, whose centre line is the circle of `radius`. Particles
            // leave that line at right angles.
            const float b = Dice().Range(0.0f, 2 * Pi);
            direction = out * std::cos(b) + Forward * std::sin(b);
            place = out * radius + direction * (tube * std::sqrt(Dice().Value()));
        }
        // The object's scale widens the shape that particles come from, not the particles.
        place = shapeRotation * place * Object().WorldScale();
        // Only turned, not scaled, so the object's scale doesn't change the speed.
        direction = shapeRotation * direction;
        if (worldSpace) {
            place = Object().Position() + Object().Rotation() * place;
            direction = Object().Rotation() * direction;
        }
        Emit({.position = place, .velocity = direction * speed.Pick()});
    }
}

void ParticleSystem::OnLateFrame() {
    const float dt = realTime ? Time::RealDelta() : Time::Delta();
    for (LiveParticle& p : particles) {
        p.age += dt;
        p.velocity.y -= 9.81f * gravity * dt;
        // The limit keeps strong drag in a long frame from reversing the motion: drag 5 and 0.25 s
        // would give a factor of -0.25. The drift is separate and isn't slowed.
        p.velocity *= std::max(0.0f, 1 - drag * dt);
        p.rotation += p.turning * dt;
        p.position += (p.velocity + p.drift) * dt;
    }
    std::erase_if(particles, [](const LiveParticle& p) { return p.age >= p.lifetime; });
    if (!playing) return;

    playedSeconds += dt;
    if (!looping && playedSeconds >= duration) playing = false;
    // The fraction is carried over: at 6 per second and 0.25 s a frame, 1.5 are due, so 1 is
    // emitted now and 2 in the next frame.
    due += std::max(rate, 0.0f) * dt;
    const float whole = std::floor(due);
    due -= whole;
    // Limited before the conversion, because a float too large for an int has no defined result.
    Emit(int(std::min(whole, float(std::max(maxParticles, 0)))));
}

Bounds ParticleSystem::WorldBounds() const {
    const Vec3 here = Object().Position();
    if (particles.empty()) return {here, Vec3(0)};
    const Vec3 origin = worldSpace ? Vec3(0) : here;
    const Quat turn = worldSpace ? NoTurn : Object().Rotation();
    // Starts at a particle rather than at the object, which may be far away in world space.
    Bounds box{origin + turn * particles[0].position, Vec3(0)};
    float widest = 0;
    for (const LiveParticle& p : particles) {
        box.Encapsulate(origin + turn * p.position);
        widest = std::max({widest, p.size.x, p.size.y, p.size.z});
    }
    // So far the box holds only the centres; this margin makes room for the size of the particles.
    box.extents += Vec3(widest * 1.5f);
    return box;
}

}  // namespace Vorlane
