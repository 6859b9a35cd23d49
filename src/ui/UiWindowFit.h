#pragma once
#include "engine/ui/Rect.h"

namespace Vorlane {

/// Shrinks a window that would not fit its parent; it never grows beyond its own size.
class UiWindowFit : public Component {
private:
    void OnLateFrame() override;
};

}  // namespace Vorlane
