#pragma once
#include "match_scene/MatchCosmetics.h"

namespace Vorlane {

/// The goals that can be bought: the frame in a material's colour, with ornaments, and a net in another colour.
struct GoalModels {
    static Match::Runtime::CosmeticSkin Bamboo();
    static Match::Runtime::CosmeticSkin Bronze();
    static Match::Runtime::CosmeticSkin Coral();
};

}  // namespace Vorlane
