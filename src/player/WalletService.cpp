/*
 * Holds the wallet that the server last sent and pays for draws and purchases with it. A new draw
 * is written to the Preferences before it is sent, and the note goes away only with a full set of
 * cards or a final refusal. Until then, Draw accepts only the same payment and count and sends the
 * noted request with its old id. Successful answers pass through Complete, which fills their gaps
 * from the present state, before Put stores them.
 */
#include "player/WalletService.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "backend/Backend.h"
#include "base/Hash.h"
#include "base/Texts.h"
#include "engine/Preferences.h"
#include "engine/Time.h"
#include "player/CollectionService.h"

namespace Vorlane {
namespace {

// In the order of the enum Pay, because positions and enum values are converted into each other.
constexpr std::array<const char*, 4> Codes{"pieces", "billets", "jetons", "ads"};

const char* CodeOf(Pay pay) {
    return Codes[size_t(pay)];
}

bool Countable(int count, Pay pay) {
    return count == 1 || (count == 10 && pay != Pay::Ads);
}

// Each odd must be a percentage and their sum 100, give or take float rounding: 60, 30, 8 and 2
// pass, 60, 30, 8 and 3 don't.
bool Valid(const DrawOdds& odds) {
    const float all[] = {odds.common, odds.rare, odds.epic, odds.legendary};
    const bool shares = std::ranges::all_of(all, [](float odd) { return odd >= 0 && odd <= 100; });
    return shares && std::abs(odds.common + odds.rare + odds.epic + odds.legendary - 100) < 0.01f;
}

// 32 hex digits without dashes; a GUID written with dashes has 36 characters and is rejected.
bool IsRequestId(const std::string& id) {
    return id.size() == 32 && id.find_first_not_of("0123456789abcdefABCDEF") == id.npos;
}

}  // namespace

Task<Reply<WalletState>> WalletService::Read() {
    co_return Complete(co_await Backend::Call<WalletState>("wallet_read"));
}

// A failed reply passes through untouched and doesn't count as a fresh read. A good one must come
// here before Put, as Current() has to be the old state still.
Reply<WalletState> WalletService::Complete(Reply<WalletState> reply) {
    if (!reply) return reply;
    if (!reply->prices) reply->prices = Current().prices;
    if (reply->pieces_per_day <= 0) reply->pieces_per_day = Current().pieces_per_day;
    readAt = Time::SinceStart();
    return reply;
}

Task<Outcome> WalletService::EnsureLoaded() {
    if (DrawRulesReady()) co_return Outcome();
    co_return co_await Refresh();
}

Task<Outcome> WalletService::RefreshIfOlderThan(double seconds) {
    // After Forgotten, readAt lies so far in the past that any ordinary limit is exceeded and the
    // wallet is read again.
    if (Loaded() && Time::SinceStart() - readAt < seconds) co_return Outcome();
    co_return co_await Refresh();
}

// Ads has no case of its own and would give the coins, so CanDraw deals with ads before it asks
// for a balance or price.
int WalletService::BalanceOf(Pay pay) const {
    return pay == Pay::Jetons ? Current().jetons : pay == Pay::Billets ? Current().billets : Current().pieces;
}

int WalletService::PriceOf(Pay pay) const {
    const DrawPrices prices = Current().prices.value_or(DrawPrices());
    return pay == Pay::Jetons ? prices.jetons : pay == Pay::Billets ? prices.billets : prices.pieces;
}

int WalletService::PiecesPerDay() const {
    return Current().pieces_per_day > 0 ? Current().pieces_per_day : 600;
}

bool WalletService::DrawRulesReady() const {
    const WalletState& mine = Current();
    if (!Loaded() || !mine.draw_rules || !mine.draw_odds || !mine.draw_pool) return false;
    const DrawRules& rules = *mine.draw_rules;
    return rules.enabled && rules.pity_limit == 50 && rules.batch_size == 10 && rules.rare_guarantee &&
           Valid(*mine.draw_odds) && !mine.draw_pool->empty();
}

bool WalletService::CanDraw(Pay pay, int count) const {
    if (!Countable(count, pay) || !DrawRulesReady()) return false;
    if (pay == Pay::Ads) return CardCredits && CardCredits() > 0;
    // Multiplied in 64 bits: ten cards at 300,000,000 make 3,000,000,000, more than a 32-bit int
    // holds.
    return PriceOf(pay) >= 1 && BalanceOf(pay) >= int64_t(count) * PriceOf(pay);
}

// --- draws ---

std::string WalletService::PendingKey() const {
    const std::string& user = The<BackendSession>().UserId();
    // Each account has its own note, so one player's pending draw isn't taken up by another on the
    // same phone.
    return "wallet.draw.pending." + (user.empty() ? "offline" : user);
}

std::optional<DrawRequest> WalletService::PendingDraw() const {
    const std::string noted = Preferences::Text(PendingKey());
    auto request = noted.empty() ? std::nullopt : FromJson<DrawRequest>(noted);
    // Unknown codes have to be dropped before PayOf, which would read them as Pieces.
    if (!request || std::ranges::find(Codes, request->pay) == Codes.end()) return {};
    return Countable(request->count, PayOf(*request)) && IsRequestId(request->request_id) ? request : std::nullopt;
}

Pay WalletService::PayOf(const DrawRequest& request) {
    const auto code = std::ranges::find(Codes, request.pay);
    return code == Codes.end() ? Pay::Pieces : Pay(code - Codes.begin());
}

// Flushed before it returns, so the request and its id are on the phone before the call to the
// server begins. Without that, a crash in between could lose the id needed to ask for the same
// draw again.
DrawRequest WalletService::NoteDraw(Pay pay, int count) {
    const DrawRequest request{.pay = CodeOf(pay), .count = count, .request_id = NewGuid()};
    Preferences::Set(PendingKey(), ToJson(request));
    Preferences::Flush();
    return request;
}

void WalletService::ForgetDraw() {
    Preferences::Remove(PendingKey());
    Preferences::Flush();
}

Task<Reply<std::vector<DrawnCard>>> WalletService::Draw(Pay pay, int count) {
    if (!Countable(count, pay)) co_return Outcome::Refusal("bad_request");
    if (!DrawRulesReady()) co_return Outcome::Refusal("draw_rules_unavailable");
    // Comes before NoteDraw, so that a draw without a login leaves no note behind.
    if (!The<BackendSession>().IsLoggedIn()) co_return Outcome{Outcome::Offline, {}};
    const auto pending = PendingDraw();
    if (pending && (pending->pay != CodeOf(pay) || pending->count != count)) co_return Outcome::Refusal("draw_pending");

    auto reply =
        Complete(co_await Backend::Call<WalletState>("wallet_draw", pending ? *pending : NoteDraw(pay, count)));
    const std::string& refusal = reply.outcome.code;
    // A refusal such as "not_enough" settles the draw, and its note can go. After "error", "retry"
    // or a lost connection the draw may still be open, so the note stays for the next try.
    if (reply.outcome.end == Outcome::Refused && refusal != "error" && refusal != "retry") ForgetDraw();
    if (!reply) co_return reply.outcome;
    // Half an answer is none: the same draw is asked again later.
    if (!reply->draws || int(reply->draws->size()) != count) co_return Outcome::Refusal("error");
    ForgetDraw();
    // Copied first, because Put takes over the reply.
    std::vector<DrawnCard> cards = *reply->draws;
    Put(std::move(*reply));
    // Lets whoever counts the video credits ask for them anew; unset, it is skipped.
    if (pay == Pay::Ads && CreditSpent) CreditSpent();
    The<CollectionService>().Refresh();
    co_return cards;
}

Task<Outcome> WalletService::Buy(std::string item, std::optional<Pay> pay) {
    // Only coins and tickets are passed on as a choice; Jetons and Ads are sent as an empty code,
    // like no choice.
    const bool named = pay == Pay::Pieces || pay == Pay::Billets;
    const BuyRequest request{.id = std::move(item), .pay = named ? CodeOf(*pay) : "", .request_id = NewGuid()};
    auto reply = Complete(co_await Backend::Call<WalletState>("shop_buy", request));
    if (!reply) co_return reply.outcome;
    Put(std::move(*reply));
    // Buy waits for the collection, whereas Draw only starts its refresh. The result isn't looked
    // at: the purchase has succeeded even if this read fails.
    co_await The<CollectionService>().Refresh();
    co_return Outcome();
}

void WalletService::SetAfterMatch(int pieces, int billets) {
    Edit([&](WalletState& mine) { mine.pieces = std::max(0, pieces), mine.billets = std::max(0, billets); });
}

std::string WalletService::Explain(const Outcome& outcome) {
    // Success and an answer for an account that is no longer current leave nothing to tell the
    // player.
    if (outcome || outcome.end == Outcome::Stale) return "";
    if (outcome.end == Outcome::Offline)
        return Texts::Get("Ranked_Offline", "Serveur injoignable. Vérifie ta connexion.");
    const struct {
        const char *code, *key, *french;
    } words[] = {
        {"owned", "Shop_Owned", "Tu le possèdes déjà."},
        {"retry", "Draw_RetrySave", "Sauvegarde occupée. Reprends le même tirage ; aucun double débit."},
        {"not_enough", "Wallet_NotEnough", "Solde insuffisant."},
        {"daily_limit", "Wallet_DailyLimit", "Plus de tirage en billets aujourd'hui. Reviens demain !"},
        {"draw_pending", "Draw_Pending", "Un tirage attend sa réponse. Reprends-le avant d’en lancer un autre."},
        {"not_for_sale", "Shop_NotForSale", "Cet objet n'est plus en vente."},
        {"no_ad_credits", "Draw_AdNotVerified", "Le serveur n’a pas encore validé de publicité pour ce tirage."},
        {"draw_rules_unavailable", "Draw_RulesUnavailable",
         "Les chances du tirage sont indisponibles. Réessaie après reconnexion."},
    };
    // Codes without an entry, such as "bad_request" or "error", end at the general text below.
    for (const auto& [code, key, french] : words)
        if (outcome.code == code) return Texts::Get(key, french);
    return Texts::Get("Wallet_Error", "Impossible pour le moment. Réessaie dans un instant.");
}

}  // namespace Vorlane
