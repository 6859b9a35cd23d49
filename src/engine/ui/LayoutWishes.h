#pragma once
#include "engine/ui/Layout.h"

namespace Vorlane {

/// The sizes that a rectangle wants: from its LayoutElement, otherwise from its content.
struct LayoutWishes {
    Vec2 minimum, preferred, flexible;
};
LayoutWishes WishesOf(const Rect& rect);

}  // namespace Vorlane
