#include "world_map/AventureMapInput.h"

#include <cmath>

#include "engine/Input.h"
#include "world_map/AventureWorldView.h"

namespace Vorlane {

void AventureMapInput::DragMove(const Pointer& pointer) {
    if (Input::Touches().size() > 1) return;
    if (Length(pointer.delta) > 2) Moved();
    view->Pan(pointer.delta);
}

void AventureMapInput::WheelMove(const Pointer& pointer) {
    Moved();
    view->Zoom(std::exp(-0.08f * pointer.wheel));
}

void AventureMapInput::OnFrame() {
    constexpr float Least = 5;
    const auto touches = Input::Touches();
    const float before = previousPinch;
    previousPinch = 0;
    if (!pinches || touches.size() != 2) return;
    for (const Touch& touch : touches)
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled) return;
    previousPinch = Length(touches[0].position - touches[1].position);
    if (before <= Least || previousPinch <= Least || previousPinch == before) return;
    Moved();
    view->Zoom(before / previousPinch);
}

}  // namespace Vorlane
