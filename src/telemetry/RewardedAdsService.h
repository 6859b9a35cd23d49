#pragma once
#include "engine/TaskTools.h"
#include "telemetry/AdNetwork.h"

namespace Vorlane {

/// Videos that earn something: `The<RewardedAdsService>()`. It asks for the player's consent, keeps one video loaded
/// and shows it under a ticket of the server's. What the video earns, only the server says. The network may fail or
/// never answer; then there is no video, and nothing else.
class RewardedAdsService : public Tracked {
public:
    enum class Result {
        Verified,     // the server has its word
        Pending,      // earned, but the server hasn't heard of it yet
        Cancelled,    // closed too early
        Unavailable,  // none to show
        Failed
    };

    bool Busy() const { return busy; }
    bool IsReady() const { return !busy && HasCachedAd(); }
    bool IsLoading() const;
    Event<> Changed;

    /// Learns what the player may be asked about. Shows nothing.
    Task<bool> UpdateConsent();
    /// Once the player is somewhere where a form may come up.
    Task<bool> Preload();
    /// Once in a while: some changes have no event of their own.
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
    Task<Result> AskForReward(std::shared_ptr<Showing> show, bool displayed);

    Loaded cached;
    Task<bool> consent, initialization, loading;
    std::string loadingUnit;
    double nextLoad = 0;  // Unix seconds
    int revision = 0;     // grows with every change of account
    bool busy = false, lastReady = false, lastLoading = false;
};

}  // namespace Vorlane
