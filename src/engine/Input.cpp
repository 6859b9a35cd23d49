#include "engine/Input.h"

#include <algorithm>

#include "base/Failure.h"
#include "engine/Task.h"
#include "engine/Time.h"
#include "engine/WorldState.h"

namespace Vorlane {

namespace {

InputState& Here() {
    return World::Current().Internals().input;
}

}  // namespace

// --- touches and keys of one frame ---

void InputState::BeginFrame(double now) {
    for (Report& report : reports)
        if (report.at < 0) report.at = std::max(0.0, now - report.age);
    std::erase_if(touches, std::not_fn(&Touch::IsDown));
    for (Touch& touch : touches) touch.phase = TouchPhase::Still, touch.delta = Vec2(0);
    typed.clear();
    wheel = 0;
    backPresses = 0;
    // Reports that must wait for the next frame are kept at the front of the list. If one of a finger's reports waits,
    // the later ones of that finger do too.
    size_t waiting = 0;
    auto fingerWaits = [&](const Report& report) {
        return std::any_of(reports.begin(), reports.begin() + ptrdiff_t(waiting), [&](const Report& earlier) {
            return report.kind == Report::Finger && earlier.touch.id == report.touch.id;
        });
    };
    for (size_t i = 0; i < reports.size(); ++i)
        if (fingerWaits(reports[i]) || !Apply(reports[i])) std::swap(reports[waiting++], reports[i]);
    reports.erase(reports.begin() + ptrdiff_t(waiting), reports.end());
}

bool InputState::Apply(Report& report) {
    switch (report.kind) {
        case Report::Finger: return ApplyTouch(report);
        case Report::Mouse: mouse = report.touch.position; break;
        case Report::Wheel: wheel += report.wheel; break;
        case Report::Back: ++backPresses; break;
        case Report::Typed:
            if (textOpen) typed.push_back(std::move(report.stroke));
            break;
        case Report::Focus:
            focusChanged = focusChanged != (focused != report.focused);
            focused = report.focused;
            if (focused) break;
            for (Touch& touch : touches) touch.phase = TouchPhase::Cancelled;
            break;
    }
    return true;
}

bool InputState::ApplyTouch(const Report& timed) {
    const Touch& report = timed.touch;
    auto known = std::find_if(touches.begin(), touches.end(), [&](const Touch& t) { return t.id == report.id; });
    if (report.phase == TouchPhase::Began) {
        // If the previous touch began or ended in this frame, the game must see that first. Otherwise the finger is
        // already down, and the report is ignored.
        if (known != touches.end()) return known->phase != TouchPhase::Began && known->IsDown();
        touches.push_back(report);
        touches.back().landed = report.position;
        touches.back().landedAt = touches.back().at = timed.at;
        return true;
    }
    if (known == touches.end() || !known->IsDown()) return true;  // it never began here, or was cancelled
    if (known->phase == TouchPhase::Began) return false;          // the game must see `Began` for one frame first
    known->phase = report.phase;
    known->at = timed.at;
    if (report.phase == TouchPhase::Cancelled) return true;  // it has no position
    known->delta += report.position - known->position;
    known->position = report.position;
    return true;
}

void InputState::HandleBack() {
    for (; backPresses > 0; --backPresses) {
        std::erase_if(backListeners, [](const BackListener& l) { return !l.owner; });
        auto listeners = backListeners;  // a copy: a listener may change the list
        std::stable_sort(listeners.begin(), listeners.end(), [](auto& a, auto& b) { return a.order < b.order; });
        for (auto l = listeners.rbegin(); l != listeners.rend(); ++l) {
            auto* component = dynamic_cast<const Component*>(l->owner.Get());
            if (!l->owner || (component && !component->ActiveAndEnabled())) continue;
            try {
                if (l->pressed()) break;
            } catch (...) {
                ReportFailure("Input", std::current_exception());
                break;
            }
        }
        backPressedAt = Time::RealNow();
    }
}

// --- read by the game ---

std::span<const Touch> Input::Touches() {
    return Here().touches;
}
const Touch* Input::Handled() {
    return Here().handled;
}
bool Input::Focused() {
    return Here().focused;
}
bool Input::HasMouse() {
    return !Device::Mobile();
}
Vec2 Input::MousePosition() {
    return Here().mouse;
}
float Input::Wheel() {
    return Here().wheel;
}

void Input::ListenToBack(const Tracked* owner, int order, std::function<bool()> pressed) {
    Here().backListeners.push_back({Ref<const Tracked>(owner), order, std::move(pressed)});
}

std::span<const Keystroke> TextInput::Typed() {
    return Here().typed;
}

// --- reported by window, scripts and tests ---

void InputSource::Touch(int finger, TouchPhase phase, Vec2 pixels, bool mouse) {
    Here().Add({.kind = InputState::Report::Finger, .touch = {finger, phase, pixels, Vec2(0), mouse}});
}
void InputSource::MouseMoved(Vec2 pixels) {
    Here().Add({.kind = InputState::Report::Mouse, .touch = {.position = pixels}});
}
void InputSource::Wheel(float steps) {
    Here().Add({.kind = InputState::Report::Wheel, .wheel = steps});
}
void InputSource::Back() {
    Here().Add({.kind = InputState::Report::Back});
}
void InputSource::Key(Keystroke stroke) {
    Here().Add({.kind = InputState::Report::Typed, .stroke = std::move(stroke)});
}
void InputSource::SoftKeyboard(float share) {
    Here().softKeyboard = share;
}
void InputSource::Focus(bool focused) {
    Here().Add({.kind = InputState::Report::Focus, .focused = focused});
}

}  // namespace Vorlane
