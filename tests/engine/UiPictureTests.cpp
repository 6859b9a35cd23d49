/*
 * Renders small scenes to a 200 × 100 picture and checks them by reading single pixels. A test
 * puts boxes on the fixture's canvas, calls Draw, which steps the world by one frame, draws it and
 * captures the result, and then compares colours as text through At. A change therefore shows in
 * At after the next Draw, not before. Two tests near the end also bound the number of draw calls,
 * and one of them counts rebuilds and allocations, so they guard the cost of a frame as well as
 * its look.
 */
#include "../match/AllocationCount.h"
#include "UiFixture.h"
#include "engine/UiWorld.h"

namespace Vorlane {
namespace {

class UiPictureTest : public UiPicture {
protected:
    // A unit is a pixel on this canvas, so the numbers in a Place can be compared directly with
    // those given to At.
    static constexpr int Width = 200, Height = 100;

    UiPictureTest() : UiPicture(Width, Height) {}

    /// Rounded to tenths, because drivers differ in the last bits.
    std::string At(int x, int y) const {
        const Color32 c = picture.At(x, y);
        // Adding 12 before dividing by 25 rounds to the nearest step: 255 gives 10, 128 gives 5,
        // 102 gives 4 and 12 still gives 0.
        auto tenth = [](int byte) { return std::to_string((byte + 12) / 25); };
        return tenth(c.r) + " " + tenth(c.g) + " " + tenth(c.b);
    }

    static constexpr Color Red{1, 0, 0}, Green{0, 1, 0};
};

// Takes the lower left corner and the size, with y growing upwards as in the captured picture:
// Box(20, 0, 100, 100) covers the columns 20 to 119.
Place Box(float x, float y, float width, float height) {
    return Vorlane::At(Anchor::BottomLeft, {width, height}, {x, y});
}

// The window has order 200 and lies over the canvas of order 100. Its half transparent white box
// turns black into 5 5 5 and red into 10 5 5. At x = 110 two siblings overlap and the later one,
// green, wins.
TEST_F(UiPictureTest, LaterAndHigherThingsCoverOthersAndGroupsFadeThem) {
    Canvas& window = Ui::Root("Fenetre", 200, {Width, Height});
    // The group sits on the window's own object, so its alpha applies to the box below it and
    // leaves the other canvas alone.
    auto& group = window.AddSibling<CanvasGroup>();
    Ui::Box(window, "Voile", {.place = Box(0, 0, 50, 100)});
    Ui::Box(canvas, "Dessous", {.place = Box(20, 0, 100, 100), .color = Red});
    Ui::Box(canvas, "Dessus", {.place = Box(100, 0, 50, 100), .color = Green});
    group.SetAlpha(0.5f);
    Draw();
    EXPECT_EQ(At(10, 50), "5 5 5");
    EXPECT_EQ(At(40, 50), "10 5 5");
    EXPECT_EQ(At(80, 50), "10 0 0");
    EXPECT_EQ(At(110, 50), "0 10 0");
    group.SetAlpha(0);
    Draw();
    EXPECT_EQ(At(10, 50), "0 0 0");
}

TEST_F(UiPictureTest, NineSlicesKeepTheirCornersAndShrinkThemWhenSqueezed) {
    Image& large = Ui::Box(canvas, "Grand", {.place = Box(10, 10, 80, 80), .color = Red, .radius = 20});
    // A radius of 48 doesn't fit into a side of 20, so the corners must shrink to at most 10 each:
    // (100, 10) stays empty while (110, 10), the middle of the lower edge, is filled.
    Ui::Box(canvas, "Petit", {.place = Box(100, 10, 20, 20), .color = Red, .radius = 48});
    Draw();
    EXPECT_EQ(At(11, 11), "0 0 0");
    EXPECT_EQ(At(17, 17), "10 0 0");  // 6 units inside a corner of radius 20
    EXPECT_EQ(At(50, 10), "10 0 0");
    EXPECT_EQ(At(50, 50), "10 0 0");
    EXPECT_EQ(At(100, 10), "0 0 0");
    EXPECT_EQ(At(110, 10), "10 0 0");
    // This leaves out the middle slice. The border is as thick as the radius, from 10 to 30 here,
    // so (50, 12) still belongs to it.
    large.SetFillCentre(false);
    Draw();
    EXPECT_EQ(At(50, 50), "0 0 0");
    EXPECT_EQ(At(50, 12), "10 0 0");
}

TEST_F(UiPictureTest, ButtonsFadeOnlyIfTheyWereSeen) {
    Image& face = Ui::Box(canvas, "Bouton", {.place = Box(0, 0, 100, 100), .color = Red});
    auto& button = face.AddSibling<Button>();
    auto& page = canvas.AddSibling<CanvasGroup>();
    button.target = face;
    // Nothing has been drawn yet, so the locked look must be there at once in the first picture,
    // without a fade.
    button.SetInteractable(false);
    Draw();
    EXPECT_EQ(At(50, 50), "4 0 0");
    // One frame is drawn with the page invisible. The button is unlocked after it, and since
    // nobody could see the old colour, the next picture must show full red straight away.
    page.SetAlpha(0);
    Draw();
    button.SetInteractable(true);
    page.SetAlpha(1);
    Draw();
    EXPECT_EQ(At(50, 50), "10 0 0");
    button.SetInteractable(false);
    Draw();
    // This time the button was visible when it was locked. One frame of 1/60 s has passed, so the
    // colour has just left 10 on its way to 4.
    EXPECT_EQ(At(50, 50), "9 0 0");
}

TEST_F(UiPictureTest, FilledPicturesShowTheirShare) {
    // Each pair of points lies on both sides of the limit: 25 and 35 around 30 for the straight
    // modes. For the radial one 30 % of a turn is 108°, which reaches the upper right corner but
    // not the upper left.
    const struct {
        ImageMode mode;
        Vec2 shown, hidden;  // points in an area of 100 x 100 that is filled to 30 %
    } cases[] = {{ImageMode::FillHorizontal, {25, 90}, {35, 10}},
                 {ImageMode::FillVertical, {90, 25}, {10, 35}},
                 {ImageMode::FillRadial, {90, 90}, {10, 90}}};
    Image& gauge = Ui::Box(canvas, "Jauge", {.place = Box(50, 0, 100, 100), .color = Red});
    gauge.SetFillAmount(0.3f);
    for (const auto& c : cases) {
        gauge.SetMode(c.mode);
        Draw();
        EXPECT_EQ(At(50 + int(c.shown.x), int(c.shown.y)), "10 0 0") << int(c.mode);
        EXPECT_EQ(At(50 + int(c.hidden.x), int(c.hidden.y)), "0 0 0") << int(c.mode);
    }
}

TEST_F(UiPictureTest, MasksClipWhatLiesBelowThem) {
    Rect& window = Ui::Group(canvas, "Vue", Box(10, 10, 60, 80));
    window.AddSibling<RectMask>();
    // The disc has its centre at (50, 50) and a radius of 40, but the window ends at x = 70, so
    // both masks have to hold for a pixel to show.
    Image& disc = Ui::Box(window, "Portrait", {.place = Box(0, 0, 80, 80), .sprite = Ui::Disc()});
    disc.AddSibling<ShapeMask>().showsShape = false;
    // Reaches 20 units beyond the disc on each side, so that any edge seen in the picture comes
    // from a mask and not from the photo itself.
    Ui::Box(disc, "Photo", {.place = Fill(-20), .color = Red});
    Draw();
    EXPECT_EQ(At(50, 50), "10 0 0");
    EXPECT_EQ(At(14, 14), "0 0 0");  // outside of the disc
    EXPECT_EQ(At(75, 50), "0 0 0");  // inside of it, outside of the window
    EXPECT_EQ(At(68, 50), "10 0 0");

    // A shape mask within a shape mask: the frame covers x 10 to 70 and y 50 to 90 of the picture,
    // and what it holds is cut by the frame, the disc and the window together.
    Image& frame = Ui::Box(disc, "Cadre", {.place = Box(0, 40, 60, 40), .radius = 15});
    frame.AddSibling<ShapeMask>().showsShape = false;
    Ui::Box(frame, "Dedans", {.color = Green});
    Draw();
    EXPECT_EQ(At(40, 70), "0 10 0");
    EXPECT_EQ(At(40, 45), "10 0 0");  // below the frame
    EXPECT_EQ(At(14, 86), "0 0 0");   // in the frame, outside of the disc
    EXPECT_EQ(At(68, 52), "10 0 0");  // in the disc, cut off by the frame's round corner
}

TEST_F(UiPictureTest, ShadowsAndOutlinesLieBehindTheirGraphic) {
    Image& box = Ui::Box(canvas, "Boite", {.place = Box(50, 40, 20, 20), .color = Red});
    auto& shadow = box.AddSibling<Shadow>();
    shadow.color = Green;
    // Moves the shadow to y 28 to 48 under a box at 40 to 60. They overlap at y = 45, where the
    // box must win.
    shadow.offset = {0, -12};
    Draw();
    EXPECT_EQ(At(60, 30), "0 10 0");
    EXPECT_EQ(At(60, 45), "10 0 0");
    shadow.SetEnabled(false);
    auto& outline = box.AddSibling<Outline>();
    outline.color = Green;
    // An offset of 3 shows on all four diagonals, so the green reaches from 47 to 73 across and
    // from 37 to 63 upwards.
    outline.offset = {3, -3};
    Draw();
    for (Vec2 corner : {Vec2(48, 38), Vec2(48, 61), Vec2(71, 38), Vec2(71, 61)})
        EXPECT_EQ(At(int(corner.x), int(corner.y)), "0 10 0");
    outline.offset = {1, -1};  // a plain field without a setter: the change must still be noticed
    Draw();
    EXPECT_EQ(At(48, 38), "0 0 0");
}

TEST_F(UiPictureTest, AScreenTakesFewCallsAndOnlyWhatChangedIsBuiltAnew) {
    Canvas& window = Ui::Root("Fenetre", 200, {Width, Height});
    Vorlane::Label* label = nullptr;
    for (int i = 0; i < 40; ++i) {
        Image& box = Ui::Box(i % 2 ? canvas : window, "Boite", {.place = Box(float(i) * 4, 0, 30, 20), .radius = 6});
        label = &Ui::Label(box, "Texte", {.text = "Passe " + std::to_string(i), .size = 8, .color = Red});
    }
    Draw();
    // The second frame has nothing new to build, so what follows measures a screen at rest.
    Draw();
    EXPECT_LE(Display::DrawCalls(), 4) << "boxes and letters of two canvases";
    const int before = canvas.Rebuilds(), windowBefore = window.Rebuilds();
    const size_t allocations = AllocationCount();
    // The steps are run by hand because Draw() would also step the world and capture the picture,
    // and their allocations would be counted too.
    UiWorld::Current().HandleInput();
    UiWorld::Current().Layout();
    UiWorld::Current().Draw();
    EXPECT_EQ(AllocationCount(), allocations);
    EXPECT_EQ(canvas.Rebuilds(), before);
    label->SetText("Tir");  // the last label is on the first canvas
    Draw();
    EXPECT_EQ(canvas.Rebuilds(), before + 1);
    EXPECT_EQ(window.Rebuilds(), windowBefore);
}

// Drawn strictly in order, the bodies and pictures of four cards would alternate eight times. As
// the cards don't overlap, like parts can be gathered into one call, but the white box must still
// come after the first card's picture, which it covers from y = 50 to 70.
TEST_F(UiPictureTest, CardsSideBySideShareTheirCallsAndStillCoverEachOther) {
    const auto art = Sprite::Make("Art", Texture::FromImage("Art", Image32(4, 4, {0, 255, 0, 255})));
    for (int i = 0; i < 4; ++i) {
        Image& card = Ui::Box(canvas, "Carte", {.place = Box(float(i) * 50, 30, 36, 60), .color = Red, .radius = 4});
        Ui::Box(card, "Art", {.place = Fill(8), .sprite = art});
    }
    Image& over = Ui::Box(canvas, "Dessus", {.place = Box(0, 50, 36, 20), .color = Color::White, .radius = 4});
    Ui::Label(over, "Texte", {.text = ".", .size = 4, .color = Red});
    Draw();
    EXPECT_LE(Display::DrawCalls(), 3);
    EXPECT_EQ(At(18, 40), "0 10 0");
    EXPECT_EQ(At(14, 66), "10 10 10");
    EXPECT_EQ(At(168, 60), "0 10 0");
}

}  // namespace
}  // namespace Vorlane
