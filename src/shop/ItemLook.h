#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Ui.h"
#include "player/Wallet.h"

namespace Vorlane {

/// What the shop's cards and the purchase have in common.
struct ItemLook {
    /// The item's picture, floating over its light.
    static Rect& AddPicture(Component& parent, const CollectionItem& item, Place place);
    static std::string RarityAndKingdom(const CollectionItem& item);
    /// Teal or gold when there is enough money, else dark; it opens the purchase either way.
    static Button& AddPrice(Component& parent, const CollectionItem& item, Place place, bool golden = false);
};

}  // namespace Vorlane
