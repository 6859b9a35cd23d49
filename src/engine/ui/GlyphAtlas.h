#pragma once
// One texture with the glyphs of all fonts, so that texts in different fonts share a draw call. Glyphs are stored as
// distance fields, which stay sharp at any size and can draw outlines.

#include <cstdint>
#include <memory>

#include "base/Math.h"

namespace Vorlane {

class FontFace;

class GlyphAtlas {
public:
    static constexpr int Em = 72;     // texels per em
    static constexpr int Reach = 12;  // texels from the outline to where its field ends
    static constexpr int Width = 2048, Tallest = 2048;

    /// The OpenGL texture, brought up to date; 0 without a display. It has one channel: 0.5 on the outline, more
    /// inside.
    static uint32_t Gpu();

    /// A glyph's place in the texture, kept while `users` is above 0.
    struct Cell {
        int x = 0, y = 0, width = 0, height = 0;  // texels
        int left = 0, bottom = 0;                 // of the cell, in texels from the glyph's origin
        std::shared_ptr<const FontFace> face;
        uint32_t glyph = 0;
        int users = 0;
    };
    /// Null for a glyph without ink, or when the atlas is full. Call Release when the cell is no longer needed.
    static Cell* Acquire(const std::shared_ptr<FontFace>& face, uint32_t glyph);
    static void Release(Cell* cell);
};

}  // namespace Vorlane
