#pragma once
#include <string_view>

#include "engine/Task.h"

namespace Vorlane {

/// Whether the server can be reached. While it can't, calls give up at once instead of running into their time-outs
/// one after the other, and a probe asks with growing pauses whether it is back. Screens listen to refresh themselves.
class ServerLink : public Tracked {
public:
    bool Available() const { return available; }
    Event<bool> AvailabilityChanged;

    /// A call got no answer, or the server was in trouble. `what` names the call in the log.
    void Lost(std::string_view what, int status);
    /// It answered somebody who asked in spite of the outage.
    void Found();
    /// Looks whether it is back already, because somebody wants to know now.
    Task<> AskAgain();

private:
    Task<> Probe();
    void Announce(bool now);

    bool available = true;
    int outage = 0;
};

}  // namespace Vorlane
