#include "server/CommitQueue.h"

#include <stdexcept>
#include <utility>

#include "base/Log.h"

namespace Vorlane {
namespace {

bool Succeeds(const std::function<void()>& act) {
    try {
        act();
        return true;
    } catch (const std::exception& e) {
        LogError(std::string("[CommitQueue] ") + e.what());
        return false;
    }
}

}  // namespace

uint64_t CommitQueue::Add(bool changed, std::vector<std::function<void()>> acts) {
    std::lock_guard lock(gate);
    if (!changed && acts.empty()) return added;
    for (auto& act : acts) waiting.push_back(std::move(act));
    return ++added;
}

void CommitQueue::Wait(uint64_t last) {
    std::unique_lock lock(gate);
    while (done < last && !failed)
        if (working)
            finished.wait(lock);
        else
            Finish(lock);
    if (failed) throw std::runtime_error("the disk doesn't keep what is written");
}

/// One disk sync for all commits so far, then their after-commit actions.
void CommitQueue::Finish(std::unique_lock<std::mutex>& lock) {
    working = true;
    const uint64_t last = added;
    const auto acts = std::exchange(waiting, {});
    lock.unlock();
    const bool safe = Succeeds(sync);
    if (safe)
        for (const auto& act : acts) Succeeds(act);
    lock.lock();
    working = false;
    failed |= !safe;
    done = last;
    finished.notify_all();
}

}  // namespace Vorlane
