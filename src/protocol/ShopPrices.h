#pragma once
#include <string>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

/// What an item costs in each currency; 0: it can't be paid with that one.
struct ShopPrice {
    std::string id;
    int pieces = 0, billets = 0;

    VORLANE_RECORD(id, pieces, billets)
};

/// The answer of "shop_prices": all items for sale. The phone's own catalogue may be older.
struct ShopPrices {
    bool ok = false;
    std::string error;
    std::vector<ShopPrice> prices;

    VORLANE_RECORD(ok, error, prices)
};

}  // namespace Vorlane
