#pragma once
#include "engine/Routine.h"
#include "engine/ui/Canvas.h"

namespace Vorlane {

/// Scales a panel in each time it is shown. The panel needs a CanvasGroup.
class PanelPop : public Component {
public:
    float duration = 0.16f;  // real seconds
    float from = 0.9f, overshoot = 1.04f;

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
