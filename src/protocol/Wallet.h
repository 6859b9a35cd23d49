#pragma once
// Money, card draws and purchases. All three calls answer with the whole wallet.

#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"
#include "protocol/Rewards.h"

namespace Vorlane {

/// The price of one card in each currency.
struct DrawPrices {
    int pieces = 1000, billets = 100, jetons = 10;

    VORLANE_RECORD(pieces, billets, jetons)
};

/// In percent.
struct DrawOdds {
    float common = 0, rare = 0, epic = 0, legendary = 0;

    VORLANE_RECORD(common, rare, epic, legendary)
};

struct DrawPoolItem {
    std::string id;
    std::string rarity;
    float percent = 0;

    VORLANE_RECORD(id, rarity, percent)
};

struct DrawRules {
    int pity_count = 0;  // cards since the last legendary
    int pity_limit = 0;
    int batch_size = 0;
    bool rare_guarantee = false;
    bool enabled = false;

    VORLANE_RECORD(pity_count, pity_limit, batch_size, rare_guarantee, enabled)
};

struct DrawnCard {
    std::string id;
    std::string rarity;
    bool card = false;  // new to the collection; a duplicate becomes what follows
    int gained_xp = 0;
    int tokens = 0;
    std::vector<ItemCount> items;

    VORLANE_RECORD(id, rarity, card, gained_xp, tokens, items)
};

/// The answer of "wallet_read", "wallet_draw" and "shop_buy".
struct WalletState {
    bool ok = false;
    std::string error;
    int pieces = 0, billets = 0, jetons = 0;
    std::optional<DrawPrices> prices;
    std::optional<DrawOdds> draw_odds;
    std::optional<std::vector<DrawPoolItem>> draw_pool;
    int pieces_today = 0, pieces_per_day = 0;
    std::optional<DrawnCard> draw;
    std::optional<std::vector<DrawnCard>> draws;
    std::optional<DrawRules> draw_rules;
    std::optional<int> price;  // the right one, after "price_changed"

    VORLANE_RECORD(ok, error, pieces, billets, jetons, prices, draw_odds, draw_pool, pieces_today, pieces_per_day, draw,
                   draws, draw_rules, price)
};

/// "wallet_draw": `pay` is "pieces", "billets", "jetons" or "ads". A repeated request id returns the same cards.
struct DrawRequest {
    std::string pay;
    int count = 0;
    std::string request_id;
    std::optional<int> price;  // of all cards, as shown to the player; refused if it has changed

    VORLANE_RECORD(pay, count, request_id, price)
};

/// "shop_buy": without `pay`, the item's first price.
struct BuyRequest {
    std::string id;
    std::string pay;
    std::string request_id;
    std::optional<int> price;  // as shown to the player; refused if it has changed

    VORLANE_RECORD(id, pay, request_id, price)
};

}  // namespace Vorlane
