/*
 * Scales a button by polling its state in each frame: pressed, springing back, breathing or at
 * rest. The press takes effect at once, and only the release is animated.
 */
#include "ui/PressScale.h"

#include <cmath>

#include "base/Easing.h"
#include "engine/Time.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {

void PressScale::OnFrame() {
    const bool now = button && button->Pressed();
    if (pressed && !now) sinceRelease = 0;
    pressed = now;
    float scale = pressed ? pressedScale : UpdateRelease();
    // Breathing waits until the release spring has ended, so the two don't compete. The scale
    // swings between 0.985 and 1.015 once in two seconds.
    if (breathes && !pressed && sinceRelease < 0 && button && button->CanInteract() &&
        !UiExperiencePreferences::ReducedMotion())
        scale = 1 + 0.015f * std::sin(Pi * Time::RealNow());
    if (scale == shown) return;
    shown = scale;
    Object().SetLocalScale({scale, scale, 1});
}

float PressScale::UpdateRelease() {
    constexpr float frequency = 4, damping = 9, duration = 0.51f;
    if (sinceRelease < 0) return 1;
    sinceRelease += Time::RealDelta();
    if (sinceRelease > duration) sinceRelease = -1;
    return sinceRelease < 0 ? 1 : 1 - (1 - pressedScale) * Spring(sinceRelease, frequency, damping);
}

void PressScale::OnDisabled() {
    pressed = false;
    sinceRelease = -1;
    // Must match the scale set below, or OnFrame would compare with an outdated value and skip a
    // needed change.
    shown = 1;
    Object().SetLocalScale(1);
}

}  // namespace Vorlane
