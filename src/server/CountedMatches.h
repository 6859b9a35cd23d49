#pragma once
#include <string>
#include <vector>

#include "server/Work.h"

namespace Vorlane {

/// Only three matches a game day between the same two players count: more would let them hand each other ratings and
/// coins.
struct CountedMatches {
    /// The players with whom this account has used them up today.
    static std::vector<std::string> UsedUpWith(Work& work, const std::string& account);
};

}  // namespace Vorlane
