#include "app/ConfirmationCheck.h"

#include "base/Log.h"
#include "engine/Input.h"
#include "engine/TaskTools.h"
#include "engine/ui/QuickTaps.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

Task<> Check(Window& window, Vec2 tapped) {
    co_await Delay(0.3f);  // it moves while it opens
    for (const auto& control : DeliberateTaps::Shown())
        if (control.object->IsWithin(window.Object()) && control.area.Contains(tapped) &&
            !control.object->Get<DeliberateTaps>()->readFirst)
            LogError("[ConfirmationCheck] " + control.object->Path() + " lies where the tap was that opened it");
}

}  // namespace

void CheckConfirmations() {
    Windows::Changed().Add([last = uint64_t(0)]() mutable {
        Window* top = Windows::Top();
        if (!top || top->GetForm() != Window::Form::Panel || top->Id() <= last) return;
        last = top->Id();
        if (const Touch* touch = Input::Handled()) Check(*top, touch->position);
    });
}

}  // namespace Vorlane
