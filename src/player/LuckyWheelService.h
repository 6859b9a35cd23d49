#pragma once
#include <optional>

#include "backend/Service.h"
#include "engine/TaskTools.h"
#include "player/RewardVideos.h"
#include "protocol/Rewards.h"

namespace Vorlane {

enum class SpinPay { Free, Billets, Ads };

/// The wheel of the day: The<LuckyWheelService>(). The server decides each spin; its prize then waits among the rewards
/// until it is claimed. A spin that got no answer is asked for again under its old id, even after a restart, so that
/// nobody pays twice.
class LuckyWheelService : public Service<WheelStatus> {
public:
    static constexpr int Sectors = 8;

    LuckyWheelService();

    bool CanSpin() const { return Current().remaining > 0; }
    bool CanAdSpin() const { return Current().ad_credits > 0; }
    /// With the tickets that the player has.
    bool CanPaySpin() const;
    bool HasPending() const { return Current().pending.has_value(); }
    /// What the next spin costs: the free one goes first, then a watched video, then tickets.
    std::optional<SpinPay> NextPay() const;
    double SecondsToNextSpin() const;

    /// Asks at most once a minute, unless a new day has begun.
    Task<Outcome> EnsureFresh();
    /// The answer has a sector and a reward, or a refusal. One at a time.
    Task<Reply<WheelReply>> Spin(SpinPay pay);

    /// Shows a video that earns a spin. The server often hears of it only a while later.
    Task<VideoEnd> WatchVideo(CancelToken cancel);
    bool AwaitsCredit() const;
    /// Once, when the watched video's spin has come.
    bool TakeCredit();

private:
    void Forgotten() override { creditDeadline = 0; }
    Task<Reply<WheelStatus>> Read() override;
    Task<Reply<WheelReply>> Ask(SpinPay pay);
    void HearTime(const WheelStatus& status);
    void Received(const std::vector<Reward>& rewards);

    double heardAt = 0, renewsAt = 0;  // by the SleeplessClock
    bool spinning = false;
    int creditsBefore = 0;
    double creditDeadline = 0;  // 0: none is awaited
};

}  // namespace Vorlane
