/*
 * Queues requests by key and makes each key pay for the CPU time it has used. Take enters the
 * line, waits on a timer until End cancels it, then sleeps off any debt while it holds the turn.
 * When the last copy of the turn is gone, its deleter charges the time and passes the place on.
 * The mutex isn't held while a coroutine waits.
 */
#include "server_http/FairWorkers.h"

#include <ctime>

namespace Vorlane {
namespace {

constexpr double NetworkTime = 0.0001;  // seconds of CPU time that the network needs for a request

double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}  // namespace

Awaitable<Turns::Turn> Turns::Take(std::string key) {
    if (key.empty()) co_return std::make_shared<double>();
    const auto place =
        std::make_shared<asio::steady_timer>(co_await asio::this_coro::executor, asio::steady_timer::time_point::max());
    const Entry entry = Enter(key, place);
    if (entry == Entry::Refused) co_return nullptr;
    boost::system::error_code woken;
    if (entry == Entry::Waits) co_await place->async_wait(asio::redirect_error(asio::use_awaitable, woken));
    // Made only when the place is counted in `running`, because its deleter gives that place back.
    const Turn turn(new double(0), [this, key](double* used) {
        End(key, *used);
        delete used;
    });
    if (const double debt = DebtOf(key)) co_await Pause(debt);
    co_return turn;
}

Turns::Entry Turns::Enter(const std::string& key, const std::shared_ptr<asio::steady_timer>& place) {
    std::lock_guard lock(mutex);
    if (lines.size() > cleanUpAbove) DropQuiet();
    Line& line = lines.try_emplace(key, TokenBucket(share.perSecond, share.saved, Now())).first->second;
    if (line.running < share.atOnce) {
        ++line.running;
        return Entry::Runs;
    }
    if (line.waiting.size() >= share.waiting) return Entry::Refused;
    line.waiting.push_back(place);
    return Entry::Waits;
}

double Turns::DebtOf(const std::string& key) {
    std::lock_guard lock(mutex);
    return lines.at(key).time.SecondsInDebt(Now());
}

/// The next one that waits gets the place.
void Turns::End(const std::string& key, double used) {
    std::lock_guard lock(mutex);
    Line& line = lines.at(key);
    line.time.Spend(used + NetworkTime, Now());
    while (!line.waiting.empty()) {
        const auto next = line.waiting.front().lock();
        line.waiting.pop_front();
        // `running` stays as it is: the place goes straight to the one that waited. The cancel is
        // posted because a timer mustn't be used by two threads at once.
        if (next) return asio::post(next->get_executor(), [next] { next->cancel(); });
    }
    --line.running;
}

/// Quiet ones with all their time saved up are like new ones.
void Turns::DropQuiet() {
    // Lines with running requests must stay, since End finds them with at().
    std::erase_if(lines, [](const auto& entry) { return !entry.second.running && entry.second.time.IsFull(Now()); });
    cleanUpAbove = std::max<size_t>(10000, lines.size() * 2);
}

double FairWorkers::CpuTime() {
    timespec time{};
    // Counts the calling thread only, so two readings can be compared only on the same thread.
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

}  // namespace Vorlane
