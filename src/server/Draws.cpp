/*
 * Serves the calls that read a wallet and draw cards from the pool. A draw is checked, paid for,
 * picked card by card and given to the player, and the cards are saved under the request's id, so
 * that a repeated request gets the same cards without paying again. The count since the last
 * legendary card lives in the wallet: it's read before the first card and written after the last.
 */
#include <algorithm>
#include <cmath>

#include "server/Collections.h"
#include "server/DrawPool.h"
#include "server/PaidRequests.h"
#include "server/Procedures.h"
#include "server/Topics.h"
#include "server/Wallets.h"

namespace Vorlane {
namespace {

/// Picks random cards by the odds, with two guarantees: the 50th card since the last legendary one is legendary, and of
/// ten cards drawn together, at least one is rare or better.
class CardPicker {
public:
    /// `pity`: how many cards the player has drawn since the last legendary one.
    CardPicker(Work& work, int pity) : work(work), pity(pity) {}

    const PlayerCard& Pick(bool lastOfTen) {
        // With batches of ten, the tenth card can't be common when the nine before it were.
        const auto rarity = NextRarity(lastOfTen && commons == work.settings.draws.batch_size - 1);
        commons += rarity == CollectionRarity::Common;
        pity = rarity == CollectionRarity::Legendary ? 0 : pity + 1;
        const auto cards = DrawPool::Of(rarity);
        // A rarity that can come up needs a card in the pool, as one is picked from its list.
        return *cards[size_t(work.random.Below(int(cards.size())))];
    }
    int Pity() const { return pity; }

private:
    CollectionRarity NextRarity(bool betterThanCommon) {
        // With a limit of 50, a pity of 49 makes this card, the 50th, legendary without a random
        // number.
        if (pity + 1 >= work.settings.draws.pity_limit) return CollectionRarity::Legendary;
        const DrawOdds& odds = work.settings.draws.odds;
        // Odds of 60, 30, 8 and 2 become shares of 600000, 300000, 80000 and 20000. A draw of
        // 650000 passes the common share, and the 50000 left fall into the rare one. Without the
        // common share the others keep their proportions: rare then has 300000 of 400000.
        const int shares[] = {betterThanCommon ? 0 : Share(odds.common), Share(odds.rare), Share(odds.epic),
                              Share(odds.legendary)};
        int draw = work.random.Below(shares[0] + shares[1] + shares[2] + shares[3]);
        for (int rarity = 0; rarity < 3; ++rarity) {
            if (draw < shares[rarity]) return CollectionRarity(rarity);
            draw -= shares[rarity];
        }
        return CollectionRarity::Legendary;
    }
    static int Share(float percent) { return int(std::lround(percent * 10000)); }

    Work& work;
    int pity, commons = 0;
};

void PayWithAdCredit(Caller& caller) {
    // One statement both checks and takes the credit; no changed row means that there was none to
    // take.
    if (caller.store.Run("UPDATE wallets SET card_credits = card_credits - 1 WHERE account = ? AND card_credits > 0",
                         caller.account) == 0)
        throw Refusal{"no_ad_credits"};
}

/// Nothing for a draw that is paid with a watched ad.
Money PriceOf(const DrawPrices& one, const DrawRequest& request) {
    if (request.pay == "pieces") return {.pieces = one.pieces * request.count};
    if (request.pay == "billets") return {.billets = one.billets * request.count};
    if (request.pay == "jetons") return {.jetons = one.jetons * request.count};
    return {};
}

std::vector<DrawnCard> DrawCards(Caller& caller, const DrawRequest& request) {
    const int pity = caller.store.Value<int>("SELECT pity FROM wallets WHERE account = ?", caller.account).value();
    CardPicker picker(caller, pity);
    std::vector<DrawnCard> drawn;
    for (int i = 1; i <= request.count; ++i) {
        const PlayerCard& card = picker.Pick(i == caller.settings.draws.batch_size);
        const auto gain = Collections::Give(caller, caller.account, {card.id, 1}, "duplicate", request.request_id);
        drawn.push_back({.id = card.id,
                         .rarity = CollectionCatalog::CodeOf(card.rarity),
                         .card = gain.isNew,
                         .gained_xp = gain.xp,
                         .tokens = gain.tokens});
    }
    caller.store.Run("UPDATE wallets SET pity = ? WHERE account = ?", picker.Pity(), caller.account);
    return drawn;
}

bool IsValid(const ServerSettings& settings, const DrawRequest& request) {
    constexpr std::string_view payments[] = {"pieces", "billets", "jetons", "ads"};
    if (std::ranges::find(payments, request.pay) == std::end(payments)) return false;
    // A watched ad pays for one card, not for a batch.
    return request.count == 1 || (request.count == settings.draws.batch_size && request.pay != "ads");
}

WalletState Read(Caller& caller, const Nothing&) {
    return Wallets::Describe(caller, caller.account);
}

WalletState Draw(Caller& caller, const DrawRequest& request) {
    if (!IsValid(caller.settings, request)) throw Refusal{"bad_request"};
    const std::string parameters = request.pay + " " + std::to_string(request.count);
    auto drawn = PaidRequests::Find<std::vector<DrawnCard>>(caller, "draw", request.request_id, parameters);
    if (!drawn) {
        const Money price = PriceOf(caller.settings.draws.prices, request);
        // A phone that names an outdated price pays nothing and gets no cards; without a named
        // price there's no check.
        if (request.price.value_or(price.Amount()) != price.Amount())
            return Wallets::PriceChanged(caller, caller.account, price.Amount());
        if (request.pay == "ads")
            PayWithAdCredit(caller);
        else
            Wallets::Pay(caller, caller.account, price, "draw", request.request_id);
        drawn = DrawCards(caller, request);
        PaidRequests::Save(caller, "draw", request.request_id, parameters, ToJson(*drawn));
    }
    WalletState wallet = Wallets::Describe(caller, caller.account);
    // Copied before the next line moves the cards away.
    wallet.draw = drawn->at(0);
    wallet.draws = std::move(*drawn);
    return wallet;
}

}  // namespace

void AddDraws(Procedures& procedures) {
    procedures.Add("wallet_read", &Read);
    procedures.Add("wallet_draw", &Draw);
}

}  // namespace Vorlane
