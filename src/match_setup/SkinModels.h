#pragma once
#include <string>

#include "match_scene/MatchCosmetics.h"
#include "protocol/Collection.h"

namespace Vorlane {

/// What the catalogue's skins look like on the pitch. An item without a look of its own leaves the scene as it is.
struct SkinModels {
    static Match::Runtime::CosmeticSkin Of(const std::string& itemId);
    /// The usual look of each thing is the scene's own.
    static Match::Runtime::CosmeticSet Of(const EquippedSet& worn);
    /// A stadium that is known by its floor alone.
    static Match::Runtime::CosmeticSkin StadiumOn(std::shared_ptr<Texture> floor);
};

}  // namespace Vorlane
