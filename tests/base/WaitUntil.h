#pragma once
#include <chrono>
#include <stdexcept>
#include <thread>

namespace Vorlane {

/// Waits for another thread or the network, and calls `step` every millisecond. Throws after 30 s, which is enough
/// even on a very busy machine.
template <class Condition, class Step>
void WaitUntil(Condition happened, Step step) {
    const auto last = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!happened()) {
        if (std::chrono::steady_clock::now() > last) throw std::runtime_error("waited in vain");
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        step();
    }
}

}  // namespace Vorlane
