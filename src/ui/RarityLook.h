#pragma once
#include "cards/Catalogue.h"
#include "ui/Plate.h"

namespace Vorlane {

/// The four rarities in colour: the plate that an item lies on, and the ink that names it.
struct RarityLook {
    static PlateLook Plate(CollectionRarity rarity);
    static Color Ink(CollectionRarity rarity);
};

}  // namespace Vorlane
