/*
 * Runs queued work on a fixed number of threads. Work is taken in the order it was added, but with
 * several threads it may end in another.
 */
#include "base/Workers.h"

#include "base/Failure.h"

namespace Vorlane {

Workers::Workers(int count) {
    for (int i = 0; i < count; ++i) threads.emplace_back([this] { RunWork(); });
}

Workers::~Workers() {
    {
        std::lock_guard lock(mutex);
        stopping = true;
    }
    changed.notify_all();
    for (std::thread& thread : threads) thread.join();
}

void Workers::Add(std::function<void()> work) {
    std::lock_guard lock(mutex);
    waiting.push_back(std::move(work));
    changed.notify_one();
}

void Workers::RunWork() {
    std::unique_lock lock(mutex);
    for (;;) {
        changed.wait(lock, [this] { return stopping || !waiting.empty(); });
        // Tests the queue and not `stopping`, so that work still waiting at the end is done first.
        if (waiting.empty()) return;
        const auto work = std::move(waiting.front());
        waiting.pop_front();
        // Other threads can add and take work meanwhile.
        lock.unlock();
        TryTo("Workers", work);
        lock.lock();
    }
}

}  // namespace Vorlane
