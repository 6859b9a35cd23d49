#pragma once
#include <deque>
#include <optional>

#include "protocol/Telemetry.h"

namespace Vorlane {

/// Queue of events to send, oldest first. Player and server must both allow it: events wait until the server has
/// decided, and a refusal by either empties the queue.
class AnalyticsTimeline {
public:
    static constexpr size_t Most = 128;  // when full, events of earlier runs are dropped first, then new ones

    /// Times are seconds since the game began.
    explicit AnalyticsTimeline(double startedAt);

    size_t Count() const { return pending.size(); }
    void SetConsent(bool allowed);
    void SetServer(bool allowed);
    bool MaySend() const { return consent && server.value_or(false); }

    /// Puts the unsent events of an earlier run first; they keep their flow id.
    void Restore(const std::vector<GameEvent>& earlier);
    void Add(std::string name, double now, std::vector<EventParameter> parameters);
    /// The oldest events. They stay queued until they are removed.
    std::vector<GameEvent> Next(size_t most) const;
    /// Removes those that are still queued.
    void Remove(const std::vector<GameEvent>& sent);

    /// For another player, clears the queue and starts a new flow. With `preserveStartup`, keeps the flow, its startup
    /// events and those of earlier runs.
    void ResetAccount(bool preserveStartup);

private:
    std::deque<GameEvent> pending;
    double started;
    std::string flow;
    int64_t sequence = 0;
    bool consent = false;
    std::optional<bool> server;
};

}  // namespace Vorlane
