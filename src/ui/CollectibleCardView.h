#pragma once
#include <memory>
#include <string>

#include "engine/Texture.h"

namespace Vorlane {

class CollectibleCardView {
public:
    /// A collectible card as it is shown everywhere.
    struct Data {
        std::shared_ptr<Sprite> art, emblem;  // the card's picture, its kingdom's sign
        std::string name, role, rarityName, ability;
        std::string remoteArtKey;  // empty unless its picture has to be fetched
        int rarity = 0;            // 0 common … 3 legendary
        int level = 0;
        int power = 0;          // PowerId
        bool sceneArt = false;  // the picture fills the card's whole height
        bool owned = false, selected = false;
    };
};

}  // namespace Vorlane
