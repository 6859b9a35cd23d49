#pragma once
#include "base/Math.h"

namespace Vorlane::Match::Runtime {

class PionView;

/// One contact on the pitch, as reported to visual and sound effects.
struct MatchImpact {
    Vec3 point{0};
    float strength = 0;        // 0 to 1
    PionView* pion = nullptr;  // null when the ball met scenery; only valid while the event is raised
    bool involvesBall = false;
    bool involvesScenery = false;
};

}  // namespace Vorlane::Match::Runtime
