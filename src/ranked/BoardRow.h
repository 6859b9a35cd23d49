#pragma once
#include "player/RankedService.h"
#include "ui/GameUi.h"

namespace Vorlane {

/// One player of a board: place, club, name, division and rating. The player's own has a golden rim, and may have no
/// place yet.
struct BoardRow {
    static constexpr float Height = 104, Gap = 8;

    static void Add(Component& parent, const RankedEntry& entry, bool withEmblem = true);
    /// How the player stands on the ladder of all; the rating is 0 before the first ranked match.
    static RankedEntry Own();
};

}  // namespace Vorlane
