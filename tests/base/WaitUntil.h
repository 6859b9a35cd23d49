#pragma once
#include <chrono>
#include <stdexcept>
#include <thread>

namespace Vorlane {

/// For what another thread or the network brings. Takes a step each millisecond; throws after half a minute, which is
/// too long for any machine.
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
