#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// An item's thumbnail in the collection and the shop: a stadium shows a small arena, a pack of emotes its first emote.
/// Without a picture, it shows the kingdom's emblem, or else the item's first letter.
struct ItemPicture {
    static Rect& Add(Component& parent, const CollectionItem& item, Place place, Color tint = Color::White);
    static std::shared_ptr<Sprite> Of(const CollectionItem& item);
};

}  // namespace Vorlane
