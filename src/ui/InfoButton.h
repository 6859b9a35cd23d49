#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The round "i" beside everything that luck decides: it opens the chances.
Button& InfoButton(Component& parent, Place place);

}  // namespace Vorlane
