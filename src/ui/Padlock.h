#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The lock on items that the player doesn't own.
struct Padlock {
    static constexpr Vec2 Size{130, 150};
    static Rect& Add(Component& parent, Place place);  // always `Size`; scale the object to change it
};

}  // namespace Vorlane
