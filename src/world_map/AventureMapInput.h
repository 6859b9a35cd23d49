#pragma once
#include "engine/ui/Controls.h"

namespace Vorlane {

class AventureWorldView;

/// Drags the map with one finger; zooms with two fingers or the mouse wheel.
class AventureMapInput : public Component, public PointerListener {
public:
    Ref<AventureWorldView> view;
    bool pinches = true;  // only one input on the screen may handle the pinch
    Event<> Moved;        // sent before the view moves
    /// Whether the fingers that are now being lifted have zoomed, so that none of them tapped a kingdom.
    bool HasZoomed() const { return zoomed; }

private:
    unsigned ListensTo() const override { return Drag | Wheel; }
    void DragMove(const Pointer& pointer) override;
    void WheelMove(const Pointer& pointer) override;
    void OnFrame() override;
    float previousPinch = 0;  // pixels between two fingers; 0: no pinch
    bool zoomed = false;      // since a finger last came down
};

}  // namespace Vorlane
