/*
 * Covers what the engine takes from outside: time, window events, touches, the back button and the
 * saved preferences. Most tests feed a source, call World::Step() with a chosen frame length, and
 * read the state or the calls a component received. No test waits for real time, so the results
 * don't depend on the speed of the machine. The preferences are tested on real files in a
 * temporary folder.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include <fstream>

#include "base/Files.h"
#include "engine/Display.h"
#include "engine/Input.h"
#include "engine/InputSource.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"

namespace Vorlane {
namespace {

// Records which callbacks arrive, and for the focus also their order.
class StepCounter : public Component {
public:
    int steps = 0, frames = 0;
    std::vector<bool> focus;

private:
    void OnFixedStep() override { ++steps; }
    void OnFrame() override { ++frames; }
    void OnFocus(bool focused) override { focus.push_back(focused); }
};

TEST(Clock, PhysicsFollowsScaledTimeAndNeverCatchesUpForLong) {
    World world;
    auto& counter = Scenes::NewObject("A").Add<StepCounter>();
    for (int i = 0; i < 60; ++i) world.Step(1 / 60.0f);
    // One second in 60 frames gives 50 steps, so a fixed step lasts 0.02 s whatever the frame
    // rate.
    EXPECT_EQ(counter.steps, 50);
    world.Step(5);
    // Five seconds would be 250 steps. At most 17 are made and the rest is dropped, or one slow
    // frame would make the next even slower. Real time still counts in full: 1 + 5 = 6.
    EXPECT_LE(counter.steps, 50 + 17);
    EXPECT_NEAR(Time::RealNow(), 6, 1e-3f);

    const int before = counter.steps;
    // The scale applies as long as this variable holds it; a null owner ties it to nothing else.
    auto stopped = TimeScale::Hold(nullptr, 0);
    for (int i = 0; i < 10; ++i) world.Step(0.02f);
    EXPECT_EQ(counter.steps, before);
    EXPECT_EQ(Time::Delta(), 0);
    // Frames go on while time stands still: 60 + 1 + 10.
    EXPECT_EQ(counter.frames, 71);
}

TEST(Clock, IsAsFineAfterAWeekAsAtFirst) {
    World world;
    // At 604800 seconds a float can only move in steps of 1/16 s, so a frame of 1/120 s would
    // vanish in it.
    world.Step(7 * 24 * 3600.0f);
    const double before = Time::RealNow();
    world.Step(1 / 120.0f);
    EXPECT_NEAR(Time::RealNow() - before, 1 / 120.0, 1e-6);
}

TEST(Clock, TheLowestScaleAppliesUntilItsOwnerIsDestroyed) {
    World world;
    auto& menu = Scenes::NewObject("Menu").Add<StepCounter>();
    auto slow = TimeScale::Hold(nullptr, 0.5f);
    auto paused = TimeScale::Hold(&menu, 0);
    EXPECT_EQ(Time::Scale(), 0);
    // Destroying the owner ends its hold at once, without a step in between, and the next lowest
    // scale takes over.
    menu.Object().Destroy();
    EXPECT_EQ(Time::Scale(), 0.5f);
    slow = TimeScale::Hold(nullptr, 0.25f);  // assigning releases the old hold
    EXPECT_EQ(Time::Scale(), 0.25f);
    slow.Release();
    EXPECT_EQ(Time::Scale(), 1);
}

TEST(Window, LetsTheScreenSleepAndEndsWithoutItsGraphics) {
    World world;
    ASSERT_TRUE(Display::Open({.width = 64, .height = 64, .headless = true}));
    EXPECT_FALSE(Screen::StaysAwake());
    Screen::StayAwake(true);
    EXPECT_TRUE(Screen::StaysAwake());
    Screen::StayAwake(false);

    EXPECT_TRUE(InputSource::PollWindow());
    SDL_Event reset{};
    reset.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&reset);
    // After a reset SDL's textures are lost, so the poll returns false instead of carrying on.
    EXPECT_FALSE(InputSource::PollWindow());
    Display::Close();
}

TEST(Window, HandsCancelledFingersOnAsSuch) {
    World world;
    ASSERT_TRUE(Display::Open({.width = 64, .height = 64, .headless = true}));
    const auto send = [](uint32_t type) {
        SDL_Event event{};
        event.type = type;
        event.tfinger.fingerId = 5;
        SDL_PushEvent(&event);
    };
    const auto phase = [&] {
        EXPECT_TRUE(InputSource::PollWindow());
        world.Step(0.02f);
        // Reports Still when there is no touch at all, so that a frame without one can be compared
        // like the others.
        return Input::Touches().empty() ? TouchPhase::Still : Input::Touches()[0].phase;
    };
    InputSource::PollWindow();  // what an earlier test has left
    send(SDL_FINGERDOWN);
    EXPECT_EQ(phase(), TouchPhase::Began);
    send(SDL_USEREVENT);  // as GameActivity does before SDL reports the finger as lifted
    send(SDL_FINGERUP);
    EXPECT_EQ(phase(), TouchPhase::Cancelled);
    // A cancelled finger is gone in the next frame. The following touch then shows that the
    // cancelling doesn't stick.
    EXPECT_EQ(phase(), TouchPhase::Still);
    send(SDL_FINGERDOWN);
    EXPECT_EQ(phase(), TouchPhase::Began);
    send(SDL_FINGERUP);
    EXPECT_EQ(phase(), TouchPhase::Ended);
    Display::Close();
}

class TouchInput : public ::testing::Test {
protected:
    World world;

    // Runs the given number of frames and notes the finger's phase in each one where it is
    // present.
    std::vector<TouchPhase> Phases(int finger, int frames) {
        std::vector<TouchPhase> phases;
        while (frames--) {
            world.Step(0.02f);
            for (const Touch& touch : Input::Touches())
                if (touch.id == finger) phases.push_back(touch.phase);
        }
        return phases;
    }
};

TEST_F(TouchInput, ATapWithinOneFrameShowsBothPhases) {
    using enum TouchPhase;
    for (int tap = 0; tap < 2; ++tap) {  // also for a double tap
        InputSource::Touch(1, Began, {10, 10});
        InputSource::Touch(1, Moved, {12, 10});
        InputSource::Touch(1, Ended, {14, 10});
    }
    // Six events arrive before the first frame but are spread over four, as each began and ended
    // needs a frame to be seen. The moves in between get none. The fifth frame finds no touch
    // left.
    EXPECT_EQ(Phases(1, 5), (std::vector{Began, Ended, Began, Ended}));
    EXPECT_TRUE(Input::Touches().empty());

    InputSource::Touch(2, Began, {0, 0});
    world.Step(0.02f);
    InputSource::Touch(2, Moved, {3, 4});
    InputSource::Touch(2, Moved, {6, 8});
    world.Step(0.02f);
    // Moves within one frame add up: from (0, 0) over (3, 4) to (6, 8).
    EXPECT_EQ(Input::Touches()[0].delta, Vec2(6, 8));
    EXPECT_EQ(Phases(2, 1), std::vector{Still});
}

TEST_F(TouchInput, LosingFocusCancelsTouchesAndNotifiesComponents) {
    auto& counter = Scenes::NewObject("A").Add<StepCounter>();
    InputSource::Touch(1, TouchPhase::Began, {10, 10});
    world.Step(0.02f);
    InputSource::Focus(false);
    // This lift comes after the focus was lost and must not be reported as a tap.
    InputSource::Touch(1, TouchPhase::Ended, {10, 10});
    EXPECT_EQ(Phases(1, 2), std::vector{TouchPhase::Cancelled});
    InputSource::Focus(true);
    world.Step(0.02f);
    EXPECT_EQ(counter.focus, (std::vector{false, true}));
}

TEST_F(TouchInput, BackAsksTheTopmostFirst) {
    std::string asked;
    auto listen = [&](char name, int order, bool keeps) {
        SceneObject& window = Scenes::NewObject(std::string(1, name));
        auto& owner = window.Add<StepCounter>();
        // Notes its name and returns whether it keeps the event; true ends the search.
        Input::ListenToBack(&owner, order, [&asked, name, keeps] { return asked += name, keeps; });
        return &window;
    };
    listen('a', 0, true);
    listen('b', 0, true);
    SceneObject* shown = listen('c', 5, true);
    SceneObject* hidden = listen('d', 9, true);
    listen('e', 9, false);
    hidden->SetActive(false);
    auto press = [&] {
        InputSource::Back();
        world.Step(0.02f);
        return std::exchange(asked, "");
    };
    // Higher orders are asked first, and among equals the one added last. d is hidden and skipped,
    // e passes the event on, and c keeps it, so a and b are never asked.
    EXPECT_EQ(press(), "ec");
    shown->Destroy();
    // Without c the event reaches b, which was added after a.
    EXPECT_EQ(press(), "eb");
}

class Saved : public ::testing::Test {
protected:
    // The process number keeps test programs running at the same time out of each other's folder.
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("vorlane-" + std::to_string(getpid()));
    // Remembered before SetUp() switches folders, so that TearDown() can put them back.
    std::filesystem::path content = Resources::Folder(), data = Resources::DataFolder();

    void SetUp() override { Restart(); }
    void TearDown() override {
        Resources::UseFolders(content, data);
        std::filesystem::remove_all(folder);
    }
    // Choosing the same folder again stands for leaving and restarting the game: values must come
    // from the file.
    void Restart() { Resources::UseFolders(content, folder); }
};

TEST_F(Saved, PreferencesOutliveTheGameWithTheirKinds) {
    Preferences::Set("whole", 7);
    Preferences::Set("share", 1.0f);
    Preferences::Set("name", "Éloïse \"9\"\n");
    Preferences::Set("gone", 1);
    Preferences::Remove("gone");
    Restart();
    EXPECT_EQ(Preferences::Int("whole"), 7);
    EXPECT_EQ(Preferences::Float("share"), 1);
    EXPECT_EQ(Preferences::Text("name"), "Éloïse \"9\"\n");
    EXPECT_EQ(Preferences::Int("gone", 3), 3);
    // A value of another kind counts as absent and gives the default.
    EXPECT_EQ(Preferences::Int("name", 3), 3);
}

TEST_F(Saved, ABrokenFileIsSetAsideNotOverwritten) {
    std::filesystem::create_directories(folder);
    // Cut off, empty, and valid JSON that is not an object.
    for (const char* broken : {"{\"a\":1", "", "[1]"}) {
        std::ofstream(folder / "preferences.json") << broken;
        Restart();
        EXPECT_EQ(Preferences::Int("a", 5), 5) << broken;
        Preferences::Set("b", 1);
        EXPECT_TRUE(Preferences::Flush());
        // The old content is kept unchanged under another name; each round replaces the file set
        // aside before.
        EXPECT_EQ(Files::ReadText(folder / "preferences.json.broken"), broken);
    }
}

TEST_F(Saved, WhatCannotEvenBeReadIsSetAsideToo) {
    // A folder with something in it stands where the file should be, so it can be neither read nor
    // simply written over. It must be moved away whole.
    std::filesystem::create_directories(folder / "preferences.json" / "of the player");
    Restart();
    Preferences::Set("b", 1);
    EXPECT_TRUE(Preferences::Flush());
    EXPECT_TRUE(std::filesystem::exists(folder / "preferences.json.broken" / "of the player"));
}

}  // namespace
}  // namespace Vorlane
