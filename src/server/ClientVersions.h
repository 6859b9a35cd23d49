#pragma once
#include <vector>

#include "base/Text.h"
#include "protocol/MatchSearch.h"
#include "server/Work.h"

namespace Vorlane {

/// "1.10.2" → {1, 10, 2}, to compare versions number by number. Missing numbers are 0, and so is what isn't a number.
inline std::vector<int> VersionNumbers(std::string_view version) {
    std::vector<int> numbers;
    for (const std::string& part : Split(version, '.')) numbers.push_back(std::atoi(part.c_str()));
    while (!numbers.empty() && numbers.back() == 0) numbers.pop_back();
    return numbers;
}

/// Whether this version of the game may play online.
inline bool IsUpToDate(const ServerSettings& settings, const std::string& version, int protocol) {
    return protocol == MatchProtocol && VersionNumbers(version) >= VersionNumbers(settings.versions.minimum);
}

inline void RefuseOldClient(const Work& work, const CompatibilityCall& call) {
    if (!IsUpToDate(work.settings, call.client_version, call.match_protocol)) throw Refusal{UpdateRequired};
}

}  // namespace Vorlane
