#include "world_map/AventureMapInput.h"

#include <cmath>

#include "engine/Input.h"
#include "world_map/AventureWorldView.h"

namespace Vorlane {

/// The distance in pixels between two fingers that have both moved, or 0. A finger that stays where it landed only
/// holds the phone, and another one may drag the map.
static float PinchWidth() {
    constexpr float Slipped = 20;  // pixels at density 1: 3 mm
    const Touch* first = nullptr;
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled) continue;
        if (Length(touch.position - touch.landedAt) < Slipped * Screen::Density()) continue;
        if (first) return Length(first->position - touch.position);
        first = &touch;
    }
    return 0;
}

void AventureMapInput::DragMove(const Pointer& pointer) {
    if (PinchWidth() > 0) return;
    if (Length(pointer.delta) > 2) Moved();
    view->Pan(pointer.delta);
}

void AventureMapInput::WheelMove(const Pointer& pointer) {
    Moved();
    view->Zoom(std::exp(-0.08f * pointer.wheel));
}

void AventureMapInput::OnFrame() {
    constexpr float Least = 5;
    const float before = previousPinch;
    previousPinch = pinches ? PinchWidth() : 0;
    if (before <= Least || previousPinch <= Least || previousPinch == before) return;
    Moved();
    view->Zoom(before / previousPinch);
}

}  // namespace Vorlane
