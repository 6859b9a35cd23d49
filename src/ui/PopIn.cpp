/*
 * Plays the two entrance animations: PopIn counts its own time in OnFrame, while PanelPop runs a
 * routine. Both go back to full size and opacity when disabled, so an interrupted entrance leaves
 * no trace.
 */
#include "ui/PopIn.h"

#include "base/Easing.h"
#include "engine/Time.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {

void PopIn::OnEnabled() {
    elapsed = 0;
    // Applies the first step at once, so that the panel isn't shown at its resting size before the
    // animation begins.
    OnFrame();
}

void PopIn::OnFrame() {
    constexpr float frequency = 2.6f, damping = 7, duration = 0.66f;
    if (elapsed < 0) return;
    elapsed += Time::RealDelta();
    const float time = elapsed - delay;
    if (time > duration || UiExperiencePreferences::ReducedMotion()) return Rest();
    if (time < 0) return Show(fromScale, 0);
    // The scale is fromScale while Spring gives 1, and full size once it gives 0. The fade is
    // quicker: opaque after a sixth of a second.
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

void PanelPop::OnEnabled() {
    if (!group) group = Get<CanvasGroup>();
    if (!captured) rest = Object().LocalScale();
    captured = true;
    popping = Pop();
}

/// An interrupted animation must not leave the panel small or faded.
void PanelPop::OnDisabled() {
    popping.Stop();
    Show(1);
}

Routine PanelPop::Pop() {
    co_await Animate(0.16f, [this](float k) { Show(k); });
}

void PanelPop::Show(float k) {
    // Grows from 0.9 to 1.04 in the first half, then settles at 1; a quarter of the way in, the
    // factor is 0.97.
    const float factor = k < 0.5f ? Lerp(0.9f, 1.04f, 2 * k) : Lerp(1.04f, 1.0f, 2 * k - 1);
    Object().SetLocalScale(rest * factor);
    if (group) group->SetAlpha(k);
}

}  // namespace Vorlane
