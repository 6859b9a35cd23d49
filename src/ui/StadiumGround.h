#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The stadium picture behind the screens outside a match, with a veil that keeps text on it readable.
struct StadiumGround {
    /// `darker` is added to the veil's opacity.
    static void Add(Component& parent, float darker = 0);
};

}  // namespace Vorlane
