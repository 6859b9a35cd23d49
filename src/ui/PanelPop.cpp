#include "ui/PanelPop.h"

namespace Vorlane {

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
    co_await Animate(duration, [this](float k) { Show(k); });
}

void PanelPop::Show(float k) {
    const float factor = k < 0.5f ? Lerp(from, overshoot, 2 * k) : Lerp(overshoot, 1.0f, 2 * k - 1);
    Object().SetLocalScale(rest * factor);
    if (group) group->SetAlpha(k);
}

}  // namespace Vorlane
