#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// The probability of each prize. All sectors have the same size, but not the same chance.
class WheelOddsWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    void OnStarted() override;
    void Render();
    void AddRow(int segment);

    Ref<Rect> rows;
};

}  // namespace Vorlane
