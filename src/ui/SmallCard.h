#pragma once
#include <memory>

#include "base/Color.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

class Sprite;
struct PlayerCard;

/// A card for rows of five: picture, rarity frame and level only, as more would be unreadable at that size.
Rect& AddSmallCard(Component& parent, const PlayerCard& card, int level, Place place);

/// A piece as it stands on the pitch, with its face on top.
Rect& AddPieceDisc(Component& parent, const std::shared_ptr<Sprite>& face, Color kit, Place place);

}  // namespace Vorlane
