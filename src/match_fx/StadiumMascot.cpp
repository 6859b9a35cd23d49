/*
 * Moves a model around its rest pose and tints its jersey in step with the match. Goals and the
 * final result set a reaction, which OnFrame plays to its end before returning to the idle sway;
 * the glow is updated separately from the active slot. Movements go through Pose and colours
 * through Paint. OnStarted has to store the rest pose and collect the jersey parts first, as both
 * work from them.
 */
#include "match_fx/StadiumMascot.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/looks/FeedbackTuning.h"
#include "ui/TeamVisuals.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

constexpr float StepsPerCycle = 28;  // of its idle animation; each is about a pixel

void StadiumMascot::OnStarted() {
    restPosition = Object().LocalPosition();
    restRotation = Object().LocalRotation();
    restScale = Object().LocalScale();
    shadow.Build(Object(), 0.4f * Object().WorldScale().x, 0);
    PlaceShadow();
    FindJersey();
    Paint(0);
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    runner->Simulation().GoalScored.Add(this, [this](int scorer, int) {
        React(teamSlot < 0 || scorer == teamSlot ? Reaction::Celebrate : Reaction::Deject);
    });
    runner->Simulation().MatchEnded.Add(this, [this](const MatchOutcome&) { ReactToResult(); });
}

void StadiumMascot::OnEnabled() {
    PlaceShadow();
}

/// The shadow lies away from the sun, which is behind the camera.
void StadiumMascot::PlaceShadow() {
    shadow.Follow(Object().Position() + Object().WorldScale().x * Vec3{0.1f, 0, 0.25f}, Vec3(0));
}

void StadiumMascot::OnDisabled() {
    reaction = Reaction::None;
    glowing = false;
    Paint(0);
    shadow.Hide();
}

void StadiumMascot::OnDestroyed() {
    shadow.Release();
}

void StadiumMascot::OnFrame() {
    UpdateGlow();
    // The glow above still runs; reactions and idling give way to the rest pose.
    if (UiExperiencePreferences::ReducedMotion()) return Pose(0, 0, Vec3(1));
    if (reaction == Reaction::None) return Idle();
    const float duration = reaction == Reaction::Celebrate ? celebrationDuration : dejectionDuration;
    reactionElapsed += Time::RealDelta();
    if (reactionElapsed >= duration) return React(Reaction::None);
    const float t = reactionElapsed / duration;
    if (reaction == Reaction::Celebrate)
        Celebrate(t);
    else
        Deject(t);
}

void StadiumMascot::ChangeSide() {
    if (teamSlot < 0) return;
    teamSlot = 1 - teamSlot;
    // Makes UpdateGlow see a fresh turn if the new side is the active one, so the pulse starts
    // again from its dimmest point.
    glowing = false;
    Paint(0);
}

// ---- Reactions

void StadiumMascot::React(Reaction next) {
    reaction = next;
    reactionElapsed = 0;
    if (next == Reaction::None) Pose(0, 0, Vec3(1));
}

/// At the match's end. No reaction to a draw.
void StadiumMascot::ReactToResult() {
    if (teamSlot < 0) return;
    const int own = runner->State().GetScore(teamSlot), other = runner->State().GetScore(1 - teamSlot);
    if (own != other) React(own > other ? Reaction::Celebrate : Reaction::Deject);
}

// ---- Jersey

void StadiumMascot::FindJersey() {
    for (Renderer* renderer : Object().GetAllInChildren<Renderer>(Include::Inactive))
        for (size_t i = 0; i < renderer->materials.size(); ++i)
            if (renderer->materials[i] && ContainsIgnoreCase(renderer->materials[i]->name, jerseyMaterialHint))
                jersey.push_back({*renderer, int(i)});
}

void StadiumMascot::UpdateGlow() {
    const bool plays = teamSlot >= 0 && runner->State().activeSlot == teamSlot;
    // exchange returns the previous value, so this block runs when the turn begins or ends, not on
    // the frames between.
    if (std::exchange(glowing, plays) != plays) {
        glowPhase = 0;
        if (!plays) Paint(0);
    }
    if (!glowing) return;
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    glowPhase += tuning.mascotGlowSpeed * Time::Delta();
    const float pulse = (1 - std::cos(2 * Pi * InSteps(glowPhase, StepsPerCycle))) / 2;
    // With a depth of 0.4 the intensity swings between 0.6 at the start of a cycle and 1 half-way
    // through.
    Paint(1 - tuning.mascotGlowDepth * (1 - pulse));
}

void StadiumMascot::Paint(float intensity) {
    if (teamSlot < 0) return;  // belongs to no side: keep the model's own colours
    const Color kit = TeamVisuals::KitForSlot(teamSlot);
    // An intensity of 0 leaves the emission black, so Paint(0) shows the plain kit colour.
    const float boost = FeedbackTuning::Current().mascotGlowBoost * intensity * jerseyGlowScale;
    for (const JerseyPart& part : jersey) {
        if (!part.renderer) continue;
        PropertyBlock& look = part.renderer->Properties(part.index);
        look.Set("_BaseColor", Lerp(kit, Color::White, 0.12f));
        look.Set("_EmissionColor", Lerp(Color::Black, kit, boost));
    }
}

// ---- Movement

void StadiumMascot::Idle() {
    idlePhase += idleBobSpeed * Time::Delta();
    const float swing = std::sin(2 * Pi * InSteps(idlePhase, StepsPerCycle));
    Pose(swing * idleBobHeight, swing * idleSwayAngle, Vec3(1));
}

/// A few hops, each a little lower.
void StadiumMascot::Celebrate(float t) {
    // With 3 hops, t = 0.5 gives 1.5 and so 0.5 of a hop: the top of the second, at 0.8 × 0.55 =
    // 0.44. On the ground at t = 0 the squash is 0.25, which makes the body 0.75 high and 1.125
    // wide. The max keeps one hop for counts of zero or less.
    const float inHop = std::fmod(t * float(std::max(1, hopCount)), 1.0f);
    const float height = std::sin(Pi * inHop), damping = 1 - 0.4f * t;
    const float squash = damping * hopSquash * (1 - height) * (1 - height);
    Pose(damping * hopHeight * height, 0, {1 + squash / 2, 1 - squash, 1 + squash / 2});
}

void StadiumMascot::Deject(float t) {
    // Sinks in the first quarter and recovers over the rest. At t = 0.25 the depth is 1: a lean of
    // 14 and 0.82 of the height.
    const float depth = t < 0.25f ? SmoothStep(4 * t) : 1 - SmoothStep((t - 0.25f) / 0.75f);
    Pose(0, depth * dejectionLean, {1, 1 - depth * dejectionSink, 1});
}

/// Relative to how it was placed. The model may lean back to be seen from above, so "up" means towards its head.
void StadiumMascot::Pose(float raised, float roll, Vec3 stretch) {
    // Computed from the rest values, not the current ones, so that repeated calls don't add up and
    // zero offsets with a stretch of 1 restore the original placing.
    Object().SetLocalPosition(restPosition + restRotation * Up * raised);
    Object().SetLocalRotation(restRotation * Euler(0, 0, roll));
    Object().SetLocalScale(restScale * stretch);
}

}  // namespace Vorlane::Match::Runtime
