#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// An item's small picture, as the collection and the shop show it: a stadium is a little arena, a pack of emotes
/// its first face. What has no picture yet shows its kingdom's sign, then its first letter.
struct ItemPicture {
    static Rect& Add(Component& parent, const CollectionItem& item, Place place, Color tint = Color::White);
    static std::shared_ptr<Sprite> Of(const CollectionItem& item);
};

}  // namespace Vorlane
