/*
 * Checks text from layout down to the glyph images. Most tests write a label into a box of known
 * size and read back its letters, lines, vertices or drawn size, without rendering anything.
 * Reading these brings the layout up to date, so a test may change text, style or box and ask at
 * once. The last tests use the glyph atlas and the distance fields directly, without a label.
 */
#include <algorithm>
#include <cmath>
#include <set>

#include "../match/AllocationCount.h"
#include "UiFixture.h"
#include "base/Text.h"
#include "engine/ui/DistanceField.h"
#include "engine/ui/GlyphAtlas.h"
#include "engine/ui/InlineSprites.h"

namespace Vorlane {
namespace {

class Texts : public UiTest {
protected:
    // Each call makes a new label in its own centred box and leaves earlier ones on the canvas, so
    // two labels can be compared side by side.
    Label& Write(std::string text, Vec2 size, TextStyle style = {}) {
        auto& label = Ui::Group(*canvas.Get<Rect>(), "Texte", At(Anchor::Centre, size)).AddSibling<Label>();
        label.SetStyle(std::move(style));
        label.SetText(std::move(text));
        return label;
    }
    // Joins the letters after layout, so tags that were obeyed are missing, a sprite counts as
    // U+FFFC, and dots added for lack of room are included.
    static std::string Shown(Label& label) {
        std::u32string letters;
        for (const Label::Letter& letter : label.Letters()) letters += letter.code;
        return Utf8(letters);
    }
    static std::vector<std::string> Lines(Label& label) {
        std::vector<std::string> lines;
        for (const Label::Letter& letter : label.Letters()) {
            // Relies on letters coming in line order, as a smaller line number would cut off lines
            // already collected. Spaces and line breaks stay at the end of the line they close.
            lines.resize(size_t(letter.line) + 1);
            lines.back() += Utf8(letter.code);
        }
        return lines;
    }
    /// The box around all quads.
    static Area Ink(Label& label) {
        // The corners start far outside in the wrong direction, so the first vertex replaces both.
        Vec2 low(1e9f), high(-1e9f);
        for (const UiVertex& v : label.Vertices()) low = glm::min(low, v.position), high = glm::max(high, v.position);
        return {low.x, low.y, high.x - low.x, high.y - low.y};
    }
};

TEST_F(Texts, TakeTheLargestSizeThatFits) {
    struct Case {
        const char* text;
        Vec2 box;
        bool wrap;
        float smallest, size;
    };
    for (const Case& c : {Case{"PASSER", {200, 60}, false, 12, 80}, Case{"Une pièce de plus", {180, 60}, false, 8, 60},
                          Case{"Une passe, un bonus, un but.", {300, 130}, true, 10, 90},
                          Case{"Extraordinairement", {150, 400}, true, 6, 60}}) {
        Label& label = Write(c.text, c.box, {.size = c.size, .smallest = c.smallest, .wrap = c.wrap});
        const float chosen = label.DrawnSize();
        // Asks a second label with a fixed size, independently of the search that chose the size.
        // A wrapped text is measured at the width of its box, any other on one line.
        auto fits = [&](float size) {
            Label& fixed = Write(c.text, c.box, {.size = size, .wrap = c.wrap});
            const Vec2 needs = fixed.PreferredSize(c.wrap ? c.box.x : 0);
            return needs.x <= c.box.x && needs.y <= c.box.y;
        };
        EXPECT_GT(chosen, c.smallest) << c.text;
        EXPECT_LT(chosen, c.size) << c.text;
        // Pins the choice from both sides: slightly smaller must fit and half a unit larger must
        // not.
        EXPECT_TRUE(fits(chosen - 0.1f)) << c.text;
        const bool oneWord = std::string(c.text).find(' ') == std::string::npos;
        // Extraordinairement, the one wrapped text without a space, is exempt from the upper
        // bound.
        EXPECT_TRUE((c.wrap && oneWord) || !fits(chosen + 0.5f)) << c.text;
        EXPECT_EQ(Shown(label), c.text);
    }
    // The two ends of the range: a text with room to spare keeps its full size, and one that can't
    // fit stops at the smallest size and sticks out.
    EXPECT_EQ(Write("ok", {500, 100}, {.size = 40, .smallest = 10}).DrawnSize(), 40);
    EXPECT_EQ(Write("Beaucoup trop long", {20, 100}, {.size = 40, .smallest = 10}).DrawnSize(), 10);
}

TEST_F(Texts, FollowTheirBox) {
    Label& label = Write("Automatique", {400, 100}, {.size = 60, .smallest = 10});
    const float wide = label.DrawnSize();
    label.GetRect().SetSize({150, 100});
    EXPECT_LT(label.DrawnSize(), wide);
    label.GetRect().SetSize({400, 100});
    // Exactly equal, since the size must depend on the present box and not on the ones before.
    EXPECT_EQ(label.DrawnSize(), wide);
}

TEST_F(Texts, BreakWhereALanguageAllows) {
    using Lines = std::vector<std::string>;
    // With this overflow, lines are filled as far as they go instead of being evened out, so the
    // breaks below follow from the width alone.
    const TextStyle wrapped{.size = 20, .wrap = true, .overflow = Overflow::Ellipsis};  // full lines
    const float room = 105;
    EXPECT_EQ(Texts::Lines(Write("un deux trois quatre", {room, 200}, wrapped)),
              (Lines{"un deux ", "trois ", "quatre"}));
    // An empty line still has its line break as a letter, and so shows up as a line of its own.
    EXPECT_EQ(Texts::Lines(Write("un\n\ndeux", {room, 200}, wrapped)), (Lines{"un\n", "\n", "deux"}));
    EXPECT_EQ(Texts::Lines(Write("arrière-garde", {room, 200}, wrapped)), (Lines{"arrière-", "garde"}));
    // No line break inside a number or before its unit; a plain thin space may break.
    for (const std::string tied : {"\u00A0", "\u202F", " "})
        EXPECT_EQ(Texts::Lines(Write("total 12" + tied + "200 90 fois", {room, 200}, wrapped)),
                  (Lines{"total ", "12" + tied + "200 90 ", "fois"}));
    EXPECT_EQ(Texts::Lines(Write("bonjour\u2009bonjour", {room, 200}, wrapped)), (Lines{"bonjour\u2009", "bonjour"}));
    // French punctuation stays with its word, even if only the punctuation doesn't fit.
    const float word = Write("encore un but", {900, 200}, wrapped).PreferredSize().x + 1;
    EXPECT_EQ(Texts::Lines(Write("encore un but !", {word, 200}, wrapped)), (Lines{"encore un ", "but !"}));
    EXPECT_EQ(Texts::Lines(Write("touche « oui »", {room, 200}, wrapped)), (Lines{"touche ", "« oui »"}));
    EXPECT_EQ(Texts::Lines(Write("+ tir, − rapidité", {room, 200}, wrapped)), (Lines{"+ tir, ", "− rapidité"}));
    // Without wrapping the text stays on one line, even though it is wider than the box.
    EXPECT_EQ(Texts::Lines(Write("un deux trois quatre", {room, 200})).size(), 1u);
}

TEST_F(Texts, HaveLinesOfSimilarLengthUnlessASentenceEndsThere) {
    using Lines = std::vector<std::string>;
    const std::string text = "un deux trois quatre cinq six";
    // One unit too narrow for the whole text, so two lines are needed and either of them has room
    // to spare.
    const float room = Write(text, {900, 200}, {.size = 20}).PreferredSize().x - 1;
    Label& label = Write(text, {room, 200}, {.size = 20, .wrap = true});
    EXPECT_EQ(Texts::Lines(label), (Lines{"un deux trois ", "quatre cinq six"}));
    // The preferred width is that of the widest line, not the width offered.
    EXPECT_LT(label.PreferredSize(room).x, 0.7f * room) << "for plates that fit their text";
    // The full stop outweighs even lengths: a long first line and a single word below it are kept.
    EXPECT_EQ(Texts::Lines(Write("un deux trois quatre cinq. septembre", {room, 200}, {.size = 20, .wrap = true})),
              (Lines{"un deux trois quatre cinq. ", "septembre"}));
    EXPECT_EQ(Texts::Lines(Write(text, {room, 200}, {.size = 20, .wrap = true, .overflow = Overflow::Ellipsis})),
              (Lines{"un deux trois quatre cinq ", "six"}));
}

TEST_F(Texts, EndWithDotsInsideTheirBox) {
    struct Case {
        Vec2 box;
        bool wrap;
        size_t lines;
    };
    for (const Case& c : {Case{{160, 40}, false, 1}, Case{{220, 60}, true, 2}}) {
        Label& label = Write("Un nom que personne ne peut retenir en entier, vraiment", c.box,
                             {.size = 24, .wrap = c.wrap, .overflow = Overflow::Ellipsis});
        EXPECT_TRUE(Shown(label).ends_with("…")) << Shown(label);
        EXPECT_EQ(Lines(label).size(), c.lines);
        // The quads reach a little beyond the visible letters, hence the four units.
        EXPECT_LE(Ink(label).width, c.box.x + 4);
    }
    EXPECT_EQ(Shown(Write("Court", {160, 40}, {.size = 24, .overflow = Overflow::Ellipsis})), "Court");
}

TEST_F(Texts, StandWhereTheyAreAligned) {
    // The box is centred on the canvas, so it runs from -200 to 200 across and from -50 to 50
    // upwards.
    const Area box{-200, -50, 400, 100};
    auto ink = [&](Align align, VerticalAlign vertical) {
        return Ink(Write("HHH", box.Size(), {.size = 40, .align = align, .vertical = vertical}));
    };
    EXPECT_NEAR(ink(Align::Left, VerticalAlign::Top).x, box.x, 4);
    EXPECT_NEAR(ink(Align::Right, VerticalAlign::Top).XMax(), box.XMax(), 4);
    EXPECT_NEAR(ink(Align::Centre, VerticalAlign::Top).Centre().x, 0, 0.6f);
    // The y axis points up: text at the top has the larger y.
    EXPECT_GT(ink(Align::Left, VerticalAlign::Top).y, ink(Align::Left, VerticalAlign::Middle).y + 20);
    EXPECT_LT(ink(Align::Left, VerticalAlign::Bottom).y, ink(Align::Left, VerticalAlign::Middle).y - 20);
}

TEST_F(Texts, ObeyOnlyTagsTheyKnowAndOnlyWhenAsked) {
    Image32 coin(64, 32, {255, 200, 0, 255});
    ASSERT_TRUE(InlineSprites::Add("test_coin", coin));
    // Each pair holds what is written and what should appear. Whatever can't be obeyed stays
    // readable as plain text: an unknown tag or sprite, a colour of two digits, a size of zero or
    // nan, and a closing tag that nothing opened.
    for (auto [written, shown] : {std::pair{"<color=#9BC75A>vert</color> clair", "vert clair"},
                                  {"<b>gras</b> <size=70%>petit</size> <size=21>fixe</size>", "gras petit fixe"},
                                  {"5 <sprite name=\"test_coin\">", "5 \uFFFC"},
                                  {"5 <sprite=\"CurrencyIcons\" name=\"test_coin\" tint=0>", "5 \uFFFC"},
                                  {"<sprite name=\"../secret\">", "<sprite name=\"../secret\">"},
                                  {"<i>rien</i> a < b > c <", "<i>rien</i> a < b > c <"},
                                  {"<color=#12>x</b></color>", "<color=#12>x</b></color>"},
                                  {"<size=0>x <size=nan>", "<size=0>x <size=nan>"}}) {
        EXPECT_EQ(Shown(Write(written, {900, 60}, {.tags = true})), shown);
        // Without the tags option even valid tags are ordinary letters.
        EXPECT_EQ(Shown(Write(written, {900, 60})), written);
    }

    Label& label = Write("a<color=#102030>b</color><size=200%>a</size>", {900, 200}, {.tags = true});
    const auto letters = label.Letters();
    const auto vertices = label.Vertices();
    // The first two vertices of a quad lie on its left edge, bottom then top, so their difference
    // is its height.
    auto height = [&](int letter) {
        const UiVertex* quad = &vertices[size_t(letters[size_t(letter)].first)];
        return quad[1].position.y - quad[0].position.y;
    };
    EXPECT_EQ(vertices[size_t(letters[1].first)].color, (Color32{0x10, 0x20, 0x30, 255}));
    // The closing tag brings back the colour of the style, here white.
    EXPECT_EQ(vertices[size_t(letters[2].first)].color, (Color32{255, 255, 255, 255}));
    // Letters 0 and 2 are both an a, so their quads differ by nothing but the 200%. The tolerance
    // is for the margin around the glyph.
    EXPECT_NEAR(height(2) / height(0), 2, 0.2f);
}

TEST_F(Texts, GiveEveryLetterToAnimators) {
    Label& label = Write("A\nb c", {400, 200});
    const auto letters = label.Letters();
    ASSERT_EQ(letters.size(), 5u);
    // Spaces and line breaks keep their place among the letters but are not visible, so an index
    // into the text matches an index here. The line break still counts to the line it ends.
    for (auto [index, visible, line] :
         {std::tuple{0, true, 0}, {1, false, 0}, {2, true, 1}, {3, false, 1}, {4, true, 1}}) {
        EXPECT_EQ(letters[size_t(index)].visible, visible) << index;
        EXPECT_EQ(letters[size_t(index)].line, line) << index;
    }
    // Animators may rely on this order of corners: bottom left, top left, top right, bottom right.
    UiVertex* quad = &label.Vertices()[size_t(letters[4].first)];
    EXPECT_TRUE(quad[0].position.x == quad[1].position.x && quad[0].position.y < quad[1].position.y);
    EXPECT_TRUE(quad[2].position.x == quad[3].position.x && quad[2].position.y > quad[3].position.y);
    EXPECT_LT(quad[0].position.x, quad[3].position.x);

    quad[0].position.x = -123;
    label.VerticesChanged();
    Frames(2);
    // A change made by an animator lasts over frames, until a new text lays the label out again.
    EXPECT_EQ(label.Vertices()[size_t(letters[4].first)].position.x, -123);
    label.SetText("A\nb d");
    EXPECT_NE(label.Vertices()[size_t(label.Letters()[4].first)].position.x, -123);
}

TEST_F(Texts, GrowTheirQuadsWithTheOutline) {
    const float plain = Ink(Write("O", {200, 200}, {.size = 72})).width;
    const float outlined = Ink(Write("O", {200, 200}, {.size = 72, .outline = 0.5f})).width;
    EXPECT_NEAR(outlined - plain, GlyphAtlas::Reach, 0.5f);  // half the reach on each side, at one texel per unit
}

TEST_F(Texts, CountDownWithoutAllocating) {
    Label& clock = Write("00:00", {200, 60}, {.size = 40, .smallest = 20});
    auto run = [&] {
        for (int i = 0; i < 200; ++i) {
            // Builds the text without a stream or a format call, so that the test itself doesn't
            // allocate: 123 gives "12:3". It is short enough for a std::string to hold without the
            // heap.
            const char digits[] = {char('0' + i / 100), char('0' + i / 10 % 10), ':', char('0' + i % 10), 0};
            clock.SetText(digits);
            // Asks for the result, so that the layout is part of what is measured.
            clock.Vertices();
        }
    };
    // The first run may allocate for glyphs and buffers. The second shows the same texts and must
    // manage with what is there.
    run();
    const size_t before = AllocationCount();
    run();
    EXPECT_EQ(AllocationCount(), before);
}

TEST_F(Texts, ArePreprocessedOnlyWithTags) {
    Label& label = Write("5 pièces", {400, 60}, {.tags = true});
    Label& name = Write("5 pièces", {400, 60});
    // One function for all labels, but applied just to those with tags; a player's name must not
    // be rewritten.
    Label::PreprocessAll() = [](const std::string& text) { return Replace(text, "pièces", "or"); };
    // The texts themselves have not changed, so the labels must be told to run the function.
    label.LayOutAgain();
    name.LayOutAgain();
    EXPECT_EQ(Shown(label), "5 or");
    EXPECT_EQ(Shown(name), "5 pièces");
    // The function is shared by the whole program and would otherwise change the labels of later
    // tests.
    Label::PreprocessAll() = nullptr;
}

TEST_F(Texts, SurviveHostileNames) {
    // Ten thousand of each: letters without any place to break, accents on a single Z, different
    // Chinese characters that each need their own glyph, and tags that are never closed or never
    // finished.
    std::string letters, marks = "Z", rare, tags;
    for (int i = 0; i < 10000; ++i) {
        letters += char('a' + i % 26);
        marks += "\u0301";
        rare += Utf8(char32_t(0x4E00 + i));
        tags += i % 2 ? "<b>" : "<size=";
    }
    // Next come no text at all, the long strings, and UTF-8 sequences cut off in the middle. That
    // string is given with its length, because the zero byte inside would end it early. Joined
    // emoji, marks that switch the writing direction, and control characters follow.
    for (const std::string& name :
         {std::string(), letters, marks, rare, tags, std::string("\xff\xc3(\xe2\x82\0\xf0\x9f", 9),
          std::string("👩‍👩‍👧‍👦🇫🇷 e\u0301"), std::string("\u202Eabc\u200F שלום (12) مرحبا"),
          std::string("\uFDFD\uFFFF\x01\x1b[2J")})
        for (bool wrap : {false, true}) {
            Label& label = Write(name, {300, 80},
                                 {.size = 40,
                                  .smallest = 10,
                                  .wrap = wrap,
                                  .overflow = wrap ? Overflow::Ellipsis : Overflow::Show,
                                  .tags = wrap});
            // Bounds the work for one label: of ten thousand characters not all are laid out.
            EXPECT_LE(label.Letters().size(), 8001u);
            // A single infinite or undefined position would spoil the drawing, so every vertex is
            // checked.
            for (const UiVertex& v : label.Vertices()) ASSERT_TRUE(IsFinite(v.position.x) && IsFinite(v.position.y));
            Frames();
        }
    // Many stacked accents stay close to their letter.
    EXPECT_LT(Ink(Write(marks, {300, 80}, {.size = 40})).height, 160);
}

TEST_F(Texts, KeepKerningAndCombinedAccents) {
    auto width = [&](const char* text) { return Write(text, {900, 100}, {.size = 100}).PreferredSize().x; };
    // Kerning pulls A and V together by more than three units at this size.
    EXPECT_LT(width("AV"), width("A") + width("V") - 3);
    // The letter with a separate accent must take no more room than the single character.
    EXPECT_NEAR(width("e\u0301"), width("é"), 0.01f);
}

TEST(GlyphAtlases, GrowThenReuseOnlyWhatNobodyShows) {
    const auto face = Font::Default()->FaceFor('A', false);
    std::vector<GlyphAtlas::Cell*> cells;
    // Starts at 1 because glyph 0 stands for a missing character. Acquire may return null, and
    // such glyphs are left out.
    for (uint32_t glyph = 1; glyph < 2500; ++glyph)
        if (auto* cell = GlyphAtlas::Acquire(face, glyph)) cells.push_back(cell);
    ASSERT_GT(cells.size(), 400u);

    // Half of the cells are released; new glyphs must fit there without overwriting the others.
    std::vector<GlyphAtlas::Cell*> kept;
    for (size_t i = 0; i < cells.size(); ++i)
        if (i % 2)
            kept.push_back(cells[i]);
        else
            GlyphAtlas::Release(cells[i]);
    // The bold face has glyphs of its own, so none of these can be answered with a cell of the
    // regular face.
    const auto bold = Font::Default()->FaceFor('A', true);
    size_t fresh = 0;
    for (uint32_t glyph = 1; glyph < 300; ++glyph)
        if (auto* cell = GlyphAtlas::Acquire(bold, glyph)) kept.push_back(cell), ++fresh;
    EXPECT_GT(fresh, 150u);

    // One counter per texel, for the tallest atlas allowed, as the atlas may have grown along the
    // way.
    std::vector<uint8_t> taken(size_t(GlyphAtlas::Width) * GlyphAtlas::Tallest);
    bool overlap = false;
    for (const auto* cell : kept)
        for (int y = cell->y; y < cell->y + cell->height; ++y)
            for (int x = cell->x; x < cell->x + cell->width; ++x)
                overlap |= taken[size_t(y) * GlyphAtlas::Width + size_t(x)]++ != 0;
    EXPECT_FALSE(overlap);
    // The atlas outlives this test, and cells never released could not be reused by others.
    for (auto* cell : kept) GlyphAtlas::Release(cell);
}

TEST(DistanceFields, MeasureFromTheOutline) {
    // A square from 4 to 28 with a hole from 12 to 20, in both winding orders.
    std::vector<FontFace::Segment> frame;
    // Gives the four sides in turn, or each of them reversed. The hole runs against the outer
    // square, which is what marks it as empty.
    auto square = [&](float low, float high, bool turned) {
        const Vec2 c[] = {{low, low}, {low, high}, {high, high}, {high, low}};
        for (int i = 0; i < 4; ++i) {
            const Vec2 a = c[i], b = c[(i + 1) % 4];
            frame.push_back(turned ? FontFace::Segment{b, a} : FontFace::Segment{a, b});
        }
    };
    square(4, 28, false);
    square(12, 20, true);
    std::vector<uint8_t> field(32 * 32);
    DrawDistanceField(frame, {field.data(), 32, 32, 32}, Vec2(0), 1, 8);
    // Distances are taken from the centre of a pixel, positive inside the shape. Pixel 4 has its
    // centre at 4.5, half a unit inside the edge at 4, and so holds 127.5 + 0.5 / 8 × 127.5 ≈
    // 135.5. Pixel (1, 1) is nearest to the corner (4, 4), 2.5 away in both directions, which
    // makes 3.5355 outside.
    for (auto [x, y, distance] : {std::tuple{0, 16, -3.5f},
                                  {4, 16, 0.5f},
                                  {8, 16, 3.5f},
                                  {13, 16, -1.5f},
                                  {16, 16, -3.5f},
                                  {24, 24, 3.5f},
                                  {1, 1, -3.5355f}})
        EXPECT_NEAR(field[size_t(y * 32 + x)], 127.5f + distance / 8 * 127.5f, 1) << x << ' ' << y;
}

}  // namespace
}  // namespace Vorlane
