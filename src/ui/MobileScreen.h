#pragma once
#include "base/Math.h"

namespace Vorlane {

struct MobileScreen {
    /// The part of the screen that no notch or round corner covers, in pixels; never outside of the screen.
    static Area SafeArea();
};

}  // namespace Vorlane
