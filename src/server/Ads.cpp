/*
 * Issues tickets for rewarded videos and turns verified ones into credits in the wallet. A phone
 * gets a ticket from Begin, then reads or closes it, and each of these answers goes through
 * Answer, which reads ticket and counters afresh. Credits come only from VerifyAd, which works
 * without a caller and finds the account through the ticket. The daily limit is checked at both
 * ends, because only verified tickets count towards it.
 */
#include "server/Ads.h"

#include "protocol/Ads.h"
#include "server/PaidRequests.h"
#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

// In seconds, like the times in ad_tickets.
constexpr int64_t TicketLife = 10 * 60;

/// Counts tickets issued on that game day, and on the next one in case the clock was set back.
int CountVerified(Work& work, const std::string& account, const std::string& placement, int64_t day) {
    // The day is that of issue, not of verification. For day 10 the range runs from the start of
    // day 10 up to, but not including, the start of day 12. A count always yields a row, so the
    // result can be used unchecked.
    return *work.store.Value<int>(
        "SELECT count(*) FROM ad_tickets WHERE account = ? AND issued >= ? AND issued < ? AND placement = ? "
        "AND status = 'verified'",
        account, GameDay::Start(day), GameDay::Start(day + 2), placement);
}

// Any placement but "wheel" gets the card limit; Begin lets only "wheel" and "cards" into the
// table.
int DailyLimit(const AdConfig& ads, const std::string& placement) {
    return placement == "wheel" ? ads.daily_limit : ads.card_daily_limit;
}

// Needs the wallet that CreateAccount inserts with each account.
AdStatus Describe(Caller& caller) {
    const AdConfig& ads = caller.settings.ads;
    const auto credits =
        caller.store.Row<int, int>("SELECT wheel_credits, card_credits FROM wallets WHERE account = ?", caller.account)
            .value();
    return {.verified_today = CountVerified(caller, caller.account, "wheel", caller.Today()),
            .daily_limit = ads.daily_limit,
            .ads_per_credit = ads.ads_per_credit,
            .wheel_credits = std::get<0>(credits),
            .cards_verified_today = CountVerified(caller, caller.account, "cards", caller.Today()),
            .card_daily_limit = ads.card_daily_limit,
            .card_credits = std::get<1>(credits)};
}

// Somebody else's ticket looks like an unknown one, because the query asks for the account too.
std::optional<AdTicket> FindTicket(Caller& caller, const std::string& id) {
    const auto row = caller.store.Row<std::string, std::string, std::string, std::string, int64_t, int64_t>(
        "SELECT platform, placement, unit, status, issued, expires FROM ad_tickets WHERE id = ? AND account = ?", id,
        caller.account);
    if (!row) return {};
    const auto& [platform, placement, unit, status, issued, expires] = *row;
    // Expiry is worked out on reading and never stored. A ticket issued at 1000 expires at 1600:
    // it is still open at 1599 and expired at 1600, just when VerifyAd stops accepting it. A
    // verified ticket stays verified.
    const bool expired = status != "verified" && expires <= caller.now;
    return AdTicket{id, caller.account, platform, placement, unit, expired ? "expired" : status, issued, expires};
}

AdReply Answer(Caller& caller, const std::string& ticketId) {
    auto ticket = FindTicket(caller, ticketId);
    if (!ticket) throw Refusal{"bad_request"};
    return {.ok = true, .status = Describe(caller), .ticket = std::move(ticket)};
}

AdReply ReadConfig(Caller& caller, const Nothing&) {
    return {.ok = true, .config = caller.settings.ads, .status = Describe(caller)};
}

AdReply Begin(Caller& caller, const AdRequest& request) {
    const AdConfig& ads = caller.settings.ads;
    if (!ads.ads_enabled || !ads.approved) throw Refusal{"disabled"};
    const bool android = request.platform == "android";
    if (!android && request.platform != "ios") throw Refusal{"bad_request"};
    if (request.placement != "wheel" && request.placement != "cards") throw Refusal{"bad_request"};
    if (request.app_id != (android ? ads.android_app_id : ads.ios_app_id)) throw Refusal{"bad_request"};

    const std::string parameters = request.placement + " " + request.platform;
    // Comes before the limit, so that a repeated request gets its earlier ticket even if the limit
    // has been reached since. Find and Save must be given the same kind and parameters.
    if (auto earlier = PaidRequests::Find<std::string>(caller, "ad", request.request_id, parameters))
        return Answer(caller, *earlier);
    if (CountVerified(caller, caller.account, request.placement, caller.Today()) >= DailyLimit(ads, request.placement))
        throw Refusal{"daily_limit"};
    const std::string id = caller.random.Hex(32);
    // The values follow the column order of the table. The ad unit comes from the settings, not
    // from the request.
    caller.store.Run("INSERT INTO ad_tickets VALUES (?, ?, ?, ?, ?, 'open', ?, ?)", id, caller.account,
                     request.platform, request.placement, android ? ads.android_rewarded_id : ads.ios_rewarded_id,
                     caller.now, caller.now + TicketLife);
    PaidRequests::Save(caller, "ad", request.request_id, parameters, ToJson(id));
    return Answer(caller, id);
}

AdReply ReadTicket(Caller& caller, const AdTicketCall& call) {
    return Answer(caller, call.ticket_id);
}

// Closes only open tickets, so a verified one keeps its status and a repeated call does no harm. A
// closed ticket can still be verified until it expires, in case the confirmation arrives after the
// phone has closed it.
AdReply CloseTicket(Caller& caller, const AdTicketCall& call) {
    caller.store.Run("UPDATE ad_tickets SET status = 'closed' WHERE id = ? AND account = ? AND status = 'open'",
                     call.ticket_id, caller.account);
    return Answer(caller, call.ticket_id);
}

}  // namespace

void AddAds(Procedures& procedures) {
    procedures.Add("monetization_config", &ReadConfig);
    procedures.Add("ads_begin", &Begin);
    procedures.Add("ads_status", &ReadTicket);
    procedures.Add("ads_close", &CloseTicket);
}

bool VerifyAd(Work& work, const std::string& ticketId) {
    // Leaving out verified tickets makes a repeated confirmation return false instead of paying
    // twice.
    const auto row = work.store.Row<std::string, std::string, int64_t>(
        "SELECT account, placement, issued FROM ad_tickets WHERE id = ? AND status <> 'verified' AND expires > ?",
        ticketId, work.now);
    if (!row) return false;
    const auto& [account, placement, issued] = *row;
    // Several open tickets may all have passed the limit when they were issued: check again.
    if (CountVerified(work, account, placement, GameDay::Of(issued)) >= DailyLimit(work.settings.ads, placement))
        return false;
    // The mark and the credit belong together: without the mark a ticket could pay again, and
    // without the credit it would be used up for nothing.
    work.store.Run("UPDATE ad_tickets SET status = 'verified' WHERE id = ?", ticketId);
    work.store.Run(placement == "wheel" ? "UPDATE wallets SET wheel_credits = wheel_credits + 1 WHERE account = ?"
                                        : "UPDATE wallets SET card_credits = card_credits + 1 WHERE account = ?",
                   account);
    return true;
}

}  // namespace Vorlane
