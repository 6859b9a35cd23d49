#pragma once
#include "cards/Catalogue.h"
#include "ui/Window.h"

namespace Vorlane {

/// One thing of the catalogue, large: Windows::Open("card", id). A player has its sheet with squad and experience, all
/// the rest one that tells what it is and lets it be worn.
class CardWindow : public Window {
public:
    static constexpr Vec2 Size{1760, 950};

private:
    Frame Framed() const override { return {.size = Size}; }
    void Build(Rect& page) override;
};

}  // namespace Vorlane
