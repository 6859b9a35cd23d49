/*
 * Tells whether a match brought anything to show the player, and whether a rating that rose in a
 * ranked match reached another division.
 */
#include "ranked/MatchGains.h"

#include "protocol/Ranked.h"

namespace Vorlane {

bool MatchGains::HasNews() const {
    return rating || progress.HasCards() || progress.HasMoney() || progress.HasAdventure() || progress.tournament ||
           (progress.pieces && progress.pieces->capped);
}

bool MatchGains::Promotes() const {
    return ranked && rating && rating->after > rating->before &&
           DivisionOf(rating->after) != DivisionOf(rating->before);
}

}  // namespace Vorlane
