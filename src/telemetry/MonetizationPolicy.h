#pragma once
#include <string>

#include "protocol/Ads.h"

namespace Vorlane {

/// Whether the server's configuration lets this build request videos.
struct MonetizationPolicy {
    static bool CanRequest(const AdConfig& config, const std::string& platform, const std::string& builtAppId);
    /// "ca-app-pub-1234567890123456~1234567890"; a unit id has a slash in place of the tilde. The network's test ids
    /// are rejected.
    static bool IsAppId(const std::string& id);
    static bool IsUnitId(const std::string& id);
    /// The configured ad unit of that platform.
    static const std::string& UnitOf(const AdConfig& config, const std::string& platform);
};

}  // namespace Vorlane
