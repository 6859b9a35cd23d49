#include "server/Attempts.h"

#include <algorithm>

namespace Vorlane {

int64_t Attempts::LockedFor(const Limits& limits, int64_t now) const {
    int64_t seconds = 0;
    for (const auto& [key, limit] : limits)
        if (const auto found = all.find(key); found != all.end()) {
            const int64_t left = found->second.lockedUntil - now;
            if (left <= limit.seconds) seconds = std::max(seconds, left);  // else the date was wrong and is corrected
        }
    return seconds;
}

void Attempts::Add(const Limits& limits, int64_t now) {
    for (const auto& [key, limit] : limits) {
        Count(all[key], limit, now);
        DropOld(now);
    }
}

void Attempts::Count(Record& record, Limit limit, int64_t now) {
    std::erase_if(record.times, [&](int64_t time) { return time <= now - limit.seconds || time > now; });
    record.times.push_back(now);
    record.countsUntil = now + limit.seconds;
    if (int(record.times.size()) < limit.most) return;
    record.lockedUntil = now + limit.seconds;
    record.times.clear();
}

/// Checks two records at each attempt, so that old ones can't pile up and no call has to check all of them.
void Attempts::DropOld(int64_t now) {
    for (int i = 0; i < 2 && !all.empty(); ++i) {
        auto next = all.upper_bound(lastChecked);
        if (next == all.end()) next = all.begin();
        lastChecked = next->first;
        if (next->second.countsUntil <= now) all.erase(next);
    }
}

void Attempts::Reset(const std::string& beginning) {
    auto next = all.lower_bound(beginning);
    while (next != all.end() && next->first.starts_with(beginning)) next = all.erase(next);
}

}  // namespace Vorlane
