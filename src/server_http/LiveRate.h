#pragma once
#include <algorithm>
#include <chrono>

namespace Vorlane {

/// How many messages of one phone are heard: 40 a second for long, and what a short outage has held back at once. The
/// others are dropped. They cost a third, so that only three times as many for long make a flood.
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
