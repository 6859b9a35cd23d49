#pragma once
#include <vector>

#include "engine/InputSource.h"

namespace Vorlane {

/// One world's fingers and keys. Reports queue up until the next frame takes them over.
class InputState {
public:
    struct Report {
        enum Kind { Finger, Mouse, Wheel, Back, Typed, Focus } kind;
        Touch touch;
        Keystroke stroke;
        float wheel = 0;
        bool focused = true;
    };

    void Add(Report report) { reports.push_back(std::move(report)); }
    /// The new frame's picture of things. One phase a finger and frame: a tap within one frame is spread over two.
    void TakeOver();
    void AnswerBack();

    struct BackListener {
        Ref<const Tracked> owner;
        int order;
        std::function<bool()> pressed;
    };

    std::vector<Touch> touches;
    std::vector<Keystroke> typed;
    std::vector<BackListener> backListeners;
    Vec2 mouse{0};
    float wheel = 0;
    int backPresses = 0;
    bool focused = true, focusChanged = false, textOpen = false;
    float softKeyboard = 0;  // a stand-in's share of the screen; 0: the phone's own counts

private:
    bool Apply(Report& report);  // false: must wait for the next frame
    bool ApplyTouch(const Touch& report);
    std::vector<Report> reports;
};

}  // namespace Vorlane
