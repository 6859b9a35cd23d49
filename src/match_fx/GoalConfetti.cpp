/*
 * Shoots papers from the net in three bursts, 0.16 s apart. Celebrate only notes place, colour and
 * number of bursts when a goal is scored; OnFrame counts down in real time and calls Burst, which
 * emits into the one particle system made at the start.
 */
#include "match_fx/GoalConfetti.h"

#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/MatchRunner.h"
#include "ui/TeamVisuals.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

constexpr int Bursts = 3, PapersPerBurst = 34;

void GoalConfetti::OnStarted() {
    runner = Get<MatchRunner>();
    paper = Object().AddChild("Confettis").Add<ParticleSystem>();
    paper->mesh = Mesh::Quad({1, 0.55f});
    paper->materials = {Material::Make("Confettis", "Sprites/Default")};
    paper->castShadows = paper->receiveShadows = false;
    paper->realTime = true;
    // Room for all 102 papers at once: even the shortest life, 1.4 s, outlasts the time between
    // first and last burst.
    paper->maxParticles = Bursts * PapersPerBurst;
    paper->gravity = 0.42f;
    paper->drag = 1.3f;
    paper->spin = 420;
    paper->alphaOverLife = {{0, 1}, {0.8f, 1}, {1, 0}};
    runner->Simulation().GoalScored.Add(this, [this](int slot, int) { Celebrate(slot); });
}

void GoalConfetti::Celebrate(int scoringSlot) {
    if (UiExperiencePreferences::ReducedMotion()) return;
    net = runner->arena->GoalOf(scoringSlot)->Object().Position();
    kit = TeamVisuals::KitForSlot(scoringSlot);
    burstsLeft = Bursts;
    // No wait for the first burst: it comes with the next OnFrame. A new goal during the bursts
    // starts the count again from its own net.
    wait = 0;
}

void GoalConfetti::OnFrame() {
    if (!burstsLeft) return;
    wait -= Time::RealDelta();
    if (wait > 0) return;
    --burstsLeft;
    wait = 0.16f;
    Burst();
}

void GoalConfetti::Burst() {
    constexpr Color Gold = Color::Hex(0xFFD84A);
    const Color colors[]{kit, Lerp(kit, Color::White, 0.45f), Gold, Color::White};
    // Towards x = 0, whichever side the net is on.
    const float inwards = net.x > 0 ? -1.0f : 1.0f;
    for (int i = 0; i < PapersPerBurst; ++i) {
        // One fan value sets both place and direction, so papers spread without crossing. With fan
        // 1 and force 0.5, a paper starts 1.5 to the side and flies 6.5 inwards and 5.5 sideways.
        const float fan = Range(-1, 1).Pick(), force = Range(0.3f, 1).Pick();
        paper->Emit({.position = net + Vec3{0, 0.5f, 1.5f * fan},
                     .velocity = Vec3{inwards * 13, Range(4, 8).Pick(), 11 * fan} * force,
                     .size = Vec3(Range(0.28f, 0.42f).Pick()),
                     .rotation = Vec3(Range(0, 360).Pick(), Range(0, 360).Pick(), 0),
                     .color = colors[i % 4],
                     .lifetime = Range(1.4f, 2.4f).Pick()});
    }
}

}  // namespace Vorlane::Match::Runtime
