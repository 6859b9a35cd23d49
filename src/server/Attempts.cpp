#include "server/Attempts.h"

#include <algorithm>

namespace Vorlane {

bool Attempts::IsLocked(const std::string& key, int64_t now) const {
    const auto found = all.find(key);
    return found != all.end() && now < found->second.lockedUntil;
}

void Attempts::Add(const std::string& key, Limit limit, int64_t now) {
    Record& record = all[key];
    std::erase_if(record.times, [&](int64_t time) { return time <= now - limit.seconds; });
    record.times.push_back(now);
    record.countsUntil = now + limit.seconds;
    if (int(record.times.size()) < limit.most) return;
    record.lockedUntil = now + limit.seconds;
    record.times.clear();
}

void Attempts::DropOld(int64_t now) {
    std::erase_if(all, [&](auto& entry) { return entry.second.countsUntil <= now; });
}

}  // namespace Vorlane
