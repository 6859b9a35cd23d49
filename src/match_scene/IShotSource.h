#pragma once
#include "match/ShotCommand.h"

namespace Vorlane::Match::Runtime {

/// Where a side's shots come from: a finger, the computer or the other phone. The runner asks the active side's source
/// after every frame's updates, while that side is aiming.
class IShotSource {
public:
    virtual ~IShotSource() = default;

    virtual int PlayerSlot() const = 0;
    /// Returns each shot once; false and an empty command when there is none.
    virtual bool TryTakeShot(ShotCommand& command) = 0;
    /// Its side may shoot now. Called again in the same turn when a received pass lets the side shoot again.
    virtual void OnTurnStarted(int turnIndex) = 0;
    virtual void OnTurnEnded() = 0;
};

}  // namespace Vorlane::Match::Runtime
