#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Ui.h"
#include "match/Formation.h"

namespace Vorlane {

/// The player's half of the pitch on a wooden board, goal on the left, with a squad on it.
struct FormationPitch {
    /// Returns the grass: pass it to AddPlayer.
    static Rect& Add(Component& parent, Place place);
    /// A player's position as a share of the grass, from its lower left corner. Each line is numbered from the bottom,
    /// as in a match.
    static Vec2 Spot(int index, const Match::Formation& formation);
    /// A button with the player's piece and name. A null `card` shows an empty position.
    static Button& AddPlayer(Rect& pitch, const PlayerCard* card, int index, const Match::Formation& formation,
                             bool chosen);
    static void AddMiniature(Component& parent, const Match::Formation& formation, Place place);
};

}  // namespace Vorlane
