/*
 * Checks that a player's tap reaches the server at once after an outage, in the windows that load
 * data, in the download prompt and on the loading screen. LoseNetwork and FindNetwork switch the
 * test server off and on, while BrokenTransport stands for a failure other than a lost network.
 * The order matters: the network must be lost before a window opens, and must return just before
 * the tap, or the game's own retry could pass for the player's.
 */
#include "ScreenFixture.h"
#include "backend/ServerLink.h"
#include "boot/BootRoom.h"
#include "collection/CollectionRoom.h"
#include "cups/CupsRoom.h"
#include "match_setup/DownloadPrompt.h"
#include "player/ResourceDownloads.h"
#include "ranked/RankedRoom.h"
#include "rewards/RewardsRoom.h"
#include "social/SocialRoom.h"

namespace Vorlane {
namespace {

struct BrokenTransport : ServerTransport {
    // Throws instead of answering, so the caller meets an unexpected error and not an unreachable
    // server.
    void Call(ServerCall, std::function<void(ServerAnswer)>) override { throw std::runtime_error("broken"); }
    std::unique_ptr<LiveLink> OpenLive(std::string, LiveEvents) override { return nullptr; }
};

class RetryTest : public ScreenTest {
protected:
    RetryTest() {
        RegisterCollectionWindows();
        RegisterCupWindows();
        RegisterRankedWindows();
        RegisterRewardWindows();
        RegisterSocialWindows();
    }
    void LoseNetwork() {
        server->Hook("down", R"({"seconds":1e9})");
        // The game notices the outage only through a call that fails, so one is made here.
        Finish(Backend::Call("account_read", Nothing{}, RetryPolicy::ForPlayer()));
        Wait(0.1f);  // the health check
        ASSERT_FALSE(The<ServerLink>().Available());
    }
    // Only the server changes; the game isn't told and has to find out by trying again.
    void FindNetwork() { server->Hook("down", R"({"seconds":0})"); }
};

/// By itself, the game retries some seconds after losing the server, and later only up to a minute apart. A tap must
/// retry at once.
TEST_F(RetryTest, RetriesAtOnce) {
    struct Case {
        const char *window, *failure, *button;  // no button: the window is opened again
    };
    constexpr const char* Retry = "RÉESSAYER";
    SignIn();
    for (const Case& one : {
             Case{"collection", Retry, Retry},
             Case{"friends", Retry, Retry},
             Case{"ranking", Retry, Retry},
             Case{"ranked", Retry, Retry},
             Case{"wheel", Retry, Retry},
             Case{"tournaments", Retry, Retry},
             Case{"downloads", "Impossible de charger les lots. Vérifie ta connexion ou réessaie.", "ACTUALISER"},
             Case{"daily", "Connexion indisponible. Ferme puis rouvre cette fenêtre pour réessayer.", nullptr},
         }) {
        SCOPED_TRACE(one.window);
        LoseNetwork();
        Windows::Open(one.window);
        Wait(0.5f);
        EXPECT_TRUE(Shows(one.failure));
        Wait(0.8f);  // taps on something that has just appeared are ignored
        FindNetwork();
        // Tap isn't used here, because it would first wait 0.8 s with the server already back.
        // That wait is done above, during the outage.
        if (one.button)
            TapAt(Middle(Find(one.button)->GetRect()));  // at once, before the game retries by itself
        else
            Windows::CloseAll(), Wait(0.5f), Windows::Open(one.window);
        Wait(0.5f);
        EXPECT_FALSE(Shows(one.failure));
        Windows::CloseAll();
        Wait(3);
    }
}

TEST_F(RetryTest, RetriesAMissingPictureAtOnce) {
    SignIn();
    CollectionCatalog::Load(R"({"items": [{"id": "ball_new", "space": "Balls", "resourcePackId": "balls"}]})");
    Button& button =
        *DownloadPrompt::Attach(Ui::Root("Tuile", 0), *CollectionCatalog::Find("ball_new"), {})->Get<Button>();
    // The failing click comes first, so that the refresh seen in the second round can only come
    // from the second click.
    for (bool network : {false, true}) {
        network ? FindNetwork() : LoseNetwork();
        button.Click();
        Wait(0.5f);
        EXPECT_EQ(bool(The<ResourceDownloads>().LastRefresh()), network);
    }
}

TEST_F(RetryTest, SignsInAfterStartingOffline) {
    server->Hook("down", R"({"seconds":1e9})");
    ASSERT_FALSE(Finish(The<BackendSession>().ConnectWithDevice(false)));
    Windows::Open("tournaments");
    Wait(0.5f);
    FindNetwork();
    // Slows down the sign-in, so the tap succeeds only if the tournaments are read after the
    // session exists.
    server->Hook("delay", R"({"procedure":"sign_in_device","seconds":0.2})");
    Tap("RÉESSAYER");
    Wait(1);
    EXPECT_TRUE(Shows("PARTICIPER · GRATUIT"));
}

TEST_F(RetryTest, LoadingScreenTellsErrorsFromALostNetwork) {
    Scenes::Register("SceneLogo", BuildSceneLogo);
    // An empty scene that marks where a successful start ends.
    Scenes::Register("Start", [](Scene&) {});
    server->Hook("down", R"({"seconds":1e9})");
    Scenes::Load("SceneLogo");
    Wait(8);
    EXPECT_TRUE(Shows("Connexion impossible."));
    Backend::Use(std::make_shared<BrokenTransport>());
    Tap("RÉESSAYER");
    Wait(1);
    EXPECT_TRUE(Shows("Une erreur est survenue."));
    Picture("loading-error");
    // The server is still down at this point; it returns only after the wait, right before the
    // tap.
    Backend::Use(server);
    Wait(0.8f);
    FindNetwork();
    TapAt(Middle(Find("RÉESSAYER")->GetRect()));
    Wait(4);
    EXPECT_EQ(Scenes::Active().Name(), "Start");
}

}  // namespace
}  // namespace Vorlane
