/*
 * Drives input fields the way a player does: keystrokes and taps go through InputSource, frames
 * run so that the field handles them, and the tests then read its text, its label, its focus and
 * the events it raised. Focus is shared by all fields through InputField::Current(), so a field
 * must be tapped or focused before typing reaches it. The last test needs an SDL window, since it
 * looks at the state of the system's keyboard.
 */
#include <SDL.h>

#include "UiFixture.h"

namespace Vorlane {
namespace {

class TextFields : public UiTest {
protected:
    void Type(std::string text) {
        InputSource::Key({Keystroke::Text, std::move(text)});
        Frames();
    }
    void Press(Keystroke::Kind kind) {
        InputSource::Key({kind, {}});
        Frames();
    }
    // The canvas belongs to the base class and so exists before this member is built.
    InputField& field = Ui::Input(canvas, "Pseudo", At(Anchor::Centre, {300, 60}), "Ton pseudo");
};

TEST_F(TextFields, WriteWhatIsTyped) {
    std::vector<std::string> changes, submitted;
    field.Changed.Add([&](const std::string& text) { changes.push_back(text); });
    field.Submitted.Add([&](const std::string& text) { submitted.push_back(text); });
    Frames();
    // Nothing has the focus yet, so these letters must be lost rather than kept for later.
    Type("perdu");
    EXPECT_EQ(field.Text(), "");
    EXPECT_TRUE(field.placeholder->Enabled());

    Tap(Middle(field));
    ASSERT_TRUE(field.Focused());
    // The line break is dropped. Left then puts the caret before é, ï goes in there and Backspace
    // takes it out again. The first Delete removes é; the second finds nothing behind the caret
    // and must not report a change, hence four changes and not five.
    Type("Zoé\n");
    Press(Keystroke::Left);
    Type("ï");
    Press(Keystroke::Backspace);
    Press(Keystroke::Delete);
    Press(Keystroke::Delete);
    EXPECT_EQ(changes, (std::vector<std::string>{"Zoé", "Zoïé", "Zoé", "Zo"}));
    EXPECT_EQ(field.label->Text(), "Zo");
    EXPECT_FALSE(field.placeholder->Enabled());

    Press(Keystroke::Enter);
    EXPECT_EQ(submitted, std::vector<std::string>{"Zo"});
    EXPECT_FALSE(field.Focused());
}

TEST_F(TextFields, KeepTheirLimitAndTheirSecrets) {
    field.limit = 4;
    field.password = true;
    // The limit counts characters, not bytes: these five letters take ten bytes in UTF-8, and four
    // letters remain.
    field.SetText("éàüöï");
    EXPECT_EQ(field.Text(), "éàüö");
    EXPECT_EQ(field.label->Text(), "••••");
    field.SetText("ab");
    Frames();
    field.Focus();
    Type("cdef");
    EXPECT_EQ(field.Text(), "abcd");
}

TEST_F(TextFields, ShowTheCaretOfALongText) {
    Frames();
    field.Focus();
    Type(std::string(80, 'm') + "fin");
    // The label holds just the part that fits, here the end, because the caret stands there.
    EXPECT_TRUE(field.label->Text().ends_with("mfin"));
    EXPECT_LE(field.label->PreferredSize().x, field.label->GetRect().Size().x);
    auto caret = [&] { return Middle(*field.label->Object().Find("Curseur")->Get<Rect>()).x; };
    const auto corners = field.Get<Rect>()->Corners();
    // Opposite corners give the left and right edges of the field, between which the caret has to
    // stay.
    EXPECT_TRUE(caret() > corners[0].x && caret() < corners[2].x) << caret();
    Press(Keystroke::Home);
    EXPECT_TRUE(caret() > corners[0].x && caret() < corners[2].x) << caret();
    field.SetText("court");
    // A tap to the right of a short text puts the caret behind its last letter.
    Tap(Middle(field) + Vec2(60, 0));
    Type("!");
    EXPECT_EQ(field.Text(), "court!");
}

TEST_F(TextFields, ShowTheBeginningOfALongTextOnceLeft) {
    Frames();
    field.Focus();
    Type("debut" + std::string(80, 'm') + "fin");
    field.Unfocus();
    EXPECT_TRUE(field.label->Text().starts_with("debut")) << field.label->Text();
    // The tap hits the first letter of the beginning, which is what the label shows without focus.
    // The caret position must come from that view, before focusing scrolls the text.
    Tap(field.label->GetRect().Corners()[0] + Vec2(1, 10));
    Type("!");
    EXPECT_TRUE(field.Text().starts_with("!debut")) << "the letter that was tapped, not where the end scrolls to";
}

TEST_F(TextFields, LoseTheFocusToATapElsewhereOrWhenGone) {
    InputField& other = Ui::Input(canvas, "Autre", At(Anchor::Top, {300, 60}), "");
    Frames();
    field.Focus();
    other.Focus();
    EXPECT_EQ(InputField::Current(), &other);
    Tap({5, 5});
    EXPECT_EQ(InputField::Current(), nullptr);
    field.Focus();
    // The field is destroyed by its own listener while Enter is still being handled, and must not
    // remain the current one.
    field.Submitted.Add([&](const std::string&) { field.Object().Destroy(); });
    Type("fin");
    Press(Keystroke::Enter);
    EXPECT_EQ(InputField::Current(), nullptr);
    other.Focus();
    EXPECT_TRUE(TextInput::IsOpen());
    other.Object().Destroy();
    Frames();
    EXPECT_FALSE(TextInput::IsOpen());
}

TEST_F(TextFields, BringTheKeyboardBackAfterThePlayerPutItAway) {
    if (!Display::Open({.width = 1600, .height = 720, .headless = true})) GTEST_SKIP() << "no window here";
    Frames();
    // The second round shows that a tap opens the keyboard again after it was closed from outside.
    for (int time : {1, 2}) {
        Tap(Middle(field));
        EXPECT_TRUE(SDL_IsTextInputActive()) << time;
        SDL_StopTextInput();  // as the system does when the player closes the keyboard
        Frames();
        EXPECT_FALSE(field.Focused());
    }
    Display::Close();
}

}  // namespace
}  // namespace Vorlane
