/*
 * Tells the match scene which skins a slot wears. Install stores a callback that asks Of again at
 * each call, so a new choice or a newly announced pair counts from the next query on.
 */
#include "match_setup/WornCosmetics.h"

#include "cards/Catalogue.h"
#include "match_scene/MatchCosmetics.h"
#include "match_setup/SkinModels.h"
#include "player/CollectionService.h"
#include "player/ResourceDownloads.h"

namespace Vorlane {

using Match::Runtime::CosmeticSet;
using Match::Runtime::MatchCosmetics;

/// The usual look is the scene's own.
static Match::Runtime::CosmeticSkin Worn(const std::string& id) {
    const CollectionItem* item = CollectionCatalog::Find(id);
    if (!item || item->defaultSkin) return {};
    if (item->space != CollectionSpace::Stadiums || !item->IsDownloaded()) return SkinModels::Of(id);
    const auto floor = The<ResourceDownloads>().PictureOf(*item);
    return floor ? SkinModels::StadiumOn(floor->texture) : Match::Runtime::CosmeticSkin();
}

EquippedSet WornCosmetics::Of(int slot) const {
    // Announced sets replace the player's own choice for both slots, and any slot other than 0
    // reads the second one.
    if (announced) return (*announced)[slot ? 1 : 0];
    return slot == 0 ? The<CollectionService>().Current().equipped : EquippedSet();
}

void WornCosmetics::Install() {
    MatchCosmetics::Source = [](int slot) {
        const EquippedSet set = The<WornCosmetics>().Of(slot);
        // The skins are matched by position: stadium, mascot, goal, ball, pion.
        return CosmeticSet{Worn(set.stadium), Worn(set.mascot), Worn(set.goal), Worn(set.ball), Worn(set.pion)};
    };
}

}  // namespace Vorlane
