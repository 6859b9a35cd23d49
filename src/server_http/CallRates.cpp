/*
 * Keeps a budget of calls for each caller, refilled by the time since the last call and capped,
 * all under one mutex.
 */
#include "server_http/CallRates.h"

#include <algorithm>

namespace Vorlane {

bool CallRates::Allow(const std::string& who, Clock::time_point now) {
    std::lock_guard lock(gate);
    if (budgets.size() > crowd) DropRested(now);
    Budget& budget = budgets.try_emplace(who, Budget{AtOnce, now}).first->second;
    const double rested = std::chrono::duration<double>(now - budget.at).count();
    // With 0.5 calls left, 0.1 seconds later there are 2.5. Refused calls store their refill too.
    budget = {std::min(AtOnce, budget.calls + rested * PerSecond), now};
    if (budget.calls < 1) return false;
    --budget.calls;
    return true;
}

void CallRates::DropRested(Clock::time_point now) {
    // An empty budget is full after 60 / 20 = 3 seconds, so forgetting it changes nothing.
    std::erase_if(budgets, [&](auto& entry) { return now - entry.second.at > std::chrono::seconds(5); });
    crowd = std::max<size_t>(10000, budgets.size() * 2);
}

}  // namespace Vorlane
