#pragma once
#include <algorithm>
#include <chrono>

namespace Vorlane {

/// Rate limit for one phone's messages: 40 a second on average, and 120 at once after a short outage. Dropped messages
/// still cost a third of an accepted one, so a phone counts as a flood only when it keeps sending three times too many.
class LiveRate {
public:
    using Clock = std::chrono::steady_clock;

    bool Allow(Clock::time_point now = Clock::now()) {
        const double rested = std::chrono::duration<double>(now - at).count();
        budget = std::min(AtOnce, budget + rested * PerSecond);
        at = now;
        const bool allowed = budget >= 1;
        budget -= allowed ? 1 : 1 / 3.0;
        return allowed;
    }
    bool IsFlood() const { return budget < -PerSecond; }

private:
    static constexpr double PerSecond = 40, AtOnce = 120;
    double budget = AtOnce;
    Clock::time_point at = Clock::now();
};

}  // namespace Vorlane
