#pragma once
#include "protocol/MatchSearch.h"
#include "server/VersionNumber.h"
#include "server/Work.h"

namespace Vorlane {

/// Whether this version of the game may play online.
inline bool IsUpToDate(const ServerSettings& settings, const std::string& version, int protocol) {
    return protocol == settings.versions.match_protocol &&
           !VersionNumber(version).IsBefore(VersionNumber(settings.versions.minimum));
}

inline void RefuseOldClient(const Work& work, const CompatibilityCall& call) {
    if (!IsUpToDate(work.settings, call.client_version, call.match_protocol)) throw Refusal{UpdateRequired};
}

}  // namespace Vorlane
