#pragma once
#include <map>
#include <string>

#include "engine/Task.h"

namespace Vorlane {

/// Whether the server can be reached. During an outage, calls fail at once instead of each waiting for its timeout, and
/// a health check runs with growing pauses. Screens listen to refresh themselves.
///
/// A server may answer the health check and still fail some calls. Each of those has growing pauses of its own, during
/// which it fails at once, and doesn't count as another outage.
class ServerLink : public Tracked {
public:
    bool Available() const { return available; }
    Event<bool> AvailabilityChanged;

    /// False during an outage, and while this call pauses because it has just failed.
    bool MayCall(const std::string& procedure) const;
    /// The call got no answer or a server error.
    void Failed(const std::string& procedure, int status);
    void Succeeded(const std::string& procedure) { failedCalls.erase(procedure); }
    /// A request got an answer during the outage.
    void Found();
    /// Checks now whether the server is back.
    Task<> CheckNow();

private:
    struct FailedCall {
        float pause = 0;  // seconds
        double endsAt = 0;
    };

    Task<bool> IsHealthy();
    Task<> FailedAgain(std::string procedure, int status);
    void BeginOutage(const std::string& procedure, int status);
    Task<> Probe();

    bool available = true;
    int outage = 0;                                 // number of the latest one
    std::map<std::string, FailedCall> failedCalls;  // by procedure, until they succeed
};

}  // namespace Vorlane
