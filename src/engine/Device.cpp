/*
 * Answers questions about the screen and the device, mostly through SDL, and passes on a few
 * requests such as vibrating. The usable area is the display's size minus insets, which come from
 * Java on Android and from Display::insets elsewhere. Queries that fail give a default instead of
 * an error, such as a density of 1.
 */
#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <algorithm>

#include "engine/Display.h"
#include "engine/Input.h"
#ifdef __ANDROID__
#include "engine/AndroidJava.h"
#endif

namespace Vorlane {

namespace {

int targetFrameRate = 60;

#ifdef __ANDROID__
Display::Insets AskJavaForCutout() {
    // Stays zero if the class isn't found or Java throws, so the whole screen then counts as
    // usable.
    Display::Insets insets{};
    AndroidJava::Call([&](JNIEnv* java, jobject activity) {
        const auto method = AndroidJava::FindStatic(java, activity, "com.dorvexa.vorlane.display.ScreenCutout",
                                                    "insets", "(Landroid/app/Activity;)[F");
        if (!method) return false;
        const auto answer = jfloatArray(java->CallStaticObjectMethod(method.owner, method.id, activity));
        if (java->ExceptionCheck() || !answer) return false;
        float shares[4] = {};  // left, top, right, bottom
        java->GetFloatArrayRegion(answer, 0, 4, shares);
        const Vec2 size = Screen::Size();
        // The shares are fractions of the screen: 0.05 on the left of a 1600 pixel wide screen
        // makes 80 pixels.
        insets = {shares[0] * size.x, shares[1] * size.y, shares[2] * size.x, shares[3] * size.y};
        return true;
    });
    return insets;
}

/// Not constant: the notch changes sides when the phone is turned over.
Display::Insets CurrentInsets() {
    static AndroidJava::CachedAnswer<Display::Insets> insets(0.25);
    return insets.Get(&AskJavaForCutout);
}
#else
Display::Insets CurrentInsets() {
    return Display::insets;
}
#endif

}  // namespace

// --- screen ---

Vec2 Screen::Size() {
    return Display::Size();
}

Area Screen::SafeArea() {
    const Vec2 size = Size();
    const Display::Insets insets = CurrentInsets();
    // The origin is at the bottom left. With 1600 x 720 pixels and insets of 80 on the left and 20
    // at the bottom, this gives {80, 20, 1520, 700}.
    return {insets.left, insets.bottom, size.x - insets.left - insets.right, size.y - insets.bottom - insets.top};
}

float Screen::Density() {
    constexpr float BaseDpi = 160;
    float dpi = BaseDpi;
    // SDL returns a value other than 0 on failure.
    if (!Device::Mobile() || SDL_GetDisplayDPI(0, &dpi, nullptr, nullptr)) return 1;
    // 400 dpi give 2.5; screens below 160 dpi still count as 1.
    return std::clamp(dpi / BaseDpi, 1.0f, 6.0f);
}

int Screen::TargetFrameRate() {
    return targetFrameRate;
}
void Screen::SetTargetFrameRate(int framesPerSecond) {
    // At least 1, because the frame pacer divides by it.
    targetFrameRate = std::max(framesPerSecond, 1);
}

bool Screen::StaysAwake() {
    return SDL_WasInit(SDL_INIT_VIDEO) && !SDL_IsScreenSaverEnabled();
}

void Screen::StayAwake(bool on) {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    if (on)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

// --- device ---

bool Device::Mobile() {
#if defined(__ANDROID__) || (defined(__APPLE__) && TARGET_OS_IPHONE)
    return true;
#else
    return false;
#endif
}

std::string Device::Language() {
    // The whole list is one allocation, so a single SDL_free releases it.
    std::unique_ptr<SDL_Locale, void (*)(void*)> locales(SDL_GetPreferredLocales(), SDL_free);
    return locales && locales->language ? locales->language : "fr";
}

const char* Device::Version() {
    return VORLANE_VERSION;  // from CMakeLists.txt
}

namespace {

/// The phone's vibration motor. Game pads on a desktop aren't used.
SDL_Haptic* Motor() {
    // Tried only once: a failure is remembered as null, too.
    static SDL_Haptic* motor = [] {
        if (!Device::Mobile() || SDL_InitSubSystem(SDL_INIT_HAPTIC)) return static_cast<SDL_Haptic*>(nullptr);
        SDL_Haptic* opened = SDL_HapticOpen(0);
        return opened && SDL_HapticRumbleInit(opened) == 0 ? opened : nullptr;
    }();
    return motor;
}

}  // namespace

bool Device::CanVibrate() {
    return Motor();
}

void Device::Vibrate(int milliseconds, int amplitude) {
    if (milliseconds <= 0 || amplitude <= 0 || !Motor()) return;
    // SDL takes a strength from 0 to 1: an amplitude of 51 becomes 0.2, and 255 or more becomes 1.
    SDL_HapticRumblePlay(Motor(), float(std::min(amplitude, 255)) / 255, uint32_t(milliseconds));
}

bool Device::OpenUrl(const std::string& url) {
    // Links may come from the network: they must not start other programs.
    return url.starts_with("https://") && SDL_OpenURL(url.c_str()) == 0;
}

bool Device::Online() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return true;  // unknown: let the request itself fail
    bool online = false;
    for (ifaddrs* i = all; i; i = i->ifa_next) {
        const bool carries = i->ifa_addr && (i->ifa_addr->sa_family == AF_INET || i->ifa_addr->sa_family == AF_INET6);
        // One running interface with an IP address is enough, apart from loopback. This doesn't
        // prove that a server can be reached.
        online |= carries && (i->ifa_flags & IFF_RUNNING) && !(i->ifa_flags & IFF_LOOPBACK);
    }
    freeifaddrs(all);
    return online;
}

}  // namespace Vorlane
