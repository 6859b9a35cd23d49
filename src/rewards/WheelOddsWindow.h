#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// How likely each prize of the wheel is: its sectors are all of one size, the chances aren't.
class WheelOddsWindow : public Window {
private:
    Frame Framed() const override;
    void Build(Rect& page) override;
    void OnStarted() override;
    void Render();
    void AddRow(int segment);

    Ref<Rect> rows;
};

}  // namespace Vorlane
