#pragma once
// The inbox of rewards, daily gifts, and the lucky wheel.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"
#include "protocol/SentTexts.h"

namespace Vorlane {

struct ItemCount {
    std::string id;
    int qty = 0;

    VORLANE_RECORD(id, qty)
    bool operator==(const ItemCount&) const = default;
};

/// Adds the quantity to the entry with the same id, or adds a new entry.
void AddTo(std::vector<ItemCount>& sums, const ItemCount& item);

struct Reward {
    std::string id;
    std::string title;
    std::string reason;
    int pieces = 0, billets = 0, jetons = 0;
    std::vector<ItemCount> items;
    std::string title_key, reason_key;  // see SentText; empty from older servers

    void SetTexts(const SentText& newTitle, const SentText& newReason) {
        title = newTitle.french, title_key = newTitle.key;
        reason = newReason.french, reason_key = newReason.key;
    }

    VORLANE_RECORD(id, title, reason, pieces, billets, jetons, items, title_key, reason_key)
    bool operator==(const Reward&) const = default;
};

/// The start of a daily gift's id; the game day follows.
inline constexpr std::string_view DailyGiftId = "quotidien_";

/// A missing list means that the server doesn't support it, an empty one that there are no such days.
struct DailyStatus {
    std::string cycle_id;
    std::string cycle_name;
    int day = 0;  // 1 to 7
    int streak = 0;
    int64_t next_at = 0;  // Unix seconds
    int64_t now = 0;      // server time of the answer: the phone's clock may be wrong
    std::optional<std::vector<Reward>> schedule;
    std::optional<std::vector<int>> received_days;
    std::optional<std::vector<int>> available_days;

    VORLANE_RECORD(cycle_id, cycle_name, day, streak, next_at, now, schedule, received_days, available_days)
};

/// "rewards_claim": set exactly one of the four.
struct ClaimCall {
    std::optional<bool> daily_only;
    std::optional<bool> exclude_daily;
    std::optional<std::string> reward_id;
    std::optional<std::vector<std::string>> reward_ids;

    VORLANE_RECORD(daily_only, exclude_daily, reward_id, reward_ids)
};

/// The answer of "rewards_list" (`entries`, `daily`) and "rewards_claim" (`claimed`).
struct RewardsReply {
    bool ok = false;
    std::string error;
    std::optional<std::vector<Reward>> entries;
    std::optional<std::vector<Reward>> claimed;
    std::optional<DailyStatus> daily;

    VORLANE_RECORD(ok, error, entries, claimed, daily)
};

struct WheelPrize {
    int segment = 0;
    std::string label;             // French, for phones that don't read `reward`
    int chance = 0;                // percent
    std::optional<Reward> reward;  // one amount or one item; older servers only send the label

    VORLANE_RECORD(segment, label, chance, reward)
};

struct WheelStatus {
    int remaining = 0;
    int paid_remaining = 0;
    int paid_price = 0;
    int ad_credits = 0;
    int64_t next_at = 0;
    int64_t now = 0;  // as in DailyStatus
    std::vector<WheelPrize> prizes;
    std::optional<Reward> pending;  // won, and still in the inbox
    int segment = -1;
    int paid_a_day = 3;  // older servers don't send it

    VORLANE_RECORD(remaining, paid_remaining, paid_price, ad_credits, next_at, now, prizes, pending, segment,
                   paid_a_day)
};

/// "lucky_wheel_spin": `pay` is "free", "billets" or "ads".
struct SpinRequest {
    std::string request_id;
    std::string pay;
    std::optional<int> price;  // in tickets, as shown to the player; refused if it has changed

    VORLANE_RECORD(request_id, pay, price)
};

/// The answer of "lucky_wheel_status" and "lucky_wheel_spin".
struct WheelReply {
    bool ok = false;
    bool replayed = false;
    std::string error;
    std::optional<WheelStatus> status;
    int segment = 0;
    std::optional<Reward> reward;

    VORLANE_RECORD(ok, replayed, error, status, segment, reward)
};

}  // namespace Vorlane
