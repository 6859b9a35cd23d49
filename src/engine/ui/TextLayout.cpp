/*
 * Chooses a text size, breaks letters into lines and writes four vertices for each glyph or sprite
 * that shows. Arrange() runs the steps in order: LargestThatFits() finds the size, BreakEvenly()
 * makes the lines, CutToFit() may end them with an ellipsis, and PlaceLines() positions them. The
 * steps share `lines`, which Break() discards and rebuilds, so the last Break() before placing
 * decides. `letters` and `shapes` use the same indices; the text itself takes up the first
 * `count`, and an ellipsis is kept at index `count`.
 */
#include "engine/ui/TextLayout.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"

namespace Vorlane {
namespace {

constexpr float Slack = 0.01f;     // units, for rounding errors
constexpr float SizeStep = 0.25f;  // between two automatic sizes
constexpr float Embolden = 0.14f;  // share of the field's reach

// The excluded codes are the no-break space, the narrow no-break space and the figure space, which
// hold their neighbours together.
bool IsBreakableSpace(char32_t code) {
    if (code < 0x80) return code == ' ';
    return code != 0xA0 && code != 0x202F && code != 0x2007 && IsWhiteSpace(code);
}

// For white space at the end of a line. Unlike IsBreakableSpace() it takes the line feed and makes
// no exception for no-break spaces.
bool IsSpace(char32_t code) {
    return code == '\n' || (code < 0x80 ? code == ' ' : IsWhiteSpace(code));
}

/// Scripts that are written without spaces.
bool BreaksAnywhere(char32_t code) {
    return (code >= 0x2E80 && code <= 0xD7AF) || (code >= 0xF900 && code <= 0xFAFF) ||
           (code >= 0x20000 && code <= 0x3FFFF);
}

/// A line may not end with a single letter and a hyphen, such as "E-".
bool FollowsSingleLetter(const std::vector<TextLetter>& letters, size_t hyphen) {
    // Looks two places back: in "an E-" the hyphen is at 4 and place 2 is the space. A hyphen at 0
    // or 1 has no such place and counts as following a single letter.
    return hyphen < 2 || IsSpace(letters[hyphen - 2].code);
}

bool IsDigit(char32_t code) {
    return code >= '0' && code <= '9';
}

/// No line break inside a number such as "8 000".
bool IsThousandsSeparator(const std::vector<TextLetter>& letters, size_t space) {
    const auto digit = [&](size_t i) { return i < letters.size() && IsDigit(letters[i].code); };
    // Needs exactly three digits after the space: "8 000" stays together, "8 0000" may break. In
    // "8 000 000" both spaces pass. Places beyond the end count as no digit.
    return letters[space].code == ' ' && space > 0 && digit(space - 1) && digit(space + 1) && digit(space + 2) &&
           digit(space + 3) && !digit(space + 4);
}

/// French sets a space before "!", inside « », and so on: no line begins or ends there, nor after the "−" of "− slide".
bool IsTiedToPunctuation(const std::vector<TextLetter>& letters, size_t space) {
    const bool opens =
        space > 0 && std::u32string_view(U"«+−").find(letters[space - 1].code) != std::u32string_view::npos;
    return opens || (space + 1 < letters.size() &&
                     std::u32string_view(U"!?:;»%").find(letters[space + 1].code) != std::u32string_view::npos);
}

// True if a new line may start at i + 1, so a hyphen or space stays on the line that it ends.
// 0x200B, the zero width space, allows a break without showing anything.
bool MayBreakAfter(const std::vector<TextLetter>& letters, size_t i) {
    const char32_t code = letters[i].code;
    if (code == '-') return !FollowsSingleLetter(letters, i);
    if (IsBreakableSpace(code)) return !IsThousandsSeparator(letters, i) && !IsTiedToPunctuation(letters, i);
    return code == 0x200B || BreaksAnywhere(code);
}

// Packs 0..1 into a byte, rounded: 0.5 becomes 128. Values outside are clamped first.
uint8_t Share(float value) {
    return uint8_t(std::lround(Clamp01(value) * 255));
}

}  // namespace

bool TextLayout::HasSprites() const {
    return std::any_of(letters.begin(), letters.end(), [](auto& letter) { return letter.sprite; });
}

// --- lines ---

float TextLayout::Width(size_t i, float textSize) const {
    const Shape& shape = shapes[i];
    if (shape.advance <= 0) return 0;
    // Letter spacing is in hundredths of the text size: 5 at size 40 adds 2 units. Letters without
    // an advance return above and get no spacing either.
    return shape.advance * letters[i].Size(textSize) + style.letterSpacing / 100 * textSize;
}

void TextLayout::AddLine(size_t first, size_t end, float textSize) {
    Line line{first, end};
    float pen = 0;
    for (size_t i = first; i < end; ++i) {
        pen += Width(i, textSize);
        // Ends at the last letter that isn't a space and leaves out the spacing behind it, so that
        // trailing spaces don't shift centred or right-aligned lines.
        if (!IsSpace(letters[i].code)) line.width = pen - style.letterSpacing / 100 * textSize;
        line.tallest = std::max(line.tallest, letters[i].Size(textSize));
    }
    // A line without letters still needs a height.
    if (line.tallest == 0) line.tallest = textSize;
    lines.push_back(line);
}

TextLayout::BreakResult TextLayout::Break(float textSize, float width) {
    lines.clear();
    BreakResult result;
    size_t start = 0;       // of the current line
    // Isn't reset for a new line: a value not beyond `start` means that the current line has no
    // place to break yet.
    size_t afterBreak = 0;  // where the next line may start
    float pen = 0;
    for (size_t i = 0; i < count; ++i) {
        const char32_t code = letters[i].code;
        if (code == '\n') {
            // The line feed belongs to the line that it ends.
            AddLine(start, i + 1, textSize);
            start = i + 1;
            pen = 0;
            continue;
        }
        const float advance = Width(i, textSize);
        // A width of 0 turns wrapping off. `i > start` leaves at least one letter on each line,
        // however narrow the room is, and spaces may hang over the edge.
        if (width > 0 && advance > 0 && i > start && !IsSpace(code) && pen + advance > width + Slack) {
            result.wordsWhole &= afterBreak > start;
            // Without a place to break, the word itself is split before letter i, and wordsWhole
            // reports it.
            const size_t end = afterBreak > start ? afterBreak : i;
            AddLine(start, end, textSize);
            start = end;
            pen = 0;
            // Letters between the break and i move down to the new line. If "big house" gets too
            // wide at the "u", the line keeps "big " and the pen starts behind "ho".
            for (size_t moved = start; moved < i; ++moved) pen += Width(moved, textSize);
        }
        pen += advance;
        if (MayBreakAfter(letters, i)) afterBreak = i + 1;
    }
    // Also adds a line for an empty text or after a final line feed, so `lines` has at least one
    // entry, which Arrange() relies on.
    AddLine(start, count, textSize);
    for (const Line& line : lines) result.size.x = std::max(result.size.x, line.width);
    result.size.y = LinesHeight();
    return result;
}

bool TextLayout::EndsSentence(const Line& line) const {
    size_t end = line.end;
    while (end > line.first && IsSpace(letters[end - 1].code)) --end;
    return end > line.first && std::u32string_view(U".:!?").find(letters[end - 1].code) != std::u32string_view::npos;
}

/// Breaks no more often than Break(), but into lines of similar length, so that no word stands alone on the last one.
TextLayout::BreakResult TextLayout::BreakEvenly(float textSize, float width) {
    const BreakResult full = Break(textSize, width);
    const size_t needed = lines.size();
    // A text that may be cut needs its full lines.
    if (width <= 0 || needed < 2 || needed > 4 || !full.wordsWhole || style.overflow == Overflow::Ellipsis) return full;
    // Breaks that already fall at the ends of sentences are better than even ones, so they stay.
    if (std::all_of(lines.begin(), lines.end() - 1, [this](const Line& line) { return EndsSentence(line); }))
        return full;
    // Halves the range until it is within one unit of the narrowest width that keeps the number of
    // lines and splits no word. `enough` meets both conditions throughout, as the full width did.
    float tooNarrow = 0, enough = width;
    while (enough - tooNarrow > 1) {
        const float middle = (tooNarrow + enough) / 2;
        const bool same = Break(textSize, middle).wordsWhole && lines.size() == needed;
        (same ? enough : tooNarrow) = middle;
    }
    // Breaks once more, because `lines` holds the last width tried, which may have been too
    // narrow.
    return Break(textSize, enough);
}

float TextLayout::LineHeight(size_t line) const {
    const FontFace::Metrics& metrics = font->Face().metrics;
    // The gap belongs above a line, so the first line has none. The largest letter decides the
    // height of the whole line.
    return (metrics.ascent + metrics.descent + (line > 0 ? metrics.gap : 0)) * lines[line].tallest;
}

float TextLayout::LinesHeight() const {
    float height = 0;
    for (size_t i = 0; i < lines.size(); ++i) height += LineHeight(i);
    return height;
}

// --- size ---

bool TextLayout::Fits(float textSize, Vec2 room) {
    const BreakResult broken = Break(textSize, style.wrap ? room.x : 0);
    // Without wordsWhole, a size at which a long word is split could pass as fitting.
    return broken.wordsWhole && broken.size.x <= room.x + Slack && broken.size.y <= room.y + Slack;
}

float TextLayout::LargestThatFits(Vec2 room) {
    if (style.smallest <= 0 || style.smallest >= style.size || Fits(style.size, room)) return style.size;
    // Searches in whole steps: from 10 to 20 there are 40. The full size has just failed, so
    // `tooLarge` starts there. Step 0 isn't tried: the smallest size is returned even if the text
    // doesn't fit.
    int fitting = 0, tooLarge = int(std::ceil((style.size - style.smallest) / SizeStep));
    while (tooLarge - fitting > 1) {
        const int middle = (fitting + tooLarge) / 2;
        if (Fits(style.smallest + float(middle) * SizeStep, room))
            fitting = middle;
        else
            tooLarge = middle;
    }
    return style.smallest + float(fitting) * SizeStep;
}

void TextLayout::CutToFit(Vec2 room) {
    float height = 0;
    for (size_t i = 0; i < lines.size(); ++i) {
        height += LineHeight(i);
        const bool last = i + 1 == lines.size();
        const bool nextFits = !last && height + LineHeight(i + 1) <= room.y + Slack;
        // A line stays as it is if it is narrow enough and either the last or followed by one that
        // still has room. The first that isn't takes the ellipsis, and the lines after it are
        // dropped. The first line stays even if it is too high.
        if (lines[i].width <= room.x + Slack && (last || nextFits)) continue;
        lines.resize(i + 1);
        return EndWithEllipsis(lines[i], room.x);
    }
}

void TextLayout::EndWithEllipsis(Line& line, float width) {
    // Appended once and kept: on a later call `shapes` is already longer than `count`. `count`
    // itself doesn't grow, so Break() doesn't see the ellipsis as text.
    if (shapes.size() == count) {
        letters.push_back({.code = U'…'});
        shapes.emplace_back().face = &font->FaceFor(U'…', style.bold);
        shapes.back().emboldened = style.bold && !(*shapes.back().face)->heavy;
        ShapeRun(count, count + 1);
    }
    const float dots = Width(count, size);
    float pen = 0;
    size_t end = line.first;
    // Measures the line again from its start and keeps room for the dots. If not even they fit,
    // the line consists of the dots alone.
    while (end < line.end && letters[end].code != '\n' && pen + Width(end, size) + dots <= width + Slack)
        pen += Width(end++, size);
    while (end > line.first && IsSpace(letters[end - 1].code)) pen -= Width(--end, size);
    line.end = end;
    line.cut = true;
    line.width = pen + dots;
}

// --- placing ---

void TextLayout::Arrange(Area room, Color32 textColor) {
    color = textColor;
    // Has to be set before cutting and placing, which measure the letters with `size`.
    size = LargestThatFits(room.Size());
    // At least 1, because Break() takes a width of 0 as no wrapping.
    BreakEvenly(size, style.wrap ? std::max(room.width, 1.0f) : 0);
    if (style.overflow == Overflow::Ellipsis) CutToFit(room.Size());
    // Has entries only up to the end of the last line, plus one for the ellipsis; letters that
    // were cut off get none.
    placed.assign(lines.back().end + (lines.back().cut ? 1 : 0), {});
    vertices.clear();
    PlaceLines(room);
}

void TextLayout::PlaceLines(Area room) {
    const FontFace::Metrics& metrics = font->Face().metrics;
    // Negative if the text is higher than the room; in the middle it then sticks out equally above
    // and below.
    const float spare = room.height - LinesHeight();
    float top = room.YMax();
    if (style.vertical == VerticalAlign::Bottom)
        top -= spare;
    else if (style.vertical == VerticalAlign::Middle)
        top -= spare / 2;
    for (size_t i = 0; i < lines.size(); ++i) {
        const Line& line = lines[i];
        top -= LineHeight(i);
        // `top` has already moved down to the lower edge of this line, and the baseline lies above
        // it by the descent.
        const float baseline = top + metrics.descent * line.tallest;
        const float share = style.align == Align::Left ? 0 : style.align == Align::Right ? 1 : 0.5f;
        const float x = room.x + (room.width - line.width) * share;
        if (i == 0) firstPen = {x, baseline};
        PlaceLine(line, int(i), x, baseline);
    }
}

void TextLayout::PlaceLine(const Line& line, int number, float x, float baseline) {
    float pen = x;
    auto place = [&](size_t i) {
        PlaceLetter(i, number, pen, baseline);
        pen += Width(i, size);
    };
    for (size_t i = line.first; i < line.end;) {
        size_t end = i;
        while (end < line.end && shapes[end].rightToLeft) ++end;
        if (end == i) {
            place(i++);
            continue;
        }
        // The pen only moves to the right, so a run of right-to-left letters is placed last letter
        // first: a b X Y Z c is placed as a b Z Y X c.
        for (size_t back = end; back-- > i;) place(back);
        i = end;
    }
    if (line.cut) place(count);
}

void TextLayout::PlaceLetter(size_t i, int line, float pen, float baseline) {
    shapes[i].pen = {pen, baseline};
    // The ellipsis has index `count`, which may lie far beyond the end of a shortened `placed`.
    Label::Letter& letter = placed[std::min(i, placed.size() - 1)];  // the ellipsis takes the last place
    letter = {letters[i].code, false, int(vertices.size()), line};
    const size_t before = vertices.size();
    if (letters[i].sprite)
        AddSprite(i, {pen, baseline}, letters[i].Size(size));
    else if (shapes[i].glyph != NoGlyph)
        AddGlyph(i, {pen, baseline}, letters[i].Size(size));
    // Stays false if no quad was added, as for a letter without a glyph or a cell.
    letter.visible = vertices.size() > before;
}

UiVertex TextLayout::VertexFor(size_t i) const {
    const TextLetter& letter = letters[i];
    UiVertex vertex;
    vertex.color = letter.tinted ? letter.tint : color;
    // Multiplies both alphas, so a tinted letter fades along with the text: an opaque tint in a
    // text with alpha 128 gets 128.
    if (letter.tinted) vertex.color.a = uint8_t(letter.tint.a * color.a / 255);
    // Sprites keep the default paint and get neither outline nor boldness.
    if (letter.sprite) return vertex;
    vertex.paint = LetterPaint;
    vertex.outline = style.outlineColor;
    vertex.outlineWidth = Share(style.outline);
    vertex.dilate = Share(style.dilate + (shapes[i].emboldened ? Embolden : 0));
    return vertex;
}

void TextLayout::AddGlyph(size_t i, Vec2 origin, float letterSize) {
    Shape& shape = shapes[i];
    // Asks for a cell only while the shape has none. If that fails, the letter is left out and the
    // next Arrange() tries again.
    if (!shape.cell) shape.cell = GlyphAtlas::Acquire(*shape.face, shape.glyph);
    if (!shape.cell) return;
    const GlyphAtlas::Cell& cell = *shape.cell;
    const UiVertex vertex = VertexFor(i);

    // Draws only as much of the cell as the outline and the soft edge need, to save pixels.
    constexpr float reach = GlyphAtlas::Reach;
    const float grown = float(vertex.outlineWidth + vertex.dilate) / 255 * reach;
    // Em / letterSize is the number of texels per unit, so small text needs a wider edge: at half
    // of Em it is 2 texels, within the limit of `reach`.
    const float softEdge = std::clamp(GlyphAtlas::Em / std::max(letterSize, 1.0f), 1.0f, reach);
    const float inset = std::max(0.0f, reach - grown - softEdge);

    const float scale = letterSize / GlyphAtlas::Em;
    origin += Vec2(shape.x, shape.y) * letterSize;
    const Area texels{float(cell.x) + inset, float(cell.y) + inset, float(cell.width) - 2 * inset,
                      float(cell.height) - 2 * inset};
    // Trims the quad by the same inset as the texels, so the glyph keeps its size and place.
    AddQuad({origin.x + (float(cell.left) + inset) * scale, origin.y + (float(cell.bottom) + inset) * scale,
             texels.width * scale, texels.height * scale},
            texels, vertex);
}

void TextLayout::AddSprite(size_t i, Vec2 origin, float letterSize) {
    const FontFace::Metrics& metrics = font->Face().metrics;
    // The sprite fills the height from descent to ascent, so it stands in the line like a letter.
    const Area area{origin.x, origin.y - metrics.descent * letterSize, shapes[i].advance * letterSize,
                    (metrics.ascent + metrics.descent) * letterSize};
    AddQuad(area, letters[i].sprite->uv, VertexFor(i));
}

void TextLayout::AddQuad(Area area, Area uv, const UiVertex& vertex) {
    UiVertex corners[4] = {vertex, vertex, vertex, vertex};
    // Runs from the lower left corner over the upper ones to the lower right, the same order as
    // Rect::Corners().
    corners[0].position = {area.x, area.y}, corners[0].uv = {uv.x, uv.y};
    corners[1].position = {area.x, area.YMax()}, corners[1].uv = {uv.x, uv.YMax()};
    corners[2].position = {area.XMax(), area.YMax()}, corners[2].uv = {uv.XMax(), uv.YMax()};
    corners[3].position = {area.XMax(), area.y}, corners[3].uv = {uv.XMax(), uv.y};
    vertices.insert(vertices.end(), corners, corners + 4);
}

Area TextLayout::Caret(size_t letter) const {
    const FontFace::Metrics& metrics = font->Face().metrics;
    const float height = (metrics.ascent + metrics.descent) * size;
    Vec2 pen = firstPen;
    if (count) {
        const size_t i = std::min(letter, count - 1);
        // An index at or beyond the end puts the caret behind the last letter. An empty text has
        // no shape to ask and uses `firstPen`, so Arrange() has to run first in both cases.
        pen = shapes[i].pen + Vec2(letter >= count ? Width(i, size) : 0, 0);
    }
    return {pen.x, pen.y - metrics.descent * size, 0, height};
}

}  // namespace Vorlane
