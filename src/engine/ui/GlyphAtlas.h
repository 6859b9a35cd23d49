#pragma once
// One texture for the letters of all fonts, so that texts batch whatever they are written in. A letter is kept as a
// distance field: sharp at any size, and its outline costs nothing more.

#include <cstdint>
#include <memory>
#include <span>

#include "base/Math.h"

namespace Vorlane {

class GlyphAtlas {
public:
    static constexpr int Em = 72;     // texels that a font's size takes up
    static constexpr int Reach = 12;  // texels from the outline to where its field ends
    static constexpr int Width = 2048, Tallest = 2048;

    /// The texture on the driver's side, brought up to date; 0 without a display. One channel, half way on the outline,
    /// more inside.
    static uint32_t Gpu();
};

}  // namespace Vorlane
