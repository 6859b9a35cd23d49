#pragma once
#include <functional>
#include <string>

#include "match/MatchSimulation.h"
#include "protocol/Telemetry.h"

namespace Vorlane {

/// Logs the start, goals and powers of one match, and its end or an early exit. Destroy it before the simulation.
class MatchAnalyticsSession : public EventOwner {
public:
    using Send = std::function<void(std::string event, std::vector<EventParameter>)>;

    /// `plannedMode` is the mode in the match's plan; `clock` returns real seconds.
    MatchAnalyticsSession(Match::MatchSimulation& simulation, const std::string& plannedMode, Send send,
                          std::function<double()> clock);
    ~MatchAnalyticsSession() override;

    const std::string& Mode() const { return mode; }
    const std::string& Opponent() const { return opponent; }
    const std::string& Connection() const { return connection; }

private:
    void Follow(Match::MatchPhase phase);
    void Start();
    void End(const Match::MatchOutcome& outcome);
    void Emit(std::string event, std::vector<EventParameter> parameters = {});
    std::string SideOf(int slot) const;
    int64_t Duration() const;  // ms

    Match::MatchSimulation& simulation;
    Send send;
    std::function<double()> clock;
    std::string mode, opponent, connection, id;
    bool started = false, finished = false;
    double startedAt = 0;
};

}  // namespace Vorlane
