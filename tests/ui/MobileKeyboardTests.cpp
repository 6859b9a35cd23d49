/*
 * Puts focus on the fields of a form while a simulated keyboard covers the lower 58% of the
 * screen. The tests check that the focused field stays visible, and that the form returns to its
 * parent, place and sibling order once the keyboard is gone.
 */
#include "../engine/UiFixture.h"
#include "ui/MobileKeyboardLayout.h"

namespace Vorlane {
namespace {

/// A full-height form: one field above the middle, one at the bottom, and a button below that.
class MobileKeyboard : public UiTest {
protected:
    // The members below are built before this body runs, so the form already exists when the
    // layout is installed.
    MobileKeyboard() {
        MobileKeyboardLayout::Install();
        InputSource::SoftKeyboard(0.58f);
        Frames();
    }
    // Y grows upwards: corner 0 must lie above the keyboard's top edge, and corner 2 below the top
    // of the screen.
    static bool Free(const Component& thing) {
        const auto corners = thing.Get<Rect>()->Corners();
        return corners[0].y > Input::SoftKeyboardHeight() && corners[2].y < Screen::Size().y;
    }
    // The form sits between "Fond" and "Retour", so a form that came back as the last child would
    // show here.
    std::vector<std::string> Order() const {
        std::vector<std::string> names;
        for (SceneObject* child : page.Object().Children())
            if (!child->Destroyed()) names.push_back(child->name);
        return names;
    }

    Rect& page = Ui::Group(canvas, "Page");
    Rect& behind = Ui::Group(page, "Fond");
    Image& form = Ui::Box(page, "Carte", {.place = At(Anchor::Centre, {1200, 1000}, {30, 0})});
    Rect& above = Ui::Group(page, "Retour", At(Anchor::TopLeft, {100, 100}));
    InputField& name = Ui::Input(form, "Pseudo", FromTop(300, 100), "");
    InputField& password = Ui::Input(form, "Mot de passe", FromTop(700, 100), "");
    Button& button = Ui::Button(form, "Entrer", {.place = FromTop(860, 100)});
};

TEST_F(MobileKeyboard, LeavesEachFieldAndButtonOfAFormInReach) {
    const auto corners = form.GetRect().Corners();
    const auto order = Order();
    int clicks = 0;
    button.Clicked.Add([&] { ++clicks; });

    // The field must start behind the keyboard; otherwise the test would pass without anything
    // moving.
    EXPECT_LT(Middle(password).y, 0.58f * Screen::Size().y);
    password.Focus();
    Frames();
    EXPECT_TRUE(Free(password));
    name.Focus();
    Frames();
    EXPECT_TRUE(Free(name));
    EXPECT_GT(Input::SoftKeyboardHeight(), 0);

    Drag(Middle(name), Middle(name) + Vec2(0, 600));  // scrolling doesn't close the keyboard
    EXPECT_TRUE(name.Focused());
    ASSERT_TRUE(Free(button));
    Tap(Middle(button));
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(Input::SoftKeyboardHeight(), 0);
    Frames();
    EXPECT_EQ(form.GetRect().Corners(), corners);
    EXPECT_EQ(Order(), order);
}

TEST_F(MobileKeyboard, FollowsTheScreenAndWhatTheFormDoesMeanwhile) {
    password.Focus();
    Frames();
    // The focus isn't renewed, so each new size has to move the form again by itself.
    for (auto [width, height] : {std::pair{1280, 960}, {1280, 720}, {1600, 720}}) {
        Display::Resize(width, height);
        Frames(2);
        EXPECT_TRUE(Free(password)) << width << 'x' << height;
    }
    // Changes made while the keyboard is open must outlast it: 900 and 0.9 stay, instead of the
    // earlier 1000 and 1.
    form.GetRect().SetHeight(900);
    form.Object().SetLocalScale(0.9f);
    EXPECT_TRUE(InputField::TakeBackKey());
    Frames();
    EXPECT_EQ(form.GetRect().ParentRect(), &page);
    EXPECT_EQ(form.GetRect().Size().y, 900);
    EXPECT_EQ(form.Object().LocalScale(), Vec3(0.9f));

    password.Focus();
    Frames();
    page.AddSibling<CanvasGroup>().SetAlpha(0);  // another window covers it
    Frames();
    EXPECT_EQ(form.GetRect().ParentRect(), &page);
    password.Focus();
    page.Object().Destroy();
    Frames(2);
    EXPECT_FALSE(InputField::Current());
}

}  // namespace
}  // namespace Vorlane
