/*
 * Takes a rewarded video from consent to reward. Preload runs consent, network start and loading
 * in that order and leaves one video in `cached`; Show gets a ticket from the server, takes the
 * video out, plays it and polls the ticket. `busy` keeps out a second show, and any preloading,
 * while one runs. `revision` is compared again after waits, so that work begun for an earlier
 * account is dropped. Answers from the network pass through AnswerOf, which turns silence into an
 * empty value.
 */
#include "telemetry/RewardedAdsService.h"

#include "backend/BackendSession.h"
#include "base/Calendar.h"
#include "engine/Time.h"
#include "telemetry/GameAnalytics.h"
#include "telemetry/MonetizationPolicy.h"
#include "telemetry/MonetizationService.h"
#include "telemetry/ServiceAnswer.h"

namespace Vorlane {
namespace {

// Seconds.
constexpr float ConsentTimeout = 30, FormTimeout = 60, StartTimeout = 30, LoadTimeout = 30, CloseTimeout = 60;
// A loaded video is kept for 3300 seconds, and a failed load blocks the next one for 60.
constexpr double KeptFor = 55 * 60, LoadAgainAfter = 60;
constexpr double RewardTimeout = 20;
constexpr float ReadEvery = 1.5f;
// Twelve reads with pauses of 1.5 seconds take at least 18 seconds, so the limit of 20 matters
// when the replies are slow.
constexpr int MostReads = 12;

/// Running or successful: a failed task is started again.
bool RunsOrSucceeded(const Task<bool>& task) {
    return task.Valid() && (!task.Done() || (task.Succeeded() && task.Result()));
}
bool IsRunning(const Task<bool>& task) {
    return task.Valid() && !task.Done();
}

std::shared_ptr<AdNetwork> Network() {
    return The<MonetizationService>().network;
}
std::string Player() {
    return The<BackendSession>().UserId();
}

}  // namespace

/// One video, from the button to its reward.
struct RewardedAdsService::Showing {
    std::string placement, owner, ticket;
    CancelToken cancel;
    int revision = 0;
    bool earned = false, ticketClosed = false;
    std::shared_ptr<RewardedAd> ad;

    // Turns false on cancellation or a change of account. Ask again after each wait, because
    // either can happen meanwhile.
    bool Current() const {
        return !cancel.Cancelled() && The<RewardedAdsService>().revision == revision && Player() == owner;
    }
    void Track(const char* event) const {
        The<GameAnalytics>().Log(event, std::vector<EventParameter>{{"placement", placement}});
    }
};

// --- availability ---

bool RewardedAdsService::MayRequest() const {
    return The<MonetizationService>().Enabled() && Network()->CanRequestAds();
}

// Everything is checked anew on each call, since time, consent and the configured unit can change
// while the video waits. The test for an empty owner matters because two empty ids would match.
bool RewardedAdsService::HasCachedAd() const {
    return cached.ad && MayRequest() && !cached.owner.empty() && cached.owner == Player() &&
           Calendar::Now() < cached.until && cached.unit == The<MonetizationService>().Unit() && cached.ad->CanShow();
}

bool RewardedAdsService::IsLoading() const {
    return IsRunning(loading) || IsRunning(initialization) || IsRunning(consent);
}

// Stores the state before raising the event, so RefreshAvailability reports only later
// differences.
void RewardedAdsService::NotifyChanged() {
    lastReady = IsReady();
    lastLoading = IsLoading();
    Changed();
}

void RewardedAdsService::RefreshAvailability() {
    if (IsReady() != lastReady || IsLoading() != lastLoading) NotifyChanged();
}

void RewardedAdsService::DropCached() {
    const bool any = cached.ad != nullptr;
    cached = {};
    if (any) NotifyChanged();
}

// The higher revision makes a running load or show give up at its next check. Clearing `loading`
// and `nextLoad` lets the next account load at once; consent and initialization stay as they are.
void RewardedAdsService::ForgetAccount() {
    ++revision;
    cached = {};
    loading = {};
    nextLoad = 0;
    NotifyChanged();
}

// --- consent and start ---

Task<bool> RewardedAdsService::UpdateConsent() {
    // Callers share a running or successful update; a failed one is replaced by a new attempt.
    if (!RunsOrSucceeded(consent))
        consent = AnswerOf<bool>(
            [network = Network()](auto updated) {
                // A failed update still counts as good if the network may request ads anyway.
                network->UpdateConsent([network, updated](bool good) { updated(good || network->CanRequestAds()); });
            },
            ConsentTimeout);
    return consent;
}

Task<bool> RewardedAdsService::Initialize() {
    if (!RunsOrSucceeded(initialization)) {
        initialization = StartNetwork();
        NotifyChanged();
    }
    return initialization;
}

Task<bool> RewardedAdsService::StartNetwork() {
    if (!co_await UpdateConsent()) co_return false;
    const auto network = Network();
    // The form's own result is ignored: true means only that it closed, false that no answer came
    // in time. CanRequestAds then decides.
    const bool closed = co_await AnswerOf<bool>(
        [network](auto closed) { network->ShowConsentFormIfRequired([closed](bool) { closed(true); }); }, FormTimeout);
    if (!closed || !network->CanRequestAds()) co_return false;
    co_return co_await AnswerOf<bool>([network](auto started) { network->Start(started); }, StartTimeout);
}

bool RewardedAdsService::PrivacyOptionsRequired() const {
    return Network() && Network()->PrivacyOptionsRequired();
}

Task<bool> RewardedAdsService::ShowPrivacyOptions() {
    if (!PrivacyOptionsRequired() || busy) co_return false;
    const auto network = Network();
    const bool good =
        co_await AnswerOf<bool>([network](auto closed) { network->ShowPrivacyOptions(closed); }, FormTimeout);
    // The player may have withdrawn consent in the form, and a video loaded before that must not
    // be shown.
    if (!network->CanRequestAds()) DropCached();
    co_return good;
}

// --- loading ---

Task<bool> RewardedAdsService::Preload() {
    auto& money = The<MonetizationService>();
    const std::string owner = Player();
    if (busy || owner.empty() || (!money.CanWatch("wheel") && !money.CanWatch("cards"))) co_return false;
    const int before = revision;
    const bool started = co_await Initialize();
    // The consent form can stay open for a while, so account and permission are checked again
    // before loading.
    if (!started || before != revision || !MayRequest()) co_return false;
    co_return co_await Cache(money.Unit(), owner);
}

// The order matters: a usable video is reused, a stale one is dropped, a running load of the same
// unit is joined, and only then does the pause after a failure apply. After a failure at second
// 1000, calls before 1060 return false without asking the network.
Task<bool> RewardedAdsService::Cache(std::string unit, std::string owner) {
    if (HasCachedAd()) return FinishedTask(true);
    DropCached();
    if (IsRunning(loading) && loadingUnit == unit) return loading;
    if (Calendar::Now() < nextLoad) return FinishedTask(false);
    loadingUnit = unit;
    loading = Load(std::move(unit), std::move(owner));
    NotifyChanged();
    return loading;
}

Task<bool> RewardedAdsService::Load(std::string unit, std::string owner) {
    const int before = revision;
    auto ad = co_await AnswerOf<std::shared_ptr<RewardedAd>>(
        [&](auto loaded) { Network()->Load(unit, std::move(loaded)); }, LoadTimeout);
    // A video that arrives after a change of account, permission or unit is discarded without
    // setting the pause, so the right one can be requested immediately.
    if (before != revision || !MayRequest() || unit != The<MonetizationService>().Unit()) co_return false;
    // Null stands for both a refusal and a timeout.
    if (!ad) {
        nextLoad = Calendar::Now() + LoadAgainAfter;
        co_return false;
    }
    cached = {std::move(ad), std::move(unit), std::move(owner), Calendar::Now() + KeptFor};
    nextLoad = 0;
    co_return true;
}

// --- showing ---

Task<RewardedAdsService::Result> RewardedAdsService::Show(std::string placement, CancelToken cancel) {
    if (busy || !HasCachedAd()) co_return Result::Unavailable;
    const auto show = std::make_shared<Showing>(Showing{
        .placement = std::move(placement), .owner = Player(), .cancel = std::move(cancel), .revision = revision});
    busy = true;
    NotifyChanged();
    const auto showing = ShowUnderTicket(show);
    co_await showing.Ended();
    show->ad.reset();
    // Closes a ticket that Play didn't get to, for example after a mismatch. After a change of
    // account it is left alone, since the request would run under another player.
    if (!show->ticket.empty() && !show->ticketClosed && show->Current())
        co_await The<MonetizationService>().CloseTicket(show->ticket);
    busy = false;
    NotifyChanged();
    // Must follow `busy = false`, because Preload refuses while a show runs. Show doesn't wait for
    // it.
    Preload();
    co_return showing.Succeeded() ? showing.Result() : Result::Failed;
}

Task<RewardedAdsService::Result> RewardedAdsService::ShowUnderTicket(std::shared_ptr<Showing> show) {
    auto& money = The<MonetizationService>();
    const auto reply = co_await money.Begin(show->placement);
    if (!reply || !show->Current() || !reply.value.ticket || reply.value.ticket->id.empty())
        co_return Result::Unavailable;
    const AdTicket& ticket = *reply.value.ticket;
    // Stored before the checks, so that Show can close a ticket that is rejected here.
    show->ticket = ticket.id;
    if (ticket.user_id != show->owner || ticket.placement != show->placement || ticket.platform != money.Platform() ||
        !MonetizationPolicy::IsUnitId(ticket.unit))
        co_return Result::Failed;
    // Waiting for the ticket took time: the video may have expired, or the server may have chosen
    // another unit.
    if (!HasCachedAd() || ticket.unit != cached.unit) co_return Result::Unavailable;
    // Emptying the cache here keeps a video from being shown twice.
    show->ad = std::exchange(cached, {}).ad;
    co_return co_await Play(show);
}

Task<RewardedAdsService::Result> RewardedAdsService::Play(std::shared_ptr<Showing> show) {
    const auto post = The<ServiceCallbacks>().GetSender();
    // Network events can come on any thread. This moves them to the main thread and tests Current
    // there, when the action runs rather than when the event arrived.
    const auto current = [post, show](std::function<void()> act) {
        post.Post([show, act = std::move(act)] {
            if (show->Current()) act();
        });
    };
    show->Track("rewarded_ad_start");
    const bool displayed = co_await AnswerOf<bool>(
        [&](auto closed) {
            show->ad->Show(show->ticket, show->owner,
                           {.closed = closed,
                            .earned = [post, show] { post.Post([show] { show->earned = true; }); },
                            .seen = [current, show] { current([show] { show->Track("rewarded_ad_impression"); }); },
                            .paid =
                                [current](int64_t micros, std::string currency) {
                                    // Micros are millionths: 1500 becomes 0.0015 of the currency.
                                    current([=] { The<GameAnalytics>().AdRevenue(double(micros) / 1e6, currency); });
                                }});
        },
        CloseTimeout);
    if (!show->Current()) co_return Result::Cancelled;
    co_await The<MonetizationService>().CloseTicket(show->ticket);
    show->ticketClosed = true;
    co_return co_await WaitForReward(show, displayed);
}

/// The server learns about the reward from the ad network, perhaps a little later: poll the ticket.
Task<RewardedAdsService::Result> RewardedAdsService::WaitForReward(std::shared_ptr<Showing> show, bool displayed) {
    const double deadline = Time::RealNow() + RewardTimeout;
    for (int reads = 0; reads < MostReads && show->Current() && Time::RealNow() < deadline; ++reads) {
        const auto reply = co_await The<MonetizationService>().ReadTicket(show->ticket);
        if (reply && reply.value.ticket && reply.value.ticket->status == "verified") {
            show->Track("rewarded_ad_verified");
            co_return Result::Verified;
        }
        // Without an earned event, a single read is enough: it still catches a reward that the
        // server already knows about.
        if (!show->earned) break;
        co_await Delay(ReadEvery);
    }
    // Without confirmation, an earned reward is Pending. If nothing was earned, a video that was
    // displayed counts as Cancelled and one that wasn't as Failed.
    if (!show->Current() || (displayed && !show->earned)) co_return Result::Cancelled;
    co_return show->earned ? Result::Pending : Result::Failed;
}

}  // namespace Vorlane
