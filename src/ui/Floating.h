#pragma once
#include <cmath>

#include "engine/Time.h"
#include "engine/ui/Rect.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {

/// Moves a reward or an offer gently up and down.
class Floating : public Component {
public:
    float phase = 0;

private:
    void OnStarted() override { home = Get<Rect>()->Where().position; }
    void OnFrame() override {
        if (!UiExperiencePreferences::ReducedMotion())
            Get<Rect>()->SetPosition(home + Vec2(0, 8 * std::sin(1.6f * Time::RealNow() + phase)));
    }
    Vec2 home{0};
};

}  // namespace Vorlane
