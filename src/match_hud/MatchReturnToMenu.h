#pragma once
#include "engine/Routine.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Leads back to where the match was started from, some seconds after its end. It leaves that to the end screen
/// where there is one.
class MatchReturnToMenu : public Component {
public:
    static constexpr float Delay = 4;  // real seconds

private:
    void OnStarted() override;
    void MatchEnds();
    Routine Leave();

    bool leaving = false;
};

}  // namespace Vorlane::Match::Runtime
