/*
 * Turns the letters of a text into glyphs with HarfBuzz, measured in ems so that the result serves
 * every font size. SetText() reads the letters and ShapeAll() fills one Shape for each, at the
 * same index. First every letter gets a face and a direction, then each stretch that shares both
 * is shaped as one run. Letters without a face, such as sprites and line breaks, separate the runs
 * and keep NoGlyph.
 */
#include <hb.h>

#include "base/Text.h"
#include "engine/ui/TextLayout.h"

namespace Vorlane {
namespace {

constexpr int MostMarksALetter = 4;  // further accents on a letter are dropped: they could cover the screen
constexpr float EmboldenedAdvance = 0.02f;

bool Between(char32_t code, char32_t low, char32_t high) {
    return code >= low && code <= high;
}

/// Control characters: joiners, direction marks, variation selectors.
bool IsInvisible(char32_t code) {
    // Settles Latin text early: only the control characters on both sides of the printable ASCII
    // range count here.
    if (code < 0xA0) return code < 0x20 || code >= 0x7F;
    return code == 0xAD || code == 0x61C || Between(code, 0x200B, 0x200F) || Between(code, 0x202A, 0x202E) ||
           Between(code, 0x2060, 0x206F) || Between(code, 0xFE00, 0xFE0F) || code == 0xFEFF ||
           Between(code, 0xE0000, 0xE0FFF);
}

bool IsMark(char32_t code) {
    return code >= 0x300 && IsNonSpacingMark(code);
}

bool IsRightToLeft(char32_t code) {
    return Between(code, 0x590, 0x8FF) || Between(code, 0xFB1D, 0xFDFF) || Between(code, 0xFE70, 0xFEFC) ||
           Between(code, 0x10800, 0x10FFF) || Between(code, 0x1E800, 0x1EFFF);
}

/// Takes the direction of the letters around it.
bool IsNeutral(char32_t code) {
    // A line break isn't neutral, so the direction of one line doesn't reach into the next.
    return code != '\n' && !IsLetter(code) && !IsDigit(code);
}

/// None of our fonts has the small ⓘ.
char32_t Drawn(char32_t code) {
    return code == U'ⓘ' ? U'Ⓘ' : code;
}

hb_buffer_t* Buffer() {
    // Shared by all layouts, so one run must be finished with it before the next begins;
    // ShapeRun() clears it first.
    static hb_buffer_t* buffer = hb_buffer_create();
    return buffer;
}

}  // namespace

TextLayout::~TextLayout() {
    ReleaseCells();
}

void TextLayout::ReleaseCells() {
    // The shapes hold the cells, so these must be given back before the shapes are cleared.
    for (Shape& shape : shapes) GlyphAtlas::Release(shape.cell);
    shapes.clear();
}

void TextLayout::SetText(std::string_view text, const TextStyle& newStyle) {
    style = newStyle;
    font = style.font ? style.font : Font::Default();
    ReadLetters(text, style.tags, letters);
    count = letters.size();
    // Leaves `shapes` empty, so that the resize in ShapeAll() creates fresh ones instead of
    // keeping old faces and glyphs.
    ReleaseCells();
    ShapeAll();
}

void TextLayout::ShapeAll() {
    shapes.resize(letters.size());
    ChooseFaces();
    FindDirections();
    for (size_t first = 0; first < letters.size();) {
        size_t end = first + 1;
        while (end < letters.size() && shapes[end].face == shapes[first].face &&
               shapes[end].rightToLeft == shapes[first].rightToLeft)
            ++end;
        if (shapes[first].face) ShapeRun(first, end);
        first = end;
    }
}

void TextLayout::ChooseFaces() {
    int marks = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        const TextLetter& letter = letters[i];
        Shape& shape = shapes[i];
        if (letter.sprite) {
            const auto& metrics = font->Face().metrics;
            // As tall as a line of the font: with an ascent of 0.9, a descent of 0.3 and an aspect
            // of 1.5, the sprite is 1.8 ems wide.
            shape.advance = letter.sprite->aspect * (metrics.ascent + metrics.descent);
            continue;
        }
        // Skips the counting below, so an invisible character between accents doesn't restart
        // `marks`.
        if (letter.code == '\n' || IsInvisible(letter.code)) continue;
        const bool bold = style.bold || letter.bold;
        shape.mark = IsMark(letter.code);
        marks = shape.mark ? marks + 1 : 0;
        if (marks > MostMarksALetter) continue;
        const auto* before = i ? shapes[i - 1].face : nullptr;
        // A mark prefers the face of the letter before it. In another face it would land in
        // another run, where HarfBuzz couldn't place it on its letter.
        shape.face =
            shape.mark && before && (*before)->Has(letter.code) ? before : &font->FaceFor(Drawn(letter.code), bold);
        shape.emboldened = bold && !(*shape.face)->heavy;
    }
}

void TextLayout::FindDirections() {
    for (size_t i = 0; i < letters.size(); ++i) shapes[i].rightToLeft = IsRightToLeft(letters[i].code);
    bool before = false;
    for (size_t i = 0; i < letters.size();) {
        size_t end = i;
        while (end < letters.size() && !shapes[end].rightToLeft && IsNeutral(letters[end].code)) ++end;
        const bool after = end < letters.size() && shapes[end].rightToLeft;
        // Neutral letters turn right-to-left only between two right-to-left letters: a space
        // between two Hebrew words does, one between a Hebrew and a Latin word doesn't. A mark
        // needs only the side before it, so that it stays in the run of its letter.
        for (; i < end; ++i) shapes[i].rightToLeft = before && (after || shapes[i].mark);
        if (i < letters.size()) before = shapes[i++].rightToLeft;
    }
}

void TextLayout::ShapeRun(size_t first, size_t end) {
    hb_buffer_t* buffer = Buffer();
    hb_buffer_clear_contents(buffer);
    hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
    // The cluster is the letter's index, which leads from the glyphs back to the letters below.
    for (size_t i = first; i < end; ++i) hb_buffer_add(buffer, Drawn(letters[i].code), unsigned(i));
    hb_buffer_set_direction(buffer, shapes[first].rightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    // Not the device's language, so that a text looks the same everywhere.
    static const hb_language_t language = hb_language_from_string("en", -1);
    hb_buffer_set_language(buffer, language);
    // Fills in only what is still unset, here the script, so direction and language have to be set
    // before.
    hb_buffer_guess_segment_properties(buffer);
    (*shapes[first].face)->Shape(buffer);

    unsigned glyphCount = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &glyphCount);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
    // Letters that were merged share a cluster. Its glyphs go to its letters in order; letters left over show nothing.
    const bool backwards = shapes[first].rightToLeft;
    // `end` is no letter of this run, so the first glyph always starts a new cluster. If letters 4
    // and 5 merge into one glyph, it goes to 4 and 5 keeps NoGlyph; if cluster 4 has two glyphs,
    // they go to 4 and 5.
    size_t cluster = end, next = end;
    for (unsigned n = 0; n < glyphCount; ++n) {
        // HarfBuzz returns right-to-left glyphs from left to right as drawn, so they are walked
        // from the back to follow the text.
        const unsigned i = backwards ? glyphCount - 1 - n : n;
        next = glyphs[i].cluster == cluster ? next + 1 : glyphs[i].cluster;
        cluster = glyphs[i].cluster;
        // A cluster can have more glyphs than there are letters left in the run; the surplus is
        // dropped.
        if (next >= end) continue;
        Shape& shape = shapes[next];
        // After shaping, `codepoint` holds the glyph's index in the face, no longer a character.
        shape.glyph = glyphs[i].codepoint;
        shape.advance = float(places[i].x_advance) / FontFace::Unit;
        // Marks without an advance stay at 0, or they would push the next letter away.
        if (shape.emboldened && shape.advance > 0) shape.advance += EmboldenedAdvance;
        shape.x = float(places[i].x_offset) / FontFace::Unit;
        shape.y = float(places[i].y_offset) / FontFace::Unit;
    }
}

}  // namespace Vorlane
