#pragma once
#include <vector>

#include "cards/PlayerCollection.h"
#include "player/Wallet.h"

namespace Vorlane {

/// What the shop sells, in which order, and which items are featured today. They change with each game day. The server
/// checks every purchase itself.
struct ShopItems {
    using Items = std::vector<const CollectionItem*>;

    /// Most valuable first. Owned items stay listed.
    static Items OnShelf(CollectionSpace shelf);
    static std::vector<CollectionSpace> Shelves();  // without the empty ones

    /// The same for everybody until the day changes, except that owned items are replaced by the next ones. A purchase
    /// replaces only the item bought.
    static Items DailyPicks(const PlayerCollection& owner, double now, size_t count = 3);
    static size_t CountCandidates(const PlayerCollection& owner);  // for the daily picks
    static double UntilRenewal(double now);                        // seconds

    /// True if the player owns it and can't own a second one.
    static bool IsOwned(const PlayerCollection& owner, const CollectionItem& item) {
        return !item.stacks && owner.Has(item.id);
    }
};

}  // namespace Vorlane
