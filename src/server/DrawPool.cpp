/*
 * Filters the catalogue by rarity for the draws, and lists the same cards with their chances, both
 * worked out anew at each call.
 */
#include "server/DrawPool.h"

namespace Vorlane {
namespace {

constexpr CollectionRarity Rarities[] = {CollectionRarity::Common, CollectionRarity::Rare, CollectionRarity::Epic,
                                         CollectionRarity::Legendary};

// The rarity is the index, so CollectionRarity must count from 0 in this order.
float OddsOf(const DrawOdds& odds, CollectionRarity rarity) {
    const float all[] = {odds.common, odds.rare, odds.epic, odds.legendary};
    return all[int(rarity)];
}

}  // namespace

std::vector<const PlayerCard*> DrawPool::Of(CollectionRarity rarity) {
    std::vector<const PlayerCard*> cards;
    for (const PlayerCard* card : CollectionCatalog::Players())
        if (card->rarity == rarity && !card->rewardOnly && !card->draft) cards.push_back(card);
    return cards;
}

std::vector<DrawPoolItem> DrawPool::Describe(const DrawOdds& odds) {
    std::vector<DrawPoolItem> items;
    for (CollectionRarity rarity : Rarities) {
        const auto cards = Of(rarity);
        // Odds of 5 shared by 20 cards give each 0.25. A rarity without cards adds nothing, and
        // nothing is divided by zero.
        for (const PlayerCard* card : cards)
            items.push_back({card->id, CollectionCatalog::CodeOf(rarity), OddsOf(odds, rarity) / float(cards.size())});
    }
    return items;
}

}  // namespace Vorlane
