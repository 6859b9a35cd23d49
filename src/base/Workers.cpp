#include "base/Workers.h"

namespace Vorlane {

Workers::Workers(int count) {
    for (int i = 0; i < count; ++i) threads.emplace_back([this] { Work(); });
}

Workers::~Workers() {
    {
        std::lock_guard lock(gate);
        ending = true;
    }
    wake.notify_all();
    for (std::thread& thread : threads) thread.join();
}

void Workers::Add(std::function<void()> act) {
    std::lock_guard lock(gate);
    waiting.push_back(std::move(act));
    wake.notify_one();
}

void Workers::Work() {
    std::unique_lock lock(gate);
    for (;;) {
        wake.wait(lock, [this] { return ending || !waiting.empty(); });
        if (waiting.empty()) return;
        const auto act = std::move(waiting.front());
        waiting.pop_front();
        lock.unlock();
        act();
        lock.lock();
    }
}

}  // namespace Vorlane
