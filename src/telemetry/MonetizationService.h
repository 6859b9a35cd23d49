#pragma once
#include <memory>
#include <optional>

#include "base/Outcome.h"
#include "engine/Task.h"
#include "protocol/Ads.h"
#include "telemetry/AdNetwork.h"

namespace Vorlane {

/// The server's settings for videos and statistics, and a ticket for each video: `The<MonetizationService>()`.
class MonetizationService : public Tracked {
public:
    MonetizationService();

    /// Null when this device has no ad network.
    std::shared_ptr<AdNetwork> network;

    const std::optional<AdConfig>& Config() const { return config; }
    const std::optional<AdStatus>& Status() const { return status; }
    Event<> Changed;

    bool Enabled() const;
    bool CanWatch(const std::string& placement) const;  // "wheel" or "cards"
    std::string Platform() const;
    std::string Unit() const;  // the ad unit configured for this platform

    /// True when a configuration arrived. Without an answer, the last one stays valid until it expires.
    Task<bool> Refresh();
    Task<bool> EnsureFresh();

    /// Refused with "ads_disabled" by the game itself, or with the server's code.
    Task<Reply<AdReply>> Begin(std::string placement);
    Task<Reply<AdReply>> ReadTicket(std::string ticket);
    Task<> CloseTicket(std::string ticket);

private:
    Task<bool> RefreshNow(int stamp);
    Task<Reply<AdReply>> AskAboutTicket(std::string procedure, std::string ticket);
    void ForgetAccount(bool samePlayer);
    void ApplyStatus(const Reply<AdReply>& reply);
    void Apply(const AdReply& reply);

    std::optional<AdConfig> config;
    std::optional<AdStatus> status;
    double validUntil = 0;  // Unix seconds
    int revision = 0;       // grows with every change of account
    Task<bool> refreshing;
};

}  // namespace Vorlane
