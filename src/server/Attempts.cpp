#include "server/Attempts.h"

#include <algorithm>

namespace Vorlane {

bool Attempts::Shut(const std::string& who, int64_t now) const {
    const auto found = all.find(who);
    return found != all.end() && now < found->second.shutUntil;
}

void Attempts::Note(const std::string& who, Limit limit, int64_t now) {
    Record& record = all[who];
    std::erase_if(record.times, [&](int64_t time) { return time <= now - limit.seconds; });
    record.times.push_back(now);
    record.counts = now + limit.seconds;
    if (int(record.times.size()) < limit.most) return;
    record.shutUntil = now + limit.seconds;
    record.times.clear();
}

void Attempts::DropOld(int64_t now) {
    std::erase_if(all, [&](auto& entry) { return entry.second.counts <= now; });
}

}  // namespace Vorlane
