#include "ui/PressScale.h"

#include <cmath>

#include "engine/Time.h"
#include "engine/ui/Canvas.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {

static float Spring(float time, float frequency, float damping) {
    return std::exp(-damping * time) * std::cos(2 * Pi * frequency * time);
}

void PressScale::OnFrame() {
    const bool now = button && button->Pressed();
    if (pressed && !now) sinceRelease = 0;
    pressed = now;
    float scale = pressed ? pressedScale : Released();
    if (breathes && !pressed && sinceRelease < 0 && button && button->CanInteract() &&
        !UiExperiencePreferences::ReducedMotion())
        scale = 1 + 0.015f * std::sin(Pi * Time::RealNow());
    if (scale == shown) return;
    shown = scale;
    Object().SetLocalScale({scale, scale, 1});
}

float PressScale::Released() {
    constexpr float frequency = 4, damping = 9, rest = 0.51f;
    if (sinceRelease < 0) return 1;
    sinceRelease += Time::RealDelta();
    if (sinceRelease > rest) sinceRelease = -1;
    return sinceRelease < 0 ? 1 : 1 - (1 - pressedScale) * Spring(sinceRelease, frequency, damping);
}

void PressScale::OnDisabled() {
    pressed = false;
    sinceRelease = -1;
    shown = 1;
    Object().SetLocalScale(1);
}

void PopIn::OnEnabled() {
    elapsed = 0;
    OnFrame();
}

void PopIn::OnFrame() {
    constexpr float frequency = 2.6f, damping = 7, rest = 0.66f;
    if (elapsed < 0) return;
    elapsed += Time::RealDelta();
    const float time = elapsed - delay;
    if (time > rest || UiExperiencePreferences::ReducedMotion()) return Rest();
    if (time < 0) return Show(fromScale, 0);
    Show(1 - (1 - fromScale) * Spring(time, frequency, damping), Clamp01(6 * time));
}

void PopIn::Show(float scale, float alpha) {
    Object().SetLocalScale({scale, scale, 1});
    if (auto* group = Get<CanvasGroup>()) group->SetAlpha(alpha);
}

void PopIn::Rest() {
    elapsed = -1;
    Show(1, 1);
}

}  // namespace Vorlane
