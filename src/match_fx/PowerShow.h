#pragma once
#include "engine/Component.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

/// Starts the purely visual effects of an armed power: the sequence that all powers share, and the eruption's lava.
class PowerShow : public Component {
private:
    void OnStarted() override;
    void StartEruption(const PowerCommand& command);
    void CloseEruptions();
    void Clear();
};

}  // namespace Vorlane::Match::Runtime
