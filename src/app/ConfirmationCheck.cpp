#include "app/ConfirmationCheck.h"

#include <algorithm>

#include "base/Log.h"
#include "engine/Input.h"
#include "engine/TaskTools.h"
#include "engine/ui/QuickTaps.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

/// The area of the button that is being clicked, below the window that it opens.
std::optional<Area> ClickedButton(const Window& opened) {
    const Touch* touch = Input::Primary();
    if (!touch) return {};
    for (const Ref<Graphic>& hit : UiHits::At(touch->position)) {
        const auto* button = hit->Object().GetInParents<Button>();
        if (!button || button->Object().IsWithin(opened.Object())) continue;
        const auto corners = button->Get<Rect>()->Corners();
        const Vec2 size = corners[2] - corners[0];
        return Area{corners[0].x, corners[0].y, size.x, size.y};
    }
    return {};
}

bool Overlap(const Area& a, const Area& b) {
    constexpr float Touching = 1;  // pixels
    return std::min(a.XMax(), b.XMax()) - std::max(a.x, b.x) > Touching &&
           std::min(a.YMax(), b.YMax()) - std::max(a.y, b.y) > Touching;
}

Task<> Check(Window& window, Area button) {
    co_await Delay(0.3f);  // it moves while it opens
    for (const auto& control : DeliberateTaps::Shown())
        if (control.object->IsWithin(window.Object()) && Overlap(control.area, button))
            LogError("[ConfirmationCheck] " + control.object->Path() + " lies where the button was that opened it");
}

}  // namespace

void CheckConfirmations() {
    Windows::Changed().Add([last = uint64_t(0)]() mutable {
        Window* top = Windows::Top();
        if (!top || top->GetForm() != Window::Form::Panel || top->Id() <= last) return;
        last = top->Id();
        if (const auto button = ClickedButton(*top)) Check(*top, *button);
    });
}

}  // namespace Vorlane
