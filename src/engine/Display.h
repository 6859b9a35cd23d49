#pragma once
// Owns the window (headless: an offscreen one) and draws whole frames.

#include <string>

#include "engine/Texture.h"

namespace Vorlane {

class World;

class Display {
public:
    struct Options {
        int width = 1600, height = 720;
        bool headless = false;
        int samples = 4;
    };
    /// False, with the reason in the log, when no window can be opened. The game also runs without one.
    static bool Open(const Options& options);
    static void Close();
    static bool IsOpen();
    static void Resize(int width, int height);
    static Vec2 Size();  // pixels
    /// Pixels at the edges outside of the safe area, such as a notch. Set by scripts; Android asks the phone instead.
    struct Insets {
        float left, top, right, bottom;
    };
    static inline Insets insets{};
    /// Draws the 3D world, then the interface, then shows it.
    static void Draw(World& world);
    static void Finish();      // waits until the GPU has finished
    static Image32 Capture();  // the picture last drawn
    static bool SavePng(const std::string& file, const Image32& image);
    static int DrawCalls();  // of the last picture
};

}  // namespace Vorlane
