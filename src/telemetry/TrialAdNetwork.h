#pragma once
#include <functional>
#include <string>

#include "telemetry/AdNetwork.h"

namespace Vorlane {

/// Fake ad network for tests and scripts. Its videos take two seconds and end as `next` says.
class TrialAdNetwork : public AdNetwork {
public:
    enum class Video { Plays, Fails, ClosedEarly, Silent };
    static constexpr const char* App = "ca-app-pub-1234567890123456~1234567890";
    static constexpr const char* Unit = "ca-app-pub-1234567890123456/1234567890";

    /// `verify` runs for each watched video, in place of the network's call to our server.
    explicit TrialAdNetwork(std::function<void(const std::string& ticket)> verify) : verify(std::move(verify)) {}

    Video next = Video::Plays;
    bool dead = false;  // answers nothing at all
    bool formRequired = false;
    bool consents = true;
    int updates = 0, loads = 0, forms = 0, alive = 0;

    std::string Platform() const override { return "android"; }
    const std::string& AppId() const override { return app; }
    void UpdateConsent(Answer updated) override {
        ++updates;
        Reply(updated);
    }
    bool CanRequestAds() const override { return consents; }
    bool PrivacyOptionsRequired() const override { return formRequired; }
    void ShowConsentFormIfRequired(Answer closed) override { Reply(closed); }
    void ShowPrivacyOptions(Answer closed) override {
        ++forms;
        Reply(closed);
    }
    void Start(Answer started) override { Reply(started); }
    void Load(const std::string& unit, std::function<void(std::shared_ptr<RewardedAd>)> loaded) override;

private:
    class Ad;
    void Reply(const Answer& answer) const {
        if (!dead) answer(true);
    }

    const std::string app = App;
    std::function<void(const std::string&)> verify;
};

}  // namespace Vorlane
