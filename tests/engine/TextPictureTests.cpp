/*
 * Renders labels into a small picture and judges them by counting pixels of a colour, which covers
 * layout, glyph atlas and drawing together. Each test changes a label, calls Draw() and then looks
 * at the picture or at the number of canvas rebuilds. The expected areas have wide tolerances,
 * because smoothed edges belong to neither colour.
 */
#include "UiFixture.h"
#include "base/Text.h"
#include "engine/ui/InlineSprites.h"

namespace Vorlane {
namespace {

class TextPictures : public UiPicture {
protected:
    static constexpr int Width = 400, Height = 200;

    TextPictures() : UiPicture(Width, Height) {}

    template <class F>
    int Count(F wanted) const {
        return int(std::count_if(picture.pixels.begin(), picture.pixels.end(), wanted));
    }
    int Lit() const {
        return Count([](Color32 c) { return c.r > 100 || c.g > 100 || c.b > 100; });
    }
};

TEST_F(TextPictures, ShowFaceOutlineAndSprites) {
    ASSERT_TRUE(InlineSprites::Add("test_green", Image32(40, 40, {0, 255, 0, 255})));
    Label& label = Ui::Label(canvas, "Texte", {.text = "I", .size = 150, .bold = true, .tags = true});
    label.Restyle([](TextStyle& s) { s.outline = 0.5f, s.outlineColor = {255, 0, 0, 255}; });
    Draw();
    auto white = [](Color32 c) { return c.r > 230 && c.g > 230 && c.b > 230; };
    auto red = [](Color32 c) { return c.r > 230 && c.g < 30 && c.b < 30; };
    auto green = [](Color32 c) { return c.g > 230 && c.r < 30 && c.b < 30; };
    // The single letter is centred, so the middle of the picture lies within its stem.
    EXPECT_TRUE(white(picture.At(Width / 2, Height / 2)));
    const int stem = Count(white);
    EXPECT_NEAR(stem, 109 * 26, 500);               // a bold stem: cap height × stroke
    EXPECT_NEAR(Count(red), 2 * 12.5f * 135, 700);  // the outline: half the distance field's reach on each side
    EXPECT_EQ(Count(green), 0);

    label.SetText("<sprite name=\"test_green\">");
    Draw();
    // The sprite is scaled to the text size: its own 40 × 40 pixels would make only 1600, far
    // below the 19600 asked for.
    EXPECT_GT(Count(green), 140 * 140);
    EXPECT_EQ(Count(white), 0);
}

TEST_F(TextPictures, CostNothingWhileTheyStayTheSame) {
    Label& label = Ui::Label(canvas, "Temps", {.text = "12:30"});
    Draw();
    Draw();
    // Counted after two draws, so that the work of first showing the label is not included.
    const int before = canvas.Rebuilds();
    for (int i = 0; i < 5; ++i) {
        label.SetText("12:30");
        label.SetStyle(label.Style());
        Draw();
    }
    EXPECT_EQ(canvas.Rebuilds(), before);
    label.SetText("12:29");
    Draw();
    EXPECT_EQ(canvas.Rebuilds(), before + 1);
}

TEST_F(TextPictures, StayRightWhenTheAtlasGrowsAndEmptiesItself) {
    Label& kept = Ui::Label(canvas, "Score", {.text = "3–2", .size = 80});
    Label& others = Ui::Label(canvas, "Noms", {.text = "", .size = 4, .wrap = true});
    Draw();
    const Image32 before = picture;
    ASSERT_GT(Lit(), 500);
    // 35 rounds of 256 characters, each replacing the one before. The atlas has to take in new
    // glyphs while those of the other label stay in use.
    for (char32_t first = 0x100; first < 0x2400; first += 0x100) {
        std::u32string rare;
        for (char32_t i = 0; i < 0x100; ++i) rare += first + i;
        others.SetText(Utf8(rare));
        Draw();
    }
    others.SetText("");
    Draw();
    // Compared pixel by pixel: a glyph that was moved or overwritten in the atlas would show here.
    EXPECT_TRUE(picture.pixels == before.pixels);
    // The zero has not been drawn by this label before, so it must still find room after all the
    // rare glyphs.
    kept.SetText("0–0");
    Draw();
    EXPECT_GT(Lit(), 500);
}

}  // namespace
}  // namespace Vorlane
