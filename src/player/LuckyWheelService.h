#pragma once
#include <optional>

#include "backend/Service.h"
#include "engine/TaskTools.h"
#include "player/RewardVideos.h"
#include "protocol/Rewards.h"

namespace Vorlane {

enum class SpinPay { Free, Billets, Ads };

/// The daily wheel: The<LuckyWheelService>(). The server decides each spin; the prize waits among the rewards until it
/// is claimed. A spin without an answer is repeated with the same request id, even after a restart, so that nobody pays
/// twice.
class LuckyWheelService : public Service<WheelStatus> {
public:
    static constexpr int Sectors = 8;

    LuckyWheelService();

    bool CanSpin() const { return Current().remaining > 0; }
    bool CanAdSpin() const { return Current().ad_credits > 0; }
    /// A paid spin is possible, whatever the player has.
    bool CanPaySpin() const;
    /// Tickets that the player lacks for a paid spin; 0 if the balance isn't known.
    int MissingBillets() const;
    bool HasPending() const { return Current().pending.has_value(); }
    /// How the next spin is paid: free first, then with a watched video, then with tickets.
    std::optional<SpinPay> NextPay() const;
    double SecondsToNextSpin() const;

    /// Reads the status again if it is a minute old, a new day has begun or a video's spin is awaited.
    Task<Outcome> EnsureFresh();
    /// The reply has a sector and a reward, or a refusal. Only one spin at a time.
    Task<Reply<WheelReply>> Spin(SpinPay pay);

    /// Shows a video that earns a spin. The server often learns about it only later.
    Task<VideoEnd> WatchVideo(CancelToken cancel);
    bool AwaitsCredit() const;
    /// True once, when the spin earned by the video has arrived.
    bool TakeCredit();

private:
    void OnAccountChanged() override { creditDeadline = 0; }
    Task<Reply<WheelStatus>> Read() override;
    Task<Reply<WheelReply>> SendSpin(SpinPay pay);
    void UpdateClock(const WheelStatus& status);
    void Received(const std::vector<Reward>& rewards);

    double readAt = 0, renewsAt = 0;  // by the SleeplessClock
    bool spinning = false;
    int creditsBefore = 0;
    double creditDeadline = 0;  // 0: none is awaited
};

}  // namespace Vorlane
