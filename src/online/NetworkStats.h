#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "protocol/MatchPlay.h"

namespace Vorlane {

/// Measures the connection during one match: round trips, and the delays that the player noticed. Times are real time
/// in seconds.
class NetworkStats {
public:
    static constexpr double LostAfter = 5;

    /// Returns a ping when the next one is due.
    std::optional<PingMessage> NextPing(double now);
    /// Makes the next ping due at once.
    void HurryPing() { nextPing = 0; }
    /// The round trip in seconds; none for an answer that came too late to count.
    std::optional<double> Answered(int ping, double now);
    /// The median of the last three round trips in milliseconds, or the age of an unanswered ping if that is longer; −1
    /// while unknown.
    int Latency(double now) const;

    void PlaybackStalled(float seconds) { ++stalls, stalled += seconds; }
    void PlaybackDelayed(float seconds) { longestDelay = std::max(longestDelay, seconds); }
    void TurnHeld(float seconds) { longestTurnWait = std::max(longestTurnWait, seconds); }
    void Reconnected();

    /// Ends the measurement and returns the data of the analytics event "online_network". Empty on a second call, or
    /// when nothing was measured.
    struct Report {
        std::string match_mode, ending, network;
        int rtt_samples = 0, rtt_avg_ms = 0, rtt_p50_ms = 0, rtt_p95_ms = 0, rtt_max_ms = 0;
        int pings_lost = 0, stall_count = 0, stall_ms = 0;
        int playback_delay_max_ms = 0, turn_wait_max_ms = 0, reconnects = 0;

        VORLANE_RECORD(match_mode, ending, network, rtt_samples, rtt_avg_ms, rtt_p50_ms, rtt_p95_ms, rtt_max_ms,
                       pings_lost, stall_count, stall_ms, playback_delay_max_ms, turn_wait_max_ms, reconnects)
    };
    std::optional<Report> Close(std::string ending, std::string mode);
    bool Closed() const { return closed; }

private:
    std::vector<double> roundTrips;  // in ms, in the order of arrival
    ptrdiff_t earlier = 0;           // how many of them belong to earlier connections
    std::map<int, double> outstanding;
    int pings = 0, lost = 0, stalls = 0, reconnections = 0;
    double nextPing = 0;
    float stalled = 0, longestDelay = 0, longestTurnWait = 0;
    bool closed = false;
};

}  // namespace Vorlane
