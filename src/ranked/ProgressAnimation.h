#pragma once
#include "engine/ui/Label.h"
#include "ui/MotionAndSound.h"

namespace Vorlane {

/// Animates a value from before the match to after it. `Show` may be called with any share, in any order.
class ProgressAnimation : public Component {
public:
    float delay = 0, duration = 1;  // seconds; the delay counts from the window's opening

    virtual void Show(float share) = 0;

protected:
    /// Enlarges a text that has just changed, with a sound; it shrinks back over the next frames.
    void Punch(Label& text) {
        PlaySound("coin");
        punched = text, swell = ReducedMotion() ? 1 : 1.25f;
    }

private:
    void OnFrame() override {
        if (!punched || swell == 1) return;
        swell = swell < 1.005f ? 1 : swell + 0.15f * (1 - swell);
        punched->Object().SetLocalScale({swell, swell, 1});
    }
    Ref<Label> punched;
    float swell = 1;
};

}  // namespace Vorlane
