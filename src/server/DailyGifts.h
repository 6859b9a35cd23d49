#pragma once
#include <string>
#include <string_view>

#include "protocol/Rewards.h"
#include "server/Work.h"

namespace Vorlane {

/// Seven gifts a cycle, one for each day on which the player looks in. A missed day starts the cycle anew.
struct DailyGifts {
    static constexpr std::string_view IdPrefix = "quotidien_";

    /// Puts today's gift into the inbox, once.
    static void Visit(Work& work, const std::string& account);
    static DailyStatus Describe(Work& work, const std::string& account);
};

}  // namespace Vorlane
