#pragma once
#include <algorithm>

namespace Vorlane {

/// A rate limit: up to `burst` at once, then `perSecond` on average. Times are seconds of a steady clock.
class TokenBucket {
public:
    TokenBucket(double perSecond, double burst, double now)
        : perSecond(perSecond), burst(burst), tokens(burst), updated(now) {}

    /// False when the limit is exceeded.
    bool Take(double now) {
        if (TokensAt(now) < 1) return false;
        Spend(1, now);
        return true;
    }
    /// For an amount that is only known afterwards: may leave a debt.
    void Spend(double amount, double now) {
        tokens = TokensAt(now) - amount;
        updated = now;
    }
    double SecondsInDebt(double now) const { return std::max(0.0, -TokensAt(now) / perSecond); }
    bool IsFull(double now) const { return TokensAt(now) >= burst; }

private:
    double TokensAt(double now) const { return std::min(burst, tokens + (now - updated) * perSecond); }

    double perSecond, burst, tokens, updated;
};

}  // namespace Vorlane
