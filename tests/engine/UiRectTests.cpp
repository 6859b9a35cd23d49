/*
 * Checks the geometry of the UI without rendering: where rectangles lie, what a touch finds there,
 * and how layout components place and size them. Two measures are in play. Places and sizes are in
 * canvas units, while Corners() and touch points are in pixels of the 1600 × 720 screen, and
 * Scale, 2/3 of a pixel per unit, leads from one to the other. A rectangle can be read right after
 * it was placed, whereas the tests let a frame pass, or call Layout::RebuildNow, before they read
 * what a layout group did.
 */
#include "UiFixture.h"
#include "engine/Time.h"

namespace Vorlane {
namespace {

// Counts how often its object hears of a changed rectangle. The test compares with a count taken
// after a first frame, so notifications from building the scene don't matter.
class SizeListener : public Component {
public:
    int heard = 0;

private:
    void OnRectChanged() override { ++heard; }
};

TEST_F(UiTest, RectanglesLieWhereTheirAnchorsPutThem) {
    Rect& parent = Ui::Group(canvas, "Parent", At(Anchor::BottomLeft, {600, 300}, {30, 60}));
    // The expected numbers follow from a parent of 600 × 300. At the top right corner with an
    // offset of (-10, -20) the child ends at (590, 280), so its lower left corner is (490, 230).
    // Fill takes left, bottom, right and top: 600 - 10 - 30 = 560 and 300 - 20 - 40 = 240. In the
    // last case the size is added to the stretched width: 600 - 10 = 590.
    const struct {
        const char* what;
        Place place;
        Vec2 corner, size;  // units from the parent's lower left corner
    } cases[] = {
        {"held at a corner", At(Anchor::TopRight, {100, 50}, {-10, -20}), {490, 230}, {100, 50}},
        {"held in the middle", At(Anchor::Centre, {100, 50}), {250, 125}, {100, 50}},
        {"around a share", Around({0.25f, 1}, {100, 50}, {0, 5}), {100, 280}, {100, 50}},
        {"filling", Fill(10, 20, 30, 40), {10, 20}, {560, 240}},
        {"shares beyond the parent", Share(-0.1f, 0, 1.1f, 0.5f), {-60, 0}, {720, 150}},
        {"stretched with a pivot", Place{{0, 0}, {1, 0}, {0, 0}, {5, 6}, {-10, 40}}, {5, 6}, {590, 40}},
    };
    for (const auto& c : cases) {
        const Rect& rect = Ui::Group(parent, "Enfant", c.place);
        ExpectNear(rect.Size(), c.size, c.what);
        // Corner 0 is the lower left and corner 2 the upper right one. The parent's own offset of
        // (30, 60) has to be added before scaling to pixels.
        ExpectNear(rect.Corners()[0], (Vec2(30, 60) + c.corner) * Scale, c.what);
        ExpectNear(rect.Corners()[2], (Vec2(30, 60) + c.corner + c.size) * Scale, c.what);
    }
}

TEST_F(UiTest, OffsetsAndRealSizesAreViewsOfTheSamePlace) {
    Rect& rect = Ui::Group(canvas, "Zone", Fill(12, 8, 20, 30));
    ExpectNear(rect.OffsetMin(), {12, 8});
    ExpectNear(rect.OffsetMax(), {-20, -30});
    // The pivot moves to the upper left first, to show that offsets mean distances from the
    // anchors whatever the pivot is. The canvas has 2400 × 1080 units, which leaves 2400 - 1 - 3 =
    // 2396 and 1080 - 2 - 4 = 1074.
    rect.SetPivot({0, 1});
    rect.SetOffsets({1, 2}, {-3, -4});
    ExpectNear(rect.Size(), {2396, 1074});
    ExpectNear(rect.Corners()[0], Vec2(1, 2) * Scale);
    // The rectangle is still stretched between its anchors. SetWidth takes the width wanted in the
    // end, not the difference to the parent's.
    rect.SetWidth(500);
    rect.SetHeight(100);
    ExpectNear(rect.Size(), {500, 100});
}

TEST_F(UiTest, TurnedAndScaledRectanglesAreHitWhereTheyAreSeen) {
    Rect& card = Ui::Group(canvas, "Carte", At(Anchor::Centre, {200, 100}));
    card.Object().SetLocalRotation(Euler(0, 0, 90));
    card.Object().SetLocalScale(2);
    Rect& corner = Ui::Group(card, "Coin", At(Anchor::TopRight, {20, 20}));
    const Vec2 middle(800, 360);
    // The card's upper right corner is (100, 50) from its middle, doubled (200, 100), and a
    // quarter turn to the left makes it (-100, 200).
    ExpectNear(corner.Corners()[2], middle + Vec2(-100, 200) * Scale);
    EXPECT_TRUE(card.Contains(middle + Vec2(0, 190) * Scale));
    EXPECT_FALSE(card.Contains(middle + Vec2(190, 0) * Scale));
    // The way back: (-40, 20) turned right by 90° is (20, 40), and half of it is (10, 20).
    ExpectNear(*card.ToLocal(middle + Vec2(-40, 20) * Scale), {10, 20});
    // With a scale of 0 there is no way back from the screen, so ToLocal has to return nothing
    // instead of dividing by zero.
    card.Object().SetLocalScale(0);
    EXPECT_FALSE(card.ToLocal(middle));
}

// The smaller of the two ratios to 1920 × 1080 decides, so the other side gets room to spare. For
// 1280 × 960 they are 0.67 and 0.89, and 960 / 0.67 gives 1440 units.
TEST_F(UiTest, CanvasesAlwaysShowTheirReference) {
    const struct {
        Vec2 screen, units;
    } cases[] = {{{1600, 720}, {2400, 1080}}, {{1280, 960}, {1920, 1440}}, {{1920, 1080}, {1920, 1080}}};
    const Display::Insets notchAndGestureBar{90, 0, 0, 40};
    for (const auto& c : cases) {
        Display::Resize(int(c.screen.x), int(c.screen.y));
        Frames();
        ExpectNear(canvas.Get<Rect>()->Size(), c.units);
        ExpectNear(canvas.Get<Rect>()->Corners()[2], c.screen);
        Display::insets = notchAndGestureBar;
        // At 1920 × 1080 any inset would leave less than the reference if the scale stayed at 1,
        // so the scale must shrink along with the safe area.
        const Vec2 safe = Screen::SafeArea().Size() / canvas.Scale();
        // The insets are shared by the whole program. They are cleared before the checks, so that
        // the next screen and later tests start without them.
        Display::insets = {};
        EXPECT_GE(safe.x, 1919.9f);
        EXPECT_GE(safe.y, 1079.9f);
    }
}

TEST_F(UiTest, TouchesFindWhatMovedInAnyWay) {
    Rect& from = Ui::Group(canvas, "De", At(Anchor::BottomLeft, {100, 100}));
    Rect& to = Ui::Group(canvas, "Vers", At(Anchor::TopRight, {100, 100}));
    Image& box = Ui::Box(from, "Boite", {.catchesTouches = true});
    auto expectHere = [&](const char* what) {
        EXPECT_TRUE(UiHits::Any(Middle(box))) << what;
        int found = 0;
        // These are the middles of the three places the box can be in: 100 units are 67 pixels,
        // hence 33 from the edges. Exactly one may answer, which also proves that the place it
        // left no longer does.
        for (Vec2 pixel : {Vec2(33, 33), Vec2(1567, 687), Vec2(800, 360)}) found += UiHits::Any(pixel);
        EXPECT_EQ(found, 1) << what;
    };
    expectHere("at first");
    box.Object().SetParent(&to.Object(), Keep::Local);
    expectHere("with another parent");
    box.Object().SetActive(false);
    Frames();
    to.Set(At(Anchor::Centre, {100, 100}));
    Frames();
    // No frame runs between this and the check, so the hit test itself must notice that the parent
    // moved while the box was off.
    box.Object().SetActive(true);
    expectHere("its parent moved while it was off");
    box.GetRect().SetPivot({0, 0});
    expectHere("another pivot");
}

TEST_F(UiTest, ObjectsAreNotifiedOnceOfTheirNewSize) {
    Rect& parent = Ui::Group(canvas, "Parent", At(Anchor::Centre, {300, 300}));
    auto& stretched = Ui::Group(parent, "Plein").AddSibling<SizeListener>();
    auto& fixed = Ui::Group(parent, "Fixe", At(Anchor::Top, {50, 50})).AddSibling<SizeListener>();
    Frames();
    const int before = stretched.heard, beforeFixed = fixed.heard;
    // Moving the parent changes no size below it, so nobody is told.
    parent.SetPosition({40, 0});
    Frames();
    EXPECT_EQ(stretched.heard, before);
    parent.SetSize({310, 300});
    // Three frames, so that a notification repeated in each of them would be counted too.
    Frames(3);
    EXPECT_EQ(stretched.heard, before + 1);
    EXPECT_EQ(fixed.heard, beforeFixed);
}

// --- layout ---

std::vector<Vec2> Corners(const Rect& parent) {
    // Gives the upper left corner of each child, measured in units from the parent's upper left
    // corner. The sign of y is turned, so that numbers grow downwards as in a list. Children that
    // are off or ignored by the layout are included, which keeps the indices equal to the order of
    // creation.
    std::vector<Vec2> corners;
    const Vec2 from = parent.Corners()[1];
    for (SceneObject* child : parent.Object().Children()) {
        const Vec2 corner = child->Get<Rect>()->Corners()[1] - from;
        corners.push_back(Vec2(corner.x, -corner.y) / (720.0f / 1080));
    }
    return corners;
}

TEST_F(UiTest, RowsAndColumnsPlaceTheirChildren) {
    Rect& parent = Ui::Group(canvas, "Liste", At(Anchor::Centre, {400, 300}));
    auto& group = parent.AddSibling<LinearGroup>();
    group.spacing = 5;
    for (int i = 0; i < 3; ++i) Ui::Group(parent, "Ligne", At(Anchor::Centre, {100, 50}));
    Rect& free = Ui::Group(parent, "Fond", Fill());
    free.AddSibling<IgnoredByLayout>();
    Frames();
    EXPECT_EQ(free.Size(), Vec2(400, 300));
    ExpectNear(Corners(parent)[0], {0, 0});
    // Two rows of 50 and two gaps of 5 lie above the third one: 110.
    ExpectNear(Corners(parent)[2], {0, 110});

    group.align = Anchor::BottomRight;
    Layout::RebuildNow(parent);
    // All rows together take 3 × 50 + 2 × 5 = 160, so they start at 300 - 160 = 140 and the third
    // lies at 250. Its x is 400 - 100 = 300.
    ExpectNear(Corners(parent)[2], {300, 250});

    Label& text = Ui::Label(parent, "Texte", {.text = "Un texte plus long que la liste", .size = 40, .wrap = true});
    group.controlWidth = group.controlHeight = group.fitHeight = true;
    Frames();
    const float lines = text.PreferredSize(400).y;
    EXPECT_GT(lines, text.PreferredSize().y);
    ExpectNear(text.GetRect().Size(), {400, lines});
    // Three rows and three gaps make 165, and the text comes on top. The ignored child adds
    // neither height nor a gap. Without one row and its gap 110 remains.
    EXPECT_NEAR(parent.Size().y, 165 + lines, 0.01f);
    parent.Object().Children()[0]->SetActive(false);
    Frames();
    EXPECT_NEAR(parent.Size().y, 110 + lines, 0.01f);
}

TEST_F(UiTest, PicturesCoverOrFitTheirParent) {
    Rect& frame = Ui::Group(canvas, "Cadre", At(Anchor::Centre, {200, 100}));
    Rect& fits = Ui::Group(frame, "Dedans");
    Rect& covers = Ui::Group(frame, "Couvre");
    // A ratio of 1 means a square: the shorter side of the parent decides for the one that fits,
    // the longer side for the one that covers. In a frame of 200 × 100 that makes 100 and 200.
    fits.AddSibling<AspectFitter>(1.0f, AspectFitter::FitInParent);
    covers.AddSibling<AspectFitter>(1.0f, AspectFitter::EnvelopParent);
    ExpectNear(fits.Size(), {100, 100});  // at once, without a frame
    ExpectNear(covers.Size(), {200, 200});
    frame.SetSize({100, 300});
    Frames();
    ExpectNear(fits.Size(), {100, 100});
    ExpectNear(covers.Size(), {300, 300});
}

}  // namespace
}  // namespace Vorlane
