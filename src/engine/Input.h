#pragma once
#include <functional>
#include <span>
#include <string>

#include "base/Math.h"
#include "engine/Ref.h"

namespace Vorlane {

enum class TouchPhase { Began, Moved, Still, Ended, Cancelled };

struct Touch {
    int id = 0;
    TouchPhase phase = TouchPhase::Began;
    Vec2 position{0};  // pixels, from the lower left corner
    Vec2 delta{0};
    bool mouse = false;   // the left mouse button, reported as a touch
    Vec2 landed{0};       // where it came down
    double landedAt = 0;  // and when, in real seconds
    double at = 0;        // when it last came down, moved or was lifted

    /// False in its last frame.
    bool IsDown() const { return phase != TouchPhase::Ended && phase != TouchPhase::Cancelled; }
    /// Whether it was lifted soon after it came down. A longer touch only held the phone.
    bool IsTap() const { return phase == TouchPhase::Ended && at - landedAt < 2; }
};

/// What fingers, mouse and keys did since the last frame.
class Input {
public:
    /// Ended and cancelled touches are still listed for one frame.
    static std::span<const Touch> Touches();
    /// The touch that the interface is handling: in a click's handlers, the finger that clicked. Null elsewhere.
    static const Touch* Handled();
    static bool HasMouse();
    static Vec2 MousePosition();
    static float Wheel();

    /// Back key or Escape. Calls the listeners from the highest `order` (a canvas order) down, the latest first among
    /// equals, until one returns true. Ends with `owner`.
    static void ListenToBack(const Tracked* owner, int order, std::function<bool()> pressed);

    static bool Focused();              // false while the game is in the background
    static float SoftKeyboardHeight();  // pixels covered, 0 when hidden
};

class Screen {
public:
    static Vec2 Size();      // pixels
    static Area SafeArea();  // pixels, from the lower left corner
    static float Density();  // 1 on a desktop, 1..6 on a phone
    static int TargetFrameRate();
    static void SetTargetFrameRate(int framesPerSecond);
    static bool StaysAwake();
    static void StayAwake(bool on);
};

class Device {
public:
    static bool Mobile();
    static std::string Language();  // "fr", "en", …
    static const char* Version();
    static bool CanVibrate();
    static void Vibrate(int milliseconds, int amplitude);  // 1..255
    static bool OpenUrl(const std::string& url);
    static bool Online();
};

}  // namespace Vorlane
