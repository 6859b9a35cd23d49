#pragma once
#include <string>

#include "match_scene/MatchCosmetics.h"
#include "protocol/Collection.h"

namespace Vorlane {

/// The looks of equipped skins on the pitch. An unknown item gives an empty skin, which keeps the scene's own look.
struct SkinModels {
    static Match::Runtime::CosmeticSkin Of(const std::string& itemId);
    /// Default skins come out empty, too.
    static Match::Runtime::CosmeticSet Of(const EquippedSet& worn);
};

}  // namespace Vorlane
