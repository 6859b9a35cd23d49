/*
 * Plays a sound when a power is armed and, unless motion is reduced, restarts an age from which
 * late frames dim and restore the main camera's filter.
 */
#include "match_fx/PowerSpotlight.h"

#include "engine/Time.h"
#include "match/Powers.h"
#include "match_scene/MatchRunner.h"
#include "ui/SoundManager.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void PowerSpotlight::OnStarted() {
    camera = Camera::Main();
    Get<MatchRunner>()->Simulation().PowerArmed.Add(this, [this](const PowerCommand& command) {
        SoundManager::Here().PlaySFX("power_" + std::string(PionPower::For(command.power).word));
        if (!UiExperiencePreferences::ReducedMotion()) age = 0;
    });
}

void PowerSpotlight::OnLateFrame() {
    constexpr float Darkening = 0.12f, Dark = 0.45f, Brightening = 0.35f;  // seconds
    if (age > Darkening + Dark + Brightening) return;
    age += Time::RealDelta();
    // The product of a rise and a fall: at 0.3 s both factors are 1, so the light is 0.58; past
    // 0.92 s it is back at 1.
    const float dark = SmoothStep(age / Darkening) * (1 - SmoothStep((age - Darkening - Dark) / Brightening));
    Tint(1 - 0.42f * dark);
}

/// Blue is darkened less, which gives a cold shadow.
void PowerSpotlight::Tint(float light) {
    if (camera) camera->grading.filter = Color(light, light, 0.2f + 0.8f * light);
}

}  // namespace Vorlane::Match::Runtime
