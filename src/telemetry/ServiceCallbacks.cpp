/*
 * Carries functions from any thread to the one that calls Run, in the order they were posted. Post
 * and Run share a queue under its mutex, and whatever exceeds the limit waits for the next call.
 */
#include "telemetry/ServiceCallbacks.h"

#include "base/Log.h"
#include "engine/World.h"
#include "telemetry/GameCrashReports.h"

namespace Vorlane {

void ServiceCallbacks::Sender::Post(std::function<void()> callback) const {
    if (!callback) return;
    const std::lock_guard lock(queue->mutex);
    queue->waiting.push_back(std::move(callback));
}

void ServiceCallbacks::Run() {
    for (int i = 0; i < MostAFrame; ++i) {
        std::unique_lock lock(queue->mutex);
        if (queue->waiting.empty()) return;
        const auto callback = std::move(queue->waiting.front());
        queue->waiting.pop_front();
        // Unlocked before the call, because a callback that posts another would deadlock.
        lock.unlock();
        try {
            callback();
        } catch (...) {
            The<GameCrashReports>().RecordHandled(std::current_exception(), "sdk_callback");
            LogWarning("[MobileServices] SDK callback interrupted.");
        }
    }
}

}  // namespace Vorlane
