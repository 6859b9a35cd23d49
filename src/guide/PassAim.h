#pragma once
#include <optional>

#include "base/Math.h"

namespace Vorlane {

namespace Match::Runtime {
class MatchRunner;
}

/// A pass that the active side can play from the current positions, for the guide's demonstration.
struct PassAim {
    int pionId = 0, receiverId = 0;
    Vec3 direction{0};
    float power = 0;

    /// The pass that needs the least power, preferably one for which the finger pulls down (or up, without `pullDown`);
    /// none when every team-mate is blocked or too far away.
    static std::optional<PassAim> Find(const Match::Runtime::MatchRunner& runner, bool pullDown);
};

}  // namespace Vorlane
