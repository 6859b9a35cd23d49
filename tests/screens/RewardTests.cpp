#include "ScreenFixture.h"
#include "engine/TaskTools.h"
#include "player/LuckyWheelService.h"
#include "player/RewardService.h"
#include "player/Wallet.h"
#include "player/WheelVideos.h"
#include "rewards/LuckyWheel.h"
#include "rewards/RewardWindow.h"
#include "rewards/Rewards.h"
#include "ui/Badges.h"
#include "ui/UiExperiencePreferences.h"

using namespace Vorlane;

namespace {

class RewardScreens : public ScreenTest {
protected:
    RewardScreens() { RegisterRewardWindows(); }
    ~RewardScreens() override { Preferences::Remove(UiExperiencePreferences::ReducedMotionKey); }

    void Arrive() {
        SignIn();
        Finish(The<RewardService>().Refresh());
        Finish(The<LuckyWheelService>().Refresh());
    }
    /// How far the wheel has turned clockwise; whole turns are lost.
    static float Angle() {
        const Quat turn = Windows::Find("wheel")->Object().FindDeep("Roue animée")->LocalRotation();
        return 2 * std::atan2(turn.z, turn.w) / DegToRad;
    }
    static float Step(float from, float to) {
        const float way = std::fmod(from - to, 360.0f);
        return way < -180 ? way + 360 : way > 180 ? way - 360 : way;
    }
};

}  // namespace

TEST_F(RewardScreens, WheelSlowsDownEvenlyOntoTheServersSector) {
    for (const bool slowServer : {false, true}) {
        Arrive();
        Windows::Open("wheel");
        Pass(0.4f);
        server->Hook("delay", slowServer ? R"({"seconds":2})" : R"({"seconds":0})");
        Press("Tourner");
        float last = Angle(), speed = 0;
        int stillFrames = 0;
        for (int frame = 0; frame < 900 && stillFrames < 20; ++frame) {
            Pass(0.01f);
            const float angle = Angle(), now = Step(last, angle);
            EXPECT_GE(now, -0.01f) << "it turned back";
            EXPECT_LT(std::abs(now - speed), 1.2f) << "it jumped";  // degrees a frame; full speed is 14
            stillFrames = frame > 60 && now < 0.001f ? stillFrames + 1 : 0;
            last = angle, speed = now;
        }
        const auto& wheel = The<LuckyWheelService>();
        ASSERT_TRUE(wheel.HasPending());
        EXPECT_NEAR(Step(45.0f * float(wheel.Current().segment), last), 0, 0.01f);
        server->Hook("delay", R"({"seconds":0})");
        Pass(3);
        EXPECT_TRUE(Windows::Find("rewards"));
        EXPECT_FALSE(wheel.HasPending());
        Windows::CloseAll();
        Pass(0.3f);
        The<BackendSession>().Logout();
    }
}

TEST_F(RewardScreens, NeedNoMovement) {
    Preferences::Set(UiExperiencePreferences::ReducedMotionKey, 1);
    Arrive();
    Windows::Open("daily");
    Pass(0.4f);
    Press("Récupérer");
    Pass(0.2f);
    EXPECT_TRUE(Shows("CADEAU RÉCUPÉRÉ"));
    EXPECT_TRUE(Shows("CONTINUER"));
    Windows::CloseAll();
    Windows::Open("wheel");
    Pass(0.4f);
    Press("Tourner");
    Pass(1.6f);
    EXPECT_TRUE(Shows("CONTINUER"));
}

TEST_F(RewardScreens, TellTheHomeWhatWaits) {
    Arrive();
    EXPECT_EQ(Badges::Of("daily"), "!");
    EXPECT_EQ(Badges::Of("wheel"), "!");
    Windows::OpenOffered();
    Pass(0.4f);
    ASSERT_TRUE(Windows::Find("rewards"));
    Finish(The<RewardService>().ClaimOthers());
    Finish(The<RewardService>().ClaimDaily());
    EXPECT_EQ(Badges::Of("daily"), "");
    Windows::CloseAll();
    Pass(0.3f);
    Windows::OpenOffered();
    EXPECT_FALSE(Windows::Top()) << "an empty window flashed";
}

TEST_F(RewardScreens, OfferNoSpinThatNobodyCanPay) {
    Arrive();
    const auto spin = Finish(The<LuckyWheelService>().Spin(SpinPay::Free));
    Finish(The<RewardService>().ClaimOne(spin->reward->id));
    const int price = The<LuckyWheelService>().Current().paid_price;
    for (const int tickets : {price - 1, price}) {
        const int missing = tickets - The<Wallet>().BalanceOf(Pay::Billets);
        server->Hook("grant", R"({"user":")" + The<BackendSession>().UserId() + R"(","billets":)" +
                                  std::to_string(missing) + "}");
        Finish(The<Wallet>().Refresh());
        Windows::Open("wheel");
        Pass(0.4f);
        EXPECT_EQ(Shows("À DEMAIN"), tickets < price);
    }
}

TEST_F(RewardScreens, NeverClaimWhatNobodyHasSeen) {
    Arrive();
    Windows::Open("rewards");
    Pass(4);
    Finish(The<LuckyWheelService>().Spin(SpinPay::Free));  // its prize comes while the welcome gift is open
    Finish(The<RewardService>().ReadAgain());
    Tap("RÉCUPÉRER");
    Pass(1);
    ASSERT_EQ(The<RewardService>().OtherPending().size(), 1u);
    EXPECT_EQ(The<RewardService>().OtherPending().front().id, The<LuckyWheelService>().Current().pending->id);
    Windows::OpenOffered();
    EXPECT_TRUE(Windows::Find("rewards"));
}

TEST_F(RewardScreens, ComeBackAfterBeingPutOff) {
    Arrive();
    Windows::OpenOffered();
    Pass(4);
    Windows::Top()->Close();
    Pass(0.3f);
    Windows::OpenOffered();
    EXPECT_FALSE(Windows::Top()) << "not in the player's way at once";
    Windows::Open("daily");
    Pass(0.3f);
    Windows::CloseAll();
    Pass(0.3f);
    Windows::OpenOffered();
    EXPECT_TRUE(Windows::Find("rewards"));
}

TEST_F(RewardScreens, SpinForAWatchedVideoAsSoonAsTheServerKnows) {
    OfferVideos();
    Arrive();
    const auto spin = Finish(The<LuckyWheelService>().Spin(SpinPay::Free));
    Finish(The<RewardService>().ClaimOne(spin->reward->id));
    Windows::Open("wheel");
    Pass(0.4f);
    EXPECT_FALSE(Shows("1 PUB = 1 TOUR"));

    auto& videos = The<WheelVideos>();
    videos.offer = [] { return WheelVideos::Offer{.ready = true, .status = {.daily_limit = 5, .ads_per_credit = 1}}; };
    TaskCompletion<WheelVideos::End> watched;
    videos.watch = [&](CancelToken) { return watched.GetTask(); };
    videos.Changed();
    Pass(0.1f);
    EXPECT_TRUE(Shows("1 PUB = 1 TOUR"));
    EXPECT_TRUE(Shows("0/5 aujourd’hui"));
    Picture("wheel-video");
    Press("Tour avec publicité");
    watched.Complete(WheelVideos::End::Pending);
    Pass(1);
    EXPECT_FALSE(The<LuckyWheelService>().HasPending());
    GiveVideoCredit("wheel");
    Pass(14);
    EXPECT_EQ(The<LuckyWheelService>().Current().ad_credits, 0);
    EXPECT_TRUE(Windows::Find("rewards"));
}

TEST(RewardTiles, FillTheirRoom) {
    const Vec2 room{1380, 430};
    for (auto [count, columns, scale] : {std::tuple{1, 1, 1.303f},
                                         {3, 3, 1.303f},
                                         {4, 4, 1.06f},
                                         {5, 5, 0.824f},
                                         {7, 4, 0.597f},
                                         {15, 8, 0.47f},
                                         {30, 10, 0.352f},
                                         {40, 10, 0.35f}}) {
        const auto fit = RewardStage::FitTiles(count, room);
        EXPECT_EQ(fit.columns, columns) << count;
        EXPECT_NEAR(fit.scale, scale, 0.001f) << count;
    }
}
