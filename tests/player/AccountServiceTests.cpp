/*
 * Runs account creation, login, linking, password reset and deletion against a served backend,
 * including answers that get lost on the way. Most tests create a player with `Join`, act through
 * `AccountService`, and then compare the session's user id, the profile and what the phone has
 * stored. A second `World` stands for a restart: it reads what the first one left on the phone and
 * gets its own connection through `Backend::Use`. `Break` makes a named server call fail, so that
 * a test can tell a lost request from a lost reply.
 */
#include "player/AccountService.h"

#include "ServedFixture.h"
#include "backend/GameSave.h"
#include "backend/GoogleSignIn.h"
#include "player/AvatarService.h"
#include "player/DataManager.h"
#include "protocol/SessionToken.h"

namespace Vorlane {
namespace {

using enum AccountResult;

class Accounts : public ServedFixture {
protected:
    // Both are static and would otherwise carry one test's Google answer into the next.
    ~Accounts() override {
        GoogleSignIn::Platform = nullptr;
        GoogleSignIn::webClientId.clear();
    }

    /// Creates a new player with a club, who can link an e-mail address.
    std::string Join(std::string name) {
        EXPECT_TRUE(Finish(session.BeginNewAccount()));
        EXPECT_TRUE(Finish(Backend::Call("account_rename", RenameCall{name})));
        EXPECT_TRUE(The<DataManager>().CreateProfile(name, 3));
        EXPECT_TRUE(session.RememberCurrentAccount());
        Finish(The<DataManager>().SaveGame());
        return session.UserId();
    }
    void AnswerGoogle(GoogleSignIn::Result result) {
        GoogleSignIn::webClientId = "the game";
        // Answers twice, the second time with an empty result, so the tests using it also check
        // that a repeated answer changes nothing. The result is captured by value because the
        // handler outlives this call.
        GoogleSignIn::Platform = [=](auto&, auto answer) { answer(result), answer({}); };
    }

    BackendSession& session = The<BackendSession>();
};

TEST_F(Accounts, OpenOnAnotherPhoneByPassword) {
    const std::string ada = Join("Ada");
    EXPECT_EQ(Finish(AccountService::LinkEmail(" ada@home.org ", "long enough")), Success);
    const std::string bob = Join("Bob");
    // The address was linked with spaces around it and is still recognised as taken, so it was
    // stored without them.
    EXPECT_EQ(Finish(AccountService::LinkEmail("ada@home.org", "long enough")), EmailInUse);

    EXPECT_EQ(Finish(AccountService::Login("Ada", "wrong password")), InvalidCredentials);
    // A failed login must leave the session that was open before it.
    EXPECT_EQ(session.UserId(), bob);
    EXPECT_EQ(Finish(AccountService::Login(" ADA@home.org", "long enough")), Success);
    EXPECT_EQ(session.UserId(), ada);
    EXPECT_EQ(The<DataManager>().ProfilActu()->nickname, "Ada");

    World nextStart;  // a restart must keep the account that the password opened
    const World::Use there(nextStart);
    Backend::Use(transport);
    // Without the stored session, the restart has to sign in with the phone's own credential,
    // which must by now lead to Ada and not to Bob.
    The<GameSave>().Data().SessionData = {};
    FinishOn(nextStart, The<BackendSession>().ConnectWithDevice(false));
    EXPECT_EQ(The<BackendSession>().UserId(), ada);
}

TEST_F(Accounts, AreCreatedOnceForANewPlayer) {
    EXPECT_TRUE(Finish(session.ConnectWithDevice(false)));
    const std::string first = session.UserId();
    EXPECT_TRUE(Finish(The<DataManager>().InitLocalAndCloud()));
    // An account is already open here, so this must resume it and not create a second one.
    EXPECT_TRUE(Finish(session.ResumeOrBeginNewAccount()));
    EXPECT_EQ(session.UserId(), first);
}

/// The server has opened Ada's account, but the phone never got the answer: it still has its own account.
TEST_F(Accounts, AreKeptWhenTheAnswerToALoginIsLost) {
    const std::string ada = Join("Ada");
    ASSERT_EQ(Finish(AccountService::LinkEmail("ada@home.org", "long enough")), Success);
    // Four cases, named by two digits in the trace: "10" is a restarted game on a phone that
    // nobody had signed out of.
    for (const bool restarted : {false, true})
        for (const bool firstStart : {false, true}) {
            SCOPED_TRACE(std::to_string(restarted) + std::to_string(firstStart));
            session.Logout();
            if (firstStart) {
                // Takes back the marks of the `Logout` above, so that the phone looks as it does
                // on a first start.
                AccountSessionState::RememberSignIn();
                The<GameSave>().Data().signedOut = false;
            }
            ASSERT_TRUE(Finish(session.ConnectWithDevice(true)));
            // The server carries out the login and only its reply is dropped, so the two sides now
            // disagree about which account is open.
            Break("auth_login", "reply_lost");
            EXPECT_EQ(Finish(AccountService::Login("Ada", "long enough")), Network);

            World nextStart;
            World& game = restarted ? nextStart : world;
            const World::Use there(game);
            Backend::Use(transport);
            if (restarted) FinishOn(game, The<BackendSession>().ConnectWithDevice(false));
            EXPECT_TRUE(FinishOn(game, The<BackendSession>().ResumeOrBeginNewAccount()));
            const std::string newcomer = The<BackendSession>().UserId();
            EXPECT_NE(newcomer, ada);
            // Dropping the session forces a sign-in by credential. It must open the newcomer
            // again, or the player would lose the account just begun.
            The<GameSave>().Data().SessionData = {};
            EXPECT_TRUE(FinishOn(game, The<BackendSession>().ConnectWithDevice(true)));
            EXPECT_EQ(The<BackendSession>().UserId(), newcomer) << "the next start finds it again";
        }
}

/// After restoring an old backup, for example.
TEST_F(Accounts, ThatTheServerLostAreNotReplacedUnasked) {
    const std::string ada = Join("Ada"), credential = session.DeviceId();
    const auto server = transport;
    ServerOptions withoutAda = Options();
    withoutAda.seed = 8;  // otherwise the new account would get Ada's id
    // This server has never heard of Ada, while the phone still holds her session and credential.
    transport = ServeInSameFrame(std::move(withoutAda));
    Backend::Use(transport);
    std::optional<BackendSession::SignOutReason> reason;
    session.SignedOutByServer.Add([&](BackendSession::SignOutReason why) { reason = why; });
    // The save is the first call to reach the new server, and its failure is what reveals the
    // loss. The phone must then sign out and ask, not quietly open an empty account.
    EXPECT_FALSE(Finish(The<DataManager>().SaveGame()));
    EXPECT_EQ(reason, BackendSession::SignOutReason::AccountLost);
    EXPECT_FALSE(session.IsLoggedIn() || The<DataManager>().ProfilActu());
    EXPECT_TRUE(session.AccountLost() && AccountSessionState::RequiresSignIn());
    {
        World nextStart;  // the right backup is there by now
        const World::Use there(nextStart);
        Backend::Use(server);
        // The credential was kept despite the loss, so Ada comes back with her profile once a
        // server knows her again.
        EXPECT_TRUE(FinishOn(nextStart, The<BackendSession>().ConnectWithDevice(false)));
        EXPECT_EQ(The<BackendSession>().UserId(), ada);
        EXPECT_EQ(The<GameSave>().Data().savedProfiles->nickname, "Ada");
    }
    EXPECT_TRUE(Finish(session.ResumeOrBeginNewAccount()));  // the player has chosen to begin anew
    EXPECT_FALSE(session.AccountLost() || AccountSessionState::RequiresSignIn());
    EXPECT_FALSE(The<GameSave>().Data().savedProfiles);
    // The new account is opened with the same credential; only the player's data was dropped.
    EXPECT_EQ(session.DeviceId(), credential);
}

TEST_F(Accounts, AreNotCreatedWhenTheCredentialCantBeSaved) {
    std::filesystem::remove_all(phone.folder);
    // A file now stands where the phone's folder should be, so nothing can be written below it. An
    // account created now could not be found again at the next start, hence no sign-in.
    Files::WriteAtomically(phone.folder, "in the way");
    EXPECT_FALSE(Finish(session.ConnectWithDevice(true)));
    EXPECT_EQ(AccountService::WhyNotSignedIn("offline"),
              "La mémoire de ton téléphone est pleine. Libère de la place, puis réessaie.");
    std::filesystem::remove(phone.folder);
    std::filesystem::create_directories(phone.folder);
    EXPECT_TRUE(Finish(session.ConnectWithDevice(true)));
    // The given text comes back unchanged once the storage works, so the earlier failure must have
    // been cleared.
    EXPECT_EQ(AccountService::WhyNotSignedIn("offline"), "offline");
}

TEST_F(Accounts, AreNotTreatedAsNewWhenTheProfileCantBeRead) {
    EXPECT_TRUE(Finish(session.ConnectWithDevice(false)));
    // One refused read. Were it taken for an empty profile, a returning player would be treated as
    // a newcomer and could overwrite the saved game.
    Break("storage_read", "429", 1);
    EXPECT_FALSE(Finish(The<DataManager>().InitLocalAndCloud()));
    EXPECT_FALSE(The<DataManager>().ProfilActu());
}

TEST_F(Accounts, HaveTheirNewNameInTheToken) {
    Join("Ada");
    session.Renamed("Ada");
    // A token keeps the name it was issued with, so the new name shows up only after a renewal.
    Finish(session.Renew(session.AccessToken()));
    EXPECT_EQ(ReadToken(session.AccessToken())->name, "Ada");
}

TEST_F(Accounts, AreKnownToBeSecuredOffline) {
    Join("Ada");
    EXPECT_FALSE(The<AvatarService>().IsSecured());
    ASSERT_EQ(Finish(AccountService::LinkEmail("ada@home.org", "long enough")), Success);
    EXPECT_TRUE(The<AvatarService>().IsSecured());
    World later;  // a restart without a connection
    World::Use there(later);
    EXPECT_TRUE(The<AvatarService>().IsSecured());
}

TEST_F(Accounts, ResetTheirPasswordByEmail) {
    Join("Ada");
    ASSERT_EQ(Finish(AccountService::LinkEmail("ada@home.org", "long enough")), Success);
    // An unknown address gets the same answer as a known one, but no mail: the single mail counted
    // below belongs to the next request.
    EXPECT_EQ(Finish(AccountService::RequestPasswordReset("nobody@home.org")), Success);
    EXPECT_EQ(Finish(AccountService::RequestPasswordReset("ada@home.org")), Success);
    ASSERT_EQ(mails.size(), 1u);
    // Neither a weak password nor a wrong code uses up the real code, which still works two lines
    // further on.
    EXPECT_EQ(Finish(AccountService::ConfirmPasswordReset("ada@home.org", mails[0].code, "7 chars")), WeakPassword);
    EXPECT_EQ(Finish(AccountService::ConfirmPasswordReset("ada@home.org", "12345x", "even longer")), InvalidCode);
    EXPECT_EQ(Finish(AccountService::ConfirmPasswordReset("ada@home.org", mails[0].code, "even longer")), Success);
    EXPECT_EQ(Finish(AccountService::Login("ada", "long enough")), InvalidCredentials);
    EXPECT_EQ(Finish(AccountService::Login("ada", "even longer")), Success);

    // Together with the request above, three for this address succeed and the fourth is refused.
    for (const AccountResult result : {Success, Success, Locked})
        EXPECT_EQ(Finish(AccountService::RequestPasswordReset("ada@home.org")), result);
    now += 5 * 60;
    EXPECT_EQ(Finish(AccountService::RequestPasswordReset("ada@home.org")), Locked);
    // Five of the sixty minutes have passed, so 55 remain. The refused request in between did not
    // start the hour again.
    EXPECT_EQ(AccountService::MessageFor(Locked), "Trop d'essais. Réessaie dans 55 min.");
}

TEST_F(Accounts, OpenByGoogle) {
    const std::string ada = Join("Ada");
    // No platform handler is set yet, so Google can't even be asked.
    EXPECT_EQ(Finish(AccountService::LoginWithGoogle()), GoogleUnavailable);
    AnswerGoogle({.status = GoogleSignIn::Status::Cancelled});
    EXPECT_EQ(Finish(AccountService::LoginWithGoogle()), GoogleCancelled);
    AnswerGoogle({GoogleSignIn::Status::Success, "google:ada"});
    EXPECT_EQ(Finish(AccountService::LoginWithGoogle()), GoogleUnknown);
    // A Google account that no player has yet is linked to the one now open, so Ada stays signed
    // in.
    EXPECT_EQ(Finish(AccountService::BeginWithGoogle()), GoogleLinked);
    auto& account = The<AvatarService>();
    EXPECT_EQ(Finish(account.UseGooglePhoto()), AvatarService::Result::Success);
    EXPECT_TRUE(Finish(account.Refresh()) && account.GoogleLinked() && account.IsSecured());
    EXPECT_EQ(AvatarService::PictureAddress(account.CurrentUrl()), "https://lh3.googleusercontent.com/a=s256-c");

    std::string left;
    account.PictureLeft.Add([&](const std::string& url) { left = url; });
    Join("Bob");
    EXPECT_EQ(account.CurrentUrl(), "");
    // Ada's picture is announced as left when Bob's account takes over, while `CurrentUrl` is
    // already empty.
    EXPECT_EQ(left, "https://lh3.googleusercontent.com/a=s256-c");
    EXPECT_EQ(Finish(account.UseGooglePhoto()), AvatarService::Result::NotLinked);
    // The handler still answers with Ada's Google account, which can't belong to Bob as well.
    EXPECT_EQ(Finish(AccountService::LinkGoogle()), GoogleInUse);
    // The login itself succeeds on the server, but the profile can't be read afterwards.
    Break("storage_read", "429", 1);
    EXPECT_EQ(Finish(AccountService::LoginWithGoogle()), SaveUnavailable);

    World nextStart;  // opens Ada's account: the phone has already forgotten Bob's
    const World::Use there(nextStart);
    Backend::Use(transport);
    EXPECT_TRUE(FinishOn(nextStart, The<BackendSession>().ConnectWithDevice(false)));
    EXPECT_EQ(The<BackendSession>().UserId(), ada);
    EXPECT_TRUE(FinishOn(nextStart, The<DataManager>().InitLocalAndCloud()));
    EXPECT_EQ(The<DataManager>().ProfilActu()->nickname, "Ada");
}

TEST_F(Accounts, ThatOnlyGoogleSecuresNeedItForTheirFirstEmailAddress) {
    Join("Ada");
    AnswerGoogle({GoogleSignIn::Status::Success, "google:ada"});
    EXPECT_EQ(Finish(AccountService::LinkGoogle()), Success);
    // With Google as the only way in, a first address and password need a confirmation from the
    // same Google account. Another one is refused.
    AnswerGoogle({GoogleSignIn::Status::Success, "google:thief"});
    EXPECT_EQ(Finish(AccountService::LinkEmail("thief@home.org", "long enough")), OtherGoogle);
    AnswerGoogle({GoogleSignIn::Status::Success, "google:ada"});
    EXPECT_EQ(Finish(AccountService::LinkEmail("ada@hmoe.org", "long enough")), Success);
    // From the second address on, the existing password is what counts: a different one is
    // refused, the right one replaces the mistyped address.
    EXPECT_EQ(Finish(AccountService::LinkEmail("ada@home.org", "another one")), InvalidCredentials);
    EXPECT_EQ(Finish(AccountService::LinkEmail("ada@home.org", "long enough")), Success);
    EXPECT_EQ(The<AvatarService>().Current().email, "ada@home.org");
}

TEST_F(Accounts, LeaveNothingWhenTheyAreDeleted) {
    for (const bool answerLost : {false, true}) {
        const std::string ada = Join("Ada");
        // The id must be that of the open account, or nothing is deleted.
        EXPECT_FALSE(Finish(AccountService::DeleteAccount("somebody else")));
        Break("shop_buy", "request_lost");
        EXPECT_FALSE(Finish(The<Wallet>().Buy("ball_lune")));  // stays stored, with the account's id
        // The server has deleted the account although its reply is lost, so the deletion must
        // still end as a success.
        if (answerLost) Break("account_delete", "reply_lost", 1);
        EXPECT_TRUE(Finish(AccountService::DeleteAccount(ada))) << answerLost;
        EXPECT_FALSE(session.IsLoggedIn());
        EXPECT_FALSE(The<GameSave>().Data().savedProfiles);
        EXPECT_TRUE(AccountSessionState::RequiresSignIn());
        EXPECT_EQ(AccountService::TakeDeletionNotice(), "Ton compte a été supprimé.");
        // The notice is handed out once and is then empty.
        EXPECT_EQ(AccountService::TakeDeletionNotice(), "");
        EXPECT_EQ(FilesThatMention(ada, phone.folder), "");
    }
}

TEST_F(Accounts, StayWhenTheDeletionIsLost) {
    const std::string ada = Join("Ada");
    // Nine lost requests cover repeated attempts too. The server never hears of the deletion, so
    // the phone must keep account and profile.
    Break("account_delete", "request_lost", 9);
    EXPECT_FALSE(Finish(AccountService::DeleteAccount(ada)));
    EXPECT_EQ(session.UserId(), ada);
    EXPECT_TRUE(The<DataManager>().ProfilActu());
}

TEST_F(Accounts, WorkWithAServerOnItsOwnThread) {
    Backend::Use(std::make_shared<EmbeddedServer>([this] { return Options(); }, EmbeddedServer::Pace::OwnThread));
    // The server works in real time on its own thread, so the game is stepped in small pieces with
    // short sleeps until the answer is there. The deadline of 20 seconds keeps a hanging task from
    // blocking the test run.
    const auto wait = [this](auto task) {
        const auto last = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!task.Done() && std::chrono::steady_clock::now() < last) {
            world.Step(0.001f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return task.Result();
    };
    EXPECT_TRUE(wait(session.ConnectWithDevice(false)));
    EXPECT_TRUE(wait(The<DataManager>().InitLocalAndCloud()));
    EXPECT_EQ(wait(AccountService::LinkEmail("ada@home.org", "long enough")), Success);
    The<AvatarService>().Refresh();  // still running when the game ends
}

TEST(AvatarService, LoadsPicturesFromOneHostOnly) {
    const std::string place = "https://lh3.googleusercontent.com/";
    // The size becomes 256 and "-c" is added where it is missing, while further options such as
    // "-k" stay. An address without a size is left alone. Plain http and other hosts give an empty
    // address, even when the path contains the right host name.
    for (auto& [given, asked] : std::map<std::string, std::string>{{place + "x=s96-c", place + "x=s256-c"},
                                                                   {place + "x=s96", place + "x=s256-c"},
                                                                   {place + "x=s96-c-k", place + "x=s256-c-k"},
                                                                   {place + "x", place + "x"},
                                                                   {"http://lh3.googleusercontent.com/x", ""},
                                                                   {"https://evil.org/a.googleusercontent.com/x", ""},
                                                                   {"https://evil.org/x", ""},
                                                                   {"", ""}})
        EXPECT_EQ(AvatarService::PictureAddress(given), asked) << given;
}

}  // namespace
}  // namespace Vorlane
