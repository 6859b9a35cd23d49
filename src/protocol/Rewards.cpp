/*
 * Sums item quantities by id.
 */
#include "protocol/Rewards.h"

#include <algorithm>

namespace Vorlane {

void AddTo(std::vector<ItemCount>& sums, const ItemCount& item) {
    const auto known = std::ranges::find(sums, item.id, &ItemCount::id);
    // New ids go last, so entries keep their first-seen order.
    if (known == sums.end())
        sums.push_back(item);
    else
        known->qty += item.qty;
}

}  // namespace Vorlane
