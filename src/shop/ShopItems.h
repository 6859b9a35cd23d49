#pragma once
#include <vector>

#include "cards/PlayerCollection.h"
#include "player/Wallet.h"

namespace Vorlane {

/// What the shop sells, in which order, and which pieces it shows on its front today. Days change at 23:00 UTC. The
/// server looks at every purchase again.
struct ShopItems {
    using Items = std::vector<const CollectionItem*>;

    /// The most precious first. What is owned stays on the shelf.
    static Items On(CollectionSpace shelf);
    static std::vector<CollectionSpace> Shelves();  // without the empty ones

    /// The same all day for everybody. In place of what is owned stands the next one; a purchase moves none of the
    /// others.
    static Items DailyPicks(const PlayerCollection& owner, double now, size_t count = 3);
    static bool AnyPicks();                  // whether somebody who owns nothing would see some
    static double UntilRenewal(double now);  // seconds

    static Pay PayFor(const CollectionItem& item) {
        return item.shopCurrency == ShopCurrency::Billets ? Pay::Billets : Pay::Pieces;
    }
    /// It can be owned once only, and is.
    static bool IsOwned(const PlayerCollection& owner, const CollectionItem& item) {
        return !item.stacks && owner.Has(item.id);
    }
};

}  // namespace Vorlane
