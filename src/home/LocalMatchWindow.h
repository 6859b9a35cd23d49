#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// Both sides of the next match on this phone, and the button that starts it.
class LocalMatchWindow : public Window {
private:
    Frame Framed() const override { return {.form = Form::Page}; }
    void Build(Rect& page) override;
    void OnRectChanged() override { Arrange(); }
    void BuildSides();
    void BuildSide(int slot);
    void Arrange();
    void Choose(int mode);
    void Start();

    struct Side {
        Ref<Rect> plate, badge, strip, cards;
        Ref<Label> name;
    };
    Side sides[2];
    Ref<Rect> panel, arena, versus, back, play, training;
};

}  // namespace Vorlane
