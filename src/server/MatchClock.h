#pragma once
#include <algorithm>
#include <functional>
#include <mutex>

namespace Vorlane {

/// Seconds for matches and searches. If the server stands still, so does this clock: otherwise every phone would seem
/// to have been silent for that long.
class MatchClock {
public:
    explicit MatchClock(std::function<double()> steady) : steady(std::move(steady)), tickedAt(this->steady()) {}

    double Now() const {
        std::lock_guard lock(mutex);
        return Read();
    }
    /// Call it many times a second. Without, the clock soon stops.
    void Tick() {
        std::lock_guard lock(mutex);
        now = Read();
        tickedAt = steady();
    }

private:
    static constexpr double LongestTick = 1;

    double Read() const { return now + std::clamp(steady() - tickedAt, 0.0, LongestTick); }

    mutable std::mutex mutex;
    std::function<double()> steady;
    double now = 0, tickedAt;
};

}  // namespace Vorlane
