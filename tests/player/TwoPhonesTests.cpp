/*
 * Plays on two phones that share an account and checks that deletions, newer saves and matches
 * played offline reach the other one. The fixture's own world is the first phone, and `other` is
 * the second, with separate stored files. Helpers select a world before they use its services, and
 * a test syncs a phone to let it see what the server holds.
 */
#include "ServedFixture.h"
#include "backend/GameSave.h"
#include "player/AccountService.h"
#include "player/DataManager.h"

namespace Vorlane {
namespace {

/// One account on two phones, at the game's own server.
class TwoPhones : public ServedFixture {
protected:
    TwoPhones() {
        EXPECT_TRUE(Finish(The<BackendSession>().BeginNewAccount()));
        EXPECT_TRUE(The<DataManager>().CreateProfile("Ada", 3));
        EXPECT_TRUE(The<BackendSession>().RememberCurrentAccount());
        EXPECT_TRUE(Finish(The<DataManager>().SaveGame()));
        EXPECT_EQ(Finish(AccountService::LinkEmail("ada@home.org", "long enough")), AccountResult::Success);

        otherPhone.emplace();  // from here on, new files are its own
        const World::Use there(other);
        Backend::Use(door);
        EXPECT_TRUE(FinishOn(other, The<BackendSession>().BeginNewAccount()));
        EXPECT_EQ(FinishOn(other, AccountService::Login("ada@home.org", "long enough")), AccountResult::Success);
    }

    // Advances only the given world and hides the function of the same name outside the class. The
    // limit of 2000 frames is 100 seconds of game time, so a task that hangs can't block the
    // tests.
    template <class T>
    static T FinishOn(World& world, Task<T> task) {
        for (int frame = 0; !task.Done() && frame < 2000; ++frame) world.Step(0.05f);
        return task.Result();
    }
    void Win(World& on, int goals) {
        const World::Use there(on);
        ProfileData& profile = *The<DataManager>().ProfilActu();
        ++profile.stats.NbrWin, ++profile.stats.NbrPlayerGames;
        profile.stats.NbrGoalsScored += goals;
        // The history entry has to accompany the counters, because the tests compare both after
        // merging.
        profile.AddToHistory({3, goals, 5, 0});
        FinishOn(on, The<DataManager>().SaveGame());
    }
    /// The network is there again, and each phone finds that out by itself.
    void Reconnect(World& first, World& second) {
        door->Hook("down", R"({"seconds":0})");
        // The first phone's second turn is needed to fetch what the second one uploaded after the
        // first turn.
        for (World* phone : {&first, &second, &first, &second}) {
            const World::Use there(*phone);
            for (int frame = 0; frame < 700; ++frame) phone->Step(0.05f);
            FinishOn(*phone, The<GameSave>().Sync());
        }
    }
    static ProfileData Profile(World& on) {
        const World::Use there(on);
        return *The<DataManager>().ProfilActu();
    }

    // The order matters on destruction: `other` goes first, then the files it uses.
    std::optional<EmptyPhone> otherPhone;
    World other;
};

TEST_F(TwoPhones, AnAccountDeletedOnOneIsGoneOnTheOther) {
    EXPECT_TRUE(Finish(AccountService::DeleteAccount(The<BackendSession>().UserId())));
    const World::Use there(other);
    auto& session = The<BackendSession>();
    bool dismissed = false;
    session.Dismissed.Add([&] { dismissed = true; });
    // The other phone hears of the deletion only through this sync, so the listener has to be
    // added before it.
    FinishOn(other, The<GameSave>().Sync());
    EXPECT_TRUE(dismissed);
    EXPECT_FALSE(session.IsLoggedIn());
    EXPECT_TRUE(AccountSessionState::RequiresSignIn());
    EXPECT_FALSE(The<DataManager>().ProfilActu());
    EXPECT_TRUE(FinishOn(other, session.ConnectWithDevice(true)));  // as somebody new
    EXPECT_FALSE(The<GameSave>().Data().savedProfiles);
}

TEST_F(TwoPhones, TheOneLeftIdleForLongTakesWhatIsNewer) {
    // Makes 70 separate saves that the idle phone misses. Its old copy must give way to the newest
    // state and not overwrite it.
    for (int i = 0; i < 70; ++i) Win(world, 1);
    The<DataManager>().ProfilActu()->nickname = "Grace";
    Finish(The<DataManager>().SaveGame());
    const World::Use there(other);
    FinishOn(other, The<GameSave>().Sync());
    EXPECT_EQ(Profile(other).nickname, "Grace");
}

TEST_F(TwoPhones, WhatBothPlayedWithoutANetworkAddsUp) {
    for (bool mineFirst : {true, false}) {
        const int before = Profile(world).stats.NbrWin;
        door->Hook("down", R"({"seconds":1e9})");
        Win(world, 1), Win(world, 2);
        Win(other, 3);
        Reconnect(mineFirst ? world : other, mineFirst ? other : world);
        // Two wins on one phone and one on the other. Starting from 0, the rounds end at 3 and 6.
        EXPECT_EQ(Profile(world).stats.NbrWin, before + 3);
        EXPECT_EQ(Profile(world), Profile(other));
    }
    EXPECT_EQ(Profile(other).Historiquerencontres.size(), 6u);
}

}  // namespace
}  // namespace Vorlane
