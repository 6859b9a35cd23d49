/*
 * Turns exceptions into log lines. `ReportFailure` also tells the one listener, which any thread
 * may replace; `TryTo` only logs.
 */
#include "base/Failure.h"

#include <memory>
#include <mutex>

#include "base/Log.h"

namespace Vorlane {
namespace {

std::mutex mutex;
std::shared_ptr<FailureListener> listening;

}  // namespace

std::string MessageOf(const std::exception_ptr& error) {
    // Rethrowing a null pointer is undefined.
    if (!error) return {};
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        return e.what();
    } catch (...) {
        return "unknown error";
    }
}

bool TryTo(std::string_view place, const std::function<void()>& act) {
    try {
        act();
        return true;
    } catch (...) {
        LogError("[" + std::string(place) + "] " + MessageOf(std::current_exception()));
        return false;
    }
}

void ReportFailure(const std::string& place, const std::exception_ptr& error) {
    LogError("[" + place + "] " + MessageOf(error));
    std::unique_lock lock(mutex);
    // The copy keeps the listener alive if another replaces it during the call. Calling it
    // unlocked lets it report a failure or set a new listener without a deadlock.
    const auto listener = listening;
    lock.unlock();
    if (listener && *listener) (*listener)(place, error);
}

void ListenToFailures(FailureListener listener) {
    const std::lock_guard lock(mutex);
    listening = std::make_shared<FailureListener>(std::move(listener));
}

}  // namespace Vorlane
