/*
 * Plays a script: PlayLine splits a line into words, finds the command in the table that Register
 * fills, and runs it with this driver. Commands move the game on through Frame, on which waiting,
 * tapping, pressing and dragging are all built. Every failure is an exception that ends in Play,
 * which prints the line and returns 1. Errors logged on other threads can't be thrown here
 * directly, so the listener stores the first one and ThrowIfLogged raises it on the script's
 * thread. Commands must be registered before the line that uses them is played.
 */
#include "app/ScriptDriver.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <map>

#include <fmt/format.h>

#include "app/ScreenReader.h"
#include "base/Decimal.h"
#include "base/Files.h"
#include "base/Text.h"
#include "engine/InputSource.h"
#include "engine/Time.h"
#include "engine/UiWorld.h"
#include "engine/WorldState.h"
#include "engine/ui/QuickTaps.h"

namespace Vorlane {

namespace {

constexpr float FrameTime = 1 / 60.0f;

struct RegisteredCommand {
    std::string parameters;
    ScriptDriver::Command run;
};

// Created at the first call, so Register doesn't depend on the order in which static objects are
// initialized. All drivers share the table.
std::map<std::string, RegisteredCommand, std::less<>>& Commands() {
    static std::map<std::string, RegisteredCommand, std::less<>> commands;
    return commands;
}

/// Splits a line at spaces, up to a `#`. Quotes keep a text together; \" and \\ are escapes inside them.
std::vector<std::string> Words(std::string_view line) {
    std::vector<std::string> words;
    for (size_t i = 0; i < line.size();) {
        if (std::isspace(static_cast<unsigned char>(line[i]))) {
            ++i;
            continue;
        }
        if (line[i] == '#') break;
        // Added before its characters are read, so that "" gives an empty argument and not none.
        std::string& word = words.emplace_back();
        // A bare word runs to the next space, so a # or a quote in its middle belongs to it: a#b
        // is one word.
        if (line[i] != '"') {
            while (i < line.size() && !std::isspace(static_cast<unsigned char>(line[i]))) word += line[i++];
            continue;
        }
        for (++i; i < line.size() && line[i] != '"'; ++i) {
            // The character after a backslash is taken as it is, whatever it is.
            if (line[i] == '\\' && i + 1 < line.size()) ++i;
            word += line[i];
        }
        // Either the text ended without the quote, or this steps over it.
        if (i++ == line.size()) throw ScriptDriver::Failure("a closing quote is missing");
    }
    return words;
}

/// Whether the number of arguments is that of one of the alternatives.
bool Fits(const std::vector<std::string>& arguments, const std::string& parameters) {
    // Compares only the number of words: "X Y | NAME | NAME twice" accepts one or two. What the
    // words say is left to the command.
    for (const std::string& choice : Split(parameters, '|'))
        if (Words(choice).size() == arguments.size()) return true;
    return false;
}

}  // namespace

void ScriptDriver::Register(std::string name, std::string parameters, Command command) {
    Commands()[std::move(name)] = {std::move(parameters), std::move(command)};
}

ScriptDriver::ScriptDriver(World& world, TapOptions tapOptions)
    : world(world), tapOptions(tapOptions), random(tapOptions.seed) {
    // Runs on whichever thread logs, so it only stores the text, under the mutex. The first error
    // is kept, as later ones are often its consequences.
    listenerBefore = ListenToLog([this](LogLevel level, std::string_view line) {
        std::lock_guard guard(mutex);
        if (level == LogLevel::Error && loggedError.empty()) loggedError = line;
    });
}

ScriptDriver::~ScriptDriver() {
    // The listener holds a pointer to this driver, so it has to go before the members do.
    ListenToLog(std::move(listenerBefore));
}

int ScriptDriver::Play(const std::filesystem::path& script, int after) {
    std::ifstream file(script);
    if (!file) {
        std::fprintf(stderr, "%s: can't be read\n", script.c_str());
        return 1;
    }
    World::Use here(world);
    line = 0;
    try {
        // The order matters: after Quit, no further line is read.
        for (std::string text; !finished && std::getline(file, text);) {
            if (++line <= after) continue;
            PlayLine(text);
            // Needed besides the check in Frame, since some commands play no frame.
            ThrowIfLogged();
        }
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "%s:%d: %s\n", script.c_str(), line, failure.what());
        return 1;
    }
    return 0;
}

void ScriptDriver::PlayLine(std::string_view text) {
    Arguments words = Words(text);
    if (words.empty()) return;
    // Printed first, in case the line crashes the game.
    std::fprintf(stderr, "> %.*s\n", int(text.size()), text.data());
    const auto command = Commands().find(words.front());
    if (command == Commands().end()) throw Failure("unknown command \"" + words.front() + "\"");
    words.erase(words.begin());
    const RegisteredCommand& entry = command->second;
    if (!Fits(words, entry.parameters)) throw Failure("usage: " + command->first + " " + entry.parameters);
    entry.run(*this, words);
}

void ScriptDriver::ThrowIfLogged() {
    std::lock_guard guard(mutex);
    if (!loggedError.empty()) throw Failure("error in the log: " + loggedError);
}

void ScriptDriver::Frame() {
    // A frozen frame passes for the script but not for the game. Freeze(0.04) skips two frames;
    // the next step then covers three, 0.05 s.
    if (frozen >= FrameTime) {
        frozen -= FrameTime;
        missed += FrameTime;
        return;
    }
    if (!InputSource::PollWindow()) throw Failure("the game was told to end");  // Ctrl-C, or its window was closed
    world.Step(FrameTime + std::exchange(missed, 0));
    // After the step, so that commands between two frames find the rectangles where the step left
    // them.
    UiWorld::Current().Layout();
    ThrowIfLogged();
}

void ScriptDriver::Wait(float seconds) {
    // Rounds up to whole frames. The small allowance keeps a rounding error from adding one:
    // 6.0001 is still 6 frames. Zero or less plays none, which the callers that subtract a tap's
    // duration rely on.
    const int frames = int(std::ceil(seconds / FrameTime - 1e-3f));
    for (int i = 0; i < frames; ++i) Frame();
}

bool ScriptDriver::WaitUntil(const std::function<bool()>& done, float seconds) {
    const double end = Time::RealNow() + seconds;
    // The condition is tested before the time, so success in the very last frame still counts.
    while (!done()) {
        if (Time::RealNow() >= end) return false;
        Frame();
    }
    return true;
}

void ScriptDriver::ThrowIfOffScreen(Vec2 pixel) {
    const Vec2 screen = Screen::Size();
    if (Area{0, 0, screen.x, screen.y}.Contains(pixel)) return;
    throw Failure(fmt::format("{:.0f} {:.0f} is outside the screen", pixel.x, pixel.y));
}

void ScriptDriver::Touch(int finger, TouchPhase phase, Vec2 pixel) const {
    // During a freeze the game handles the touch only when it goes on, so the report is dated back
    // by the time that is left.
    world.Internals().input.Add(
        {.kind = InputState::Report::Finger, .touch = {finger, phase, pixel}, .age = std::max(0.0f, frozen)});
}

/// Returns how long it took.
float ScriptDriver::TouchOnce(Vec2 pixel) {
    // Two to six frames with the finger down.
    const float seconds = random.Range(0.03f, 0.1f);
    Touch(Finger, TouchPhase::Began, pixel);
    Wait(seconds);
    Touch(Finger, TouchPhase::Ended, pixel);
    // Lets the game handle the lifted finger before anything else happens.
    Frame();
    return seconds;
}

/// Like somebody who hurries an animation: people stop within a second when a button that costs something appears.
void ScriptDriver::TapInSeries(Vec2 pixel) {
    // A control that has been at this point for over a second: by then, the player would have
    // noticed it and stopped.
    const auto seen = [pixel](const DeliberateTaps::Control& control) {
        return control.area.Contains(pixel) && Time::RealNow() - control.since > 1;
    };
    float last = TouchOnce(pixel);
    // Six taps at most, the first included.
    for (int i = 1; i < 6; ++i) {
        Wait(random.Range(0.3f, 0.6f) - last);  // from one tap to the next
        // Called once, between the first and the second tap. It must be set whenever `series` is:
        // calling an empty function throws.
        if (i == 1) tapOptions.seriesBegins();
        if (std::ranges::any_of(DeliberateTaps::Shown(), seen)) break;
        last = TouchOnce(pixel);
    }
}

void ScriptDriver::Tap(Vec2 pixel, bool twice) {
    ThrowIfOffScreen(pixel);
    if (pixel.y < Input::SoftKeyboardHeight()) throw Failure("the soft keyboard covers that point");
    // Lines count from 1, so a series of 0 fits none.
    if (line == tapOptions.series) {
        TapInSeries(pixel);
        Wait(3);  // until everything that they started has reached the server
        return Quit();
    }
    const float seconds = TouchOnce(pixel);
    if (!twice && !tapOptions.hurried) return;
    // The interval is meant from touch to touch, so the first tap's duration is taken off.
    Wait(random.Range(0.12f, 0.35f) - seconds);
    TouchOnce(pixel);
}

void ScriptDriver::Tap(const std::string& name, bool twice) {
    constexpr float Timeout = 3;  // seconds: the target may still be appearing
    // Looks anew in each frame, because the target may move. A target that isn't visible fails at
    // once; waiting only helps one that is covered or not ready yet. In the last try, being
    // uncovered is enough.
    for (const double end = Time::RealNow() + Timeout;; Frame()) {
        const bool last = Time::RealNow() >= end;
        const auto target = ScreenReader::Find(name);
        if (!target) throw Failure("\"" + name + "\" isn't visible; " + ScreenReader::DescribeTexts());
        const auto pixel = ScreenReader::FindTouchPoint(*target, random);
        if (pixel && (last || QuickTaps::Ready(*pixel))) return Tap(*pixel, twice);
        if (last) throw Failure("\"" + name + "\" is covered by something else");
    }
}

static const Vorlane::Touch* FindTouch(int finger) {
    for (const auto& touch : Input::Touches())
        if (touch.id == finger && touch.IsDown()) return &touch;
    return nullptr;
}

void ScriptDriver::Press(int finger, Vec2 pixel) {
    ThrowIfOffScreen(pixel);
    // A second Began for a finger that is already down would start a new touch in place of moving
    // it.
    Touch(finger, FindTouch(finger) ? TouchPhase::Moved : TouchPhase::Began, pixel);
    Frame();
}

void ScriptDriver::Lift(int finger, TouchPhase how) {
    // A finger that isn't down is no error: only the frame is played.
    if (const auto* touch = FindTouch(finger)) Touch(finger, how, touch->position);
    Frame();
}

void ScriptDriver::Drag(Vec2 from, Vec2 to, float seconds) {
    ThrowIfOffScreen(from);
    ThrowIfOffScreen(to);
    Touch(Finger, TouchPhase::Began, from);
    Frame();
    // At least one move, even for 0 seconds; half a second makes 30. The last one lands exactly on
    // `to`.
    const int moves = std::max(1, int(std::lround(seconds / FrameTime)));
    for (int i = 1; i <= moves; ++i) {
        Touch(Finger, TouchPhase::Moved, Lerp(from, to, float(i) / float(moves)));
        Frame();
    }
    Touch(Finger, TouchPhase::Ended, to);
    Frame();
}

float ScriptDriver::Number(const std::string& argument) {
    const auto value = ReadDecimal(argument);
    if (!value || !IsFinite(*value)) throw Failure("\"" + argument + "\" isn't a number");
    return *value;
}

void ScriptDriver::Write(const std::string& file, std::string_view text) {
    if (!Files::WriteAtomically(file, text)) throw Failure(file + " can't be written");
}

}  // namespace Vorlane
