#pragma once
#include <string>

#include "match_scene/MatchCosmetics.h"
#include "protocol/Collection.h"

namespace Vorlane {

/// The looks of equipped skins on the pitch. Default and unknown items give an empty skin, which keeps the scene's own
/// look.
struct SkinModels {
    static Match::Runtime::CosmeticSkin Of(const std::string& itemId);
    static Match::Runtime::CosmeticSet Of(const EquippedSet& worn);
};

}  // namespace Vorlane
