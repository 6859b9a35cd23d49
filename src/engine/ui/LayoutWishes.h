#pragma once
#include "engine/ui/Layout.h"

namespace Vorlane {

/// What a rectangle asks for: its LayoutElement's word first, then its content's.
struct LayoutWishes {
    Vec2 minimum, preferred, flexible;
};
LayoutWishes WishesOf(const Rect& rect);

}  // namespace Vorlane
