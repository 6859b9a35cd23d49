#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// A match that both phones were told of couldn't begin. About "ranked" when another search may follow.
class MatchCancelledWindow : public Window {
private:
    Frame Framed() const override;
    void Build(Rect& page) override;
};

}  // namespace Vorlane
