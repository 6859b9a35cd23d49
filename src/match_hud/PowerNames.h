#pragma once
#include <string>

#include "match/PowerId.h"

namespace Vorlane::Match::Runtime {

/// What the player calls the powers: "Prison de roches".
struct PowerNames {
    static std::string Of(PowerId power);
};

}  // namespace Vorlane::Match::Runtime
