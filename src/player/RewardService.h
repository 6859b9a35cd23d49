#pragma once
#include <optional>
#include <span>
#include <vector>

#include "backend/Service.h"
#include "protocol/Rewards.h"

namespace Vorlane {

/// The rewards to claim, and the state of the weekly gifts.
struct RewardInbox {
    std::vector<Reward> pending;
    std::optional<DailyStatus> daily;
    bool supportsDailyClaims = false;  // otherwise the calendar is only shown
    double renewsAt = 0;               // time of the next gift, by the SleeplessClock
};

using ClaimedRewards = Reply<std::vector<Reward>>;

/// The rewards that wait on the server: The<RewardService>(). The server credits them when they are claimed; then
/// wallet and collection are read again. An empty answer to a claim means that an earlier claim worked, but its answer
/// was lost.
class RewardService : public Service<RewardInbox> {
public:
    RewardService();

    static bool IsDaily(const Reward& reward);
    const Reward* DailyPending() const;
    /// The sum of what ClaimDaily brings: older gifts may be waiting, too.
    Reward AllDailyPending() const;
    std::vector<Reward> OtherPending() const;
    double SecondsToNextGift() const;

    Task<ClaimedRewards> ClaimDaily();
    Task<ClaimedRewards> ClaimShown(const std::vector<Reward>& shown);  // leaves out rewards that came since
    Task<ClaimedRewards> ClaimOne(std::string id);
    Event<const std::vector<Reward>&> Claimed;

    /// The sum of all rewards, without a title.
    static Reward SummarizeForDisplay(std::span<const Reward> rewards);

private:
    Task<Reply<RewardInbox>> Read() override;
    Task<DailyStatus> ReadOlderCalendar(std::vector<Reward> pending);
    Task<ClaimedRewards> Claim(ClaimCall call);
    void Remove(const std::vector<Reward>& claimed);
};

}  // namespace Vorlane
