#pragma once
#include <algorithm>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Vorlane {

/// A rate limit as a token bucket: up to `burst` requests at once, then `perSecond` on average. Times are seconds of a
/// steady clock.
class TokenBucket {
public:
    TokenBucket(double perSecond, double burst, double now)
        : perSecond(perSecond), burst(burst), tokens(burst), updated(now) {}

    /// False when the limit is exceeded.
    bool Take(double now) {
        tokens = TokensAt(now);
        updated = now;
        if (tokens < 1) return false;
        --tokens;
        return true;
    }
    bool IsFull(double now) const { return TokensAt(now) >= burst; }

private:
    double TokensAt(double now) const { return std::min(burst, tokens + (now - updated) * perSecond); }

    double perSecond, burst, tokens, updated;
};

/// The same limit for each key, for example for each address. Thread-safe.
class RateLimits {
public:
    RateLimits(double perSecond, double burst) : perSecond(perSecond), burst(burst) {}

    /// False when the key's limit is exceeded.
    bool Take(const std::string& key, double now) {
        std::lock_guard lock(mutex);
        if (buckets.size() > cleanUpAbove) DropFull(now);
        return buckets.try_emplace(key, perSecond, burst, now).first->second.Take(now);
    }

private:
    /// A full bucket is like a new one.
    void DropFull(double now) {
        std::erase_if(buckets, [&](const auto& entry) { return entry.second.IsFull(now); });
        cleanUpAbove = std::max<size_t>(10000, buckets.size() * 2);
    }

    const double perSecond, burst;
    std::mutex mutex;
    std::unordered_map<std::string, TokenBucket> buckets;
    size_t cleanUpAbove = 10000;  // number of buckets
};

}  // namespace Vorlane
