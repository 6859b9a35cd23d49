#pragma once
#include <chrono>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Vorlane {

/// How often somebody may call: many times at once, as a start does, but no more than so many a second for long.
class CallRates {
public:
    using Clock = std::chrono::steady_clock;

    /// False when it was too often.
    bool Allow(const std::string& who, Clock::time_point now = Clock::now());

private:
    static constexpr double PerSecond = 20, AtOnce = 60;
    struct Budget {
        double calls = AtOnce;
        Clock::time_point at;
    };
    void DropRested(Clock::time_point now);

    std::mutex gate;
    std::unordered_map<std::string, Budget> budgets;
    size_t crowd = 10000;  // above it, who rested long enough is forgotten
};

}  // namespace Vorlane
