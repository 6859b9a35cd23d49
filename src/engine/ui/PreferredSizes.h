#pragma once
#include "engine/ui/Layout.h"

namespace Vorlane {

/// The sizes that a rectangle wants: from its LayoutElement, otherwise from its content.
struct PreferredSizes {
    Vec2 minimum, preferred, flexible;
};
PreferredSizes PreferredSizesOf(const Rect& rect);

}  // namespace Vorlane
