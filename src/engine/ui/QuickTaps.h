#pragma once
#include "engine/Component.h"

namespace Vorlane {

/// By default, a control ignores touches for a moment after it appeared, moved, changed its text or was pressed, and
/// after a window over it closed. So the second of two quick taps never presses something that the first one brought
/// up.
///
/// Add this next to a button for which every quick tap counts, such as a zoom button.
class QuickTaps : public Component {
public:
    /// Whether a touch at this pixel would be accepted now.
    static bool Ready(Vec2 pixel);
};

}  // namespace Vorlane
