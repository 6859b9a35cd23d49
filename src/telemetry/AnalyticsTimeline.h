#pragma once
#include <deque>
#include <optional>

#include "protocol/Telemetry.h"

namespace Vorlane {

/// The events that wait to be sent, oldest first. Both the player and the server must allow it: while the server hasn't
/// said anything yet, events wait; a no from either empties the queue.
class AnalyticsTimeline {
public:
    static constexpr size_t Most = 128;  // then the newest are lost, never those that wait, but for earlier runs'

    /// Times are seconds since the game began.
    explicit AnalyticsTimeline(double startedAt);

    size_t Count() const { return pending.size(); }
    void SetConsent(bool allowed);
    void SetServer(bool allowed);
    bool MaySend() const { return consent && server.value_or(false); }

    /// What an earlier run of the game couldn't send: it goes first, and keeps its flow.
    void Restore(const std::vector<GameEvent>& earlier);
    void Add(std::string name, double now, std::vector<EventParameter> parameters);
    /// The oldest ones, at most so many. They stay until they are removed.
    std::vector<GameEvent> Next(size_t most) const;
    /// Those of `sent` that are still here.
    void Remove(const std::vector<GameEvent>& sent);

    /// Another player's events begin a flow of their own. Who is the same player keeps the flow, and the steps of the
    /// start that led here; so do earlier runs.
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
