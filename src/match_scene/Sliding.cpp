/*
 * Brakes sliding bodies step by step and predicts how far such a slide will go, so both must
 * follow the same rule.
 */
#include "match_scene/Sliding.h"

#include "engine/Time.h"

namespace Vorlane::Match::Runtime {

void Sliding::Brake(RigidBody& body, float deceleration, float stopSpeed, float deltaTime) {
    const float speed = Length(body.Velocity());
    if (body.Kinematic() || speed == 0) return;
    const float slower = speed - deceleration * deltaTime;
    if (slower <= stopSpeed) return Stop(body);
    body.SetVelocity(body.Velocity() * (slower / speed));
}

float Sliding::Distance(float speed, float deceleration, float stopSpeed) {
    if (speed <= stopSpeed) return 0;
    // With speed 3, stopSpeed 1, deceleration 2 and steps of 0.02 s, this gives 2 * (2 - 0.02) / 2
    // = 1.98.
    const float lost = speed - stopSpeed;
    // Each step brakes before it moves, so it moves at the lower speed.
    return lost * ((speed + stopSpeed) / deceleration - Time::FixedStep) / 2;
}

void Sliding::Stop(RigidBody& body) {
    body.SetVelocity(Vec3(0));
    body.SetAngularVelocity(Vec3(0));
}

}  // namespace Vorlane::Match::Runtime
