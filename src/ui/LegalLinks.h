#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// Links to the privacy policy and to the account deletion request, required on every account screen.
struct LegalLinks {
    /// Both links and the game's version along the lower edge.
    static void AddFooter(Rect& page);
};

}  // namespace Vorlane
