#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// "match-cancelled": tells the player that a match couldn't begin. Opened with "ranked", it also offers a new search.
class MatchCancelledWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
};

}  // namespace Vorlane
