#pragma once
#include "engine/Routine.h"

namespace Vorlane::Match::Runtime {

/// Returns to the screen that started the match, some seconds after its end. Disabled in scenes with an end screen,
/// which does that itself.
class MatchReturnToMenu : public Component {
public:
    static constexpr float Delay = 4;  // real seconds

private:
    void OnStarted() override;
    void HandleEnd();
    Routine Leave();

    bool leaving = false;
};

}  // namespace Vorlane::Match::Runtime
