#pragma once
#include <gtest/gtest.h>

#include "engine/Display.h"
#include "engine/InputSource.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// A UI without a display: 1600 × 720 pixels, so a canvas with the usual reference size is 2400 × 1080 units.
class UiTest : public testing::Test {
protected:
    static constexpr float Scale = 720.0f / 1080;

    UiTest() { Display::Resize(1600, 720); }

    void Frames(int count = 1) {
        for (int i = 0; i < count; ++i) {
            world.Step(1 / 60.0f);
            world.Draw();
        }
    }
    void Finger(TouchPhase phase, Vec2 pixel) {
        InputSource::Touch(1, phase, pixel);
        Frames();
    }
    /// Waits first: taps right after a change on the screen are ignored.
    void Tap(Vec2 pixel) {
        Frames(24);
        TapAtOnce(pixel);
    }
    void TapAtOnce(Vec2 pixel) {
        Finger(TouchPhase::Began, pixel);
        Finger(TouchPhase::Ended, pixel);
    }
    void Drag(Vec2 from, Vec2 to, int steps = 10) {
        Finger(TouchPhase::Began, from);
        for (int i = 1; i <= steps; ++i) Finger(TouchPhase::Moved, from + (to - from) * (float(i) / float(steps)));
        Finger(TouchPhase::Ended, to);
    }
    static Vec2 Middle(const Component& component) {
        const auto corners = component.Get<Rect>()->Corners();
        return (corners[0] + corners[2]) / 2.0f;
    }

    World world;
    Canvas& canvas = Ui::Root("HUD", 100);
};

/// Renders for real, on a small black screen where a unit is a pixel.
class UiPicture : public testing::Test {
protected:
    UiPicture(int width, int height) : canvas(Ui::Root("HUD", 100, {width, height})) {
        if (!Display::Open({.width = width, .height = height, .headless = true, .samples = 0})) return;
        Ui::Box(canvas, "Fond", {.color = Color::Black});
    }
    ~UiPicture() override {
        Display::Close();
        Display::Resize(1600, 720);
    }
    void SetUp() override {
        if (!Display::IsOpen()) GTEST_SKIP() << "no OpenGL here";
    }

    void Draw() {
        world.Step(1 / 60.0f);
        world.Draw();
        picture = Display::Capture();
    }

    World world;
    Canvas& canvas;
    Image32 picture;
};

inline void ExpectNear(Vec2 found, Vec2 wanted, const char* what = "", float near = 0.01f) {
    EXPECT_NEAR(found.x, wanted.x, near) << what;
    EXPECT_NEAR(found.y, wanted.y, near) << what;
}

}  // namespace Vorlane
