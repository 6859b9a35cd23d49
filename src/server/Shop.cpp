/*
 * Lists the items for sale and sells them for pieces or billets. Buy compares the price that the
 * phone expects with the current one, takes the money, gives the item and saves the request's id,
 * so that a repeated request gets the wallet without paying twice.
 */
#include "protocol/ShopPrices.h"
#include "server/Collections.h"
#include "server/PaidRequests.h"
#include "server/Procedures.h"
#include "server/Topics.h"
#include "server/Wallets.h"

namespace Vorlane {
namespace {

/// Without `pay`, the item's first price. Nothing if it isn't sold for that currency.
Money PriceOf(const CollectionItem& item, const std::string& pay) {
    const bool first = pay.empty();
    if (pay == "pieces" || (first && item.shopCurrency == ShopCurrency::Pieces))
        return {.pieces = item.PriceIn(ShopCurrency::Pieces)};
    if (pay == "billets" || first) return {.billets = item.PriceIn(ShopCurrency::Billets)};
    // An unknown currency ends here with an amount of 0, which Buy refuses.
    return {};
}

const CollectionItem& Offered(Caller& caller, const std::string& id) {
    const CollectionItem* item = CollectionCatalog::Find(id);
    if (!item || !item->ForSale()) throw Refusal{"not_for_sale"};
    // Only items that stack can be bought again.
    if (!item->stacks && Collections::Of(caller, caller.account).Has(id)) throw Refusal{"owned"};
    return *item;
}

WalletState Buy(Caller& caller, const BuyRequest& request) {
    const std::string parameters = request.id + " " + request.pay;
    const bool repeatable = !request.request_id.empty();
    const bool bought =
        repeatable && PaidRequests::Find<Nothing>(caller, "purchase", request.request_id, parameters).has_value();
    // A repeat must skip Offered too: the item now belongs to the player, and would be refused as
    // "owned".
    if (!bought) {
        const Money price = PriceOf(Offered(caller, request.id), request.pay);
        // If the phone expects 100 and the price is now 120, nothing is bought and the answer
        // carries 120. A request without a price accepts the current one.
        if (request.price.value_or(price.Amount()) != price.Amount())
            return Wallets::PriceChanged(caller, caller.account, price.Amount());
        if (price.Amount() == 0) throw Refusal{"bad_request"};
        Wallets::Pay(caller, caller.account, price, "shop", request.id);
        Collections::Give(caller, caller.account, {request.id, 1}, "shop", request.id);
        if (repeatable) PaidRequests::Save(caller, "purchase", request.request_id, parameters, "{}");
    }
    return Wallets::Describe(caller, caller.account);
}

ShopPrices ReadPrices(Caller&, const Nothing&) {
    ShopPrices reply{.ok = true};
    for (const auto& item : CollectionCatalog::Items()) {
        if (item->ForSale())
            reply.prices.push_back(
                {item->id, item->PriceIn(ShopCurrency::Pieces), item->PriceIn(ShopCurrency::Billets)});
    }
    return reply;
}

}  // namespace

void AddShop(Procedures& procedures) {
    procedures.Add("shop_prices", &ReadPrices);
    procedures.Add("shop_buy", &Buy);
}

}  // namespace Vorlane
