#pragma once
#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Vorlane {

/// Connections that haven't shown a session and from which the server awaits a request. Anybody can open them, so their
/// number is limited. When it is reached, the oldest one makes room for a new one, but only after some seconds: slow
/// phones need them for their first request. If all are younger, the address with the most connections makes room.
class Strangers {
public:
    using Place = std::shared_ptr<void>;  // counts as one connection until it is destroyed

    static constexpr double Patience = 5;  // seconds

    Strangers(size_t most, size_t mostPerAddress) : most(most), mostPerAddress(mostPerAddress) {}

    /// Null when there is no room. `close` may be called on any thread; it must return at once. `now`: seconds of a
    /// steady clock. This object must outlive its places.
    Place Enter(const std::string& address, double now, std::function<void()> close) {
        const uint64_t id = Add({address, now, std::move(close)});
        if (id == 0) return nullptr;
        return Place(this, [this, id](void*) { Leave(id); });  // without the lock: calls Leave if memory is short
    }

    /// Closes the older half, when memory or files are short.
    void MakeRoom() {
        std::lock_guard lock(mutex);
        for (size_t left = all.size() / 2; left > 0; --left) Close(all.begin());
    }

private:
    struct Connection {
        std::string address;
        double since;
        std::function<void()> close;
    };
    using Connections = std::map<uint64_t, Connection>;

    uint64_t Add(Connection connection) {
        std::lock_guard lock(mutex);
        const auto found = perAddress.find(connection.address);
        const size_t own = found == perAddress.end() ? 0 : found->second;
        const double young = connection.since - Patience;
        if (own >= mostPerAddress) {
            if (!CloseOldest(young, connection.address)) return 0;
        } else if (all.size() >= most) {
            if (!CloseOldest(young) && !CloseOfGreediest(own + 1, connection.since)) return 0;
        }
        size_t& count = perAddress[connection.address];
        all.emplace(lastId + 1, std::move(connection));
        ++count;
        return ++lastId;
    }
    /// Of that address, or of all; only one that came before `young`.
    bool CloseOldest(double young, const std::string& address = {}) {
        for (auto next = all.begin(); next != all.end() && next->second.since <= young; ++next) {
            if (!address.empty() && next->second.address != address) continue;
            Close(next);
            return true;
        }
        return false;
    }
    /// Only if an address has more than `fair` connections.
    bool CloseOfGreediest(size_t fair, double now) {
        const auto greediest = std::ranges::max_element(perAddress, {}, [](auto& entry) { return entry.second; });
        return greediest->second > fair && CloseOldest(now, greediest->first);
    }
    void Close(Connections::iterator connection) {
        connection->second.close();
        Remove(connection);
    }
    void Leave(uint64_t id) {
        std::lock_guard lock(mutex);
        if (const auto found = all.find(id); found != all.end()) Remove(found);
    }
    void Remove(Connections::iterator connection) {
        const auto count = perAddress.find(connection->second.address);
        if (--count->second == 0) perAddress.erase(count);
        all.erase(connection);
    }

    const size_t most, mostPerAddress;
    std::mutex mutex;
    Connections all;  // by id: the oldest first
    std::unordered_map<std::string, size_t> perAddress;
    uint64_t lastId = 0;
};

}  // namespace Vorlane
