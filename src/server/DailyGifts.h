#pragma once
#include <string>

#include "protocol/Rewards.h"
#include "server/Work.h"

namespace Vorlane {

/// Seven gifts a cycle, one for each day on which the player looks in. A missed day starts the cycle anew.
struct DailyGifts {
    /// Puts today's gift into the inbox, once.
    static void Visit(Work& work, const std::string& account);
    static DailyStatus Describe(Work& work, const std::string& account);
};

}  // namespace Vorlane
