#pragma once
#include <algorithm>

#include "engine/Input.h"
#include "engine/ui/Controls.h"

namespace Vorlane::Match::Runtime {

/// Whether any finger came down in this frame, on no control. The first one may be a thumb that rests on the glass.
inline bool PitchTouched() {
    return std::ranges::any_of(Input::Touches(), [](const Touch& touch) {
        return touch.phase == TouchPhase::Began && !UiHits::Any(touch.position);
    });
}

}  // namespace Vorlane::Match::Runtime
