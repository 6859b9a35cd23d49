/*
 * Edits a single line of text and draws it through a label. The text is kept as UTF-8, while the
 * caret, the limit and `firstShown` count code points. One field at a time has the focus: OnFrame
 * feeds it the keystrokes, Type, Insert and Erase change text and caret, and Show then gives the
 * label the part that fits and places the caret mark. Whatever changes the text, the caret or the
 * focus must call Show afterwards.
 */
#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "engine/Input.h"
#include "engine/TextInput.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"

namespace Vorlane {
namespace {

constexpr float BlinkSeconds = 0.5f, CaretWidth = 3;
constexpr float BackKeySeconds = 0.3f;  // the key press that closed the keyboard may be reported this late

/// When the soft keyboard was last open, in real seconds.
struct KeyboardSeen {
    double at = -BackKeySeconds;
};
// The field that opened the keyboard. No Ref: that would be empty in OnDisabled of a destroyed field.
const InputField* keyboardOwner = nullptr;

Ref<InputField>& InFocus() {
    static Ref<InputField> field;
    return field;
}

/// Removes line breaks and control characters, which a keyboard or a clipboard may add.
std::u32string Clean(const std::string& typed) {
    std::u32string letters = CodePoints(typed);
    std::erase_if(letters, [](char32_t c) { return c < ' ' || (c >= 0x7F && c < 0xA0) || c == 0x2028 || c == 0x2029; });
    return letters;
}

// Counts code points by skipping UTF-8 continuation bytes (10xxxxxx): "é" is C3 A9 and counts as
// 1.
int Length(const std::string& text) {
    return int(std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; }));
}

}  // namespace

InputField* InputField::Current() {
    return InFocus();
}

// True when the press counts as the one that closed the keyboard. With the keyboard last seen at
// 10.0 s, a key at 10.2 s is taken and one at 10.4 s is not.
bool InputField::TakeBackKey() {
    if (Time::RealNow() - The<KeyboardSeen>().at >= BackKeySeconds) return false;
    if (InputField* field = Current()) field->Unfocus();
    return true;
}

bool InputField::Focused() const {
    return InFocus() == this;
}

void InputField::Focus() {
    if (Focused() || !ActiveAndEnabled() || !CanInteract()) return;
    // The focus moves before either Show(), because Show() asks Focused(): the other field then
    // hides its caret and goes back to its beginning.
    const Ref<InputField> other = std::exchange(InFocus(), this);  // without Unfocus, so that the keyboard stays open
    caret = Length(text);
    lastInputAt = Time::RealNow();
    keyboardOwner = this;
    TextInput::Open();
    if (other) other->Show();
    Show();
}

void InputField::Unfocus() {
    if (!Focused()) return;
    InFocus() = nullptr;
    keyboardOwner = nullptr;
    TextInput::Close();
    Show();
}

// The comparison uses the cleaned and shortened text, so setting an equal one neither moves the
// caret nor notifies. With a limit of 5, "Hello\nWorld" becomes "Hello"; a limit of 0 means none.
void InputField::SetText(std::string newText, bool notify) {
    std::u32string letters = Clean(newText);
    if (limit > 0 && int(letters.size()) > limit) letters.resize(size_t(limit));
    newText = Utf8(letters);
    if (newText == text) return;
    text = std::move(newText);
    caret = int(letters.size());
    Show();
    if (notify) Changed(text);
}

void InputField::PointerClick(const Pointer& pointer) {
    const auto at = label ? label->GetRect().ToLocal(pointer.position) : std::nullopt;
    if (!at) return Focus();
    auto away = [&](int letter) { return std::abs(label->CaretBefore(letter).x - at->x); };
    int nearest = 0;
    // Goes up to `count` because the caret can also stand after the last letter. With letters 20
    // wide from x = 0, a tap at 27 is 27, 7 and 13 away from the first places, so `nearest` is 1;
    // with `firstShown` 4 the caret goes to 5.
    for (int i = 1, count = Length(label->Text()); i <= count; ++i)
        if (away(i) < away(nearest)) nearest = i;
    const int tapped = firstShown + nearest;  // found before Focus(), which shows the end of a long text
    Focus();
    if (!Focused()) return;
    caret = tapped;
    lastInputAt = Time::RealNow();
    Show();
}

void InputField::OnStarted() {
    Show();
}

void InputField::OnDisabled() {
    Unfocus();
    // For a destroyed field Focused() is already false and Unfocus() did nothing, so the keyboard
    // is closed here. The pointer is only compared, never followed.
    if (keyboardOwner == this) {
        keyboardOwner = nullptr;
        TextInput::Close();
    }
    Selectable::OnDisabled();
}

void InputField::OnRectChanged() {
    Show();
}

void InputField::OnFrame() {
    Selectable::OnFrame();
    if (!Focused()) return;
    if (Input::SoftKeyboardHeight() > 0) The<KeyboardSeen>().at = Time::RealNow();
    if (!TextInput::IsOpen() || !CanInteract()) return Unfocus();  // the player put the keyboard away
    // A copy, because listeners may leave the field or change its text between two keystrokes.
    const auto typed = TextInput::Typed();
    const std::vector<Keystroke> strokes(typed.begin(), typed.end());
    for (const Keystroke& stroke : strokes) {
        if (!Focused()) return;
        lastInputAt = Time::RealNow();
        if (stroke.kind == Keystroke::Enter) {
            // The focus goes first, so that a listener finds the field closed and may focus
            // another. Later strokes are dropped.
            Unfocus();
            return Submitted(text);
        }
        const bool changed = Type(stroke);
        Show();
        if (changed) Changed(text);
    }
    if (Focused()) ShowCaret();
}

bool InputField::Type(const Keystroke& stroke) {
    const int end = Length(text);
    switch (stroke.kind) {
        case Keystroke::Text: return Insert(stroke.text);
        case Keystroke::Backspace: return Erase(caret - 1);
        case Keystroke::Delete: return Erase(caret);
        case Keystroke::Left: caret = std::max(caret - 1, 0); break;
        case Keystroke::Right: caret = std::min(caret + 1, end); break;
        case Keystroke::Home: caret = 0; break;
        case Keystroke::End: caret = end; break;
        case Keystroke::Enter: break;
    }
    return false;
}

bool InputField::Insert(const std::string& typed) {
    std::u32string letters = CodePoints(text), added = Clean(typed);
    // Keeps what still fits: a limit of 10 with 8 letters takes 2 of 5 typed ones. The inner max
    // covers a text that is already longer than the limit.
    if (limit > 0) added.resize(std::min(added.size(), size_t(std::max(limit - int(letters.size()), 0))));
    if (added.empty()) return false;
    letters.insert(size_t(caret), added);
    caret += int(added.size());
    text = Utf8(letters);
    return true;
}

bool InputField::Erase(int at) {
    std::u32string letters = CodePoints(text);
    if (at < 0 || at >= int(letters.size())) return false;
    letters.erase(size_t(at), 1);
    // Backspace removes a letter before the caret, which moves along; Delete removes the one after
    // it, and the caret stays.
    if (at < caret) --caret;
    text = Utf8(letters);
    return true;
}

void InputField::Show() {
    if (placeholder) placeholder->SetEnabled(text.empty());
    if (!label) return;
    const std::u32string letters = password ? std::u32string(size_t(Length(text)), U'•') : CodePoints(text);
    // The label needs the whole text first, because PartThatFits() measures it there.
    label->SetText(Utf8(letters));
    const int end = PartThatFits(int(letters.size()));
    label->SetText(Utf8(letters.substr(size_t(firstShown), size_t(end - firstShown))));
    ShowCaret();
}

/// Moves `firstShown` as little as needed to show the caret, and returns where the shown part ends. Without the focus
/// the text is shown from its beginning.
int InputField::PartThatFits(int count) {
    const float room = label->GetRect().Local().width - CaretWidth;
    if (room <= 0) return count;
    auto fits = [&](int from, int to) { return label->CaretBefore(to).x - label->CaretBefore(from).x <= room; };
    const int kept = Focused() ? caret : 0;
    // With letters 10 wide, room for 50, 8 letters and the caret at the end, the start moves from
    // 0 to 3. The second loop goes back again when deletions left room at the end.
    firstShown = fits(0, count) ? 0 : std::min(firstShown, kept);
    while (firstShown < kept && !fits(firstShown, kept)) ++firstShown;
    while (firstShown > 0 && fits(firstShown - 1, count)) --firstShown;
    int end = kept;
    while (end < count && fits(firstShown, end + 1)) ++end;
    return end;
}

void InputField::ShowCaret() {
    if (!label) return;
    if (!caretMark) {
        if (!Focused()) return;
        caretMark = Ui::Box(*label, "Curseur", {});
    }
    const float resting = Time::RealNow() - lastInputAt;
    const bool lit = Focused() && std::fmod(resting, 2 * BlinkSeconds) < BlinkSeconds;
    caretMark->SetColor(label->GetColor().WithAlpha(lit ? 1 : 0));

    // The label holds only the shown part, so its letters are counted from `firstShown`.
    const Area room = label->GetRect().Local(), line = label->CaretBefore(caret - firstShown);
    caretMark->GetRect().Set(
        {{0, 0}, {0, 0}, {0.5f, 0}, {line.x - room.x, line.y - room.y}, {CaretWidth, line.height}});
}

}  // namespace Vorlane
