#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

/// What stands on the shop's shelves. Each card is a stage in the colour of the item's rarity, with words on dark below
/// or beside it, whichever its place has room for.
struct ShopCards {
    /// The first piece of the front, with a golden price.
    static void AddHero(Rect& place, const CollectionItem& item);
    /// The `order`th of its shelf comes in a little later.
    static void AddItem(Rect& place, const CollectionItem& item, int order = 0);
};

}  // namespace Vorlane
