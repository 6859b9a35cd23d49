#pragma once
#include "engine/TaskTools.h"
#include "telemetry/AdNetwork.h"

namespace Vorlane {

/// Rewarded videos: `The<RewardedAdsService>()`. It asks for consent, keeps one video loaded and shows it with a ticket
/// from the server, which alone decides on the reward. If the ad network fails or never answers, there is no video.
class RewardedAdsService : public Tracked {
public:
    enum class Result {
        Verified,     // the server confirmed the reward
        Pending,      // earned, but the server hasn't confirmed it yet
        Cancelled,    // closed too early
        Unavailable,  // none to show
        Failed
    };

    bool Busy() const { return busy; }
    bool IsReady() const { return !busy && HasCachedAd(); }
    bool IsLoading() const;
    Event<> Changed;

    /// Updates the consent state without showing a form.
    Task<bool> UpdateConsent();
    /// Loads a video. This may open the consent form, so call it only where a form is acceptable.
    Task<bool> Preload();
    /// Call regularly: some changes have no event of their own.
    void RefreshAvailability();
    /// "wheel" or "cards".
    Task<Result> Show(std::string placement, CancelToken cancel);

    bool PrivacyOptionsRequired() const;
    Task<bool> ShowPrivacyOptions();

    void ForgetAccount();

private:
    struct Loaded {
        std::shared_ptr<RewardedAd> ad;
        std::string unit, owner;
        double until = 0;  // Unix seconds
    };
    struct Showing;

    bool HasCachedAd() const;
    bool MayRequest() const;
    void DropCached();
    void NotifyChanged();

    Task<bool> Initialize();
    Task<bool> StartNetwork();
    Task<bool> Cache(std::string unit, std::string owner);
    Task<bool> Load(std::string unit, std::string owner);

    Task<Result> ShowUnderTicket(std::shared_ptr<Showing> show);
    Task<Result> Play(std::shared_ptr<Showing> show);
    Task<Result> WaitForReward(std::shared_ptr<Showing> show, bool displayed);

    Loaded cached;
    Task<bool> consent, initialization, loading;
    std::string loadingUnit;
    double nextLoad = 0;  // Unix seconds
    int revision = 0;     // grows with every change of account
    bool busy = false, lastReady = false, lastLoading = false;
};

}  // namespace Vorlane
