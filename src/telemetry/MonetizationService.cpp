/*
 * Holds the server's configuration and the player's video status for a limited time and answers
 * from them whether a video may be offered. Refreshes share one request, and their result also
 * switches the statistics on or off. An account change clears everything and raises the revision,
 * which makes answers still under way worthless. Tickets are requested only with a fresh
 * configuration, and their replies update the status.
 */
#include "telemetry/MonetizationService.h"

#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "base/Calendar.h"
#include "base/Hash.h"
#include "engine/World.h"
#include "telemetry/GameAnalytics.h"
#include "telemetry/MonetizationPolicy.h"
#include "telemetry/RewardedAdsService.h"

namespace Vorlane {
namespace {

constexpr double ValidFor = 300, Margin = 60;  // seconds

// Lets two states be compared by their JSON; a missing record gives an empty text.
template <class T>
std::string Snapshot(const std::optional<T>& record) {
    return record ? ToJson(*record) : "";
}

}  // namespace

MonetizationService::MonetizationService() {
    The<BackendSession>().AccountChanged.Add(this, &MonetizationService::ForgetAccount);
}

std::string MonetizationService::Platform() const {
    return network ? network->Platform() : "editor";
}

std::string MonetizationService::Unit() const {
    return config ? MonetizationPolicy::UnitOf(*config, Platform()) : "";
}

// Network and configuration are tested first because the last call uses both. The answer can turn
// false just by time passing, without Changed being raised.
bool MonetizationService::Enabled() const {
    return network && config && Calendar::Now() < validUntil &&
           MonetizationPolicy::CanRequest(*config, Platform(), network->AppId());
}

// Cards have their own counter and limit; every other placement shares the general one.
bool MonetizationService::CanWatch(const std::string& placement) const {
    if (!Enabled() || !status) return false;
    return placement == "cards" ? status->cards_verified_today < status->card_daily_limit
                                : status->verified_today < status->daily_limit;
}

// --- the configuration ---

Task<bool> MonetizationService::Refresh() {
    // Callers that come during a request get the same task. The current revision goes along as a
    // stamp.
    if (!refreshing.Valid() || refreshing.Done()) refreshing = RefreshNow(revision);
    return refreshing;
}

// Applied at 1000, a configuration is valid until 1300 but counts as fresh only until 1240, so
// that it doesn't run out during the work that follows.
Task<bool> MonetizationService::EnsureFresh() {
    const bool fresh = config && status && Calendar::Now() < validUntil - Margin;
    return fresh ? FinishedTask(true) : Refresh();
}

Task<bool> MonetizationService::RefreshNow(int stamp) {
    const auto reply = co_await Backend::Call<AdReply>("monetization_config", Nothing(), RetryPolicy::ForAds());
    // The account changed during the call, so this answer belongs to the previous one.
    if (stamp != revision) co_return false;
    // No answer: keep the present state, so that queued events keep waiting.
    if (!reply && reply.outcome.end != Outcome::Refused) co_return false;
    const bool usable = reply && reply.value.config && reply.value.config->version > 0;
    // A refusal or an unusable configuration is applied as an empty reply, which turns off videos
    // and statistics.
    Apply(usable ? reply.value : AdReply());
    co_return usable;
}

void MonetizationService::Apply(const AdReply& reply) {
    // Both must be taken before the fields are overwritten. Changed is raised only for a real
    // difference, so regular refreshes stay silent.
    const bool before = Enabled();
    const std::string known = Snapshot(config) + Snapshot(status);
    config = reply.config;
    status = reply.status;
    validUntil = config ? Calendar::Now() + ValidFor : 0;
    The<GameAnalytics>().Configure(config && config->analytics_enabled);
    if (Enabled() != before || Snapshot(config) + Snapshot(status) != known) Changed();
}

// A failed reply or one without a status leaves the known status in place.
void MonetizationService::ApplyStatus(const Reply<AdReply>& reply) {
    if (!reply || !reply.value.status) return;
    const std::string known = Snapshot(status);
    status = reply.value.status;
    if (Snapshot(status) != known) Changed();
}

/// A new player's switch from the unused first account to their own is part of the same startup: keep its events.
void MonetizationService::ForgetAccount(bool samePlayer) {
    auto& analytics = The<GameAnalytics>();
    refreshing = {};
    // A refresh that is still running then fails its stamp check and can't bring back the old
    // account's data.
    ++revision;
    validUntil = 0;
    config.reset();
    status.reset();
    The<RewardedAdsService>().ForgetAccount();
    analytics.ForgetAccount(samePlayer || analytics.Starting());
    Changed();
}

// --- tickets ---

Task<Reply<AdReply>> MonetizationService::Begin(std::string placement) {
    if (placement != "wheel" && placement != "cards") co_return Outcome::Refusal("bad_request");
    const bool fresh = co_await EnsureFresh();
    // Checked after the wait, as the refresh may have changed the limits or switched videos off.
    // It also ensures that `network` is set for the request below.
    if (!fresh || !CanWatch(placement)) co_return Outcome::Refusal("ads_disabled");
    const AdRequest request{placement, Platform(), network->AppId(), NewGuid()};
    auto reply = co_await Backend::Call<AdReply>("ads_begin", request, RetryPolicy::ForAds());
    ApplyStatus(reply);
    co_return reply;
}

Task<Reply<AdReply>> MonetizationService::AskAboutTicket(std::string procedure, std::string ticket) {
    return Backend::Call<AdReply>(std::move(procedure), AdTicketCall{std::move(ticket)}, RetryPolicy::ForAds());
}

Task<Reply<AdReply>> MonetizationService::ReadTicket(std::string ticket) {
    auto reply = co_await AskAboutTicket("ads_status", std::move(ticket));
    ApplyStatus(reply);
    co_return reply;
}

// Unlike ReadTicket, this leaves the status as it is.
Task<> MonetizationService::CloseTicket(std::string ticket) {
    co_await AskAboutTicket("ads_close", std::move(ticket)).Ended();
}

}  // namespace Vorlane
