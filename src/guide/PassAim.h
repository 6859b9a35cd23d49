#pragma once
#include <optional>

#include "base/Math.h"

namespace Vorlane {

namespace Match::Runtime {
class MatchRunner;
}

/// A pass that the side whose turn it is can play from where all stand now, for the guide to show.
struct PassAim {
    int pionId = 0, receiverId = 0;
    Vec3 direction{0};
    float power = 0;

    /// The softest one; none when every team-mate is covered or too far away.
    static std::optional<PassAim> Find(const Match::Runtime::MatchRunner& runner);
};

}  // namespace Vorlane
