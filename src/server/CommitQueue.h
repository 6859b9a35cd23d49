#pragma once
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <vector>

namespace Vorlane {

/// Holds back answers and after-commit actions until the commit is synced to disk. The store is free for other
/// transactions meanwhile, and one sync serves all that wait.
class CommitQueue {
public:
    explicit CommitQueue(std::function<void()> sync) : sync(std::move(sync)) {}

    /// Call it right after a commit, still holding the store's lock: actions run after the sync, in the order of
    /// commits. Returns the commit's number for Wait. Without changes, that is the number of the previous commit, since
    /// the call may have read data that isn't synced yet.
    uint64_t Add(bool changed, std::vector<std::function<void()>> actions);
    /// Blocks until all commits up to `last` are synced and their actions have run. Throws when a sync has failed: what
    /// the disk holds is unknown then.
    void Wait(uint64_t last);

private:
    void SyncAndRun(std::unique_lock<std::mutex>& lock);

    std::function<void()> sync;
    std::mutex mutex;
    std::condition_variable finished;
    std::vector<std::function<void()>> waiting;  // actions
    uint64_t added = 0, done = 0;                // number of the last commit
    bool syncing = false, failed = false;
};

}  // namespace Vorlane
