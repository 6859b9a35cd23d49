/*
 * Turns the wallet and the video offer into three slots, one per means of payment. All() asks
 * VideoFor() first, because its answer decides whether the third slot takes tokens or a video.
 */
#include "shop/DrawSlot.h"

namespace Vorlane {

std::optional<CardVideos::Offer> DrawSlot::VideoFor(const Wallet& wallet, int count) {
    const auto offer = The<CardVideos>().Offered();
    if (const auto pending = wallet.Pending()) {
        // An unanswered draw settles the choice: paid with a video, it keeps the video slot even
        // if nothing is offered now, so that it can be resumed.
        if (pending->pay != Pay::Ads) return {};
        return offer.value_or(CardVideos::Offer());
    }
    const int price = wallet.PriceOf(Pay::Jetons);
    // Compared for the whole draw: at 30 tokens a card, 250 tokens are enough for one card but
    // lacking for ten.
    const bool lacking = wallet.Loaded() && price >= 1 && wallet.BalanceOf(Pay::Jetons) < price * count;
    return lacking ? offer : std::nullopt;
}

std::vector<DrawSlot> DrawSlot::All(const Wallet& wallet, int count) {
    const auto pending = wallet.Pending();
    const auto video = VideoFor(wallet, count);
    std::vector<DrawSlot> slots;
    bool goldGiven = false;
    for (const Pay pay : {Pay::Pieces, Pay::Billets, video ? Pay::Ads : Pay::Jetons}) {
        DrawSlot slot{.pay = pay,
                      .count = count,
                      .known = wallet.Loaded(),
                      .resumes = pending && pending->pay == pay,
                      .locked = pending && pending->pay != pay,
                      .price = wallet.PriceOf(pay) * count,
                      .balance = wallet.BalanceOf(pay),
                      .piecesToday = wallet.Current().pieces_today,
                      .piecesPerDay = wallet.PiecesPerDay()};
        if (pay == Pay::Ads) slot.video = video;
        slot.payable = !slot.locked && (slot.resumes || wallet.CanDraw(pay, count));
        if (slot.payable && !goldGiven) slot.golden = goldGiven = true;
        slots.push_back(slot);
    }
    return slots;
}

}  // namespace Vorlane
