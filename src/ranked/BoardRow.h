#pragma once
#include "player/RankedService.h"
#include "ui/GameUi.h"

namespace Vorlane {

/// One row of a leaderboard: rank, club, name, division and rating. The player's own row has a golden rim, and may have
/// no rank yet.
struct BoardRow {
    static constexpr float Height = 104, Gap = 8;

    static void Add(Component& parent, const RankedEntry& entry, bool withEmblem = true);
    /// The player's own entry in the global ranking; the rating is 0 before the first ranked match.
    static RankedEntry OwnEntry();
};

}  // namespace Vorlane
