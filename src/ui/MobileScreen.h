#pragma once
#include "base/Math.h"

namespace Vorlane {

struct MobileScreen {
    /// The part of the screen without notches and round corners, in pixels.
    static Area SafeArea();
};

}  // namespace Vorlane
