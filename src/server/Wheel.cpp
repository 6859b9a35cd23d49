/*
 * Runs the daily prize wheel. A spin is paid with a free turn, billets or an ad credit, then a
 * sector is drawn and its prize is put into the inbox, where it must be claimed before the next
 * spin. The wheel table keeps the day's counts and the last prize, and PaidRequests keeps the
 * answer, so that a repeated request neither pays nor draws again.
 */
#include <algorithm>

#include "cards/Catalogue.h"
#include "server/Inbox.h"
#include "server/PaidRequests.h"
#include "server/Procedures.h"
#include "server/Topics.h"
#include "server/Wallets.h"

namespace Vorlane {
namespace {

struct Spins {
    int64_t day = 0;
    int free = 0, paid = 0;  // used today
    std::string prize;       // the last prize's id in the inbox
    int segment = -1;
};

// The counts start at 0 on a new day, but the last prize and its segment are kept, since a prize
// from yesterday may still be unclaimed. If the stored day is tomorrow, after the clock was set
// back, that day and its counts stay in force.
Spins SpinsOf(Caller& caller) {
    const auto row = caller.store.Row<int64_t, int, int, std::string, int>(
        "SELECT day, free_used, paid_used, pending, segment FROM wheel WHERE account = ?", caller.account);
    if (!row) return {.day = caller.Today()};
    const auto& [stored, free, paid, prize, segment] = *row;
    const int64_t day = caller.LastDay(stored, "UPDATE wheel SET day = ? WHERE account = ?", caller.account);
    const bool today = day >= caller.Today();
    return {std::max(day, caller.Today()), today ? free : 0, today ? paid : 0, prize, segment};
}

int CreditsOf(Caller& caller) {
    // Needs an existing wallet row: value() throws without one.
    return caller.store.Value<int>("SELECT wheel_credits FROM wallets WHERE account = ?", caller.account).value();
}

// Names only the first kind found, in the order pieces, billets, jetons, item. A prize without
// money must therefore hold an item that the catalogue knows.
std::string LabelOf(const Reward& prize) {
    if (prize.pieces > 0) return std::to_string(prize.pieces) + " pièces";
    if (prize.billets > 0) return std::to_string(prize.billets) + " billets";
    if (prize.jetons > 0)
        return std::to_string(prize.jetons) + (prize.jetons == 1 ? " jeton" : " jetons") + " de tirage";
    const CollectionItem& item = *CollectionCatalog::Find(prize.items.front().id);
    return item.GivenXp() > 0 ? "Carte XP · " + std::to_string(item.GivenXp()) : item.displayName;
}

WheelStatus Describe(Caller& caller) {
    const auto& wheel = caller.settings.wheel;
    const Spins spins = SpinsOf(caller);
    WheelStatus status{.remaining = wheel.free_a_day - spins.free,
                       .paid_remaining = wheel.paid_a_day - spins.paid,
                       .paid_price = wheel.paid_price,
                       .ad_credits = CreditsOf(caller),
                       .next_at = GameDay::Start(spins.day + 1),
                       .now = caller.now,
                       .pending = Inbox::Find(caller, caller.account, spins.prize),
                       .paid_a_day = wheel.paid_a_day};
    // The segment belongs to the unclaimed prize; without one, the status keeps its default.
    if (status.pending) status.segment = spins.segment;
    // The size before each push numbers the sectors from 0, just as DrawSegment counts them.
    for (const auto& sector : wheel.prizes)
        status.prizes.push_back({int(status.prizes.size()), LabelOf(sector), sector.chance, sector});
    return status;
}

/// Takes what the spin costs, and counts it.
void Pay(Caller& caller, const SpinRequest& request, Spins& spins) {
    const auto& wheel = caller.settings.wheel;
    const bool freeLeft = spins.free < wheel.free_a_day;
    if (request.pay == "free") {
        if (!freeLeft) throw Refusal{"no_spins"};
        ++spins.free;
    } else if (request.pay == "billets") {
        // Billets are taken only once the free spins are used up.
        if (freeLeft) throw Refusal{"free_available"};
        if (spins.paid >= wheel.paid_a_day) throw Refusal{"paid_limit"};
        // A request without a price accepts the current one.
        if (request.price.value_or(wheel.paid_price) != wheel.paid_price) throw Refusal{"price_changed"};
        // Checked here so that the phone gets this error instead of the "not_enough" of
        // Wallets::Pay.
        if (Wallets::Of(caller, caller.account).billets < wheel.paid_price) throw Refusal{"insufficient_billets"};
        Wallets::Pay(caller, caller.account, {.billets = wheel.paid_price}, "wheel", request.request_id);
        ++spins.paid;
    } else if (request.pay == "ads") {
        // Ad credits work even while free spins are left, and don't count towards the daily
        // limits.
        if (CreditsOf(caller) < 1) throw Refusal{"no_spins"};
        caller.store.Run("UPDATE wallets SET wheel_credits = wheel_credits - 1 WHERE account = ?", caller.account);
    } else {
        throw Refusal{"bad_request"};
    }
}

// Walks through the sectors, subtracting each chance from the draw. With chances of 50, 30 and 20,
// a draw of 65 passes the first, leaves 15 and stops at the second, segment 1. The chances must
// add up to 100, or a high draw would run past the last sector.
int DrawSegment(Caller& caller) {
    int draw = caller.random.Below(100), segment = 0;
    for (const auto& sector : caller.settings.wheel.prizes) {
        if (draw < sector.chance) break;
        draw -= sector.chance;
        ++segment;
    }
    return segment;
}

Reward PutPrize(Caller& caller, int segment, const std::string& requestId) {
    Reward prize = caller.settings.wheel.prizes[size_t(segment)];
    // The id comes from the request, and the wheel table stores it to find the prize in the inbox
    // again.
    prize.id = "roue_" + requestId;
    prize.SetTexts(Sent("Content_WheelPrize"), Sent("Wheel_Title"));
    Inbox::Put(caller, caller.account, prize);
    return prize;
}

struct StoredSpin {
    int segment = 0;
    Reward reward;

    VORLANE_RECORD(segment, reward)
};

WheelReply ReadStatus(Caller& caller, const Nothing&) {
    return {.ok = true, .status = Describe(caller)};
}

WheelReply Spin(Caller& caller, const SpinRequest& request) {
    // Must come before the other checks: after a lost answer, the prize of the first attempt is
    // still in the inbox, and the repeated call would be refused with "claim_pending". The status
    // is current, while segment and reward are those of the first attempt.
    if (auto earlier = PaidRequests::Find<StoredSpin>(caller, "wheel", request.request_id, ""))
        return {.ok = true,
                .replayed = true,
                .status = Describe(caller),
                .segment = earlier->segment,
                .reward = std::move(earlier->reward)};
    Spins spins = SpinsOf(caller);
    if (Inbox::Find(caller, caller.account, spins.prize)) throw Refusal{"claim_pending"};
    // Changes the counts only in `spins`; they are stored below, together with the prize.
    Pay(caller, request, spins);

    const int segment = DrawSegment(caller);
    const Reward prize = PutPrize(caller, segment, request.request_id);
    // The values must follow the order of the table's columns. Replacing the row also covers an
    // account's first spin.
    caller.store.Run("INSERT OR REPLACE INTO wheel VALUES (?, ?, ?, ?, ?, ?)", caller.account, spins.day, spins.free,
                     spins.paid, prize.id, segment);
    PaidRequests::Save(caller, "wheel", request.request_id, "", ToJson(StoredSpin{segment, prize}));
    // Describe reads the row just written, so the status already shows the new prize and the
    // reduced number of spins.
    return {.ok = true, .status = Describe(caller), .segment = segment, .reward = prize};
}

}  // namespace

void AddWheel(Procedures& procedures) {
    procedures.Add("lucky_wheel_status", &ReadStatus);
    procedures.Add("lucky_wheel_spin", &Spin);
}

}  // namespace Vorlane
