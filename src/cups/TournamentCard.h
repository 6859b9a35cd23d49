#pragma once
#include "protocol/Tournaments.h"

namespace Vorlane {

class Rect;

/// A tournament's card in the list: description, rules, prizes and the player's standing.
struct TournamentCard {
    static constexpr float Width = 640;

    /// `index` selects the colour.
    static void AddContent(const Tournament& tournament, int index, Rect& card);
};

}  // namespace Vorlane
