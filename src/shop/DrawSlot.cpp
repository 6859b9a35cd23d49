#include "shop/DrawSlot.h"

namespace Vorlane {

std::vector<DrawSlot> DrawSlot::All(const Wallet& wallet, int count) {
    const auto pending = wallet.Pending();
    std::vector<DrawSlot> slots;
    bool goldGiven = false;
    for (const Pay pay : {Pay::Pieces, Pay::Billets, Pay::Jetons}) {
        DrawSlot slot{.pay = pay,
                      .count = count,
                      .known = wallet.Loaded(),
                      .resumes = pending && pending->pay == pay,
                      .locked = pending && pending->pay != pay,
                      .price = wallet.PriceOf(pay) * count,
                      .balance = wallet.BalanceOf(pay),
                      .piecesToday = wallet.Current().pieces_today,
                      .piecesPerDay = wallet.PiecesPerDay()};
        slot.payable = !slot.locked && (slot.resumes || wallet.CanDraw(pay, count));
        slot.golden = slot.payable && !std::exchange(goldGiven, goldGiven || slot.payable);
        slots.push_back(slot);
    }
    return slots;
}

}  // namespace Vorlane
