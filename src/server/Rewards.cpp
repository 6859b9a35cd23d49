/*
 * Shows the rewards waiting in a player's inbox and pays them out on request. A claim first
 * selects from the caller's own inbox and then credits each selected reward, deleting its row
 * along the way, so a repeated claim no longer finds it. The reply lists what was credited.
 */
#include <algorithm>

#include "protocol/Social.h"
#include "server/Collections.h"
#include "server/DailyGifts.h"
#include "server/Inbox.h"
#include "server/Procedures.h"
#include "server/Topics.h"
#include "server/Wallets.h"

namespace Vorlane {
namespace {

constexpr size_t MostClaimed = 100;  // rewards at once; the others stay in the inbox

RewardsReply List(Caller& caller, const Nothing&) {
    // The visit comes before the inbox and the daily state are read, so the reply reflects it.
    DailyGifts::Visit(caller, caller.account);
    return {.ok = true,
            .entries = Inbox::List(caller, caller.account),
            .daily = DailyGifts::Describe(caller, caller.account)};
}

std::vector<Reward> Chosen(Caller& caller, const ClaimCall& call) {
    // Exactly one way of choosing must be given, and a flag set to false counts as not given. A
    // reward_id with daily_only = false makes 1 and passes; a reward_id with exclude_daily = true
    // makes 2 and is refused, as is an empty call with 0.
    const int selectors = call.daily_only.value_or(false) + call.exclude_daily.value_or(false) +
                          call.reward_id.has_value() + call.reward_ids.has_value();
    if (selectors != 1) throw Refusal{"bad_request"};
    std::vector<std::string> named = call.reward_ids.value_or(std::vector<std::string>());
    if (named.size() > MostClaimed) named.resize(MostClaimed);
    std::vector<Reward> rewards = Inbox::List(caller, caller.account);
    // Ids that aren't in the inbox are passed over without an error.
    std::erase_if(rewards, [&](const Reward& reward) {
        if (call.reward_id) return reward.id != *call.reward_id;
        if (call.reward_ids) return std::ranges::find(named, reward.id) == named.end();
        // Reached with one of the two flags set. With daily_only, rewards that aren't daily gifts
        // are erased; with exclude_daily, daily_only is false and the daily gifts are erased.
        return reward.id.starts_with(DailyGiftId) != call.daily_only.value_or(false);
    });
    if (rewards.size() > MostClaimed) rewards.resize(MostClaimed);
    return rewards;
}

void Credit(Caller& caller, const Reward& reward) {
    caller.store.Run("DELETE FROM inbox WHERE account = ? AND id = ?", caller.account, reward.id);
    // The notice is matched by its subject, which has to equal the reward's title.
    caller.store.Run("DELETE FROM notices WHERE account = ? AND code = ? AND subject = ?", caller.account,
                     int(NoticeCode::RewardReady), reward.title);
    Wallets::Earn(caller, caller.account, {reward.pieces, reward.billets, reward.jetons}, "reward", reward.id);
    for (const ItemCount& item : reward.items) Collections::Give(caller, caller.account, item, "reward", reward.id);
}

RewardsReply Claim(Caller& caller, const ClaimCall& call) {
    std::vector<Reward> rewards = Chosen(caller, call);
    for (const Reward& reward : rewards) Credit(caller, reward);
    return {.ok = true, .claimed = std::move(rewards)};
}

}  // namespace

void AddRewards(Procedures& procedures) {
    procedures.Add("rewards_list", &List);
    procedures.Add("rewards_claim", &Claim);
}

}  // namespace Vorlane
