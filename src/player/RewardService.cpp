/*
 * Reads the rewards that wait on the server, claims them and keeps the local inbox in step. Read
 * builds the inbox with its calendar, which comes from the reply or, if that has no complete one,
 * from stored objects. The public claim methods all end in Claim, which has wallet and collection
 * read again, updates the inbox, and raises Claimed at the end.
 */
#include "player/RewardService.h"

#include <algorithm>

#include "backend/Backend.h"
#include "backend/ServerLink.h"
#include "base/Calendar.h"
#include "engine/SleeplessClock.h"
#include "player/CollectionService.h"
#include "player/DailyCalendar.h"
#include "player/NoticeService.h"
#include "player/Wallet.h"
#include "protocol/Storage.h"

namespace Vorlane {

RewardService::RewardService() {
    // A claim whose answer was lost may have been granted.
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool available) {
        if (available && Loaded()) Refresh();
    });
    // A new reward is waiting.
    The<NoticeService>().Arrived.Add(this, [this](const Notice& notice) {
        if (notice.code == int(NoticeCode::RewardReady)) ReadAgain();
    });
}

bool RewardService::IsDaily(const Reward& reward) {
    return reward.id.starts_with(DailyGiftId);
}

// The pointer leads into the current inbox, so don't keep it across a read or a claim.
const Reward* RewardService::DailyPending() const {
    const auto& pending = Current().pending;
    const auto found = std::ranges::find_if(pending, &RewardService::IsDaily);
    return found == pending.end() ? nullptr : &*found;
}

Reward RewardService::AllDailyPending() const {
    std::vector<Reward> gifts = Current().pending;
    std::erase_if(gifts, [](const Reward& reward) { return !IsDaily(reward); });
    return SummarizeForDisplay(gifts);
}

std::vector<Reward> RewardService::OtherPending() const {
    std::vector<Reward> others = Current().pending;
    std::erase_if(others, &RewardService::IsDaily);
    return others;
}

double RewardService::SecondsToNextGift() const {
    // Stays at 0 once the time has passed, until a new read sets the next one.
    return std::max(0.0, Current().renewsAt - SleeplessClock::Now());
}

// --- reading ---

Task<Reply<RewardInbox>> RewardService::Read() {
    auto reply = co_await Backend::Call<RewardsReply>("rewards_list");
    if (!reply) co_return reply.outcome;
    RewardInbox inbox{.pending = std::move(reply->entries).value_or(std::vector<Reward>()),
                      .daily = std::move(reply->daily)};
    inbox.supportsDailyClaims = inbox.daily && DailyCalendar::IsComplete(*inbox.daily);
    // From here on daily has a value, which the lines below rely on.
    if (!inbox.supportsDailyClaims) inbox.daily = co_await ReadOlderCalendar(inbox.pending);
    DailyCalendar::FillDays(*inbox.daily, inbox.pending);
    const int64_t now = inbox.daily->now > 0 ? inbox.daily->now : int64_t(Calendar::Now());
    // Only the difference between two times is carried over to the SleeplessClock. With now 1000,
    // next_at 4600 and the clock at 50, the gift renews at 3650.
    inbox.renewsAt = SleeplessClock::Now() + double(inbox.daily->next_at - now);
    co_return inbox;
}

Task<DailyStatus> RewardService::ReadOlderCalendar(std::vector<Reward> pending) {
    auto reply = co_await Backend::Call<ObjectList>("storage_read", ObjectKeys{{{"rewards", "daily"}}});
    // Stays empty if the read fails, and entries that can't be parsed are skipped; the calendar is
    // then built from what is left and the pending rewards.
    std::vector<StoredDaily> stored;
    if (reply)
        for (const StoredObject& object : reply->objects)
            if (auto daily = FromJson<StoredDaily>(object.value)) stored.push_back(*daily);
    co_return DailyCalendar::OfOlderServer(stored, pending, int64_t(Calendar::Now()));
}

// --- claiming ---

Task<ClaimedRewards> RewardService::ClaimDaily() {
    if (!Current().supportsDailyClaims) co_return Outcome::Refusal("unavailable");
    co_return co_await Claim({.daily_only = true});
}

Task<ClaimedRewards> RewardService::ClaimShown(const std::vector<Reward>& shown) {
    std::vector<std::string> ids;
    for (const Reward& reward : shown) ids.push_back(reward.id);
    return Claim({.reward_ids = std::move(ids)});
}

Task<ClaimedRewards> RewardService::ClaimOne(std::string id) {
    // An empty id names no reward, so it is refused without a request.
    if (id.empty()) co_return Outcome::Refusal("bad_request");
    co_return co_await Claim({.reward_id = std::move(id)});
}

Task<ClaimedRewards> RewardService::Claim(ClaimCall call) {
    auto reply = co_await Backend::Call<RewardsReply>("rewards_claim", call, RetryPolicy::ForPlayer());
    if (!reply) co_return reply.outcome;
    const auto claimed = std::move(reply->claimed).value_or(std::vector<Reward>());
    The<Wallet>().ReadAgain();
    The<CollectionService>().ReadAgain();
    // Nothing claimed means the local list may be out of date, so it is read as a whole. Otherwise
    // the claimed rewards are just taken out, without another request.
    if (claimed.empty())
        co_await ReadAgain();
    else
        Remove(claimed);
    The<NoticeService>().Settle(claimed);
    // Comes after the inbox and the notices have been brought up to date, so that listeners don't
    // work with the old state.
    Claimed(claimed);
    co_return claimed;
}

void RewardService::Remove(const std::vector<Reward>& claimed) {
    Edit([&](RewardInbox& inbox) {
        // Matches by id, so rewards that were not part of the claim stay.
        std::erase_if(inbox.pending, [&](const Reward& reward) {
            return std::ranges::find(claimed, reward.id, &Reward::id) != claimed.end();
        });
        if (!inbox.daily || std::ranges::none_of(claimed, &RewardService::IsDaily)) return;
        auto& received = *inbox.daily->received_days;
        // One claimed daily gift settles every open day: available {3, 4} and received {1, 2}
        // become {} and {1, 2, 3, 4}. The search keeps a day from being entered twice.
        for (int day : std::exchange(*inbox.daily->available_days, {}))
            if (std::ranges::find(received, day) == received.end()) received.push_back(day);
    });
}

Reward RewardService::SummarizeForDisplay(std::span<const Reward> rewards) {
    // Only amounts and items are summed; the other fields, such as the id, keep their defaults.
    Reward sum;
    for (const Reward& reward : rewards) {
        sum.pieces += reward.pieces;
        sum.billets += reward.billets;
        sum.jetons += reward.jetons;
        for (const ItemCount& item : reward.items)
            if (!item.id.empty()) AddTo(sum.items, item);
    }
    return sum;
}

}  // namespace Vorlane
