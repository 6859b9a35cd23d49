/*
 * When a new panel reaches the top during a touch, waits 0.9 seconds and logs an error for each
 * deliberate-tap control of it that is ready under that touch.
 */
#include "app/ConfirmationCheck.h"

#include "base/Log.h"
#include "engine/Input.h"
#include "engine/TaskTools.h"
#include "engine/ui/QuickTaps.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

Task<> Check(Window& window, Vec2 tapped) {
    co_await Delay(0.9f);  // the second of two slow taps
    for (const auto& control : DeliberateTaps::Shown())
        if (control.object->IsWithin(window.Object()) && control.area.Contains(tapped) && QuickTaps::Ready(tapped))
            LogError("[ConfirmationCheck] " + control.object->Path() + " takes the second of two taps that open it");
}

}  // namespace

void CheckConfirmations() {
    Windows::Changed().Add([last = uint64_t(0)]() mutable {
        Window* top = Windows::Top();
        // Relies on ids that grow: a panel that returns to the top is not checked twice.
        if (!top || top->GetForm() != Window::Form::Panel || top->Id() <= last) return;
        last = top->Id();
        if (const Touch* touch = Input::Handled()) Check(*top, touch->position);
    });
}

}  // namespace Vorlane
