#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

/// What the shop's things lie on: the day's first piece, its two neighbours, and everything on a shelf. Each fills its
/// place.
struct ShopCards {
    static void AddHero(Rect& place, const CollectionItem& item);
    static void AddPick(Rect& place, const CollectionItem& item);
    static void AddItem(Rect& place, const CollectionItem& item);
};

}  // namespace Vorlane
