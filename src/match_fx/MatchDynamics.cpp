/*
 * Turns match events into sparks and sounds. Contacts, armed powers and goals arrive through the
 * runner's events and end in EmitSparks, which feeds one shared particle system. OnFrame follows
 * the ball's position to get its velocity and, while a shot resolves, looks for a near miss. Post
 * hits and near misses share PlayCrowdReaction and its time limit, so the crowd doesn't gasp twice
 * in a row.
 */
#include "match_fx/MatchDynamics.h"

#include <algorithm>
#include <cmath>

#include "engine/Physics.h"
#include "engine/Time.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/looks/HaloDisc.h"
#include "ui/SoundManager.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

/// The sound of a hit goalpost.
static std::shared_ptr<AudioClip> MakePostSound() {
    // 3308 samples at 22050 a second last 0.15 s. By then the decay has brought the tone down to
    // about 1 % (e to the power -4.5), so it ends without a click. The peak stays below 0.25 *
    // 1.45 = 0.37, far from clipping.
    constexpr int Rate = 22050, Length = 3308;
    std::vector<float> samples(Length);
    for (int i = 0; i < Length; ++i) {
        const float t = float(i) / Rate;
        samples[size_t(i)] =
            0.25f * std::exp(-30 * t) * (std::sin(2 * Pi * 1450 * t) + 0.45f * std::sin(2 * Pi * 2317 * t));
    }
    return AudioClip::FromSamples("Poteau · impact métallique", samples, Rate);
}

void MatchDynamics::OnStarted() {
    runner = Get<MatchRunner>();
    BuildSparks();
    post = MakePostSound();
    runner->Shot().Impacted.Add(this, &MatchDynamics::HandleImpact);
    MatchSimulation& rules = runner->Simulation();
    rules.ShotAccepted.Add(this, [this](const ShotCommand&) {
        // Each shot may have one near miss. The position is taken anew as well, so that a ball
        // that was moved since the last frame doesn't seem to fly.
        nearMissSeen = false;
        ballBefore = BallPosition();
    });
    rules.GoalScored.Add(this, [this](int slot, int) { Celebrate(slot); });
    rules.PowerArmed.Add(this, &MatchDynamics::ShowPower);
    ballBefore = BallPosition();
}

Vec3 MatchDynamics::BallPosition() const {
    return runner->arena->Ball()->Object().Position();
}

// ---- Sparks

void MatchDynamics::BuildSparks() {
    sparks = Object().AddChild("Éclats du match").Add<ParticleSystem>();
    sparks->materials = {HaloDisc::SolidMaterial()};
    sparks->castShadows = sparks->receiveShadows = false;
    sparks->maxParticles = 128;
    // Real time lets the sparks of a hard hit go on while MatchFeedback holds the game's time.
    sparks->realTime = true;
    sparks->alphaOverLife = {{0, 1}, {1, 0}};
}

void MatchDynamics::EmitSparks(Vec3 point, Color color, Spray spray) {
    for (int i = 0; i < spray.count; ++i) {
        // The sparks leave in an even ring, 40 degrees apart for 9 of them, each turned by up to
        // 0.12 radians so that the ring looks less regular.
        const float angle = 2 * Pi * float(i) / float(spray.count) + Range(-0.12f, 0.12f).Pick();
        const float speed = spray.speed * Range(0.6f, 1).Pick();
        sparks->Emit({.position = point + Up * 0.06f,
                      .velocity = Vec3{std::cos(angle), 0.7f, std::sin(angle)} * speed,
                      .size = Vec3(Range(0.08f, 0.16f).Pick()),
                      .color = color,
                      .lifetime = spray.lifetime});
    }
}

void MatchDynamics::HandleImpact(const MatchImpact& impact) {
    constexpr float Softest = 0.22f, Pause = 0.08f;
    // Leaving here also skips the post check below, so a post hit that is soft or comes right
    // after another contact makes no sound.
    if (impact.strength < Softest || Time::RealNow() - lastImpact < Pause) return;
    lastImpact = Time::RealNow();
    const Color color = impact.involvesBall ? Color(1, 0.9f, 0.58f)
                        : impact.pion       ? TeamVisuals::KitForSlot(impact.pion->ownerSlot)
                                            : Color::White;
    EmitSparks(impact.point, color, {impact.strength > 0.65f ? 9 : 5, impact.strength + 1.2f, 0.24f});
    if (impact.involvesBall && impact.involvesScenery) CheckPostHit(impact);
}

void MatchDynamics::ShowPower(const PowerCommand& command) {
    const Color color = command.power == PowerId::Roots ? Color(0.6f, 1, 0.25f) : Color(1, 0.72f, 0.28f);
    if (const PionView* caster = runner->arena->FindPion(command.pionId))
        EmitSparks(caster->Object().Position(), color, {14, 1.5f, 0.45f});
    for (const int id : command.affected)
        if (const PionView* target = runner->arena->FindPion(id))
            EmitSparks(target->Object().Position(), color, {8, 1, 0.4f});
}

void MatchDynamics::Celebrate(int scoringSlot) {
    // Keeps the ball's way into the net from counting as a near miss.
    nearMissSeen = true;
    EmitSparks(BallPosition(), TeamVisuals::KitForSlot(scoringSlot), {36, 3.5f, 0.65f});
}

// ---- Posts and near misses

void MatchDynamics::CheckPostHit(const MatchImpact& impact) {
    constexpr float Near = 0.7f, BesidePost = 0.45f;
    for (const GoalTrigger& goal : Living(runner->arena->goals)) {
        if (!goal.volume) continue;
        const Bounds mouth = goal.volume->WorldBounds();
        const Vec3 closest = glm::clamp(impact.point, mouth.Min(), mouth.Max());
        const float across = std::abs(impact.point.z - mouth.centre.z);
        // The hit must be near the goal's box and also near one of its ends in z. With a half
        // width of 1.5, a hit 1.7 from the middle is 0.2 from the post and counts; one at 0.5 is
        // 1.0 away and doesn't.
        if (Distance(closest, impact.point) > Near || std::abs(across - mouth.extents.z) > BesidePost) continue;
        SoundManager::Here().PlaySFX(post, 1, 0.55f);
        return PlayCrowdReaction();
    }
}

void MatchDynamics::PlayCrowdReaction() {
    const bool finale = runner->Simulation().InFinalRush();
    if (Time::RealNow() - lastCrowd < (finale ? 2 : 3)) return;
    lastCrowd = Time::RealNow();
    SoundManager::Here().PlaySFX("crowd_oh", 1, finale ? 0.75f : 0.55f);
}

void MatchDynamics::OnFrame() {
    // The lower limit on the time step avoids a division by zero while time stands still.
    const Vec3 ball = BallPosition(), velocity = (ball - ballBefore) / std::max(Time::Delta(), 0.001f);
    ballBefore = ball;
    if (runner->State().phase == MatchPhase::Resolving && !nearMissSeen) CheckNearMiss(ball, velocity);
}

void MatchDynamics::CheckNearMiss(Vec3 ball, Vec3 velocity) {
    constexpr float Fast = 3, Near = 1.6f, Beside = 0.65f;
    // The limit on x also keeps the division below away from zero.
    if (Length(velocity) < Fast || std::abs(velocity.x) < 1) return;
    for (const GoalTrigger& goal : Living(runner->arena->goals)) {
        if (!goal.volume) continue;
        const Bounds mouth = goal.volume->WorldBounds();
        const float ahead = mouth.centre.x - ball.x;
        // A product of zero or less means that the ball is level with the goal or moving away from
        // it.
        if (std::abs(ahead) > Near || velocity.x * ahead <= 0) continue;
        // Where the ball will cross the goal line if it flies straight on: from z = 0.5 at a
        // velocity of 4 in x and 2 in z, with 1.2 to go, it crosses at 0.5 + 2 * 1.2 / 4 = 1.1.
        // Shots on target count too.
        const float crossing = ball.z + velocity.z * ahead / velocity.x;
        if (std::abs(crossing - mouth.centre.z) > mouth.extents.z + Beside) continue;
        // Set even if the crowd stays silent because it has just reacted.
        nearMissSeen = true;
        PlayCrowdReaction();
        return EmitSparks(ball, {1, 0.9f, 0.65f}, {6, 0.6f, 0.2f});
    }
}

}  // namespace Vorlane::Match::Runtime
