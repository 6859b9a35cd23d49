#pragma once
// One texture for the letters of all fonts, so that texts batch whatever they are written in. A letter is kept as a
// distance field: sharp at any size, and its outline costs nothing more.

#include <cstdint>
#include <memory>

#include "base/Math.h"

namespace Vorlane {

class FontFace;

class GlyphAtlas {
public:
    static constexpr int Em = 72;     // texels that a font's size takes up
    static constexpr int Reach = 12;  // texels from the outline to where its field ends
    static constexpr int Width = 2048, Tallest = 2048;

    /// The texture on the driver's side, brought up to date; 0 without a display. One channel, half way on the outline,
    /// more inside.
    static uint32_t Gpu();

    /// A glyph's place. It is kept for as long as somebody uses it.
    struct Cell {
        int x = 0, y = 0, width = 0, height = 0;  // texels
        int left = 0, bottom = 0;                 // of the cell, in texels from the glyph's origin
        std::shared_ptr<const FontFace> face;
        uint32_t glyph = 0;
        int users = 0;
    };
    /// Null for a glyph without ink, or when every place is in use. Give back what you took with Release.
    static Cell* Take(const std::shared_ptr<FontFace>& face, uint32_t glyph);
    static void Release(Cell* cell);
    /// Texels that are ink through and through, for underlines and carets.
    static Vec2 Solid() { return {4, 4}; }

    static int Height();
    /// Draws at most this many new glyphs; Gpu() does so by itself. The others wait for the next picture.
    static void DrawNewGlyphs(int most);
    static const uint8_t* Pixels();  // Width × Height, row 0 at the bottom
};

}  // namespace Vorlane
