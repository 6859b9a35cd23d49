#pragma once
// Turns a text into quads of the glyph atlas. A text is shaped only once; its size, lines and positions are then
// computed from the shaped letters, so trying another size or box is cheap.

#include <string_view>
#include <vector>

#include "engine/ui/FontFace.h"
#include "engine/ui/GlyphAtlas.h"
#include "engine/ui/Label.h"
#include "engine/ui/TextLetters.h"

namespace Vorlane {

class TextLayout {
public:
    TextLayout() = default;
    ~TextLayout();
    TextLayout(const TextLayout&) = delete;

    void SetText(std::string_view text, const TextStyle& style);
    /// The text's size at its full font size; wrapped at `width` when that is above 0.
    Vec2 Preferred(float width) { return BreakEvenly(style.size, width).size; }
    /// Chooses the size, breaks the lines and fills `placed` and `vertices`.
    void Arrange(Area room, Color32 color);

    float Size() const { return size; }
    bool HasSprites() const;
    /// Where a caret stands before that letter, or behind the last one.
    Area Caret(size_t letter) const;

    std::vector<Label::Letter> placed;
    std::vector<UiVertex> vertices;  // four for each visible letter

private:
    static constexpr uint32_t NoGlyph = ~0u;
    struct Shape {
        const std::shared_ptr<FontFace>* face = nullptr;  // null for sprites and invisible characters
        uint32_t glyph = NoGlyph;                         // NoGlyph also for a letter merged into the one before
        float advance = 0, x = 0, y = 0;                  // ems
        Vec2 pen{0};                                      // where it was placed, for the caret
        GlyphAtlas::Cell* cell = nullptr;
        bool mark = false, rightToLeft = false, emboldened = false;
    };
    struct Line {
        size_t first = 0, end = 0;
        float width = 0;    // without the spaces at its end
        float tallest = 0;  // its largest letter's size
        bool cut = false;   // ends with an ellipsis
    };
    struct BreakResult {
        Vec2 size{0};
        bool wordsWhole = true;
    };

    // --- shaping: TextShaping.cpp ---
    void ShapeAll();
    void ChooseFaces();
    void FindDirections();
    void ShapeRun(size_t first, size_t end);
    void ReleaseCells();

    // --- lines ---
    float Width(size_t letter, float textSize) const;
    BreakResult Break(float textSize, float width);
    bool EndsSentence(const Line& line) const;
    BreakResult BreakEvenly(float textSize, float width);
    void AddLine(size_t first, size_t end, float textSize);
    float LineHeight(size_t line) const;
    float LinesHeight() const;
    bool Fits(float textSize, Vec2 room);
    float LargestThatFits(Vec2 room);
    void CutToFit(Vec2 room);
    void EndWithEllipsis(Line& line, float width);

    // --- placing ---
    void PlaceLines(Area room);
    void PlaceLine(const Line& line, int number, float x, float baseline);
    void PlaceLetter(size_t letter, int line, float pen, float baseline);
    void AddGlyph(size_t letter, Vec2 origin, float letterSize);
    void AddSprite(size_t letter, Vec2 origin, float letterSize);
    void AddQuad(Area area, Area uv, const UiVertex& vertex);
    UiVertex VertexFor(size_t letter) const;

    TextStyle style;
    std::shared_ptr<Font> font;
    std::vector<TextLetter> letters;  // the text's own, then the ellipsis if it was needed
    std::vector<Shape> shapes;
    std::vector<Line> lines;
    size_t count = 0;  // the text's own letters
    float size = 0;
    Color32 color;
    Vec2 firstPen{0};
};

}  // namespace Vorlane
