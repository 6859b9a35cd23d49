/*
 * Measures a match's connection by numbered pings. NextPing notes when each one was sent, and
 * Answered turns that into a round trip; a ping leaves the outstanding ones when it is answered,
 * grows too old or belongs to a lost connection. Latency reads the recent values for display, and
 * Close sums up everything once for analytics.
 */
#include "online/NetworkStats.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "online/NetworkKind.h"

namespace Vorlane {
namespace {

int Rounded(double value) {
    return int(std::nearbyint(value));
}

// Takes the nearest rank, without interpolation. With 10 samples, a share of 0.5 gives index 4,
// the fifth smallest, and 0.95 gives ceil(9.5) - 1 = 9, the largest.
int Percentile(const std::vector<double>& sorted, double share) {
    if (sorted.empty()) return 0;
    const int index = int(std::ceil(double(sorted.size()) * share)) - 1;
    return Rounded(sorted[size_t(std::clamp(index, 0, int(sorted.size()) - 1))]);
}

}  // namespace

std::optional<PingMessage> NetworkStats::NextPing(double now) {
    if (closed || now < nextPing) return {};
    nextPing = now + MatchTimes::PingInterval;
    // A ping removed here can't be found by Answered any more, so a very late answer isn't counted
    // both as lost and as a round trip.
    lost += int(std::erase_if(outstanding, [now](auto& ping) { return now - ping.second > LostAfter; }));
    outstanding[++pings] = now;
    return PingMessage{pings};
}

std::optional<double> NetworkStats::Answered(int ping, double now) {
    const auto sent = outstanding.extract(ping);
    if (!sent) return {};
    roundTrips.push_back((now - sent.mapped()) * 1000);
    return now - sent.mapped();
}

/// Pings of the lost connection are never answered, and its latency says nothing about the new one.
void NetworkStats::Reconnected() {
    ++reconnections;
    lost += int(outstanding.size());
    outstanding.clear();
    earlier = std::ssize(roundTrips);
    HurryPing();
}

int NetworkStats::Latency(double now) const {
    constexpr double WorthTelling = 2000;  // ms; a shorter wait for the first answer isn't shown
    const ptrdiff_t known = std::ssize(roundTrips) - earlier;
    double latency = 0;
    // Uses only round trips of the current connection. Of three values the middle one counts, of
    // two the larger: 80 and 120 ms give 120.
    if (known > 0) {
        std::vector<double> latest(roundTrips.end() - std::min<ptrdiff_t>(3, known), roundTrips.end());
        std::ranges::sort(latest);
        latency = latest[latest.size() > 1 ? 1 : 0];
    }
    // A ping without an answer raises the latency while it waits, so a stalled connection shows
    // before any answer arrives.
    for (const auto& [number, sent] : outstanding) latency = std::max(latency, (now - sent) * 1000);
    return known == 0 && latency < WorthTelling ? -1 : Rounded(latency);
}

std::optional<NetworkStats::Report> NetworkStats::Close(std::string ending, std::string mode) {
    // Closes even if there is nothing to report, which also stops NextPing. Pings still unanswered
    // at this point are added to the lost ones below.
    if (std::exchange(closed, true)) return {};
    if (roundTrips.empty() && stalls == 0 && lost == 0) return {};
    std::vector<double> sorted = roundTrips;
    std::ranges::sort(sorted);
    const double sum = std::accumulate(sorted.begin(), sorted.end(), 0.0);
    return Report{.match_mode = mode.empty() ? "unknown" : std::move(mode),
                  .ending = std::move(ending),
                  .network = NetworkKind(),
                  .rtt_samples = int(sorted.size()),
                  .rtt_avg_ms = sorted.empty() ? 0 : Rounded(sum / double(sorted.size())),
                  .rtt_p50_ms = Percentile(sorted, 0.5),
                  .rtt_p95_ms = Percentile(sorted, 0.95),
                  .rtt_max_ms = sorted.empty() ? 0 : Rounded(sorted.back()),
                  .pings_lost = lost + int(outstanding.size()),
                  .stall_count = stalls,
                  .stall_ms = Rounded(stalled * 1000.0),
                  .playback_delay_max_ms = Rounded(longestDelay * 1000.0),
                  .turn_wait_max_ms = Rounded(longestTurnWait * 1000.0),
                  .reconnects = reconnections};
}

}  // namespace Vorlane
