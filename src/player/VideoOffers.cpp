/*
 * Joins the wheel and the card draws to the ad and money services through callbacks. Connect gives
 * each of the two a function for its present offer, one that shows a video and one that refreshes
 * the credits. When either service changes, the signal is passed on as their own Changed.
 */
#include "player/VideoOffers.h"

#include "engine/World.h"
#include "player/CardVideos.h"
#include "player/WheelVideos.h"
#include "telemetry/MonetizationService.h"
#include "telemetry/RewardedAdsService.h"

namespace Vorlane {
namespace {

VideoEnd EndOf(RewardedAdsService::Result result) {
    using Result = RewardedAdsService::Result;
    switch (result) {
        case Result::Verified: return VideoEnd::Verified;
        case Result::Pending: return VideoEnd::Pending;
        case Result::Cancelled: return VideoEnd::Cancelled;
        default: return VideoEnd::Unavailable;
    }
}

Task<VideoEnd> Watch(std::string placement, CancelToken cancel) {
    co_return EndOf(co_await The<RewardedAdsService>().Show(std::move(placement), std::move(cancel)));
}

std::optional<WheelVideoOffer> ForTheWheel() {
    const auto& money = The<MonetizationService>();
    const auto& ads = The<RewardedAdsService>();
    // The status is dereferenced below, so it has to be there.
    if (!money.Enabled() || !money.Status()) return {};
    return WheelVideoOffer{ads.IsReady(), ads.IsLoading() || ads.Busy(), *money.Status()};
}

/// An earned card can still be drawn when videos are no longer available.
std::optional<CardVideoOffer> ForACard() {
    const auto& money = The<MonetizationService>();
    const auto& ads = The<RewardedAdsService>();
    const auto& status = money.Status();
    const bool shown = money.Enabled() && status && status->card_daily_limit > 0;
    // With 2 credits and a daily limit of 0, the offer has both video flags false but still
    // carries the 2 credits. Without a status there is no offer, which also protects the accesses
    // below.
    if (!shown && (!status || status->card_credits < 1)) return {};
    return CardVideoOffer{shown && ads.IsReady(), shown && (ads.IsLoading() || ads.Busy()), status->card_credits,
                          status->cards_verified_today, status->card_daily_limit};
}

template <class Videos>
void Connect(std::optional<typename Videos::Offer> (*offer)(), std::string placement) {
    auto& videos = The<Videos>();
    videos.offer = offer;
    // The placement is copied into the lambda, which is called after Connect has returned.
    videos.watch = [placement](CancelToken cancel) { return Watch(placement, std::move(cancel)); };
    videos.readCredits = [] { The<MonetizationService>().Refresh(); };
    The<MonetizationService>().Changed.Add(&videos, [&videos] { videos.Changed(); });
    The<RewardedAdsService>().Changed.Add(&videos, [&videos] { videos.Changed(); });
}

}  // namespace

void OfferVideos() {
    Connect<WheelVideos>(&ForTheWheel, "wheel");
    Connect<CardVideos>(&ForACard, "cards");
}

}  // namespace Vorlane
