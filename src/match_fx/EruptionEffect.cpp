#include "match_fx/EruptionEffect.h"

#include "engine/Time.h"
#include "match_fx/CartoonEffects.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

void EruptionEffect::Build(MatchRunner& owner, const PowerCommand& command) {
    runner = owner;
    turn = command.turnIndex;
    caster = owner.arena ? owner.arena->FindPion(command.pionId) : nullptr;
    if (!caster) return Object().Destroy();
    LightEmbers(caster->VisualRadius());
    owner.Impacted.Add(this, &EruptionEffect::Feel);
    CartoonEffects::Puff(Foot(), 1.4f * caster->VisualRadius(), {1, 0.58f, 0.16f}, 10);
}

void EruptionEffect::LightEmbers(float radius) {
    embers = AddSibling<ParticleSystem>();
    embers->realTime = true;
    embers->most = 18;
    embers->lifetime = {0.25f, 0.45f};
    embers->speed = 0.2f;
    embers->size = 0.5f * radius;
    embers->colorFrom = {1, 0.3f, 0.08f};
    embers->colorTo = {1, 0.85f, 0.22f};
    embers->shape = ParticleSystem::Shape::Torus;
    embers->radius = 1.25f * radius;
    embers->tube = 0.12f * radius;
    embers->shapeRotation = Euler(90, 0, 0);
    embers->velocityY = 0.35f;
    CartoonEffects::ConfigureCloud(*embers);
    embers->Play();
}

Vec3 EruptionEffect::Foot() const {
    return caster->Object().Position() - Up * caster->VisualHalfHeight();
}

bool EruptionEffect::Lives() const {
    const MatchState& state = runner->State();
    return state.turnIndex == turn && caster->Object().Active() && state.IsRunning() &&
           state.phase != MatchPhase::Goal && state.phase != MatchPhase::Resetting;
}

void EruptionEffect::OnFrame() {
    constexpr float BuildUp = 0.35f, FullRate = 22, ExitTime = 0.55f;
    if (!runner || !caster || !embers) return Object().Destroy();
    age += Time::RealDelta();
    if (!Lives()) Close();
    if (exit >= 0) {
        exit += Time::RealDelta();
        if (exit >= ExitTime) Object().Destroy();
        return;
    }
    Object().SetPosition(Foot());
    embers->rate = FullRate * SmoothStep(age / BuildUp);
}

void EruptionEffect::Close() {
    if (exit >= 0) return;
    exit = 0;
    if (embers) embers->Stop();
}

/// The caster's ball takes the fire along.
void EruptionEffect::Feel(const MatchImpact& impact) {
    const bool erupts = impact.involvesBall && impact.pion && caster.Get() == impact.pion &&
                        runner->State().phase == MatchPhase::Resolving;
    if (exit >= 0 || !erupts) return;
    CartoonEffects::Puff(impact.point, 1.8f * caster->VisualRadius(), {1, 0.52f, 0.12f}, 12);
    Close();
}

}  // namespace Vorlane::Match::Runtime
