// How much of the screen the phone's keyboard covers. On Android, SoftKeyboard.java measures it.

#include <SDL.h>

#include <algorithm>

#ifdef __ANDROID__
#include "engine/AndroidJava.h"
#include "engine/Time.h"
#endif
#include "engine/WorldState.h"

namespace Vorlane {
namespace {

constexpr float Unknown = -1;  // shown, but its height is unknown

#ifdef __ANDROID__
float AskJava(bool shown) {
    float covered = shown ? Unknown : 0;
    AndroidJava::Reach([&](JNIEnv* java, jobject activity) {
        const auto ask = AndroidJava::FindStatic(java, activity, "com.dorvexa.vorlane.input.SoftKeyboard",
                                                 "coveredHeight", "(Landroid/app/Activity;IIZ)F");
        if (!ask) return false;
        const Vec2 screen = Screen::Size();
        const float answer =
            java->CallStaticFloatMethod(ask.owner, ask.id, activity, jint(screen.x), jint(screen.y), jboolean(shown));
        if (!java->ExceptionCheck()) covered = answer;
        return true;
    });
    return covered;
}

/// Cached: this is called in every frame, and a call into Java is slow.
float CoveredHeight(bool shown) {
    constexpr double askEvery = 0.05;  // seconds
    static double askedAt = -askEvery;
    static float answer = 0;
    if (const double now = Time::SinceStart(); now - askedAt >= askEvery) {
        askedAt = now;
        answer = AskJava(shown);
    }
    return answer;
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
    if (input.softKeyboard > 0) return input.textOpen ? std::min(input.softKeyboard, LargestShare) * height : 0;
    SDL_Window* window = SDL_GetKeyboardFocus();
    const float covered = CoveredHeight(window && SDL_IsScreenKeyboardShown(window));
    return covered == Unknown ? UsualShare * height : std::clamp(covered, 0.0f, LargestShare * height);
}

}  // namespace Vorlane
