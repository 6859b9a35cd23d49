/*
 * Numbers events within a flow and queues them until the caller has sent them. Sending takes two
 * steps, Next and then Remove, so a failed attempt loses nothing.
 */
#include "telemetry/AnalyticsTimeline.h"

#include <algorithm>

#include "base/Calendar.h"
#include "base/Hash.h"

namespace Vorlane {

AnalyticsTimeline::AnalyticsTimeline(double startedAt) : started(startedAt), flow(NewGuid()) {}

void AnalyticsTimeline::SetConsent(bool allowed) {
    consent = allowed;
    if (!allowed) pending.clear();
}
void AnalyticsTimeline::SetServer(bool allowed) {
    server = allowed;
    if (!allowed) pending.clear();
}

void AnalyticsTimeline::Restore(const std::vector<GameEvent>& earlier) {
    // Goes in front, which keeps the oldest first and lets Add drop these before its own.
    if (consent) pending.insert(pending.begin(), earlier.begin(), earlier.end());
}

void AnalyticsTimeline::Add(std::string name, double now, std::vector<EventParameter> parameters) {
    // An undecided server lets events in, while MaySend still holds them back.
    if (!consent || !server.value_or(true)) return;
    if (pending.size() >= Most) {
        // Earlier flows are in front, so if the first event is of this flow, none of theirs is
        // left. The new event is dropped before it takes a number.
        if (pending.front().flow == flow) return;
        pending.pop_front();
    }
    pending.push_back({.name = std::move(name),
                       .flow = flow,
                       .sequence = ++sequence,
                       .elapsedMs = std::max<int64_t>(0, int64_t((now - started) * 1000)),
                       .occurredAtMs = int64_t(Calendar::Now() * 1000),
                       .parameters = std::move(parameters)});
}

std::vector<GameEvent> AnalyticsTimeline::Next(size_t most) const {
    return {pending.begin(), pending.begin() + std::ptrdiff_t(std::min(most, pending.size()))};
}

void AnalyticsTimeline::Remove(const std::vector<GameEvent>& sent) {
    // Needs both values, as the sequence restarts with each flow.
    std::erase_if(pending, [&](const GameEvent& event) {
        return std::ranges::any_of(
            sent, [&](const GameEvent& gone) { return gone.flow == event.flow && gone.sequence == event.sequence; });
    });
}

void AnalyticsTimeline::ResetAccount(bool preserveStartup) {
    server.reset();
    if (preserveStartup) {
        // The sequence runs on here, because the flow is kept and its numbers must stay unique.
        std::erase_if(
            pending, [&](const GameEvent& event) { return event.flow == flow && !event.name.starts_with("startup_"); });
        return;
    }
    pending.clear();
    flow = NewGuid();
    sequence = 0;
}

}  // namespace Vorlane
