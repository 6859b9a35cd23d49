// Input::SoftKeyboardHeight. On Android, SoftKeyboard.java measures the keyboard.

#include <SDL.h>

#include <algorithm>

#ifdef __ANDROID__
#include "engine/AndroidJava.h"
#endif
#include "engine/WorldState.h"

namespace Vorlane {
namespace {

constexpr float Unknown = -1;  // shown, but its height is unknown

#ifdef __ANDROID__
float AskJavaForHeight(bool shown) {
    // The fallback when the Java method can't be found or throws: Unknown for a shown keyboard, 0
    // for a hidden one.
    float covered = shown ? Unknown : 0;
    AndroidJava::Call([&](JNIEnv* java, jobject activity) {
        const auto method = AndroidJava::FindStatic(java, activity, "com.dorvexa.vorlane.input.SoftKeyboard",
                                                    "coveredHeight", "(Landroid/app/Activity;IIZ)F");
        if (!method) return false;
        const Vec2 screen = Screen::Size();
        const float answer = java->CallStaticFloatMethod(method.owner, method.id, activity, jint(screen.x),
                                                         jint(screen.y), jboolean(shown));
        // After an exception the returned number means nothing, so the fallback stays.
        if (!java->ExceptionCheck()) covered = answer;
        return true;
    });
    return covered;
}

float CoveredHeight(bool shown) {
    static AndroidJava::CachedAnswer<float> height(0.05);
    return height.Get([shown] { return AskJavaForHeight(shown); });
}
#else
float CoveredHeight(bool shown) {
    return shown ? Unknown : 0;
}
#endif

}  // namespace

float Input::SoftKeyboardHeight() {
    constexpr float UsualShare = 0.58f, LargestShare = 0.88f;  // of a screen held sideways
    const InputState& input = World::Current().Internals().input;
    const float height = Screen::Size().y;
    // The simulated share counts only while a text is being typed. On a screen 1000 pixels high,
    // 0.5 covers 500 pixels, and 0.95 is cut to 880.
    if (input.softKeyboard > 0) return input.textOpen ? std::min(input.softKeyboard, LargestShare) * height : 0;
    SDL_Window* window = SDL_GetKeyboardFocus();
    // Without a window that has the keyboard focus, the keyboard counts as hidden.
    const float covered = CoveredHeight(window && SDL_IsScreenKeyboardShown(window));
    // Unknown must be tested before clamping, which would turn -1 into 0. On a height of 1000 it
    // gives 580 pixels.
    return covered == Unknown ? UsualShare * height : std::clamp(covered, 0.0f, LargestShare * height);
}

}  // namespace Vorlane
