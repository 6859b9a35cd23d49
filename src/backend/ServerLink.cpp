#include "backend/ServerLink.h"

#include <algorithm>

#include "backend/RetryPause.h"
#include "backend/ServerCalls.h"
#include "base/Format.h"
#include "base/Log.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "engine/World.h"

namespace Vorlane {

namespace {
// Seconds. Probes wait for a random part of twice as long, but never so short that nobody can read what has failed.
constexpr float FirstWait = 3, LongestWait = 30, Readable = 1, ProbeTimeout = 8;
}  // namespace

bool ServerLink::MayCall(const std::string& procedure) const {
    const auto failed = failedCalls.find(procedure);
    return available && (failed == failedCalls.end() || Time::RealNow() >= failed->second.endsAt);
}

void ServerLink::Failed(const std::string& procedure, int status) {
    if (!available) return;  // already reported
    FailedCall& call = failedCalls[procedure];
    const bool again = call.pause > 0;
    call.pause = again ? std::min(call.pause * 2, LongestWait) : FirstWait;
    call.endsAt = Time::RealNow() + call.pause;
    if (again)
        FailedAgain(procedure, status);
    else
        BeginOutage(procedure, status);
}

/// The server was healthy since this call's last failure, and may still be.
Task<> ServerLink::FailedAgain(std::string procedure, int status) {
    if (!co_await IsHealthy() && available) BeginOutage(procedure, status);
}

void ServerLink::BeginOutage(const std::string& procedure, int status) {
    LogWarning(
        Format("[ServerLink] Serveur injoignable — {0} : {1}. Les appels suivants renoncent aussitôt jusqu'à "
               "son retour.",
               {procedure, status}));
    available = false;
    Probe();
    AvailabilityChanged(false);
}

Task<> ServerLink::Probe() {
    const int thisOutage = ++outage;
    for (float wait = FirstWait;; wait = std::min(wait * 2, LongestWait)) {
        co_await Delay(Readable + RetryPause(2 * wait - Readable));
        if (available || thisOutage != outage) co_return;
        co_await CheckNow();
    }
}

Task<> ServerLink::CheckNow() {
    if (!available && co_await IsHealthy()) Found();
}

Task<bool> ServerLink::IsHealthy() {
    const auto answer = co_await The<ServerCalls>().SendOnce({.procedure = "healthcheck", .timeout = ProbeTimeout});
    co_return answer.status > 0 && answer.status < 400;
}

void ServerLink::Found() {
    if (available) return;
    available = true;
    for (auto& [procedure, call] : failedCalls)
        if (call.pause == FirstWait) call.endsAt = 0;  // screens refresh now; calls that have failed again still pause
    LogInfo("[ServerLink] Serveur de nouveau joignable.");
    AvailabilityChanged(true);
}

}  // namespace Vorlane
