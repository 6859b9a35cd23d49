#pragma once
#include "cards/Catalogue.h"
#include "engine/ui/Ui.h"
#include "player/Wallet.h"

namespace Vorlane {

/// Parts shared by the shop's cards and the purchase window.
struct ItemLook {
    /// The item's picture, floating in front of a light.
    static void AddPicture(Component& parent, const CollectionItem& item, Place place);
    /// The price button: teal or gold if the player has enough money, otherwise dark. It opens the purchase in both
    /// cases.
    static void AddPrice(Component& parent, const CollectionItem& item, Place place, bool golden);
};

}  // namespace Vorlane
