#pragma once
#include "cards/Catalogue.h"
#include "ui/Plate.h"

namespace Vorlane {

/// The colours of the four rarities: the plate behind an item, and the text of its name.
struct RarityLook {
    static PlateLook Plate(CollectionRarity rarity);
    static Color Ink(CollectionRarity rarity);
};

}  // namespace Vorlane
