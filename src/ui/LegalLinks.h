#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The ways to the privacy page and to the request for deletion, which every account screen has to offer.
struct LegalLinks {
    /// Both links and the game's version along the lower edge.
    static void AddFooter(Rect& page);
};

}  // namespace Vorlane
