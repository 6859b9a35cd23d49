#pragma once
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <vector>

namespace Vorlane {

/// Between a commit and its answer: what was committed must be on the disk before anybody hears of it. The store is
/// free for others meanwhile, and one sync serves all who wait.
class Aftermath {
public:
    explicit Aftermath(std::function<void()> sync) : sync(std::move(sync)) {}

    /// Right after a commit, while no other can follow it. The acts are done once it is safe, in the order of commits.
    /// Who changed nothing still waits for what it may have read.
    uint64_t Add(bool changed, std::vector<std::function<void()>> acts);
    /// Until everything up to there is safe and done. Throws when the disk has failed: nothing is known to be safe
    /// then.
    void Wait(uint64_t last);

private:
    void Finish(std::unique_lock<std::mutex>& lock);

    std::function<void()> sync;
    std::mutex gate;
    std::condition_variable finished;
    std::vector<std::function<void()>> waiting;
    uint64_t added = 0, done = 0;
    bool working = false, failed = false;
};

}  // namespace Vorlane
