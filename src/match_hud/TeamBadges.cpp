/*
 * Drives one glow per side from the match state. The side to play fades in and pulses while the
 * ball is in play; otherwise its light fades out.
 */
#include "match_hud/TeamBadges.h"

#include <cmath>

#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/looks/FeedbackTuning.h"
#include "ui/TeamVisuals.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void TeamBadges::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
}

void TeamBadges::OnFrame() {
    if (!runner) return;
    const MatchState& state = runner->State();
    for (size_t slot : {0, 1}) UpdateGlow(slot, state.BallInPlay() && state.activeSlot == int(slot));
}

void TeamBadges::UpdateGlow(size_t slot, bool lit) {
    Light& light = lights[slot];
    // A dark light is skipped; its last update already set the opacity to 0.
    if (!glows[slot] || (!lit && light.level == 0)) return;
    const FeedbackTuning& tuning = FeedbackTuning::Current();
    // The pulse restarts only when the light turns on, at its dimmest point, since the cosine of 0
    // gives a pulse of 0.
    if (!std::exchange(light.lit, lit) && lit) light.phase = 0;
    light.level = MoveTowards(light.level, lit ? 1 : 0, tuning.badgeFadeSpeed * Time::RealDelta());
    if (lit) light.phase += tuning.haloPulseSpeed * Time::Delta();

    const float pulse = UiExperiencePreferences::ReducedMotion() ? 1 : (1 - std::cos(2 * Pi * light.phase)) / 2;
    // With a depth of 0.4, a full light swings between 0.6 and 1.
    const float intensity = light.level * (1 - tuning.haloPulseDepth * (1 - pulse));
    const Color kit = Lerp(TeamVisuals::KitForSlot(int(slot)), Color::White, tuning.badgeBrighten);
    glows[slot]->SetColor(kit.WithAlpha(tuning.badgeGlowAlpha * intensity));
    glows[slot]->Object().SetLocalScale({Vec2(0.85f + 0.15f * intensity), 1});
}

}  // namespace Vorlane::Match::Runtime
