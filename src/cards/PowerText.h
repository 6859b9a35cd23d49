#pragma once
#include <string>

#include "match/PowerId.h"

namespace Vorlane {

/// Texts about the ten powers.
struct PowerText {
    static std::string Title(Match::PowerId power);     // "Racines"; like the others, empty without a power
    static std::string Description(Match::PowerId id);  // begins with the title and a colon
    static std::string Of(Match::PowerId power);        // description and price
};

}  // namespace Vorlane
