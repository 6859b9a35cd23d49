#pragma once
#include "ui/CollectibleCardView.h"

namespace Vorlane {

/// A card for rows of five: its face, its rarity as a frame, its level. Nothing else could be read.
Rect& AddSmallCard(Component& parent, const CollectibleCardView::Data& card, Place place);

/// A piece as it stands on the pitch, with its face on top.
Rect& AddPieceDisc(Component& parent, const std::shared_ptr<Sprite>& face, Color kit, Place place);

}  // namespace Vorlane
