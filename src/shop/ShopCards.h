#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

/// The item cards of the shop: a picture on the colour of its rarity, with the text below or beside it, depending on
/// the space.
struct ShopCards {
    /// The large card of the featured page, with a golden price.
    static void AddHero(Rect& place, const CollectionItem& item);
    /// `order` is its position on the shelf: later cards appear a little later.
    static void AddItem(Rect& place, const CollectionItem& item, int order = 0);
};

}  // namespace Vorlane
