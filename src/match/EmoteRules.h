#pragma once

namespace Vorlane::Match {

/// How often each side may show an emote during one match.
struct EmoteRules {
    float cooldownSeconds = 3;
    int maxPerMatch = 0;  // none or less: no limit

    bool operator==(const EmoteRules&) const = default;
};

}  // namespace Vorlane::Match
