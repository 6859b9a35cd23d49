#pragma once
#include <vector>

#include "engine/InputSource.h"

namespace Vorlane {

/// One world's touches and keys. Reports are queued until the next frame takes them over.
class InputState {
public:
    struct Report {
        enum Kind { Finger, Mouse, Wheel, Back, Typed, Focus } kind;
        Touch touch;
        Keystroke stroke;
        float wheel = 0;
        bool focused = true;
        float age = 0;   // of a touch: seconds before the next frame
        double at = -1;  // the same as a time, once a frame has seen it
    };

    void Add(Report report) { reports.push_back(std::move(report)); }
    /// Applies the queued reports. A tap that began and ended within one frame is spread over two, so that the game
    /// sees both phases.
    void BeginFrame(double now);
    void HandleBack();  // calls the listeners

    struct BackListener {
        Ref<const Tracked> owner;
        int order;
        std::function<bool()> pressed;
    };

    std::vector<Touch> touches;
    const Touch* handled = nullptr;  // see Input::Handled()
    std::vector<Keystroke> typed;
    std::vector<BackListener> backListeners;
    Vec2 mouse{0};
    float wheel = 0;
    int backPresses = 0;
    bool focused = true, focusChanged = false, textOpen = false;
    double backPressedAt = -1e9;
    float softKeyboard = 0;  // simulated: share of the screen's height; 0: use the phone's own

private:
    bool Apply(Report& report);  // false: must wait for the next frame
    bool ApplyTouch(const Report& report);
    std::vector<Report> reports;
};

}  // namespace Vorlane
