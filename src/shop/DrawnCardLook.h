#pragma once
#include <string>
#include <vector>

#include "cards/Catalogue.h"
#include "engine/ui/Ui.h"
#include "protocol/Wallet.h"

namespace Vorlane {

/// Texts and pictures for a drawn card. Cards that this version of the game doesn't know are shown by their id.
struct DrawnCardLook {
    static CollectionRarity RarityOf(const DrawnCard& card);
    static std::string NameOf(const DrawnCard& card);

    /// "NOUVELLE CARTE !", or what the duplicate was converted to; `compact` for a line below a small card. Contains
    /// tags.
    static std::string ResultText(const DrawnCard& card, bool compact);
    static bool WasConverted(const DrawnCard& card);
    /// The shortest form: "+100 XP". Contains tags.
    static std::string GainText(const DrawnCard& card);
    /// "2 × (picture) 400 XP". Contains tags.
    static std::string ItemText(const ItemCount& item);

    /// Loads the card's picture. Keep the result until the card has turned, so that the animation doesn't stutter.
    static std::shared_ptr<Sprite> LoadPicture(const DrawnCard& card);

    /// Adds the card's face, as large as fits. `withStrip` adds a label with what is new or what a duplicate gave.
    static Rect& AddFace(Component& parent, const DrawnCard& card, bool withStrip = false);
};

}  // namespace Vorlane
