#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The round "i" beside everything random: it opens the odds.
Button& InfoButton(Component& parent, Place place);

}  // namespace Vorlane
