#pragma once
#include <span>
#include <string>
#include <vector>

#include "cards/Catalogue.h"
#include "engine/ui/Ui.h"
#include "protocol/Wallet.h"

namespace Vorlane {

/// A drawn card in words and pictures. What this version of the game doesn't know yet is shown by its id.
struct DrawnCardLook {
    static CollectionRarity RarityOf(const DrawnCard& card);
    static std::string NameOf(const DrawnCard& card);

    /// "NOUVELLE CARTE !", or what the duplicate became; `compact` for a line below a small card. Has tags.
    static std::string Outcome(const DrawnCard& card, bool compact);
    static bool WasConverted(const DrawnCard& card);
    /// The same in the fewest words: "+100 XP". Has tags.
    static std::string Gain(const DrawnCard& card);
    /// The items of all of them, equal ones added up.
    static std::vector<ItemCount> ItemsOf(std::span<const DrawnCard> cards);
    /// "2 × (picture) 400 XP". Has tags.
    static std::string Write(const ItemCount& item);

    /// Reads its picture now: hold on to it, and the card turns without a hitch.
    static std::shared_ptr<Sprite> Prepare(const DrawnCard& card);

    /// Fills `parent` as well as a card can; on request with a strip that says what it is or became.
    static Rect& AddFace(Component& parent, const DrawnCard& card, bool withStrip = false);
};

}  // namespace Vorlane
