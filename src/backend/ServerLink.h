#pragma once
#include <string_view>

#include "engine/Task.h"

namespace Vorlane {

/// Whether the server can be reached. During an outage, calls fail at once instead of each waiting for its timeout, and
/// a health check runs with growing pauses. Screens listen to refresh themselves.
class ServerLink : public Tracked {
public:
    bool Available() const { return available; }
    Event<bool> AvailabilityChanged;

    /// A call got no answer or a server error. `what` names the call in the log.
    void Lost(std::string_view what, int status);
    /// A request got an answer during the outage.
    void Found();
    /// Checks now whether the server is back.
    Task<> CheckNow();

private:
    Task<> Probe();

    bool available = true;
    int outage = 0;  // number of the latest one
};

}  // namespace Vorlane
