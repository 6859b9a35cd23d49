#pragma once
#include <optional>

#include "protocol/MatchEnd.h"

namespace Vorlane {

/// What an online match brought this phone's player: what the windows "progress" and "promotion" are opened for, as
/// JSON.
struct MatchGains {
    bool ranked = false;
    std::optional<OnlineRatingChange> rating;
    OnlineProgress progress;

    bool HasNews() const;
    /// Up into a higher division. A match that isn't ranked changes none.
    bool Promotes() const;

    VORLANE_RECORD(ranked, rating, progress)
};

}  // namespace Vorlane
