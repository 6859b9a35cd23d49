#pragma once
#include <algorithm>

#include "engine/Input.h"
#include "engine/ui/Controls.h"

namespace Vorlane::Match::Runtime {

/// True if any finger went down in this frame outside all controls. Checks every touch, as the first may be a thumb
/// resting on the screen.
inline bool TouchBeganOnPitch() {
    return std::ranges::any_of(Input::Touches(), [](const Touch& touch) {
        return touch.phase == TouchPhase::Began && !UiHits::Any(touch.position);
    });
}

}  // namespace Vorlane::Match::Runtime
