/*
 * Chooses and orders what the shop shows, from the catalogue, the wallet's offers and the player's
 * collection. It stores nothing: the daily picks are worked out again on each call, from the game
 * day alone until owned items are removed.
 */
#include "shop/ShopItems.h"

#include <algorithm>
#include <tuple>

#include "base/Random.h"
#include "protocol/GameDay.h"

namespace Vorlane {
namespace {

constexpr int64_t FirstDay = 20454;  // the game day of 1 January 2026

constexpr CollectionSpace ShelfOrder[] = {CollectionSpace::Pions, CollectionSpace::Stadiums, CollectionSpace::Mascots,
                                          CollectionSpace::Goals, CollectionSpace::Balls,    CollectionSpace::Emotes};

bool MayBePicked(const CollectionItem& item) {
    return The<Wallet>().Sells(item) && item.IsSkin();
}

// The rarity is negated so that the highest comes first.
void SortByValue(ShopItems::Items& items) {
    const Wallet& wallet = The<Wallet>();
    std::ranges::stable_sort(items, {}, [&](const CollectionItem* item) {
        return std::tuple(-int(item->rarity), wallet.PriceOf(*item, wallet.FirstPayFor(*item)));
    });
}

}  // namespace

ShopItems::Items ShopItems::OnShelf(CollectionSpace shelf) {
    Items items = CollectionCatalog::Of(shelf);
    std::erase_if(items, [](const CollectionItem* item) { return !The<Wallet>().Sells(*item); });
    SortByValue(items);
    return items;
}

std::vector<CollectionSpace> ShopItems::Shelves() {
    std::vector<CollectionSpace> shelves(std::begin(ShelfOrder), std::end(ShelfOrder));
    std::erase_if(shelves, [](CollectionSpace space) { return OnShelf(space).empty(); });
    return shelves;
}

ShopItems::Items ShopItems::DailyPicks(const PlayerCollection& owner, double now, size_t count) {
    Items picks;
    for (const auto& item : CollectionCatalog::Items())
        if (MayBePicked(*item)) picks.push_back(item.get());
    // Sorting by id gives the shuffle the same start whatever the order of the catalogue.
    std::ranges::sort(picks, {}, &CollectionItem::id);

    const int64_t day = GameDay::Of(int64_t(now)) - FirstDay;
    Random random(uint64_t(uint32_t(day * 7919 + 17)));
    for (int left = int(picks.size()); left > 1; --left)
        std::swap(picks[size_t(left - 1)], picks[size_t(random.Range(0, left))]);
    // Removed only after the shuffle: if it gave A, B, C, D and the player buys B, the picks
    // change from A, B, C to A, C, D.
    std::erase_if(picks, [&](const CollectionItem* item) { return IsOwned(owner, *item); });
    // Without the minimum, a short list would be filled up with null pointers.
    picks.resize(std::min(picks.size(), count));
    SortByValue(picks);
    return picks;
}

size_t ShopItems::CountCandidates(const PlayerCollection& owner) {
    return size_t(std::ranges::count_if(
        CollectionCatalog::Items(), [&](const auto& item) { return MayBePicked(*item) && !IsOwned(owner, *item); }));
}

double ShopItems::UntilRenewal(double now) {
    return double(GameDay::Start(GameDay::Of(int64_t(now)) + 1)) - now;
}

}  // namespace Vorlane
