/*
 * Reads font files with FreeType, shapes text with HarfBuzz and supplies glyph outlines as
 * straight pieces, with sizes in ems. Open() returns a face only if Read() succeeds, while Boxes()
 * shares one face that has no file. The methods that shape or measure check for this case and use
 * a drawn box instead, where glyph 0 is empty and any other is the box.
 */
#include "engine/ui/FontFace.h"

#include <ft2build.h>
#include <hb-ft.h>
#include <hb-ot.h>

#include <array>
#include <atomic>

#include "base/Log.h"
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Vorlane {
namespace {

// In ems. The box ends at 0.06 + 0.48 = 0.54 of an advance of 0.6, which leaves 0.06 free on both
// sides.
constexpr Area Box{0.06f, 0, 0.48f, 0.72f};
constexpr float BoxStroke = 0.05f, BoxAdvance = 0.6f, SpaceAdvance = 0.28f;

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

/// Collects a glyph's outline as straight pieces.
struct Flattener {
    std::vector<FontFace::Segment> segments;
    // The start of the current contour and the point reached so far, both already scaled.
    Vec2 first{0}, last{0};
    float scale = 1;

    Vec2 Point(const FT_Vector* v) const { return {float(v->x) * scale, float(v->y) * scale}; }
    void LineTo(Vec2 to) {
        // Skips pieces without length, so closing a contour that already ends at its start adds
        // nothing.
        if (to != last) segments.push_back({last, to});
        last = to;
    }
    void CurveTo(Vec2 a, Vec2 b, Vec2 to) {
        const Vec2 from = last;
        const float length = Length(a - from) + Length(b - a) + Length(to - b);
        // About one piece per 0.02 em of the control points' path, which is never shorter than the
        // curve: 0.25 em gives 12 pieces.
        const int steps = std::clamp(int(length * 50), 4, 40);
        for (int i = 1; i <= steps; ++i) {
            const float t = float(i) / float(steps), s = 1 - t;
            // The last piece ends exactly on `to`, because a rounding gap would leave the contour
            // open and upset the winding count.
            LineTo(i == steps ? to : s * s * s * from + 3 * s * s * t * a + 3 * s * t * t * b + t * t * t * to);
        }
    }
};

const FT_Outline_Funcs FlattenerCalls = {[](const FT_Vector* to, void* user) {
                                             auto& f = *static_cast<Flattener*>(user);
                                             // FreeType doesn't report the end of a contour, so
                                             // each new one closes the one before. At the first
                                             // call both points are still 0 and nothing is added.
                                             f.LineTo(f.first);
                                             f.first = f.last = f.Point(to);
                                             return 0;
                                         },
                                         [](const FT_Vector* to, void* user) {
                                             auto& f = *static_cast<Flattener*>(user);
                                             f.LineTo(f.Point(to));
                                             return 0;
                                         },
                                         [](const FT_Vector* control, const FT_Vector* to, void* user) {
                                             auto& f = *static_cast<Flattener*>(user);
                                             const Vec2 c = f.Point(control), end = f.Point(to);
                                             // Writes the quadratic curve as the same cubic one,
                                             // whose control points lie two thirds of the way from
                                             // each end to `c`.
                                             f.CurveTo(f.last + (c - f.last) * (2 / 3.0f), end + (c - end) * (2 / 3.0f),
                                                       end);
                                             return 0;
                                         },
                                         [](const FT_Vector* a, const FT_Vector* b, const FT_Vector* to, void* user) {
                                             auto& f = *static_cast<Flattener*>(user);
                                             f.CurveTo(f.Point(a), f.Point(b), f.Point(to));
                                             return 0;
                                         },
                                         0,
                                         0};

// The inner frame runs the other way round, so in the hole the winding is 1 - 1 = 0 and only the
// stroke is filled.
std::vector<FontFace::Segment> BoxOutline() {
    std::vector<FontFace::Segment> segments;
    auto frame = [&](Area a, bool hole) {
        const std::array<Vec2, 4> corners{Vec2{a.x, a.y}, {a.x, a.YMax()}, {a.XMax(), a.YMax()}, {a.XMax(), a.y}};
        for (size_t i = 0; i < 4; ++i) {
            const Vec2 from = corners[i], to = corners[(i + 1) % 4];
            segments.push_back(hole ? FontFace::Segment{to, from} : FontFace::Segment{from, to});
        }
    };
    frame(Box, false);
    frame({Box.x + BoxStroke, Box.y + BoxStroke, Box.width - 2 * BoxStroke, Box.height - 2 * BoxStroke}, true);
    return segments;
}

uint32_t NewId() {
    static std::atomic<uint32_t> last = 0;
    return ++last;
}

}  // namespace

FontFace::FontFace() : id(NewId()) {}

// HarfBuzz holds its own reference to the FreeType face, so FT_Done_Face gives up just the one
// from Read().
FontFace::~FontFace() {
    if (font) hb_font_destroy(font);
    if (face) FT_Done_Face(face);
}

std::shared_ptr<FontFace> FontFace::Open(const std::string& file) {
    std::shared_ptr<FontFace> opened(new FontFace);
    if (opened->Read(file)) return opened;
    LogWarning("[Font] Unreadable font: " + file);
    return nullptr;
}

const std::shared_ptr<FontFace>& FontFace::Boxes() {
    static const std::shared_ptr<FontFace> boxes(new FontFace);
    return boxes;
}

bool FontFace::Read(const std::string& file) {
    if (FT_New_Face(Library(), file.c_str(), 0, &face)) {
        // Keeps the destructor from closing a face that was never opened.
        face = nullptr;
        return false;
    }
    // The face stays set here, and the destructor closes it when Open() drops the object. A zero
    // em size would break the division below.
    if (!FT_IS_SCALABLE(face) || !face->units_per_EM) return false;
    // FreeType unpacks web fonts; HarfBuzz then reads the tables by itself.
    hb_face_t* tables = hb_ft_face_create_referenced(face);
    font = hb_font_create(tables);
    // The font keeps its own reference to the tables.
    hb_face_destroy(tables);
    hb_font_set_scale(font, int(Unit), int(Unit));

    const float em = 1.0f / float(face->units_per_EM);
    metrics.ascent = float(face->ascender) * em;
    // Descenders are negative in the file and positive here. With 1000 units per em, 900, -250 and
    // a height of 1200 give 0.9, 0.25 and a gap of 0.05.
    metrics.descent = -float(face->descender) * em;
    metrics.gap = std::max(0.0f, float(face->height) * em - metrics.ascent - metrics.descent);
    heavy = face->style_flags & FT_STYLE_FLAG_BOLD;
    return true;
}

uint32_t FontFace::GlyphOf(char32_t code) const {
    hb_codepoint_t glyph = 0;
    return font && hb_font_get_nominal_glyph(font, code, &glyph) ? glyph : 0;
}

// Replaces the characters in the buffer by glyphs with positions in 1/Unit em. Ligatures and
// contextual alternates are off, so letters aren't merged by them.
void FontFace::Shape(hb_buffer_t* letters) const {
    if (!font) return ShapeBoxes(letters);
    static const std::array<hb_feature_t, 3> apart = [] {
        std::array<hb_feature_t, 3> features{};
        const char* names[] = {"-liga", "-clig", "-calt"};
        for (size_t i = 0; i < features.size(); ++i) hb_feature_from_string(names[i], -1, &features[i]);
        return features;
    }();
    hb_shape(font, letters, apart.data(), unsigned(apart.size()));
}

void FontFace::ShapeBoxes(hb_buffer_t* letters) const {
    unsigned count = 0;
    hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(letters, &count);
    hb_glyph_position_t* places = hb_buffer_get_glyph_positions(letters, nullptr);
    for (unsigned i = 0; i < count; ++i) {
        // Before shaping, `codepoint` still holds the character; it must be read before the glyph
        // number overwrites it. 0xA0 is the no-break space.
        const bool space = glyphs[i].codepoint <= ' ' || glyphs[i].codepoint == 0xA0;
        glyphs[i].codepoint = space ? 0 : 1;
        places[i] = {};
        places[i].x_advance = int((space ? SpaceAdvance : BoxAdvance) * Unit);
    }
}

Area FontFace::GlyphArea(uint32_t glyph) const {
    if (!font) return glyph ? Box : Area{};
    hb_glyph_extents_t ink{};
    if (!hb_font_get_glyph_extents(font, glyph, &ink)) return {};
    // HarfBuzz measures from the top edge down with a negative height, so the lower edge is the
    // sum: 700 and -900 give -200.
    return {float(ink.x_bearing) / Unit, float(ink.y_bearing + ink.height) / Unit, float(ink.width) / Unit,
            -float(ink.height) / Unit};
}

std::vector<FontFace::Segment> FontFace::Outline(uint32_t glyph) const {
    if (!face) return glyph ? BoxOutline() : std::vector<Segment>{};
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP)) return {};
    Flattener flat;
    flat.scale = 1.0f / float(face->units_per_EM);
    FT_Outline_Decompose(&face->glyph->outline, &FlattenerCalls, &flat);
    // No further contour follows to close the last one.
    flat.LineTo(flat.first);
    return std::move(flat.segments);
}

}  // namespace Vorlane
