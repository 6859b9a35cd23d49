#pragma once
#include "engine/ui/Controls.h"

namespace Vorlane {

/// Shrinks the button on the same object while it is pressed; it springs back on release.
class PressScale : public Component {
public:
    float pressedScale = 0.94f;
    bool breathes = false;  // pulses while untouched, to attract attention

private:
    void OnStarted() override { button = Get<Selectable>(); }
    void OnFrame() override;
    void OnDisabled() override;
    float UpdateRelease();  // returns the scale

    Ref<Selectable> button;
    bool pressed = false;
    float sinceRelease = -1;  // below 0: at rest
    float shown = 1;
};

}  // namespace Vorlane
