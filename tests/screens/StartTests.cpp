/*
 * Plays the start screen as a player would: taps buttons by their French labels, lets time pass,
 * then checks the shown text, the active scene and the session's account. Google answers at once
 * with one fixed identity, so what a login does depends on the accounts that the server holds.
 * Some tests prepare those accounts by direct backend calls, break the line with hooks, or
 * exchange the whole server.
 */
#include "ScreenFixture.h"
#include "backend/GoogleSignIn.h"
#include "boot/BootRoom.h"
#include "engine/World.h"
#include "player/AvatarService.h"

namespace Vorlane {
namespace {

class StartTest : public ScreenTest {
protected:
    StartTest() {
        GoogleSignIn::webClientId = "the game";
        GoogleSignIn::Platform = [](auto&, auto answer) { answer({GoogleSignIn::Status::Success, "google:ada"}); };
        Scenes::Register("Start", &BuildStart);
        Scenes::Load("Start");
        Wait(0.5f);
    }
    // Both are static, so values left in them would reach the tests that run next in this process.
    ~StartTest() override {
        GoogleSignIn::Platform = nullptr;
        GoogleSignIn::webClientId.clear();
    }
};

/// Otherwise the player's real account could never have it again, for example after a password reset.
TEST_F(StartTest, AnUnknownGoogleIdentityIsLinkedOnlyToANewPlayer) {
    Tap("J'AI DÉJÀ UN COMPTE");
    Wait(0.5f);
    Tap("CONTINUER AVEC GOOGLE");
    Wait(0.5f);
    EXPECT_TRUE(Shows("PAS ENCORE DE COMPTE"));
    Picture("start-google");
    EXPECT_TRUE(Finish(The<AvatarService>().Refresh()));
    EXPECT_FALSE(The<AvatarService>().GoogleLinked());
    Tap("SE CONNECTER");
    Wait(0.5f);
    Tap("CONTINUER AVEC GOOGLE");
    Wait(0.5f);
    Tap("NOUVEAU JOUEUR");
    Wait(0.5f);
    EXPECT_TRUE(Shows("TON PSEUDO"));
    EXPECT_TRUE(Finish(The<AvatarService>().Refresh()));
    EXPECT_TRUE(The<AvatarService>().GoogleLinked());
}

TEST_F(StartTest, ARefusedNameSaysWhy) {
    Tap("NOUVEAU JOUEUR");
    Wait(0.5f);
    // "Tom12052014" holds eight digits, one above the seven that the message allows.
    for (const auto& [name, why] : {std::pair("Tom12052014", "Pas de numéro ni de date : 7 chiffres au plus."),
                                    {"LeModérateur", "Ce pseudo ferait croire que tu travailles pour le jeu."}}) {
        Scenes::Find("nicknameInput")->Get<InputField>()->SetText(name);
        Tap("CONTINUER");
        Wait(0.5f);
        EXPECT_TRUE(Shows(why)) << name;
    }
}

/// Otherwise home would show a name that the server doesn't know.
TEST_F(StartTest, AnAcceptedNameNeedsNoServerUntilTheAccountMayHaveAnother) {
    // Returns whether the name led on to the choice of a club. The long wait leaves time for a
    // slow or failing call to the server.
    const auto enter = [this](const char* name) {
        Wait(0.5f);
        Scenes::Find("nicknameInput")->Get<InputField>()->SetText(name);
        Tap("CONTINUER");
        Wait(5);
        return Shows("CHOISIS TON CLUB");
    };
    const auto goBack = [this] {
        InputSource::Back();
        Wait(0.5f);
    };
    auto& session = The<BackendSession>();
    // The first account takes the Google identity and the name "Ada". The second one then plays,
    // so for it "Ada" is a name in use.
    ASSERT_TRUE(Finish(session.BeginNewAccount()));
    ASSERT_TRUE(Finish(Backend::Call("google_link", GoogleToken{"google:ada"})));
    ASSERT_TRUE(Finish(Backend::Call("account_rename", RenameCall{"Ada"})));
    ASSERT_TRUE(Finish(session.BeginNewAccount()));
    Tap("NOUVEAU JOUEUR");
    EXPECT_TRUE(enter("Amina"));
    goBack();
    EXPECT_FALSE(enter("Ada"));  // refused
    server->Hook("down", R"({"seconds":30})");
    EXPECT_TRUE(enter("Amina")) << "the line has just broken";
    goBack();
    Finish(Backend::Call("wallet_read"));
    EXPECT_FALSE(enter("Zoe"));  // isn't even sent during an outage
    EXPECT_TRUE(enter("Amina"));
    goBack();
    // Outlasts the 30 seconds of the outage, so that only the next hook disturbs what follows.
    Wait(60);

    // The server may carry out the rename although its answer is lost, so the account could now be
    // called "Zoe". Entering "Amina" again must therefore reach the server, and the read below
    // proves that it did.
    server->Hook("fail", R"({"procedure":"account_rename","how":"reply_lost","times":3})");
    EXPECT_FALSE(enter("Zoe"));
    EXPECT_TRUE(enter("Amina"));
    EXPECT_EQ(Finish(Backend::Call<AccountInfo>("account_read"))->user.username, "Amina");

    goBack();
    goBack();
    Tap("J'AI DÉJÀ UN COMPTE");
    Tap("CONTINUER AVEC GOOGLE");
    EXPECT_FALSE(enter("Amina")) << "it belongs to the other account";
}

/// The server ran with an old backup for a while.
TEST_F(StartTest, ALostAccountThatIsBackOpensWithItsClub) {
    Scenes::Register("Navigation", [](Scene&) {});
    for (const char* choice : {"NOUVEAU JOUEUR", "J'AI DÉJÀ UN COMPTE"}) {
        SignIn("Ada");
        const std::string ada = The<BackendSession>().UserId();
        // This server has never seen Ada's account, so the next call finds it lost. Putting the
        // first server back must then reopen the same id, whichever button is tapped.
        Backend::Use(ServeInSameFrame(Options()));
        Finish(Backend::Call("wallet_read"));
        EXPECT_TRUE(The<BackendSession>().AccountLost());
        Scenes::Load("Start");
        Wait(0.5f);
        Backend::Use(server);
        Tap(choice);
        Wait(0.5f);
        EXPECT_EQ(Scenes::Active().Name(), "Navigation") << choice;
        EXPECT_EQ(The<BackendSession>().UserId(), ada);
    }

    const std::string ada = The<BackendSession>().UserId();
    ServerOptions old = Options();
    old.seed = 8;  // its accounts get other ids
    Backend::Use(ServeInSameFrame(std::move(old)));
    Finish(Backend::Call("wallet_read"));
    Scenes::Load("Start");
    Wait(0.5f);
    Tap("J'AI DÉJÀ UN COMPTE");
    Wait(0.5f);
    Backend::Use(server);  // while the login page is open
    for (const char* button : {"CONTINUER AVEC GOOGLE", "NOUVEAU JOUEUR"}) {
        Tap(button);
        Wait(0.5f);
    }
    EXPECT_EQ(Scenes::Active().Name(), "Navigation");
    EXPECT_EQ(The<BackendSession>().UserId(), ada);
}

}  // namespace
}  // namespace Vorlane
