#pragma once
#include <string>

#include "protocol/Rewards.h"
#include "server/Work.h"

namespace Vorlane {

/// Seven gifts per cycle, one for each day on which the player visits. After a missed day, the cycle starts again at
/// day 1.
struct DailyGifts {
    /// Puts today's gift into the inbox, once.
    static void Visit(Work& work, const std::string& account);
    static DailyStatus Describe(Work& work, const std::string& account);
};

}  // namespace Vorlane
