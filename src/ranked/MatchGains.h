#pragma once
#include <optional>

#include "protocol/MatchEnd.h"

namespace Vorlane {

/// What the player gained in an online match. The window "progress" is opened with it as JSON.
struct MatchGains {
    bool ranked = false;
    std::optional<OnlineRatingChange> rating;
    OnlineProgress progress;

    bool HasNews() const;
    /// Whether the player reached a higher division. Only ranked matches change divisions.
    bool Promotes() const;

    VORLANE_RECORD(ranked, rating, progress)
};

}  // namespace Vorlane
