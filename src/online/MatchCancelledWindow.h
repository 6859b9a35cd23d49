#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// "match-cancelled": tells the player that a match was cancelled and doesn't count. The subject is a list of words:
/// "ranked" also offers a new search; "played" if it had begun, otherwise its preparation has failed. "elsewhere"
/// alone: it isn't cancelled, the player continues it on another phone.
class MatchCancelledWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
};

}  // namespace Vorlane
