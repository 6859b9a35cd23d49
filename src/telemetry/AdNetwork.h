#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace Vorlane {

/// One loaded video, freed with its last reference.
class RewardedAd {
public:
    struct Events {
        std::function<void(bool displayed)> closed;  // false: it couldn't be shown
        std::function<void()> earned;                // watched long enough for the reward
        std::function<void()> seen;
        std::function<void(int64_t micros, std::string currency)> paid;
    };

    virtual ~RewardedAd() = default;
    virtual bool CanShow() const = 0;
    /// When the reward is earned, the network sends `ticket` and `player` to our server. Events come on any thread.
    virtual void Show(const std::string& ticket, const std::string& player, Events events) = 0;
};

/// An ad network and its consent form. Each callback is called once, on any thread, or never.
class AdNetwork {
public:
    using Answer = std::function<void(bool)>;

    virtual ~AdNetwork() = default;

    /// "android" or "ios", and the game's app id at the network, which the server must know too.
    virtual std::string Platform() const = 0;
    virtual const std::string& AppId() const = 0;

    virtual void UpdateConsent(Answer updated) = 0;
    virtual bool CanRequestAds() const = 0;  // depends on the player's consent
    virtual bool PrivacyOptionsRequired() const = 0;
    virtual void ShowConsentFormIfRequired(Answer closed) = 0;
    virtual void ShowPrivacyOptions(Answer closed) = 0;

    virtual void Start(Answer started) = 0;
    virtual void Load(const std::string& unit, std::function<void(std::shared_ptr<RewardedAd>)> loaded) = 0;
};

}  // namespace Vorlane
