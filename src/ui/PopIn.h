#pragma once
// Two animations that scale and fade a panel in each time it is shown. The panel needs a CanvasGroup.

#include "engine/Routine.h"
#include "engine/ui/Canvas.h"

namespace Vorlane {

/// Springs past its full size and settles, after an optional delay. Off with reduced motion.
class PopIn : public Component {
public:
    float delay = 0, fromScale = 0.92f;  // seconds of real time

private:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { Rest(); }
    void Show(float scale, float alpha);
    void Rest();
    float elapsed = -1;  // below 0: at rest
};

/// Shorter and simpler, for notices during a match. Also works on objects whose normal scale isn't 1.
class PanelPop : public Component {
private:
    void OnEnabled() override;
    void OnDisabled() override;
    Routine Pop();
    void Show(float k);

    Ref<CanvasGroup> group;
    Routine popping;
    Vec3 rest{1};
    bool captured = false;
};

}  // namespace Vorlane
