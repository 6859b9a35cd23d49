#pragma once
#include <optional>
#include <span>
#include <vector>

#include "backend/Service.h"
#include "protocol/Rewards.h"

namespace Vorlane {

/// What waits to be received, and where the player stands in the week of gifts.
struct RewardInbox {
    std::vector<Reward> pending;
    std::optional<DailyStatus> daily;
    bool supportsDailyClaims = false;  // otherwise the calendar can only be looked at
    double renewsAt = 0;               // when the next gift comes, by the SleeplessClock
};

using ClaimedRewards = Reply<std::vector<Reward>>;

/// The rewards that the server holds for the player: The<RewardService>(). It alone credits them, at a claim; the money
/// and the collection are read anew after each. An empty answer to a claim means that they had been received already:
/// an earlier answer got lost.
class RewardService : public Service<RewardInbox> {
public:
    RewardService();

    static bool IsDaily(const Reward& reward);
    const Reward* DailyPending() const;
    /// What ClaimDaily brings: older gifts may wait, too.
    Reward AllDailyPending() const;
    std::vector<Reward> OtherPending() const;
    double SecondsToNextGift() const;

    Task<ClaimedRewards> ClaimDaily();
    Task<ClaimedRewards> ClaimShown(const std::vector<Reward>& shown);  // what came meanwhile waits to be seen
    Task<ClaimedRewards> ClaimOne(std::string id);
    Event<const std::vector<Reward>&> Claimed;

    /// All of them as one, without a title.
    static Reward SummarizeForDisplay(std::span<const Reward> rewards);

private:
    Task<Reply<RewardInbox>> Read() override;
    Task<DailyStatus> ReadOlderCalendar(std::vector<Reward> pending);
    Task<ClaimedRewards> Claim(ClaimCall call);
    void Remove(const std::vector<Reward>& claimed);
};

}  // namespace Vorlane
