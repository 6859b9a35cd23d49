/*
 * Imitates an ad network with timers instead of videos. Load hands out an Ad for the one known
 * unit, and showing it starts PlayVideo, which sends the events that `next` calls for.
 */
#include "telemetry/TrialAdNetwork.h"

#include "engine/TaskTools.h"

namespace Vorlane {
namespace {

constexpr float UntilEarned = 1, UntilClosed = 1;  // seconds

Task<> PlayVideo(TrialAdNetwork::Video video, std::string ticket, std::function<void(const std::string&)> verify,
                 RewardedAd::Events events) {
    using Video = TrialAdNetwork::Video;
    // No event follows, so the caller runs into its own timeout.
    if (video == Video::Silent) co_return;
    if (video == Video::Fails) co_return events.closed(false);
    events.seen();
    co_await Delay(UntilEarned);
    if (video == Video::Plays) {
        // Comes before the earned event, so the ticket can be confirmed by the time the game asks.
        verify(ticket);
        events.earned();
        events.paid(1500, "EUR");
    }
    co_await Delay(UntilClosed);
    events.closed(true);
}

}  // namespace

class TrialAdNetwork::Ad : public RewardedAd {
public:
    // `alive` counts the existing ads. The network must outlive them, as the destructor uses it
    // too.
    explicit Ad(TrialAdNetwork& network) : network(network) { ++network.alive; }
    ~Ad() override { --network.alive; }
    bool CanShow() const override { return !shown; }
    void Show(const std::string& ticket, const std::string&, Events events) override {
        shown = true;
        PlayVideo(network.next, ticket, network.verify, std::move(events));
    }

private:
    TrialAdNetwork& network;
    bool shown = false;
};

void TrialAdNetwork::Load(const std::string& unit, std::function<void(std::shared_ptr<RewardedAd>)> loaded) {
    ++loads;
    if (!dead) loaded(unit == Unit ? std::make_shared<Ad>(*this) : nullptr);
}

}  // namespace Vorlane
