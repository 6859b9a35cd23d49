#pragma once
#include <string>

#include "protocol/Rewards.h"
#include "server/Work.h"

namespace Vorlane {

/// Rewards that wait until the player claims them.
struct Inbox {
    /// Returns false and drops the reward when the inbox already holds its id.
    static bool Put(Work& work, const std::string& account, const Reward& reward);
    /// The same, and sends a notice. For rewards that the player doesn't see on the current screen.
    static void Send(Work& work, const std::string& account, const Reward& reward);
    static std::vector<Reward> List(Work& work, const std::string& account);
    static std::optional<Reward> Find(Work& work, const std::string& account, const std::string& id);
};

}  // namespace Vorlane
