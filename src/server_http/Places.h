#pragma once
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Vorlane {

/// So many connections one address may have, lest somebody takes them all.
class Places {
public:
    using Place = std::shared_ptr<void>;  // until it goes

    explicit Places(int most) : most(most) {}

    /// Null when all are taken. Outlives them all.
    Place Take(const std::string& address) {
        std::lock_guard lock(gate);
        int& count = taken[address];
        if (count >= most) return nullptr;
        ++count;
        return Place(this, [this, address](void*) { GiveBack(address); });
    }

private:
    void GiveBack(const std::string& address) {
        std::lock_guard lock(gate);
        if (--taken[address] == 0) taken.erase(address);
    }

    const int most;
    std::mutex gate;
    std::unordered_map<std::string, int> taken;
};

}  // namespace Vorlane
