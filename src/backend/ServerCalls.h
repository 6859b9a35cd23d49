#pragma once
#include <map>
#include <memory>

#include "backend/Mailbox.h"
#include "engine/Task.h"
#include "protocol/ServerDoor.h"

namespace Vorlane {

/// How long a call is worth waiting for. The start-up gives a step up after 25 s, so no call may take longer.
struct Patience {
    float timeout = 20;     // seconds a try
    int repeats = 2;        // when no answer came, or the server was in trouble
    float pause = 0.5f;     // before the first repeat; twice as long before each further one
    float altogether = 25;  // seconds
    bool insists = false;   // during an outage, looks whether the server is back: the player wants it now
    bool silent = false;    // no answer says nothing about the server: the game can do without this call

    static constexpr Patience OfThePlayer() { return {.insists = true}; }
    static constexpr Patience ForAds() { return {.timeout = 8, .repeats = 1, .pause = 0.25f, .silent = true}; }
    static constexpr Patience ForStatistics() { return {.silent = true}; }
};

/// Brings single questions to the server's door and their answers back to the main thread. It knows nothing of
/// accounts: `Backend::Call` is for everybody else, this is for signing in.
class ServerCalls {
public:
    void Use(std::shared_ptr<ServerDoor> door);
    const std::shared_ptr<ServerDoor>& Door() const { return door; }

    /// One try, however it ends.
    Task<ServerAnswer> Try(ServerCall call);
    /// Repeated while the server gives no answer; always with the same `callId`, so that it acts only once.
    Task<ServerAnswer> Ask(ServerCall call, Patience patience = {});

    static bool Unreachable(const ServerAnswer& answer) { return answer.status <= 0 || answer.status >= 500; }

private:
    void Deliver(int number, ServerAnswer answer);

    std::shared_ptr<ServerDoor> door;
    std::map<int, TaskCompletion<ServerAnswer>> waiting;
    int lastNumber = 0;
    Mailbox<ServerCalls> answers{this};
};

}  // namespace Vorlane
