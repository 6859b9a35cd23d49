#pragma once
#include "engine/Input.h"

namespace Vorlane {

/// Whether the finger that is opening a window is in the right half of the screen. The window keeps this from when it
/// is created, and puts its confirmation into the other half, so that a second tap at the same place confirms nothing.
inline bool TouchIsOnTheRight() {
    const Touch* touch = Input::Handled();
    return touch && touch->position.x > Screen::Size().x / 2;
}

}  // namespace Vorlane
