/*
 * Holds the balances, draw rules and prices that the server last sent, and makes the player's
 * payments. Draw and Buy check what can be checked on the phone, compare with an unanswered
 * earlier request and then ask through a PaidCall. An accepted answer passes through FillMissing
 * into the stored wallet, and what was bought goes to the CollectionService. After a refusal,
 * wallet and collection are read again, because the phone's picture may be out of date.
 */
#include "player/Wallet.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "backend/Backend.h"
#include "engine/SleeplessClock.h"
#include "player/CardVideos.h"
#include "player/CodeTexts.h"
#include "player/CollectionService.h"
#include "player/NoticeService.h"
#include "player/PaidCall.h"
#include "protocol/ShopPrices.h"

namespace Vorlane {
namespace {

const Outcome PriceChanged = Outcome::Refusal("price_changed");

// In the order of the enum Pay: CodeOf uses the enum's value as index, and PayOf turns a position
// back into a value.
constexpr std::array<std::string_view, 4> Codes{"pieces", "billets", "jetons", "ads"};

bool IsPossible(Pay pay, int count) {
    return count == 1 || (count == Wallet::BatchSize && pay != Pay::Ads);
}

PaidCall<DrawRequest> Drawing() {
    return {"wallet_draw", "wallet.draw.pending."};
}
PaidCall<BuyRequest> Buying() {
    return {"shop_buy", "wallet.buy.pending."};
}

// The odds are percentages that must add up to 100, with a small tolerance for float rounding. 70,
// 20, 8 and 2 pass; 70, 20, 8 and 1 miss by 1 and fail. A NaN fails the range test.
bool AreValid(const DrawOdds& odds) {
    const float all[] = {odds.common, odds.rare, odds.epic, odds.legendary};
    const bool possible = std::ranges::all_of(all, [](float odd) { return odd >= 0 && odd <= 100; });
    return possible && std::abs(all[0] + all[1] + all[2] + all[3] - 100) < 0.01f;
}

// Draw hands this to Ask as the test of an answer, and later takes the cards out of a good reply
// without looking again whether they are there.
bool HasAllCards(const WalletState& answer, int count) {
    return answer.draws && int(answer.draws->size()) == count &&
           std::ranges::none_of(*answer.draws, [](const DrawnCard& card) { return card.id.empty(); });
}

}  // namespace

Wallet::Wallet() {
    The<NoticeService>().Arrived.Add(this, [this](const Notice& notice) {
        if (notice.code == int(NoticeCode::TournamentEnded)) ReadAgain();  // its prize is paid out already
    });
}

std::string Wallet::CodeOf(Pay pay) {
    return std::string(Codes[size_t(pay)]);
}

Pay Wallet::PayOf(std::string_view code) {
    const auto known = std::ranges::find(Codes, code);
    return known == Codes.end() ? Pay::Pieces : Pay(known - Codes.begin());
}

int Wallet::BalanceOf(Pay pay) const {
    // The last entry is for Ads, whose credits come from CardVideos and not from the wallet.
    const int balances[] = {Current().pieces, Current().billets, Current().jetons, 0};
    return balances[size_t(pay)];
}

int Wallet::PriceOf(Pay pay) const {
    const DrawPrices prices = Current().prices.value_or(DrawPrices());
    const int each[] = {prices.pieces, prices.billets, prices.jetons, 0};
    return each[size_t(pay)];
}

// A price from the server comes first, even if it is 0. Once the whole list has been read, an item
// missing from it isn't sold. Before that, the catalogue's price counts, except where Buy has
// already stored a corrected one.
int Wallet::PriceOf(const CollectionItem& item, Pay pay) const {
    if (const auto sent = shopPrices.find({item.id, pay}); sent != shopPrices.end()) return sent->second;
    if (allShopPricesRead) return 0;
    return item.PriceIn(pay == Pay::Billets ? ShopCurrency::Billets : ShopCurrency::Pieces);
}

// An item sold for neither currency also ends at Billets, where its price is 0, so Sells returns
// false.
Pay Wallet::FirstPayFor(const CollectionItem& item) const {
    return PriceOf(item, Pay::Pieces) > 0 ? Pay::Pieces : Pay::Billets;
}

int Wallet::PiecesPerDay() const {
    return Current().pieces_per_day > 0 ? Current().pieces_per_day : 600;
}

Task<> Wallet::ReadShopPrices() {
    const auto reply = co_await Backend::Call<ShopPrices>("shop_prices");
    // When the call fails, the earlier prices stay. They are cleared only with a new list in hand,
    // so that items which left the shop disappear.
    if (!reply) co_return;
    shopPrices.clear();
    for (const ShopPrice& price : reply.value.prices) {
        shopPrices[{price.id, Pay::Pieces}] = price.pieces;
        shopPrices[{price.id, Pay::Billets}] = price.billets;
    }
    allShopPricesRead = true;
    Changed();
}

Task<Reply<WalletState>> Wallet::Read() {
    auto reply = co_await Backend::Call<WalletState>("wallet_read");
    if (reply) reply.value = FillMissing(std::move(reply.value));
    co_return reply;
}

// Must run before Put, while Current() still holds the old state from which the gaps are filled.
// It also restarts the age that RefreshIfOlderThan measures.
WalletState Wallet::FillMissing(WalletState answer) {
    readAt = SleeplessClock::Now();
    if (!answer.prices) answer.prices = Current().prices;
    if (answer.pieces_per_day <= 0) answer.pieces_per_day = PiecesPerDay();
    return answer;
}

// The marks of the refusal are removed first, so that the stored wallet looks like one from a
// normal read.
void Wallet::ApplyNewPrices(WalletState answer) {
    answer.ok = true;
    answer.error.clear();
    answer.price.reset();
    Put(FillMissing(std::move(answer)));
}

// Loaded isn't enough here: a wallet with unsuitable draw rules is asked for again on each call.
// Success therefore means that the read worked, not that DrawRulesReady is now true.
Task<Outcome> Wallet::EnsureLoaded() {
    if (DrawRulesReady()) co_return Outcome();
    co_return co_await Refresh();
}

Task<Outcome> Wallet::RefreshIfOlderThan(double seconds) {
    if (Loaded() && SleeplessClock::Now() - readAt < seconds) co_return Outcome();
    co_return co_await Refresh();
}

bool Wallet::DrawRulesReady() const {
    const WalletState& state = Current();
    if (!Loaded() || !state.draw_rules || !state.draw_odds || !state.draw_pool) return false;
    const DrawRules& rules = *state.draw_rules;
    return rules.enabled && rules.pity_limit == 50 && rules.batch_size == BatchSize && rules.rare_guarantee &&
           AreValid(*state.draw_odds) && !state.draw_pool->empty();
}

bool Wallet::CanDraw(Pay pay, int count) const {
    if (!IsPossible(pay, count) || !DrawRulesReady()) return false;
    if (pay == Pay::Ads) return The<CardVideos>().Offered().value_or(CardVideos::Offer()).credits > 0;
    const int price = PriceOf(pay);
    // The price is tested first, which rules out a division by zero, and dividing avoids the
    // overflow that price times count could cause. With 950 coins and a price of 100, 950 / 100
    // gives 9: enough for one card, not for ten.
    return price >= 1 && BalanceOf(pay) / price >= count;
}

std::optional<Wallet::PendingDraw> Wallet::Pending() const {
    const auto request = Drawing().Unanswered();
    if (!request) return {};
    const Pay pay = PayOf(request->pay);
    // PayOf reads an unknown code as Pieces, so the code is converted back and compared. A stored
    // "gold" would become "pieces", differ, and not count as a pending draw.
    if (CodeOf(pay) != request->pay || !IsPossible(pay, request->count)) return {};
    return PendingDraw{pay, request->count};
}

Task<Reply<std::vector<DrawnCard>>> Wallet::Draw(Pay pay, int count) {
    if (!IsPossible(pay, count)) co_return Outcome::Refusal("bad_request");
    if (!DrawRulesReady()) co_return Outcome::Refusal("draw_rules_unavailable");
    const auto pending = Pending();
    // The same draw may go on, since that is how it gets its answer. If ten cards for billets are
    // pending, one card for billets is refused.
    if (pending && *pending != PendingDraw{pay, count}) co_return Outcome::Refusal("draw_pending");
    DrawRequest request{.pay = CodeOf(pay), .count = count};
    // The total by the prices known here: ten cards at 100 make 1000. Ads have no price to send.
    if (pay != Pay::Ads) request.price = PriceOf(pay) * count;
    auto reply =
        co_await Drawing().Ask<WalletState>(request, [count](auto& answer) { return HasAllCards(answer, count); });
    if (reply.outcome == PriceChanged) ApplyNewPrices(std::move(reply.value));
    // Another phone may have spent the money, or only the collection shows now whether an earlier try brought cards.
    if (reply.outcome.end == Outcome::Refused) ReadWalletAndCollection();
    if (!reply) co_return reply.outcome;
    // The cards are taken out before the answer is stored, so the wallet doesn't keep them as part
    // of its state.
    auto cards = std::move(*reply->draws);
    reply->draws.reset();
    Put(FillMissing(std::move(*reply)));
    // OfferVideos sets this callback; as long as it is unset, there is nothing to call.
    if (pay == Pay::Ads && The<CardVideos>().readCredits) The<CardVideos>().readCredits();
    std::vector<std::string> ids;
    for (const DrawnCard& card : cards) ids.push_back(card.id);
    The<CollectionService>().AddReceived(ids);
    co_return cards;
}

Task<Outcome> Wallet::Buy(std::string id, std::optional<Pay> pay) {
    // Jetons and Ads don't buy anything in the shop. They are treated like no choice, and the
    // request then carries an empty code.
    const bool chosen = pay == Pay::Pieces || pay == Pay::Billets;
    BuyRequest request{.id = std::move(id), .pay = chosen ? CodeOf(*pay) : ""};
    const CollectionItem* item = CollectionCatalog::Find(request.id);
    // Without a choice, this is the currency whose price the player is assumed to have seen. It
    // decides the price sent and where a corrected price is stored, but isn't sent itself. For an
    // item outside the catalogue no price is set.
    const Pay currency = chosen ? *pay : item ? FirstPayFor(*item) : Pay::Pieces;
    if (item) request.price = PriceOf(*item, currency);
    const auto earlier = Buying().Unanswered();
    if (earlier && (earlier->id != request.id || earlier->pay != request.pay)) {
        // Another purchase is still unanswered: wallet and collection show whether it was made.
        co_await The<ServerLink>().CheckNow();  // an outage may be over
        // If either read fails, the new purchase isn't sent, because the fate of the earlier one
        // is still unknown.
        if (const Outcome read = co_await ReadWalletAndCollection(); !read) co_return read;
    }
    auto reply = co_await Buying().Ask<WalletState>(request);
    if (reply) Put(FillMissing(std::move(*reply)));
    if (reply.outcome == PriceChanged) {
        // Has to be read before ApplyNewPrices, which takes the value and clears its price. A
        // missing price counts as 0.
        const int price = reply->price.value_or(0);
        shopPrices[{request.id, currency}] = price;
        ApplyNewPrices(std::move(reply.value));
        if (price == 0) co_await ReadShopPrices();  // now sold for the other currency only
    }
    if (reply.outcome == Outcome::Refusal("not_for_sale")) co_await ReadShopPrices();
    if (reply.outcome.end == Outcome::Refused) ReadWalletAndCollection();  // another phone may have bought something
    // "owned": an earlier purchase worked, but its answer was lost.
    if (reply || reply.outcome == Outcome::Refusal("owned")) The<CollectionService>().AddReceived({request.id});
    co_return reply.outcome;
}

Task<Outcome> Wallet::ReadWalletAndCollection() {
    const auto collection = The<CollectionService>().ReadAgain();
    const Outcome walletRead = co_await ReadAgain();
    const Outcome collectionRead = co_await collection;
    // Both reads must succeed; if both fail, the wallet's failure is the one reported.
    co_return walletRead ? collectionRead : walletRead;
}

void Wallet::SetAfterMatch(int pieces, int billets) {
    Edit([=](WalletState& mine) {
        mine.pieces = std::max(0, pieces);
        mine.billets = std::max(0, billets);
    });
}

std::string Wallet::Explain(const Outcome& outcome) {
    // "draw_pending" and "draw_rules_unavailable" come from Draw itself, before anything is sent.
    static constexpr CodeText Refusals[] = {
        {"owned", "Shop_Owned", "Tu le possèdes déjà."},
        {"retry", "Draw_RetrySave", "Sauvegarde occupée. Reprends le même tirage ; aucun double débit."},
        {"not_enough", "Wallet_NotEnough", "Solde insuffisant."},
        {"daily_limit", "Wallet_DailyLimit", "Plus de tirage en billets aujourd'hui. Reviens demain !"},
        {"draw_pending", "Draw_Pending", "Un tirage attend sa réponse. Reprends-le avant d’en lancer un autre."},
        {"price_changed", "Shop_PriceChanged", "Le prix a changé. Vérifie-le avant de confirmer."},
        {"not_for_sale", "Shop_NotForSale", "Cet objet n'est plus en vente."},
        {"no_ad_credits", "Draw_AdNotVerified", "Le serveur n’a pas encore validé de publicité pour ce tirage."},
        {"draw_rules_unavailable", "Draw_RulesUnavailable",
         "Les chances du tirage sont indisponibles. Réessaie après reconnexion."},
        {"", "Wallet_Error", "Impossible pour le moment. Réessaie dans un instant."}};
    return ExplainOutcome(outcome, Refusals);
}

}  // namespace Vorlane
