#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// A cup's knockout bracket, from the quarter finals to the champion. `Subject` is the cup's id.
class CupBracketWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
    void OnFrame() override { RebuildOnResize(); }
};

}  // namespace Vorlane
