#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

/// A thing on its shelf: its picture on the colours of its rarity, its name, how many there are and whether it is worn.
/// What the player doesn't own yet is a shadow.
struct ItemTile {
    static void Fill(Component& tile, const CollectionItem& item);
    /// The picture alone, in the middle of `parent`; a shadow when it isn't owned.
    static void AddPicture(Component& parent, const CollectionItem& item, const Place& place, bool owned);
    /// "×3" on a pill at the upper right corner.
    static void AddCount(Component& tile, int count, Vec2 position);
};

}  // namespace Vorlane
