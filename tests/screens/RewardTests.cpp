/*
 * Plays the daily gift, the lucky wheel and the rewards window against a server in the same
 * process. Arrive signs in and reads both services, after which the tests press buttons in a
 * window and compare its texts with the services' state. Calls made directly on a service stand
 * for changes that happen behind an open window. Break stages failures, and their messages must
 * disappear once the cause is solved, but not earlier. Tests about paid or video spins first use
 * up the free spin and claim its prize.
 */
#include "../backend/FakeTransport.h"
#include "ScreenFixture.h"
#include "engine/TaskTools.h"
#include "player/LuckyWheelService.h"
#include "player/RewardService.h"
#include "player/Wallet.h"
#include "player/WheelVideos.h"
#include "rewards/RewardsRoom.h"
#include "server/TestHooks.h"
#include "ui/Amount.h"
#include "ui/Badges.h"
#include "ui/UiExperiencePreferences.h"

using namespace Vorlane;

namespace {

class RewardScreens : public ScreenTest {
protected:
    RewardScreens() { RegisterRewardWindows(); }
    // The setting is stored outside the fixture, so it is removed here to keep it from reaching
    // the next test.
    ~RewardScreens() override { Preferences::Remove(UiExperiencePreferences::ReducedMotionKey); }

    void Arrive() {
        SignIn();
        Finish(The<RewardService>().Refresh());
        Finish(The<LuckyWheelService>().Refresh());
    }
    // Makes the next calls of one procedure fail, `times` in a row. With "400" the call is
    // refused; with "reply_lost" the server does the work but its answer doesn't arrive.
    void Break(const std::string& procedure, const std::string& how, int times = 3) {
        server->Hook("fail", ToJson(TestHooks::Failure{procedure, how, times}));
    }
    /// The wheel's clockwise angle in degrees, without whole turns.
    static float Angle() {
        const Quat turn = Windows::Find("wheel")->Object().FindDeep("Roue animée")->LocalRotation();
        // For a turn about z, the quaternion holds the sine and cosine of half the angle, hence
        // the factor 2: equal values of z and w give 2 * 45 = 90 degrees.
        return 2 * std::atan2(turn.z, turn.w) / DegToRad;
    }
    // The shortest way between two angles, positive when the angle falls, which is the direction
    // the wheel spins. From 10 to 350 the remainder is -340, which becomes 20 degrees onward
    // instead of a jump back.
    static float Step(float from, float to) {
        const float way = std::fmod(from - to, 360.0f);
        return way < -180 ? way + 360 : way > 180 ? way - 360 : way;
    }
    static bool Overlap(const Area& a, const Area& b) {
        // The comparisons are strict, so parts that merely touch at an edge don't count as
        // overlapping.
        return a.x < b.XMax() && b.x < a.XMax() && a.y < b.YMax() && b.y < a.YMax();
    }
};

}  // namespace

TEST_F(RewardScreens, WheelSlowsDownEvenlyOntoTheServersSector) {
    for (const bool slowServer : {false, true}) {
        Arrive();
        Windows::Open("wheel");
        Wait(0.4f);
        // With the slow server the wheel has to keep turning for 2 s before it can know its
        // sector.
        server->Hook("delay", slowServer ? R"({"seconds":2})" : R"({"seconds":0})");
        Press("Tourner");
        float last = Angle(), speed = 0;
        int stillFrames = 0;
        // Wait always runs at least one whole step, so each round is a single frame of 0.02 s. The
        // loop lasts at most 900 frames, or 18 s, and ends early after 20 still frames in a row.
        for (int frame = 0; frame < 900 && stillFrames < 20; ++frame) {
            Wait(0.01f);
            const float angle = Angle(), now = Step(last, angle);
            EXPECT_GE(now, -0.01f) << "it turned back";
            // Compares the speeds of neighbouring frames: from 14 degrees per frame, a stop within
            // this limit takes at least 12 frames.
            EXPECT_LT(std::abs(now - speed), 1.2f) << "it jumped";  // degrees per frame; full speed is 14
            // Stillness during the first frames is ignored, because the wheel may not have
            // gathered speed yet.
            stillFrames = frame > 60 && now < 0.001f ? stillFrames + 1 : 0;
            last = angle, speed = now;
        }
        const auto& wheel = The<LuckyWheelService>();
        ASSERT_TRUE(wheel.HasPending());
        // Sectors are 45 degrees apart, so segment 3 must stop at 135 degrees. Step ignores whole
        // turns.
        EXPECT_NEAR(Step(45.0f * float(wheel.Current().segment), last), 0, 0.01f);
        server->Hook("delay", R"({"seconds":0})");
        Wait(3);
        EXPECT_TRUE(Windows::Find("rewards"));
        EXPECT_FALSE(wheel.HasPending());
        Windows::CloseAll();
        Wait(0.3f);
        // Arrive signs in again for the second round.
        The<BackendSession>().Logout();
    }
}

TEST_F(RewardScreens, WorkWithReducedMotion) {
    Preferences::Set(UiExperiencePreferences::ReducedMotionKey, 1);
    Arrive();
    Windows::Open("daily");
    Wait(0.4f);
    Press("Récupérer");
    Wait(0.2f);
    EXPECT_TRUE(Shows("CADEAU RÉCUPÉRÉ"));
    EXPECT_TRUE(Shows("CONTINUER"));
    Windows::CloseAll();
    Windows::Open("wheel");
    Wait(0.4f);
    Press("Tourner");
    // Too short for a full spin, so the result must appear without the long animation.
    Wait(1.6f);
    EXPECT_TRUE(Shows("CONTINUER"));
}

TEST_F(RewardScreens, UpdateTheHomesBadgesAndOffers) {
    Arrive();
    EXPECT_EQ(Badges::Of("daily"), "!");
    EXPECT_EQ(Badges::Of("wheel"), "!");
    Windows::OpenOffered();
    Wait(0.4f);
    ASSERT_TRUE(Windows::Find("rewards"));
    // Claims behind the open window's back, so that nothing is left to offer once it closes.
    Finish(The<RewardService>().ClaimShown(The<RewardService>().OtherPending()));
    Finish(The<RewardService>().ClaimDaily());
    EXPECT_EQ(Badges::Of("daily"), "");
    Windows::CloseAll();
    Wait(0.3f);
    Windows::OpenOffered();
    // Checked without waiting, so even a window that opens and closes itself a frame later is
    // caught.
    EXPECT_FALSE(Windows::Top()) << "an empty window flashed";
}

TEST_F(RewardScreens, WheelShowsWhatTheServerGives) {
    ServerOptions options = Options();
    auto& wheel = options.settings.wheel;
    // Moves prizes to other sectors, so a picture chosen by position instead of by prize no longer
    // fits its text.
    std::swap(wheel.prizes[0], wheel.prizes[5]);
    wheel.prizes[1] = {{.items = {{"ball_lune", 1}}}, 16};
    wheel.paid_a_day = 5;
    // The settings go into a new server, which must be in use before Arrive reads the wheel.
    server = ServeInSameFrame(std::move(options));
    Backend::Use(server);
    Arrive();
    const auto spin = Finish(The<LuckyWheelService>().Spin(SpinPay::Free));
    Finish(The<RewardService>().ClaimOne(spin->reward->id));
    // The grant changes only the server's balance; the wallet learns of it through the refresh
    // that follows.
    Grant("\"billets\":30");
    Finish(The<Wallet>().Refresh());
    Windows::Open("wheel");
    Wait(0.4f);
    const Label& status = *Windows::Find("wheel")->Object().FindDeep("Tour disponible")->Get<Label>();
    EXPECT_TRUE(status.Text().starts_with("5 / 5 TOURS PAYANTS")) << status.Text();
    for (const auto& [name, picture] :
         {std::pair{"5 billets", Amount::Icon(Currency::Billets)}, {"150 pièces", Amount::Icon(Currency::Pieces)}}) {
        Label* label = Find(name);
        ASSERT_TRUE(label) << name;
        // The prize's picture hangs under the same parent as its text, so this finds the one in
        // the same sector.
        const SceneObject* shown = label->Object().Parent()->FindDeep("Image");
        EXPECT_EQ(shown->Get<Image>()->GetSprite(), picture) << name;
    }
    EXPECT_TRUE(Shows(CollectionCatalog::Find("ball_lune")->ShortName()));
}

TEST_F(RewardScreens, WheelShowsThePrizesOfAnOlderServer) {
    Arrive();
    const auto older = std::make_shared<FakeTransport>();
    // This answer has only a label and a chance for each prize, so the window must take the amount
    // and the kind of prize from the text.
    older->answers["lucky_wheel_status"] = [](auto&) {
        std::string prizes;
        for (const char* label : {"200 pièces", "300 pièces", "600 pièces", "Carte XP · 100", "Carte XP · 400",
                                  "7 billets", "1 jeton de tirage", "Carte XP · 2 000"})
            prizes += std::string(prizes.empty() ? "" : ",") + R"({"label":")" + label + R"(","chance":12})";
        return ServerAnswer{200, R"({"ok":true,"status":{"remaining":1,"prizes":[)" + prizes + "]}}"};
    };
    Backend::Use(older);
    ASSERT_TRUE(Finish(The<LuckyWheelService>().Refresh()));
    Windows::Open("wheel");
    Wait(0.4f);
    // Both the full label and its bare number are expected, as in "7 billets" and "7".
    for (const char* text : {"200 pièces", "200", "7 billets", "7", "Carte XP · 2 000", "2 000"})
        EXPECT_TRUE(Shows(text)) << text;
    Label* label = Find("7 billets");
    const SceneObject* picture = label->Object().Parent()->FindDeep("Image");
    EXPECT_EQ(picture->Get<Image>()->GetSprite(), Amount::Icon(Currency::Billets));
}

TEST_F(RewardScreens, OfferPaidSpinsAndSayWhatIsMissing) {
    Arrive();
    const auto spin = Finish(The<LuckyWheelService>().Spin(SpinPay::Free));
    Finish(The<RewardService>().ClaimOne(spin->reward->id));
    const int price = The<LuckyWheelService>().Current().paid_price;
    // One ticket too few, then exactly enough.
    for (const int tickets : {price - 1, price}) {
        // Brings the balance to the wanted number, whatever the free spin paid out. In the second
        // round it is 0, because the ticket granted at the end of the first was not spent.
        const int missing = tickets - The<Wallet>().BalanceOf(Pay::Billets);
        Grant("\"billets\":" + std::to_string(missing));
        Finish(The<Wallet>().Refresh());
        Windows::Open("wheel");
        Wait(0.4f);
        const Label& status = *Windows::Find("wheel")->Object().FindDeep("Tour disponible")->Get<Label>();
        EXPECT_TRUE(status.Text().starts_with("3 / 3 TOURS PAYANTS")) << status.Text();
        EXPECT_EQ(status.Text().find("Il t'en manque 1") != std::string::npos, tickets < price) << status.Text();
        Press("Tourner");
        Wait(0.4f);
        // A press without enough tickets must leave the 3 paid spins untouched; a paid one leaves
        // 2.
        EXPECT_EQ(The<LuckyWheelService>().Current().paid_remaining, tickets < price ? 3 : 2);
        if (tickets < price) {
            // The missing ticket arrives while the window is open, and the hint must go without
            // reopening it.
            Grant("\"billets\":1");
            Finish(The<Wallet>().Refresh());
            Wait(0.1f);
            EXPECT_EQ(status.Text().find("manque"), std::string::npos) << status.Text();
        }
        Windows::CloseAll();
        Wait(0.3f);
    }
}

TEST_F(RewardScreens, DailyGiftShowsAllThatIsClaimed) {
    Arrive();
    // One day later, so the gift of the first day is still waiting along with whatever the new day
    // adds.
    now += 86400;
    Finish(The<RewardService>().Refresh());
    Finish(The<Wallet>().Refresh());
    // Both values are read before the claim, since claiming changes them.
    const int before = The<Wallet>().BalanceOf(Pay::Pieces), promised = The<RewardService>().AllDailyPending().pieces;
    Windows::Open("daily");
    Wait(0.4f);
    EXPECT_TRUE(Shows(std::to_string(promised)));
    Press("Récupérer");
    Wait(1);
    EXPECT_EQ(The<Wallet>().BalanceOf(Pay::Pieces), before + promised);
}

TEST_F(RewardScreens, DailyGiftHidesErrorsOnceSolved) {
    const std::string unread = "Connexion indisponible. Ferme puis rouvre cette fenêtre pour réessayer.",
                      unclaimed =
                          "Récupération non confirmée. Réessaie : aucun gain n’est affiché avant la réponse du "
                          "serveur.";
    Arrive();
    Break("rewards_list", "400", 1);
    Windows::Open("daily");
    Wait(0.4f);
    EXPECT_TRUE(Shows(unread));
    // This read succeeds, because the staged failure was meant for one call only.
    Finish(The<RewardService>().ReadAgain());
    EXPECT_FALSE(Shows(unread));

    Break("rewards_claim", "400", 1);
    Press("Récupérer");
    Wait(0.4f);
    // Reading works again but the claim is still undone, so the message has to stay.
    Finish(The<RewardService>().ReadAgain());
    EXPECT_TRUE(Shows(unclaimed)) << "the gift is still unclaimed";

    // Now the gift is really claimed while the replies get lost; the game must discover this and
    // drop the message.
    Break("rewards_claim", "reply_lost");
    Press("Récupérer");
    Wait(40);
    EXPECT_TRUE(Shows("JOUR 1 / 7 · RÉCUPÉRÉ"));
    EXPECT_FALSE(Shows(unclaimed));
}

TEST_F(RewardScreens, WheelHidesErrorsOnceSolved) {
    const std::string interrupted = "Connexion interrompue. Réessaie : ton tirage est conservé.",
                      unclaimed = "Récupération indisponible. Réessaie.";
    auto& wheel = The<LuckyWheelService>();
    Arrive();
    Windows::Open("wheel");
    Wait(0.4f);
    Break("lucky_wheel_spin", "reply_lost");
    Press("Tourner");
    // Waits until the game has stopped retrying by itself and admits the interruption, for at most
    // 30 s.
    for (int i = 0; i < 30 && !Shows(interrupted); ++i) Wait(1);
    ASSERT_TRUE(Shows(interrupted));
    Wait(30);
    // Tells the game of the spin the server has already made, which the button below then shows.
    Finish(wheel.ReadAgain());
    // Set before the tap, because the claim follows by itself once the wheel has stopped.
    Break("rewards_claim", "400", 1);
    Tap("VOIR LE TIRAGE");
    Wait(0.2f);
    EXPECT_FALSE(Shows(interrupted)) << "while the wheel turns to its prize";

    Wait(10);
    ASSERT_TRUE(Shows(unclaimed));
    // Claims through the service and not the window, which still has to notice that its message is
    // outdated.
    Finish(The<RewardService>().ClaimOne(wheel.Current().pending->id));
    Wait(0.1f);
    EXPECT_FALSE(Shows(unclaimed));
}

TEST_F(RewardScreens, ClaimOnlyWhatWasShown) {
    Arrive();
    Windows::Open("rewards");
    Wait(4);
    Finish(The<LuckyWheelService>().Spin(SpinPay::Free));  // its prize arrives while the welcome gift is shown
    Finish(The<RewardService>().ReadAgain());
    // The window was opened before the spin, so this claim must cover the gift on display and
    // leave the wheel's prize pending.
    Tap("RÉCUPÉRER");
    Wait(1);
    ASSERT_EQ(The<RewardService>().OtherPending().size(), 1u);
    EXPECT_EQ(The<RewardService>().OtherPending().front().id, The<LuckyWheelService>().Current().pending->id);
    Windows::OpenOffered();
    EXPECT_TRUE(Windows::Find("rewards"));
}

TEST_F(RewardScreens, AreOfferedAgainAfterAnotherWindow) {
    Arrive();
    Windows::OpenOffered();
    Wait(4);
    Windows::Top()->Close();
    Wait(0.3f);
    Windows::OpenOffered();
    EXPECT_FALSE(Windows::Top()) << "not offered again at once";
    // Opening and closing any other window is what makes the refused offer due again.
    Windows::Open("daily");
    Wait(0.3f);
    Windows::CloseAll();
    Wait(0.3f);
    Windows::OpenOffered();
    EXPECT_TRUE(Windows::Find("rewards"));
}

TEST_F(RewardScreens, SpinOnceTheServerHasConfirmedTheVideo) {
    // Has to come before Arrive, because it replaces the server the player signs in on.
    OfferVideos();
    Arrive();
    const auto spin = Finish(The<LuckyWheelService>().Spin(SpinPay::Free));
    Finish(The<RewardService>().ClaimOne(spin->reward->id));
    Windows::Open("wheel");
    Wait(0.4f);
    EXPECT_FALSE(Shows("1 PUB = 1 TOUR"));

    auto& videos = The<WheelVideos>();
    videos.offer = [] { return WheelVideos::Offer{.ready = true, .status = {.daily_limit = 5, .ads_per_credit = 1}}; };
    // Lets the test decide when the video ends and with which result.
    TaskCompletion<WheelVideos::End> watched;
    videos.watch = [&](CancelToken) { return watched.GetTask(); };
    videos.Changed();
    Wait(0.1f);
    EXPECT_TRUE(Shows("1 PUB = 1 TOUR"));
    EXPECT_TRUE(Shows("0/5 aujourd’hui"));
    Picture("wheel-video");
    Press("Tour avec publicité");
    // The video was watched but the server hasn't confirmed it, so no spin may start yet.
    watched.Complete(WheelVideos::End::Pending);
    Wait(1);
    EXPECT_FALSE(The<LuckyWheelService>().HasPending());
    GiveVideoCredit("wheel");
    // Long enough for the game to notice the credit, spend it on a spin and open the prize.
    Wait(14);
    EXPECT_EQ(The<LuckyWheelService>().Current().ad_credits, 0);
    EXPECT_TRUE(Windows::Find("rewards"));
}

TEST_F(RewardScreens, ManyPartsFitWithoutOverlapping) {
    Arrive();
    Reward reward{.pieces = 1400, .billets = 100, .jetons = 10};
    for (const char* id : {"player_sanaya", "player_zibi", "xp_large", "ball_soleil", "goal_bronze", "stadium_fako"}) {
        reward.items.push_back({id, 1});
        // Checks two to six items, which makes five to nine parts with the three currencies.
        if (reward.items.size() < 2) continue;
        Windows::Open("rewards", ToJson(reward));
        Wait(0.2f);
        // Skips the animation, so that the parts are measured in their final places.
        Press("Passer");
        for (auto [width, height] : {std::pair{1600, 720}, {1280, 720}, {1280, 960}}) {
            Display::Resize(width, height);
            Wait(0.2f);
            const SceneObject& window = Windows::Top()->Object();
            // Parts must begin at this height or beyond, which keeps them off the button.
            const float foot = window.FindDeep("Recuperer")->Get<Rect>()->Corners()[1].y;
            std::vector<Area> parts;
            for (const Rect* part : window.FindDeep("Recompenses")->GetAllInChildren<Rect>()) {
                // The search also returns the rectangles inside each part, which would naturally
                // overlap it.
                if (part->Object().name != "Gain") continue;
                const auto corners = part->Corners();
                const Area area{corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
                EXPECT_TRUE(area.x >= 0 && area.XMax() <= float(width) && area.y >= foot) << width << "x" << height;
                // Comparing with the parts collected so far covers each pair once.
                for (const Area& other : parts) EXPECT_FALSE(Overlap(area, other)) << width << "x" << height;
                parts.push_back(area);
            }
            EXPECT_EQ(parts.size(), reward.items.size() + 3);
        }
        Windows::Top()->Close();
        Wait(0.5f);
    }
    Display::Resize(1600, 720);
}
