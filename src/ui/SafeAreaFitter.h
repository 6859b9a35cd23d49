#pragma once
#include "engine/ui/Rect.h"

namespace Vorlane {

/// Keeps its rectangle on the safe area. The parent must be the canvas itself.
class SafeAreaFitter : public Component {
private:
    void OnCreated() override { Apply(); }
    void OnFrame() override;
    void Apply();

    Area appliedSafeArea;
    Vec2 appliedResolution{0};
};

}  // namespace Vorlane
