#pragma once
#include <string>

#include "match/PowerId.h"

namespace Vorlane::Match::Runtime {

/// The powers' names as shown to the player: "Prison de roches".
struct PowerNames {
    static std::string Of(PowerId power);
};

}  // namespace Vorlane::Match::Runtime
