#pragma once
#include "engine/ui/Controls.h"

namespace Vorlane {

class AventureWorldView;

/// One finger pushes the world, two or the wheel bring it nearer.
class AventureMapInput : public Component, public PointerListener {
public:
    Ref<AventureWorldView> view;
    bool pinches = true;  // one of several is enough
    Event<> Moved;        // before the view follows

private:
    unsigned Hears() const override { return Drag | Wheel; }
    void DragMove(const Pointer& pointer) override;
    void WheelMove(const Pointer& pointer) override;
    void OnFrame() override;
    float previousPinch = 0;  // pixels between two fingers; 0: no pinch
};

}  // namespace Vorlane
