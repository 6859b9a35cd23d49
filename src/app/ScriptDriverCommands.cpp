/*
 * The commands that need nothing but the engine, and their registration. PlayLine has removed the
 * command's name and checked the number of words against the usage, so the functions index them
 * freely, but they must check the values themselves and throw Failure. Those that change input,
 * scene or display play a frame afterwards, so that the next line sees the effect. Expecting,
 * drawing, measuring and taking pictures play none and leave game time alone.
 */
#include <sys/resource.h>
#include <filesystem>

#include "app/ScreenReader.h"
#include "app/ScriptDriver.h"
#include "engine/Display.h"
#include "engine/InputSource.h"

namespace Vorlane {

namespace {

using Arguments = ScriptDriver::Arguments;
using Failure = ScriptDriver::Failure;

void LoadScene(ScriptDriver& driver, const Arguments& words) {
    if (!Scenes::Load(words[0])) throw Failure("no scene is called \"" + words[0] + "\"");
    driver.Frame();
}

// The number is read before the waiting begins, so a wrong one fails at once.
void Until(ScriptDriver& driver, const Arguments& words) {
    if (!driver.WaitUntil([&] { return ScreenReader::Shows(words[0]); }, ScriptDriver::Number(words[1])))
        throw Failure("\"" + words[0] + "\" didn't appear; " + ScreenReader::DescribeTexts());
}

// Looks at the present moment only. For a text that is still to come, `until` is the command.
void Expect(ScriptDriver&, const Arguments& words) {
    if (!ScreenReader::Shows(words[0]))
        throw Failure("\"" + words[0] + "\" isn't on the screen; " + ScreenReader::DescribeTexts());
}

// Both two-word forms have the same length, so the second word decides: "tap Play twice" goes by
// name, "tap 800 360" by pixel. A single number is taken as a name.
void Tap(ScriptDriver& driver, const Arguments& words) {
    if (words.size() == 1) return driver.Tap(words[0]);
    if (words[1] == "twice") return driver.Tap(words[0], true);
    driver.Tap(Vec2(ScriptDriver::Number(words[0]), ScriptDriver::Number(words[1])));
}

void Drag(ScriptDriver& driver, const Arguments& words) {
    float n[5];
    for (int i = 0; i < 5; ++i) n[i] = ScriptDriver::Number(words[size_t(i)]);
    driver.Drag({n[0], n[1]}, {n[2], n[3]}, n[4]);
}

// Finger 1 is also the one that taps and drags, so a script that holds a finger down meanwhile
// should use another number.
void Press(ScriptDriver& driver, const Arguments& words) {
    const Vec2 pixel{ScriptDriver::Number(words[1]), ScriptDriver::Number(words[2])};
    driver.Press(int(ScriptDriver::Number(words[0])), pixel);
}

void Focus(ScriptDriver& driver, const Arguments& words) {
    // The usage only fixes the number of words, so the word itself is checked here.
    if (words[0] != "lost" && words[0] != "gained") throw Failure("focus can only be lost or gained");
    InputSource::Focus(words[0] == "gained");
    driver.Frame();
}

void Resize(ScriptDriver& driver, const Arguments& words) {
    Display::Resize(int(ScriptDriver::Number(words[0])), int(ScriptDriver::Number(words[1])));
    driver.Frame();
}

void SetInsets(ScriptDriver& driver, const Arguments& words) {
    float n[4];
    for (int i = 0; i < 4; ++i) n[i] = ScriptDriver::Number(words[size_t(i)]);
    // The order of the usage, left, top, right, bottom, has to stay that of the members.
    Display::insets = {n[0], n[1], n[2], n[3]};
    driver.Frame();
}

void PressKey(ScriptDriver& driver, const Arguments& words) {
    if (words[0] != "back") throw Failure("the only key is back");
    InputSource::Back();
    driver.Frame();
}

void Type(ScriptDriver& driver, const Arguments& words) {
    if (!TextInput::IsOpen()) throw Failure("no text field is open: tap one first");
    // The whole text arrives as one keystroke, not letter by letter.
    InputSource::Key({Keystroke::Text, words[0]});
    driver.Frame();
}

void Keyboard(ScriptDriver& driver, const Arguments& words) {
    const float share = ScriptDriver::Number(words[0]);
    // A share of the screen, not pixels. Taps by pixel below the resulting height are refused by
    // the driver.
    if (share < 0 || share > 1) throw Failure("the share must be between 0 and 1");
    InputSource::SoftKeyboard(share);
    driver.Frame();
}

void Draw(ScriptDriver&, const Arguments& words) {
    if (!Display::IsOpen()) throw Failure("there is no display");
    // Frames of the script only step and lay out the game, so the picture to be counted is drawn
    // here.
    World::Current().Draw();
    Display::Finish();
    const int calls = Display::DrawCalls();
    // The limit itself is still allowed: 120 calls pass "draw 120".
    if (float(calls) > ScriptDriver::Number(words[0]))
        throw Failure("it took " + std::to_string(calls) + " draw calls");
}

/// The highest memory use of the process so far.
void Memory(ScriptDriver&, const Arguments& words) {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // Linux reports kilobytes: 204800 become 200 MB. The peak never falls, so a stricter limit
    // belongs before the lines that need more.
    const long megabytes = usage.ru_maxrss / 1024;
#if __has_feature(address_sanitizer)
    constexpr bool checked = false;  // the address sanitizer uses far more memory than the game
#else
    constexpr bool checked = true;
#endif
    if (checked && float(megabytes) > ScriptDriver::Number(words[0]))
        throw Failure("it used " + std::to_string(megabytes) + " MB");
}

/// Paints the soft keyboard into the screenshot, whose rows begin at the bottom.
void DrawKeyboard(Image32& picture) {
    // The height is cut to whole rows before it is multiplied. With the rows beginning at the
    // bottom, the keyboard is simply the start of the pixels: 300 rows of 1600 are the first
    // 480000.
    const size_t covered = size_t(Input::SoftKeyboardHeight()) * size_t(picture.width);
    // The smaller of the two, in case the picture has fewer pixels than the keyboard would cover.
    std::fill_n(picture.pixels.begin(), std::min(covered, picture.pixels.size()), Color32{60, 64, 67, 255});
}

void Shot(ScriptDriver&, const Arguments& words) {
    if (!Display::IsOpen()) throw Failure("there is no display");
    // Draws without a step, so taking a picture doesn't change how the script goes on.
    World::Current().Draw();
    // A bare file name has no folder to create.
    if (const auto folder = std::filesystem::path(words[0]).parent_path(); !folder.empty())
        std::filesystem::create_directories(folder);
    Image32 picture = Display::Capture();
    // Painted in afterwards, so that the picture shows what a player couldn't see or tap.
    DrawKeyboard(picture);
    if (!Display::SavePng(words[0], picture)) throw Failure(words[0] + " can't be written");
}

}  // namespace

// The usage text does two jobs: it is printed on a mistake, and its words are counted to check the
// arguments. A new form of a command therefore needs its own alternative after a |, or PlayLine
// rejects it.
void AddScriptCommands() {
    ScriptDriver::Register("scene", "NAME", LoadScene);
    ScriptDriver::Register("wait", "SECONDS", [](ScriptDriver& driver, const Arguments& words) {
        driver.Wait(ScriptDriver::Number(words[0]));
    });
    ScriptDriver::Register("until", "TEXT SECONDS", Until);
    ScriptDriver::Register("expect", "TEXT", Expect);
    ScriptDriver::Register("tap", "X Y | NAME | NAME twice", Tap);
    ScriptDriver::Register("drag", "X1 Y1 X2 Y2 SECONDS", Drag);
    ScriptDriver::Register("insets", "LEFT TOP RIGHT BOTTOM", SetInsets);
    ScriptDriver::Register("press", "FINGER X Y", Press);
    ScriptDriver::Register("lift", "FINGER", [](ScriptDriver& driver, const Arguments& words) {
        driver.Lift(int(ScriptDriver::Number(words[0])));
    });
    // Differs from `lift` only in the phase, as when the system takes a touch away from the game.
    ScriptDriver::Register("cancel", "FINGER", [](ScriptDriver& driver, const Arguments& words) {
        driver.Lift(int(ScriptDriver::Number(words[0])), TouchPhase::Cancelled);
    });
    // Returns at once. The frames of the following lines use up the time, so a freeze shows only
    // when something like `wait` or `tap` comes after it.
    ScriptDriver::Register("freeze", "SECONDS", [](ScriptDriver& driver, const Arguments& words) {
        driver.Freeze(ScriptDriver::Number(words[0]));
    });
    ScriptDriver::Register("focus", "lost|gained", Focus);
    ScriptDriver::Register("resize", "WIDTH HEIGHT", Resize);
    ScriptDriver::Register("key", "back", PressKey);
    ScriptDriver::Register("keyboard", "SHARE", Keyboard);
    ScriptDriver::Register("type", "TEXT", Type);
    ScriptDriver::Register("shot", "FILE.png", Shot);
    ScriptDriver::Register("draw", "MOST_CALLS", Draw);
    ScriptDriver::Register("memory", "MOST_MEGABYTES", Memory);
    ScriptDriver::Register("tree", "FILE.txt", [](ScriptDriver&, const Arguments& words) {
        ScriptDriver::Write(words[0], ScreenReader::Tree());
    });
    // Play sees this before it reads the next line, and returns 0 if nothing was logged.
    ScriptDriver::Register("quit", "", [](ScriptDriver& driver, const Arguments&) { driver.Quit(); });
}

}  // namespace Vorlane
