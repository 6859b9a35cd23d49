#pragma once
// One font file, for the text layout and the glyph atlas only. Lengths are in ems: 1 is the font's size.

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Math.h"

struct FT_FaceRec_;
struct hb_buffer_t;
struct hb_font_t;

namespace Vorlane {

class FontFace {
public:
    struct Metrics {
        float ascent = 0.95f, descent = 0.25f, gap = 0;  // from the baseline up, down, and between two lines
    };
    struct Segment {
        Vec2 from, to;
    };

    /// Null, with a log line, when the file isn't a font.
    static std::shared_ptr<FontFace> Open(const std::string& file);
    /// Boxes in place of letters: for what no font has, and for a device without any font.
    static const std::shared_ptr<FontFace>& Boxes();
    ~FontFace();
    FontFace(const FontFace&) = delete;

    uint32_t GlyphOf(char32_t code) const;  // 0 when it has none
    bool Has(char32_t code) const { return GlyphOf(code) != 0; }
    /// Replaces the buffer's characters by glyphs and positions (in ems × Unit). Ligatures are off, so that every
    /// letter can be animated.
    void Shape(hb_buffer_t* letters) const;
    Area GlyphArea(uint32_t glyph) const;  // what its ink covers, from its origin on the baseline
    std::vector<Segment> Outline(uint32_t glyph) const;

    static constexpr float Unit = 65536;
    const uint32_t id;
    Metrics metrics;
    bool heavy = false;  // needs no emboldening

private:
    FontFace();
    bool Read(const std::string& file);
    void ShapeBoxes(hb_buffer_t* letters) const;

    FT_FaceRec_* face = nullptr;
    hb_font_t* font = nullptr;
};

}  // namespace Vorlane
