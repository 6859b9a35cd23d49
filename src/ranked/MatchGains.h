#pragma once
#include <optional>

#include "protocol/MatchEnd.h"
#include "protocol/Ranked.h"

namespace Vorlane {

/// What the player gained in an online match. The window "progress" is opened with it as JSON.
struct MatchGains {
    bool ranked = false;
    std::optional<OnlineRatingChange> rating;
    OnlineProgress progress;

    /// Also when a daily limit allowed no more, as the player is told so.
    bool HasMoney() const {
        return progress.HasMoney() || (progress.pieces && progress.pieces->capped) ||
               (progress.billets && progress.billets->capped);
    }
    bool HasNews() const {
        return rating || progress.HasCards() || HasMoney() || progress.HasAdventure() || progress.tournament;
    }
    /// Whether the player reached a higher division. Only ranked matches change divisions.
    bool Promotes() const {
        return ranked && rating && rating->after > rating->before &&
               DivisionOf(rating->after) != DivisionOf(rating->before);
    }

    VORLANE_RECORD(ranked, rating, progress)
};

}  // namespace Vorlane
