#pragma once
#include "ui/Window.h"

namespace Vorlane {

class MatchSide;

/// Shows both sides of the next local match, and the button that starts it.
class LocalMatchWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Page}; }
    void Build(Rect& page) override;
    void OnRectChanged() override { Arrange(); }
    void BuildSides();
    void Arrange();
    void Choose(int mode);
    void Start();

    Ref<MatchSide> sides[2];
    Ref<Rect> panel, arena, versus, back, training;
};

}  // namespace Vorlane
