/*
 * Turns a drawn card into the texts, picture and face that windows show. Rarity and name come from
 * the catalog, or from the draw itself if the catalog doesn't know the id. WasConverted() decides
 * whether a duplicate gave anything, which ResultText() and AddFace() both rely on before listing
 * the gains.
 */
#include "shop/DrawnCardLook.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "cards/CardProgression.h"
#include "player/CollectionService.h"
#include "ui/CollectibleCardView.h"
#include "ui/CurrencyText.h"
#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

CollectionRarity DrawnCardLook::RarityOf(const DrawnCard& card) {
    const CollectionItem* item = CollectionCatalog::Find(card.id);
    return item ? item->rarity : CollectionCatalog::RarityOf(card.rarity);
}

std::string DrawnCardLook::NameOf(const DrawnCard& card) {
    const CollectionItem* item = CollectionCatalog::Find(card.id);
    return item ? item->ShortName() : card.id;
}

std::string DrawnCardLook::ItemText(const ItemCount& given) {
    const CollectionItem* item = CollectionCatalog::Find(given.id);
    const std::string count = std::to_string(given.qty) + " × ";
    if (!item) return count + given.id;
    // The number is the XP of a single item, not multiplied: two items of 500 XP read as 2 ×, the
    // icon and 500 XP. Items without XP show their name.
    if (const int xp = item->GivenXp())
        return count + "<sprite name=\"" + given.id + "\"> " + GameUi::GroupDigits(xp) + " XP";
    return count + item->Name();
}

// A new card doesn't count, nor does a duplicate whose amounts are all 0.
bool DrawnCardLook::WasConverted(const DrawnCard& card) {
    return !card.card && (card.gained_xp > 0 || card.tokens > 0 ||
                          std::ranges::any_of(card.items, [](const ItemCount& item) { return item.qty > 0; }));
}

std::string DrawnCardLook::ResultText(const DrawnCard& card, bool compact) {
    if (card.card) return Texts::Get("Draw_NewCard", "NOUVELLE CARTE !");
    if (!WasConverted(card)) return Texts::Get("Draw_Duplicate", "Doublon");
    // At least one part follows, because WasConverted() has found a positive amount. Items come
    // first, then XP, then tokens.
    std::vector<std::string> parts;
    for (const ItemCount& item : card.items)
        if (item.qty > 0) parts.push_back(ItemText(item));
    if (card.gained_xp > 0)
        parts.push_back(Texts::Get("Draw_DirectXp", "+{0} XP sur ce joueur", {GameUi::GroupDigits(card.gained_xp)}));
    if (card.tokens > 0) parts.push_back(CurrencyText::Write(Currency::Jetons, card.tokens));
    return Join(parts, compact ? " · " : "   +   ");
}

// The short form for the strip on a card. It doesn't check for a new card, and gives an empty text
// if nothing was gained.
std::string DrawnCardLook::GainText(const DrawnCard& card) {
    std::vector<std::string> parts;
    for (const ItemCount& item : card.items)
        if (item.qty > 0) parts.push_back(ItemText(item));
    if (card.gained_xp > 0) parts.push_back("+" + GameUi::GroupDigits(card.gained_xp) + " XP");
    if (card.tokens > 0) parts.push_back("+" + CurrencyText::Write(Currency::Jetons, card.tokens));
    return Join(parts, " · ");
}

std::shared_ptr<Sprite> DrawnCardLook::LoadPicture(const DrawnCard& card) {
    CollectibleCardView::FrameFor(int(RarityOf(card)));
    const PlayerCard* player = CollectionCatalog::FindPlayer(card.id);
    // Null if the id doesn't belong to a player, so callers must expect to get no picture.
    return player ? PlayerCardLook::Data(*player, 1, true).art : nullptr;
}

Rect& DrawnCardLook::AddFace(Component& parent, const DrawnCard& card, bool withStrip) {
    const CollectionItem* item = CollectionCatalog::Find(card.id);
    const CollectionRarity rarity = RarityOf(card);
    CollectibleCardView::Data face{.art = item ? PlayerCardLook::IconOf(*item) : nullptr,
                                   .name = NameOf(card),
                                   .rarityName = CollectionCatalog::RarityName(rarity),
                                   .rarity = int(rarity),
                                   .level = 1,
                                   .sceneArt = true,
                                   .owned = true};
    // The cast of a null item gives null too, so an unknown id keeps the plain face above, with
    // its id as the name and no picture.
    if (const auto* player = dynamic_cast<const PlayerCard*>(item)) {
        // The collection already includes what a duplicate in the same draw has given.
        const int level = card.card ? 1 : CardProgression::LevelOf(The<CollectionService>().Current(), *player);
        face = PlayerCardLook::Data(*player, level, true);
    }
    // Has to follow the player branch, which replaces the whole face and would discard these two
    // fields. A duplicate that gave nothing gets an empty gain.
    if (withStrip) {
        face.isNew = card.card;
        face.gain = WasConverted(card) ? GainText(card) : "";
    }
    return CollectibleCardView::Create(parent, face);
}

}  // namespace Vorlane
