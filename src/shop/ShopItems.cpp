#include "shop/ShopItems.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "base/Random.h"

namespace Vorlane {
namespace {

constexpr double Day = 24 * 60 * 60, ShopClock = 60 * 60;  // seconds; the shop's clock is ahead of UTC
constexpr double FirstDay = 1'767'225'600;                 // 1 January 2026

constexpr CollectionSpace Spaces[] = {CollectionSpace::Pions, CollectionSpace::Stadiums, CollectionSpace::Mascots,
                                      CollectionSpace::Goals, CollectionSpace::Balls,    CollectionSpace::Emotes};

bool MayBePicked(const CollectionItem& item) {
    return item.ForSale() && item.IsSkin();
}

void MostPreciousFirst(ShopItems::Items& items) {
    std::ranges::stable_sort(
        items, {}, [](const CollectionItem* item) { return std::tuple(-int(item->rarity), item->shopPrice); });
}

}  // namespace

ShopItems::Items ShopItems::On(CollectionSpace shelf) {
    Items items = CollectionCatalog::Of(shelf);
    std::erase_if(items, [](const CollectionItem* item) { return !item->ForSale(); });
    MostPreciousFirst(items);
    return items;
}

std::vector<CollectionSpace> ShopItems::Shelves() {
    std::vector<CollectionSpace> shelves(std::begin(Spaces), std::end(Spaces));
    std::erase_if(shelves, [](CollectionSpace space) { return On(space).empty(); });
    return shelves;
}

ShopItems::Items ShopItems::DailyPicks(const PlayerCollection& owner, double now, size_t count) {
    Items picks;
    for (const auto& item : CollectionCatalog::Items())
        if (MayBePicked(*item)) picks.push_back(item.get());
    std::ranges::sort(picks, {}, &CollectionItem::id);

    const auto day = int64_t(std::floor((now + ShopClock - FirstDay) / Day));
    Random random(uint64_t(uint32_t(day * 7919 + 17)));
    for (int left = int(picks.size()); left > 1; --left)
        std::swap(picks[size_t(left - 1)], picks[size_t(random.Range(0, left))]);
    std::erase_if(picks, [&](const CollectionItem* item) { return IsOwned(owner, *item); });
    picks.resize(std::min(picks.size(), count));
    MostPreciousFirst(picks);
    return picks;
}

bool ShopItems::AnyPicks() {
    return std::ranges::any_of(CollectionCatalog::Items(), [](const auto& item) { return MayBePicked(*item); });
}

double ShopItems::UntilRenewal(double now) {
    const double today = std::fmod(now + ShopClock, Day);
    return Day - today;
}

}  // namespace Vorlane
