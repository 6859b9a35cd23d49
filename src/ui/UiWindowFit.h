#pragma once
#include "engine/ui/Rect.h"

namespace Vorlane {

/// Shrinks a window that doesn't fit its parent. Never enlarges it.
class UiWindowFit : public Component {
private:
    void OnLateFrame() override;
};

}  // namespace Vorlane
