#pragma once
#include <vector>

#include "cards/Catalogue.h"
#include "protocol/Wallet.h"

namespace Vorlane {

/// The cards that can be drawn: all released players but those that only rewards give.
struct DrawPool {
    static std::vector<const PlayerCard*> Of(CollectionRarity rarity);
    /// With each card's chance: a rarity's odds are shared evenly among its cards.
    static std::vector<DrawPoolItem> Describe(const DrawOdds& odds);
};

}  // namespace Vorlane
