#pragma once
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>

#include "server/TokenBucket.h"
#include "server_http/Network.h"

namespace Vorlane {

/// Who sent a request. Empty texts have no limits.
struct Sender {
    std::string account;  // of a valid session
    std::string address;  // for IPv6, its first 56 bits
};

/// How much one account, or one address, may use of the server.
struct Share {
    int atOnce;        // requests that run at the same time; others wait
    size_t waiting;    // requests; more are refused
    double perSecond;  // seconds of CPU time
    double saved;      // seconds of CPU time that it can save up while it is quiet
};

/// Lets the requests of each account, or of each address, wait until their share has room for them.
class Turns {
public:
    /// The request's CPU time in seconds, to be set by its owner. Its destruction ends the turn.
    using Turn = std::shared_ptr<double>;

    explicit Turns(Share share) : share(share) {}
    /// Null when too many requests wait already. This object must outlive all turns.
    Awaitable<Turn> Take(std::string key);

private:
    struct Line {
        TokenBucket time;
        int running = 0;
        std::deque<std::weak_ptr<asio::steady_timer>> waiting{};  // cancelled when it is their turn
    };

    enum class Entry { Runs, Waits, Refused };

    Entry Enter(const std::string& key, const std::shared_ptr<asio::steady_timer>& place);
    double DebtOf(const std::string& key);
    void End(const std::string& key, double used);
    void DropQuiet();

    const Share share;
    std::mutex mutex;
    std::unordered_map<std::string, Line> lines;  // by account or address
    size_t cleanUpAbove = 10000;                  // number of lines
};

/// Threads for requests. Nobody can keep them busy for long: who has used up their share waits, without a thread, while
/// others are served.
class FairWorkers {
public:
    FairWorkers(int count, Share ofAccount, Share ofAddress) : FairWorkers(count, ofAccount, ofAddress, ofAddress) {}
    /// `ofStrangers`: what all requests without an account may use of their address's share.
    FairWorkers(int count, Share ofAccount, Share ofAddress, Share ofStrangers)
        : threads(size_t(count)), accounts(ofAccount), addresses(ofAddress), strangers(ofStrangers) {}

    /// None when too many requests of this sender wait already.
    template <class Work>
    auto Run(Sender sender, Work work) -> Awaitable<std::optional<decltype(work())>> {
        const bool stranger = sender.account.empty();
        const Turns::Turn ofAccount =
            co_await (stranger ? strangers.Take(sender.address) : accounts.Take(sender.account));
        if (!ofAccount) co_return std::nullopt;
        const Turns::Turn ofAddress = co_await addresses.Take(sender.address);
        if (!ofAddress) co_return std::nullopt;
        co_return co_await RunOn(threads, [&] {
            const double before = CpuTime();
            auto result = work();
            *ofAccount = *ofAddress = CpuTime() - before;
            return result;
        });
    }

    asio::thread_pool threads;

private:
    static double CpuTime();  // of this thread, in seconds

    Turns accounts, addresses, strangers;
};

}  // namespace Vorlane
