#pragma once
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Vorlane {

/// Limits how many connections an address may have.
class Places {
public:
    using Place = std::shared_ptr<void>;  // taken until this is destroyed

    explicit Places(int most) : most(most) {}

    /// Null when all are taken. This object must outlive the places that it returns.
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
