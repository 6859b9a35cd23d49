#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Ui.h"
#include "match/Formation.h"

namespace Vorlane {

/// The own half of the pitch on a wooden board, the goal on the left, and a squad standing on it.
struct FormationPitch {
    /// Returns the grass, for players to stand on.
    static Rect& Add(Component& parent, Place place);
    /// A player's place: shares of the grass, from the lower left corner. As in a match, each line begins at the
    /// bottom.
    static Vec2 Spot(int index, const Match::Formation& formation);
    /// A disc and a name, to be touched. Without a card, somebody is missing.
    static Button& AddPlayer(Rect& pitch, const PlayerCard* card, int index, const Match::Formation& formation,
                             bool chosen);
    static void AddMiniature(Component& parent, const Match::Formation& formation, Place place);
};

}  // namespace Vorlane
