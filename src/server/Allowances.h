#pragma once
#include <algorithm>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Vorlane {

/// A rate limit per key: bursts of up to `atOnce` requests, then `perSecond` on average. Thread-safe; times are seconds
/// of a steady clock.
class Allowances {
public:
    Allowances(double perSecond, double atOnce) : perSecond(perSecond), atOnce(atOnce) {}

    /// False when the limit is exceeded.
    bool Take(const std::string& who, double now) {
        std::lock_guard lock(gate);
        if (all.size() > crowd) DropRested(now);
        Allowance& allowance = all.try_emplace(who, Allowance{atOnce, now}).first->second;
        allowance = {Left(allowance, now), now};
        if (allowance.left < 1) return false;
        --allowance.left;
        return true;
    }

private:
    struct Allowance {
        double left, at;
    };
    double Left(const Allowance& allowance, double now) const {
        return std::min(atOnce, allowance.left + (now - allowance.at) * perSecond);
    }
    void DropRested(double now) {
        std::erase_if(all, [&](auto& entry) { return Left(entry.second, now) >= atOnce; });
        crowd = std::max<size_t>(10000, all.size() * 2);
    }

    const double perSecond, atOnce;
    std::mutex gate;
    std::unordered_map<std::string, Allowance> all;
    size_t crowd = 10000;  // above this size, keys with a full allowance are dropped
};

}  // namespace Vorlane
