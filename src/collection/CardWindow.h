#pragma once
#include "cards/Catalogue.h"
#include "ui/Window.h"

namespace Vorlane {

/// Details of one catalogue item: Windows::Open("card", id). Player cards use PlayerSheet, everything else ItemSheet.
class CardWindow : public Window {
public:
    static constexpr Vec2 Size{1760, 950};

private:
    Frame GetFrame() const override { return {.size = Size}; }
    void Build(Rect& page) override;
};

}  // namespace Vorlane
