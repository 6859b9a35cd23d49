/*
 * Runs rewarded videos from the configuration to the credited card, with a trial ad network and
 * the real server. Videos sets the server's ad settings, and VideoPhone then connects the network,
 * offers videos and reads those settings. A watched video counts once the network has confirmed
 * its ticket to the server, which a test can suppress. The tests cover the possible ends of a
 * video, limits, timeouts, a change of account and failing calls.
 */
#include "ServedFixture.h"
#include "player/CardVideos.h"
#include "player/LuckyWheelService.h"
#include "player/VideoOffers.h"
#include "player/WheelVideos.h"
#include "telemetry/GameAnalytics.h"
#include "telemetry/MobileServicesRuntime.h"
#include "telemetry/MonetizationPolicy.h"
#include "telemetry/MonetizationService.h"
#include "telemetry/RewardedAdsService.h"
#include "telemetry/ServiceCallbacks.h"
#include "telemetry/TrialAdNetwork.h"

using namespace Vorlane;

namespace {

using Result = RewardedAdsService::Result;
using Video = TrialAdNetwork::Video;

class Videos : public ServedFixture {
protected:
    Videos() {
        // The ids are those of the trial network, so the policy accepts them. The settings must be
        // in place before a VideoPhone is built, because its constructor reads them.
        const AdConfig ads{.version = 1,
                           .ads_enabled = true,
                           .approved = true,
                           .android_app_id = TrialAdNetwork::App,
                           .android_rewarded_id = TrialAdNetwork::Unit,
                           .ads_per_credit = 1,
                           .daily_limit = 5,
                           .card_daily_limit = 2};
        transport->Hook("settings", "{\"ads\":" + ToJson(ads) + "}");
    }

    struct VideoPhone : Run {
        // The order counts: Run signs in, then the network is set, and only then is the
        // configuration requested.
        explicit VideoPhone(Videos& test) : Run(test), transport(test.transport) {
            The<MonetizationService>().network = network;
            OfferVideos();
            EXPECT_TRUE(Finish(The<MonetizationService>().Refresh()));
        }
        template <class T>
        T Wait(Task<T> task) {
            // Callbacks of the ad network are handed over by ServiceCallbacks, which Run::Finish
            // doesn't run. A task that depends on a video therefore has to be awaited here. The
            // limit is 200 seconds of game time.
            for (int frame = 0; !task.Done() && frame < 4000; ++frame) {
                The<ServiceCallbacks>().Run();
                Pass(0.05f);
            }
            return task.Result();
        }
        Result Show(const char* placement) { return Wait(The<RewardedAdsService>().Show(placement, {})); }
        // Requires that cards are on offer; without an offer there is nothing to dereference.
        int Cards() { return The<CardVideos>().Offered()->credits; }

        // The callback keeps a pointer to this phone, so the phone can't be copied or moved, and
        // the network must not call it after the phone is gone.
        std::shared_ptr<TrialAdNetwork> network = std::make_shared<TrialAdNetwork>([this](const std::string& ticket) {
            if (heard) transport->Hook("verify_ad", "{\"ticket\":\"" + ticket + "\"}");
        });
        bool heard = true;  // the ad network confirms watched videos to the server
        std::shared_ptr<EmbeddedServer> transport;
    };
};

}  // namespace

TEST(MonetizationPolicy, AcceptsOnlyTheBuildsOwnIds) {
    const AdConfig good{.version = 1,
                        .ads_enabled = true,
                        .approved = true,
                        .android_app_id = TrialAdNetwork::App,
                        .android_rewarded_id = TrialAdNetwork::Unit};
    // Passes the configuration's own app id as the installed one. A changed configuration is then
    // refused for its content and not because the two ids differ.
    const auto allows = [](const AdConfig& config) {
        return MonetizationPolicy::CanRequest(config, "android", config.android_app_id);
    };
    EXPECT_TRUE(allows(good));
    EXPECT_FALSE(MonetizationPolicy::CanRequest(good, "android", ""));
    EXPECT_FALSE(MonetizationPolicy::CanRequest(good, "editor", TrialAdNetwork::App));
    const std::function<void(AdConfig&)> changes[] = {
        [](AdConfig& c) { c.version = 0; }, [](AdConfig& c) { c.approved = false; },
        [](AdConfig& c) { c.android_rewarded_id = "ca-app-pub-9999999999999999/1234567890"; },  // another publisher's
        [](AdConfig& c) { c.android_rewarded_id += "0"; },
        [](AdConfig& c) {
            c.android_app_id = "ca-app-pub-3940256099942544~1234567890";  // the public test ids
            c.android_rewarded_id = "ca-app-pub-3940256099942544/1234567890";
        }};
    for (const auto& change : changes) {
        // Each change starts from a fresh copy, so a refusal can be traced to that change alone.
        AdConfig config = good;
        change(config);
        EXPECT_FALSE(allows(config)) << ToJson(config);
    }
}

TEST_F(Videos, EndAsTheServerConfirms) {
    // `credits` is the total after the round, not what the round added. It stays at 1 through the
    // four rounds that aren't verified and reaches 2 with the last.
    struct Case {
        Video video;
        bool heard;
        Result result;
        int credits;
    };
    VideoPhone phone(*this);
    for (const Case& one : {Case{Video::Plays, true, Result::Verified, 1},
                            {Video::Plays, false, Result::Pending, 1},
                            {Video::ClosedEarly, true, Result::Cancelled, 1},
                            {Video::Fails, true, Result::Failed, 1},
                            {Video::Silent, true, Result::Failed, 1},
                            {Video::Plays, true, Result::Verified, 2}}) {
        ASSERT_TRUE(phone.Wait(The<RewardedAdsService>().Preload()));
        phone.network->next = one.video;
        phone.heard = one.heard;
        EXPECT_EQ(phone.Show("cards"), one.result) << int(one.video) << one.heard;
        EXPECT_EQ(phone.Cards(), one.credits);
    }
    // Two confirmed videos use up the card limit of 2. The unconfirmed one didn't count, or the
    // last round above would have been refused already.
    EXPECT_EQ(phone.Show("cards"), Result::Unavailable);  // the daily limit is reached
}

/// Videos are optional: their errors must not count as a server outage.
TEST_F(Videos, ErrorsDontCountAsAnOutage) {
    VideoPhone phone(*this);
    Break("monetization_config", "503", 2);
    EXPECT_FALSE(phone.Wait(The<MonetizationService>().Refresh()));
    // Losing the connection state here would disturb the whole game because of an optional
    // feature.
    EXPECT_TRUE(The<ServerLink>().Available());
}

/// The privacy settings offer the consent form even if today's video limit is reached.
TEST_F(Videos, ConsentIsReadEvenIfNoneIsLeftToday) {
    transport->Hook("settings", R"({"ads":{"daily_limit":0,"card_daily_limit":0}})");
    VideoPhone phone(*this);
    The<GameAnalytics>().Allow(false);  // this test needs no crash reports
    The<MobileServicesRuntime>().Begin();
    phone.Pass(2);
    // Consent is updated once although no video may be loaded, so the two steps must not depend on
    // the same condition.
    EXPECT_EQ(phone.network->updates, 1);
    EXPECT_EQ(phone.network->loads, 0);
}

TEST_F(Videos, KeepEarnedCardsWhenTheyAreSwitchedOff) {
    VideoPhone phone(*this);
    ASSERT_TRUE(phone.Wait(The<RewardedAdsService>().Preload()));
    ASSERT_EQ(phone.Show("cards"), Result::Verified);
    transport->Hook("settings", R"({"ads":{"ads_enabled":false}})");
    ASSERT_TRUE(phone.Finish(The<MonetizationService>().Refresh()));
    ASSERT_TRUE(The<CardVideos>().Offered());
    // The offer stays because one earned card is left, but no further video can be watched.
    // Drawing that card uses up the credit and ends the offer.
    EXPECT_FALSE(The<CardVideos>().Offered()->CanWatch());
    EXPECT_TRUE(phone.Finish(The<Wallet>().Draw(Pay::Ads, 1)));
    phone.Pass(1);
    EXPECT_FALSE(The<CardVideos>().Offered()) << "nothing is left to draw";
}

TEST_F(Videos, TimeOut) {
    VideoPhone phone(*this);
    phone.network->dead = true;
    // Both calls are made while the network is dead, so they share one attempt and one timeout.
    const auto first = The<RewardedAdsService>().Preload(), second = The<RewardedAdsService>().Preload();
    EXPECT_TRUE(The<RewardedAdsService>().IsLoading());
    EXPECT_FALSE(phone.Wait(first));
    EXPECT_FALSE(phone.Wait(second));  // the second caller doesn't start a new wait
    EXPECT_FALSE(The<RewardedAdsService>().IsLoading());
    phone.network->dead = false;
    EXPECT_TRUE(phone.Wait(The<RewardedAdsService>().Preload()));
    // The one load belongs to the last Preload, so a timeout must leave the service able to try
    // again.
    EXPECT_EQ(phone.network->loads, 1);
}

TEST_F(Videos, BelongToTheSignedInAccount) {
    VideoPhone phone(*this);
    auto& ads = The<RewardedAdsService>();
    ASSERT_TRUE(phone.Wait(ads.Preload()));
    EXPECT_EQ(phone.network->alive, 1);
    // A loaded video is tied to the account it was requested for, so changing the account discards
    // it. The wheel offers none until the new account has read its configuration.
    phone.Wait(The<BackendSession>().BeginNewAccount());
    EXPECT_EQ(phone.network->alive, 0);
    EXPECT_FALSE(The<WheelVideos>().Offered());
    phone.Wait(The<MonetizationService>().Refresh());
    ASSERT_TRUE(phone.Wait(ads.Preload()));
    // Kept running on purpose, so that the account changes in the middle of a video. The show must
    // then end as cancelled and release the service for the next one.
    const auto show = ads.Show("wheel", {});
    EXPECT_EQ(phone.Wait(ads.Show("wheel", {})), Result::Unavailable);  // only one video at a time
    phone.Wait(The<BackendSession>().BeginNewAccount());
    EXPECT_EQ(phone.Wait(show), Result::Cancelled);
    EXPECT_FALSE(ads.Busy());
}

TEST_F(Videos, KeepTheConfigurationWhenNoAnswerComes) {
    VideoPhone phone(*this);
    auto& money = The<MonetizationService>();
    transport->Hook("down", R"({"seconds":100000})");
    EXPECT_FALSE(phone.Finish(money.Refresh()));
    // A missing answer isn't a refusal: the configuration read at the start stays in force. Only
    // an answer from the server may switch videos off.
    EXPECT_TRUE(money.Enabled());
}
