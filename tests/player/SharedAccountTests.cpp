/*
 * Keeps one account on two phones, each with its own World and stored files, and checks what one
 * learns of the other's changes through the server. The<> finds the services of the world in use,
 * so the helpers switch worlds with World::Use before they touch a phone. The first phone is
 * `world`, the second `other`. A change travels when the phone that made it saves and the other
 * one syncs.
 */
#include "ServedFixture.h"
#include "backend/GameSave.h"
#include "player/AccountService.h"
#include "player/DataManager.h"
#include "player/EmoteChoice.h"

namespace Vorlane {
namespace {

/// One account on two phones, with the real server.
class SharedAccount : public ServedFixture {
protected:
    // The first phone has to save its profile and link an email address before the second can sign
    // in with that address and share the account.
    SharedAccount() {
        EXPECT_TRUE(Finish(The<BackendSession>().BeginNewAccount()));
        EXPECT_TRUE(The<DataManager>().CreateProfile("Ada", 3));
        EXPECT_TRUE(The<BackendSession>().RememberCurrentAccount());
        EXPECT_TRUE(Finish(The<DataManager>().SaveGame()));
        EXPECT_EQ(Finish(AccountService::LinkEmail("ada@home.org", "long enough")), AccountResult::Success);

        otherPhone.emplace();  // later files belong to the other phone
        const World::Use there(other);
        Backend::Use(transport);
        EXPECT_TRUE(FinishOn(other, The<BackendSession>().BeginNewAccount()));
        EXPECT_EQ(FinishOn(other, AccountService::Login("ada@home.org", "long enough")), AccountResult::Success);
    }

    // Plays one won match and saves it. The result of saving is ignored, because some tests call
    // this while the server can't be reached.
    void Win(World& on, int goals) {
        const World::Use there(on);
        ProfileData& profile = *The<DataManager>().ProfilActu();
        ++profile.stats.NbrWin, ++profile.stats.NbrPlayerGames;
        profile.stats.NbrGoalsScored += goals;
        profile.AddToHistory({3, goals, 5, 0});
        FinishOn(on, The<DataManager>().SaveGame());
    }
    /// The server is reachable again; each phone must notice that by itself.
    void Reconnect(World& first, World& second) {
        transport->Hook("down", R"({"seconds":0})");
        // Each phone gets two turns of 35 seconds. The first can't know the other's matches in its
        // first turn; it picks them up in its second, after the other has uploaded them.
        for (World* phone : {&first, &second, &first, &second}) {
            const World::Use there(*phone);
            for (int frame = 0; frame < 700; ++frame) phone->Step(0.05f);
            FinishOn(*phone, The<GameSave>().Sync());
        }
    }
    void ResetPassword() {
        EXPECT_EQ(Finish(AccountService::RequestPasswordReset("ada@home.org")), AccountResult::Success);
        // Takes the code from the newest mail, so no other mail may be sent between the request
        // and the confirmation.
        EXPECT_EQ(Finish(AccountService::ConfirmPasswordReset("ada@home.org", mails.back().code, "a new password")),
                  AccountResult::Success);
    }
    /// The other phone wins a match, but can't upload the result.
    void WinUnheard() {
        // One refused read is enough to keep the win on the phone, where it waits for a later
        // sync.
        Break("storage_read", "400", 1);
        Win(other, 4);
    }
    /// Signs in on the other phone with the new password. Returns the goals that the first phone knows afterwards.
    int GoalsAfterSigningInAgain() {
        {
            // This inner block ends the use of the other world before the first phone's begins.
            // Signing in must upload the unheard win, or the first phone would find nothing new.
            const World::Use there(other);
            EXPECT_TRUE(FinishOn(other, The<BackendSession>().BeginNewAccount()));
            EXPECT_EQ(FinishOn(other, AccountService::Login("ada@home.org", "a new password")), AccountResult::Success);
        }
        const World::Use first(world);
        EXPECT_TRUE(Finish(The<GameSave>().Sync()));
        return Profile(world).stats.NbrGoalsScored;
    }
    // Returns a copy, so profiles of both phones can be compared after their worlds are no longer
    // in use.
    static ProfileData Profile(World& on) {
        const World::Use there(on);
        return *The<DataManager>().ProfilActu();
    }

    // Declared before `other`, so the world is destroyed first, while its phone's files still
    // exist.
    std::optional<EmptyPhone> otherPhone;
    World other;
};

TEST_F(SharedAccount, DeletedOnOnePhoneIsGoneOnTheOther) {
    EXPECT_TRUE(Finish(AccountService::DeleteAccount(The<BackendSession>().UserId())));
    const World::Use there(other);
    auto& session = The<BackendSession>();
    std::optional<BackendSession::SignOutReason> dismissed;
    session.SignedOutByServer.Add([&](BackendSession::SignOutReason why) { dismissed = why; });
    // Kept now because the id is gone from the session once the server has signed it out, and the
    // search for leftover files needs it.
    const std::string account = session.UserId();
    EXPECT_TRUE(EmoteChoice::Select(""));  // stored with the account's id
    FinishOn(other, The<GameSave>().Sync());
    EXPECT_EQ(dismissed, BackendSession::SignOutReason::AccountDeleted);
    EXPECT_EQ(FilesThatMention(account, otherPhone->folder), "");
    EXPECT_FALSE(session.IsLoggedIn());
    EXPECT_TRUE(AccountSessionState::RequiresSignIn());
    EXPECT_FALSE(The<DataManager>().ProfilActu());
    EXPECT_TRUE(FinishOn(other, session.ConnectWithDevice(true)));  // with a new account
    EXPECT_FALSE(The<GameSave>().Data().savedProfiles);
}

TEST_F(SharedAccount, GetsANewPasswordAndLosesNothingOnTheOtherPhone) {
    WinUnheard();
    ResetPassword();
    const World::Use there(other);
    auto& session = The<BackendSession>();
    FinishOn(other, The<GameSave>().Sync());
    EXPECT_FALSE(session.IsLoggedIn());
    EXPECT_TRUE(AccountSessionState::RequiresSignIn());

    EXPECT_TRUE(FinishOn(other, session.ResumeOrBeginNewAccount()));  // meanwhile, another player uses the phone
    EXPECT_TRUE(FinishOn(other, The<DataManager>().InitLocalAndCloud()));
    // The newcomer must not see the goals that the signed-out player still has stored on this
    // phone. They turn up only when that player signs in again.
    EXPECT_EQ(Profile(other).stats.NbrGoalsScored, 0);
    EXPECT_EQ(GoalsAfterSigningInAgain(), 4);
}

/// The phone learns of the new password when a call is refused, or earlier, when it refreshes an old session.
class ShutOutPhone : public SharedAccount, public ::testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(WithAnOldSession, ShutOutPhone, ::testing::Bool());

TEST_P(ShutOutPhone, DoesntTreatARefusedDeletionAsDone) {
    WinUnheard();
    // Lets the session grow old enough that it must be refreshed before the next call. The
    // assertion below makes sure that both variants really take different paths.
    if (GetParam()) other.Step(3500);
    ResetPassword();
    const World::Use there(other);
    ASSERT_EQ(The<BackendSession>().ExpiresSoon(), GetParam());
    EXPECT_FALSE(FinishOn(other, AccountService::DeleteAccount(The<BackendSession>().UserId())));
    // A notice would tell the player that the account is gone, although the server refused. The
    // unsent win must survive the attempt as well.
    EXPECT_EQ(AccountService::TakeDeletionNotice(), "");
    EXPECT_EQ(GoalsAfterSigningInAgain(), 4);
}

TEST_F(SharedAccount, IsUpdatedOnAPhoneThatWasIdleForLong) {
    for (int i = 0; i < 70; ++i) Win(world, 1);
    // The nickname changes after the 70 wins, so finding it on the other phone shows that the very
    // last save arrived.
    The<DataManager>().ProfilActu()->nickname = "Grace";
    Finish(The<DataManager>().SaveGame());
    const World::Use there(other);
    FinishOn(other, The<GameSave>().Sync());
    EXPECT_EQ(Profile(other).nickname, "Grace");
}

TEST_F(SharedAccount, AddsUpWhatBothPhonesPlayedOffline) {
    // Either phone may be first to reach the server, and both orders must give the same sum.
    // Taking the newer profile as a whole would lose the other phone's wins.
    for (bool mineFirst : {true, false}) {
        const int before = Profile(world).stats.NbrWin;
        transport->Hook("down", R"({"seconds":1e9})");
        Win(world, 1), Win(world, 2);
        Win(other, 3);
        Reconnect(mineFirst ? world : other, mineFirst ? other : world);
        EXPECT_EQ(Profile(world).stats.NbrWin, before + 3);
        EXPECT_EQ(Profile(world), Profile(other));
    }
    // Two rounds of three matches. The second round repeats the goals of the first, so
    // equal-looking matches must not be merged into one.
    EXPECT_EQ(Profile(other).Historiquerencontres.size(), 6u);
}

}  // namespace
}  // namespace Vorlane
