#include "rewards/RewardsRoom.h"

#include <utility>

#include "player/LuckyWheelService.h"
#include "player/RewardService.h"
#include "rewards/DailyRewardWindow.h"
#include "rewards/LuckyWheelWindow.h"
#include "rewards/RewardWindow.h"
#include "rewards/WheelOddsWindow.h"
#include "ui/Badges.h"

namespace Vorlane {
namespace {

/// Updates the home's badges, and offers the reward window when rewards arrive.
class RewardNotifier : public Tracked {
public:
    RewardNotifier() {
        The<RewardService>().Changed.Add(this, &RewardNotifier::UpdateRewards);
        The<LuckyWheelService>().Changed.Add(this, &RewardNotifier::UpdateWheelBadge);
        Windows::Changed().Add(this, &RewardNotifier::OfferAgain);
    }

private:
    void UpdateRewards() {
        const auto& rewards = The<RewardService>();
        Badges::Set("daily", rewards.DailyPending() && rewards.Current().supportsDailyClaims ? "!" : "");
        if (rewards.OtherPending().empty())
            Windows::Withdraw("rewards");  // claimed elsewhere, for example by the wheel
        else if (!Windows::Find("rewards"))
            Windows::Offer("rewards");
    }
    /// If the player closed the rewards without claiming them, offers them again after another window was opened and
    /// closed.
    void OfferAgain() {
        const Window* top = Windows::Top();
        if (top)
            otherWindowSeen = otherWindowSeen || top->Name() != "rewards";
        else if (std::exchange(otherWindowSeen, false))
            UpdateRewards();
    }
    void UpdateWheelBadge() {
        const auto& wheel = The<LuckyWheelService>();
        Badges::Set("wheel", wheel.CanSpin() || wheel.HasPending() ? "!" : "");
    }

    bool otherWindowSeen = false;
};

}  // namespace

void RegisterRewardWindows() {
    Windows::Register<RewardWindow>("rewards");
    Windows::Register<DailyRewardWindow>("daily");
    Windows::Register<LuckyWheelWindow>("wheel");
    Windows::Register<WheelOddsWindow>("wheel_odds");
    The<RewardNotifier>();
}

}  // namespace Vorlane
