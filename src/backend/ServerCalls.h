#pragma once
#include <map>
#include <memory>

#include "backend/MainThreadCallbacks.h"
#include "engine/Task.h"
#include "protocol/ServerTransport.h"

namespace Vorlane {

/// Timeouts and retries of a call. The startup abandons a step after 25 s, so no call may take longer.
struct RetryPolicy {
    float timeout = 20;         // seconds per try
    int retries = 2;            // after no answer or a server error
    float pause = 0.5f;         // shortest pause before the first retry, in seconds; doubles each time
    float totalTimeout = 25;    // seconds for all tries
    bool checksServer = false;  // during an outage, first checks whether the server is back
    bool silent = false;        // a failure doesn't mark the server as unreachable

    static constexpr RetryPolicy ForPlayer() { return {.checksServer = true}; }
    static constexpr RetryPolicy ForAds() { return {.timeout = 8, .retries = 1, .pause = 0.25f, .silent = true}; }
    static constexpr RetryPolicy ForStatistics() { return {.silent = true}; }
};

/// Sends requests through the server's transport and returns the replies on the main thread. It knows nothing of
/// accounts: normal requests go through `Backend::Call`.
class ServerCalls {
public:
    void Use(std::shared_ptr<ServerTransport> transport);
    const std::shared_ptr<ServerTransport>& Transport() const { return transport; }

    Task<ServerAnswer> SendOnce(ServerCall call);
    /// Retries while no answer comes, always with the same `callId`, so that the server acts only once.
    Task<ServerAnswer> Send(ServerCall call, RetryPolicy policy = {});

    static bool Unreachable(const ServerAnswer& answer) { return answer.status <= 0 || answer.status >= 500; }

private:
    void ReceiveAnswer(int number, ServerAnswer answer);

    std::shared_ptr<ServerTransport> transport;
    std::map<int, TaskCompletion<ServerAnswer>> unanswered;  // by number
    int lastNumber = 0;
    MainThreadCallbacks<ServerCalls> callbacks{this};
};

}  // namespace Vorlane
