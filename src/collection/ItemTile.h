#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

/// An item on its shelf: picture, name, quantity and whether it is equipped, on the colours of its rarity. Items that
/// the player doesn't own are dimmed and have a padlock.
struct ItemTile {
    static void Fill(Component& tile, const CollectionItem& item);
    /// Only the picture, dimmed if it isn't owned.
    static void AddPicture(Component& parent, const CollectionItem& item, const Place& place, bool owned);
    /// Adds a quantity badge, "×3", relative to the upper right corner.
    static void AddCount(Component& tile, int count, Vec2 position);
};

}  // namespace Vorlane
