/*
 * Slides, fades and scales a card into the place it had when it was enabled. OnEnabled stores that
 * place, OnFrame advances the time, and Show draws any progress from 0 to 1.
 */
#include "match_scene/CardDrop.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"

namespace Vorlane::Match::Runtime {

void CardDrop::OnEnabled() {
    group = Object().GetOrAdd<CanvasGroup>();
    // Must be read before Show(0), which moves the card away from it.
    rest = Get<Rect>()->Where().position;
    restScale = Object().LocalScale();
    elapsed = 0;
    dropping = true;
    Show(0);
}

void CardDrop::OnFrame() {
    if (!dropping) return;
    elapsed += Time::RealDelta();
    const float progress = Clamp01((elapsed - delay) / std::max(duration, 0.01f));
    Show(progress);
    dropping = progress < 1;
}

/// If deactivated during the animation, the card is put in its final place for the next time.
void CardDrop::OnDisabled() {
    if (dropping && group) Show(1);
    dropping = false;
}

void CardDrop::Show(float progress) {
    const float eased = 1 - std::pow(1 - progress, 3.0f);
    const float swell = 1 + 0.06f * std::sin(Pi * progress);
    const bool arrived = progress >= 1;
    group->SetAlpha(std::min(2.2f * progress, 1.0f));
    Get<Rect>()->SetPosition(arrived ? rest : rest + from * (1 - eased));
    // Halfway, eased is 0.875 and swell 1.06, so with the default fromScale the card is already at
    // 1.035 before it settles.
    Object().SetLocalScale(arrived ? restScale : restScale * (fromScale + eased * (swell - fromScale)));
}

}  // namespace Vorlane::Match::Runtime
