#pragma once
#include <string>

#include "match_scene/MatchCosmetics.h"

namespace Vorlane {

/// What the catalogue's skins look like on the pitch. An item without a look of its own leaves the scene as it is.
struct SkinModels {
    static Match::Runtime::CosmeticSkin Of(const std::string& itemId);
    /// A stadium that is known by its floor alone.
    static Match::Runtime::CosmeticSkin StadiumOn(std::shared_ptr<Texture> floor);
};

}  // namespace Vorlane
