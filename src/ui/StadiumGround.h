#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The stadium at noon that lies behind the screens around the match. Cool above, dark at the foot: what lies on it
/// stays readable.
struct StadiumGround {
    /// `darker` adds to the usual veil.
    static void Add(Component& parent, float darker = 0);
};

}  // namespace Vorlane
