#pragma once
#include <string>

#include "protocol/Rewards.h"
#include "server/Work.h"

namespace Vorlane {

/// What is won outside a match waits here until its owner claims it.
struct Inbox {
    /// Once per id: a second one is dropped. False then.
    static bool Put(Work& work, const std::string& account, const Reward& reward);
    /// The same, and a notice: for whatever is won away from its screen.
    static bool Send(Work& work, const std::string& account, const Reward& reward);
    static std::vector<Reward> List(Work& work, const std::string& account);
    static std::optional<Reward> Find(Work& work, const std::string& account, const std::string& id);
};

}  // namespace Vorlane
