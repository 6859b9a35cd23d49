#pragma once
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Vorlane {

/// Limits the number of open connections per address.
class ConnectionLimit {
public:
    using Permit = std::shared_ptr<void>;  // counts as one connection until it is destroyed

    explicit ConnectionLimit(int perAddress) : perAddress(perAddress) {}

    /// Null when the address has too many connections. This object must outlive its permits.
    Permit Take(const std::string& address) {
        auto release = [this, address](void*) { Release(address); };
        if (!Count(address)) return nullptr;
        return Permit(this, std::move(release));  // without the lock: calls `release` if memory is short
    }

private:
    bool Count(const std::string& address) {
        std::lock_guard lock(mutex);
        int& count = connections[address];
        if (count >= perAddress) return false;
        ++count;
        return true;
    }
    void Release(const std::string& address) {
        std::lock_guard lock(mutex);
        if (--connections[address] == 0) connections.erase(address);
    }

    const int perAddress;
    std::mutex mutex;
    std::unordered_map<std::string, int> connections;  // by address
};

}  // namespace Vorlane
