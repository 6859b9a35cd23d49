#include "world_map/AventureMapInput.h"

#include <algorithm>
#include <cmath>

#include "engine/Input.h"
#include "world_map/AventureWorldView.h"

namespace Vorlane {

/// The distance in pixels between two fingers that came down within a second, or 0. An earlier finger only holds the
/// phone, and another one may drag the map.
static float PinchWidth() {
    const Touch* before = nullptr;
    for (const Touch& touch : Input::Touches()) {  // the first to come down comes first
        if (!touch.IsDown()) continue;
        if (before && touch.landedAt - before->landedAt < 1) return Length(before->position - touch.position);
        before = &touch;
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
    if (std::ranges::count(Input::Touches(), TouchPhase::Began, &Touch::phase) > 0) zoomed = false;
    const float before = previousPinch;
    previousPinch = pinches ? PinchWidth() : 0;
    if (before <= Least || previousPinch <= Least || previousPinch == before) return;
    zoomed = true;
    Moved();
    view->Zoom(before / previousPinch);
}

}  // namespace Vorlane
