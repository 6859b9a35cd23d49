#pragma once
#include <memory>

#include "base/Color.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

class Sprite;
struct PlayerCard;

/// A card for rows of five: picture, rarity frame and level only, as more would be unreadable at that size.
Rect& AddSmallCard(Component& parent, const PlayerCard& card, int level, Place place);

/// A round piece as on the pitch, with the face on top.
Rect& AddPieceDisc(Component& parent, const PlayerCard* player, Color kit, Place place);

}  // namespace Vorlane
