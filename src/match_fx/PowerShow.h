#pragma once
#include "engine/Component.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

/// Begins what an armed power shows beside its solid things: the sequence that all share, and the eruption's lava.
class PowerShow : public Component {
private:
    void OnStarted() override;
    void Ignite(const PowerCommand& command);
    void PutOut();
    void Clear();
};

}  // namespace Vorlane::Match::Runtime
