#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The stadium at noon that lies behind the screens around the match, darkened by `veil`.
struct StadiumGround {
    static void Add(Component& parent, float veil);
};

}  // namespace Vorlane
