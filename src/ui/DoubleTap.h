#pragma once
#include "engine/Time.h"

namespace Vorlane {

/// For a button that takes effect at once and then means something else: the second of two quick taps was meant for
/// what it was before.
class DoubleTap {
public:
    /// Whether this tap is one of its own.
    bool Counts() {
        if (Time::RealNow() < counted + 0.35f) return false;
        counted = Time::RealNow();
        return true;
    }

private:
    float counted = -1;
};

}  // namespace Vorlane
