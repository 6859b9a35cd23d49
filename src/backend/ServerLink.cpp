#include "backend/ServerLink.h"

#include <algorithm>

#include "backend/ServerCalls.h"
#include "base/Format.h"
#include "base/Log.h"
#include "engine/TaskTools.h"
#include "engine/World.h"

namespace Vorlane {

namespace {
constexpr float firstWait = 3, longestWait = 30, probeTimeout = 8;  // seconds
}

void ServerLink::Lost(std::string_view what, int status) {
    if (!available) return;  // already reported
    LogWarning(
        Format("[ServerLink] Serveur injoignable — {0} : {1}. Les appels suivants renoncent aussitôt jusqu'à "
               "son retour.",
               {what, status}));
    available = false;
    Probe();
    AvailabilityChanged(false);
}

Task<> ServerLink::Probe() {
    const int thisOutage = ++outage;
    for (float wait = firstWait;; wait = std::min(wait * 2, longestWait)) {
        co_await Delay(wait);
        if (available || thisOutage != outage) co_return;
        co_await CheckNow();
    }
}

Task<> ServerLink::CheckNow() {
    if (available) co_return;
    const auto answer = co_await The<ServerCalls>().SendOnce({.procedure = "healthcheck", .timeout = probeTimeout});
    if (answer.status > 0 && answer.status < 400) Found();
}

void ServerLink::Found() {
    if (available) return;
    available = true;
    LogInfo("[ServerLink] Serveur de nouveau joignable.");
    AvailabilityChanged(true);
}

}  // namespace Vorlane
