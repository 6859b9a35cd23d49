/*
 * Lets many threads share one disk sync. Add numbers the commits; in Wait, the first thread that
 * finds no sync running does it for all, with the mutex released, while the others sleep.
 */
#include "server/CommitQueue.h"

#include <stdexcept>
#include <utility>

#include "base/Failure.h"

namespace Vorlane {
uint64_t CommitQueue::Add(bool changed, std::vector<std::function<void()>> actions) {
    std::lock_guard lock(mutex);
    if (!changed && actions.empty()) return added;
    for (auto& action : actions) waiting.push_back(std::move(action));
    return ++added;
}

void CommitQueue::Wait(uint64_t last) {
    std::unique_lock lock(mutex);
    while (done < last && !failed)
        if (syncing)
            finished.wait(lock);
        else
            SyncAndRun(lock);
    if (failed) throw std::runtime_error("the disk can't be synced");
}

/// One disk sync for all commits so far, then their after-commit actions.
void CommitQueue::SyncAndRun(std::unique_lock<std::mutex>& lock) {
    syncing = true;
    // Taken under the lock along with the actions: commits added during the sync wait for the next
    // one.
    const uint64_t last = added;
    const auto actions = std::exchange(waiting, {});
    lock.unlock();
    const bool synced = TryTo("CommitQueue", sync);
    if (synced)
        for (const auto& action : actions) TryTo("CommitQueue", action);
    lock.lock();
    syncing = false;
    // Stays set, so each later Wait throws too.
    failed |= !synced;
    done = last;
    finished.notify_all();
}

}  // namespace Vorlane
