#include <algorithm>

#include "protocol/ShopPrices.h"
#include "server/Collections.h"
#include "server/PaidRequests.h"
#include "server/Procedures.h"
#include "server/Topics.h"
#include "server/Wallets.h"

namespace Vorlane {
namespace {

/// Without `pay`, the item's first price.
Money PriceOf(const CollectionItem& item, const std::string& pay) {
    const bool first = pay.empty();
    if (item.shopCurrency == ShopCurrency::Pieces && (first || pay == "pieces")) return {.pieces = item.shopPrice};
    if (item.shopCurrency == ShopCurrency::Billets && (first || pay == "billets")) return {.billets = item.shopPrice};
    if (item.shopBilletPrice > 0 && pay == "billets") return {.billets = item.shopBilletPrice};
    throw Refusal{"bad_request"};
}

const CollectionItem& Offered(Caller& caller, const std::string& id) {
    const CollectionItem* item = CollectionCatalog::Find(id);
    if (!item || !item->ForSale()) throw Refusal{"not_for_sale"};
    if (!item->stacks && Collections::Of(caller, caller.account).Has(id)) throw Refusal{"owned"};
    return *item;
}

WalletState Buy(Caller& caller, const BuyRequest& request) {
    const std::string parameters = request.id + " " + request.pay;
    const bool repeatable = !request.request_id.empty();
    const bool bought =
        repeatable && PaidRequests::Find<Nothing>(caller, "purchase", request.request_id, parameters).has_value();
    if (!bought) {
        const Money price = PriceOf(Offered(caller, request.id), request.pay);
        if (request.price.value_or(price.Amount()) != price.Amount())
            return Wallets::PriceChanged(caller, caller.account, price.Amount());
        Wallets::Pay(caller, caller.account, price, "shop", request.id);
        Collections::Give(caller, caller.account, {request.id, 1}, "shop", request.id);
        if (repeatable) PaidRequests::Save(caller, "purchase", request.request_id, parameters, "{}");
    }
    return Wallets::Describe(caller, caller.account);
}

ShopPrices ReadPrices(Caller&, const Nothing&) {
    ShopPrices reply{.ok = true};
    for (const auto& item : CollectionCatalog::Items()) {
        if (!item->ForSale()) continue;
        const bool inPieces = item->shopCurrency == ShopCurrency::Pieces;
        reply.prices.push_back({item->id, inPieces ? item->shopPrice : 0,
                                inPieces ? std::max(0, item->shopBilletPrice) : item->shopPrice});
    }
    return reply;
}

}  // namespace

void AddShop(Procedures& procedures) {
    procedures.Add("shop_prices", &ReadPrices);
    procedures.Add("shop_buy", &Buy);
}

}  // namespace Vorlane
