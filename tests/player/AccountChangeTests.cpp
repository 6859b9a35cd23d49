/*
 * Puts two linked players on one phone and checks that neither gets the other's data. The fixture
 * wraps the server in a transport that can run a function just before a chosen answer. The first
 * test uses it to begin a new account in the middle of a login, load, save or sign-in, one answer
 * later in each round. The second starts the game without a session while the server is down.
 */
#include "ServedFixture.h"
#include "backend/GameSave.h"
#include "player/AccountService.h"
#include "player/DataManager.h"

namespace Vorlane {
namespace {

/// Runs a callback once, just before an answer reaches the phone.
class MeddlingTransport : public ServerTransport {
public:
    explicit MeddlingTransport(std::shared_ptr<ServerTransport> server) : server(std::move(server)) {}

    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override {
        server->Call(std::move(call), [this, answered = std::move(answered)](ServerAnswer answer) {
            // The count goes down only while a callback is set: with `left` at 2, the first answer
            // passes and the callback runs before the second. `meddle` is emptied first, so an
            // answer that arrives while the callback runs can't start it again.
            if (meddle && --left == 0) std::exchange(meddle, nullptr)();
            answered(std::move(answer));
        });
    }
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override {
        return server->OpenLive(std::move(token), std::move(events));
    }

    int left = 0;  // number of answers until the callback runs
    std::function<void()> meddle;

private:
    std::shared_ptr<ServerTransport> server;
};

/// Ada and Bob share this phone. One signs out while a request of that account is still running.
class AccountChanges : public ServedFixture {
protected:
    // Bob is created last, so he is the current player when a test begins. Linking an e-mail
    // address sets the password that `LogIn` uses.
    AccountChanges() {
        Backend::Use(meddling);
        for (const char* name : {"Ada", "Bob"}) {
            EXPECT_TRUE(Finish(session.BeginNewAccount()));
            EXPECT_TRUE(Finish(Backend::Call("account_rename", RenameCall{name})));
            EXPECT_TRUE(session.RememberCurrentAccount());
            The<DataManager>().CreateProfile(name, 3);
            Finish(The<DataManager>().SaveGame());
            EXPECT_EQ(Finish(AccountService::LinkEmail(std::string(name) + "@home.org", "long enough")),
                      AccountResult::Success);
        }
    }

    AccountResult LogIn(const std::string& name) {
        if (!session.IsLoggedIn()) Finish(session.ConnectWithDevice(true));
        return Finish(AccountService::Login(name, "long enough"));
    }
    std::string Shown() const {
        const auto& profile = The<GameSave>().Data().savedProfiles;
        return profile ? profile->nickname : "nobody";
    }
    void Pass(float seconds) {
        for (; seconds > 0; seconds -= 0.25f) world.Step(0.25f);
    }

    std::shared_ptr<MeddlingTransport> meddling = std::make_shared<MeddlingTransport>(transport);
    BackendSession& session = The<BackendSession>();
};

TEST_F(AccountChanges, NeverMixTwoPlayersData) {
    auto& data = The<DataManager>();
    const std::vector<std::pair<const char*, std::function<void()>>> doings{
        {"log in", [&] { LogIn("Bob"); }},
        {"load", [&] { Finish(data.InitLocalAndCloud()); }},
        {"save",
         [&] {
             if (ProfileData* mine = data.ProfilActu()) ++mine->stats.NbrWin;
             Finish(data.SaveGame());
         }},
        {"sign in again", [&] { Finish(session.ConnectWithDevice(true)); }},
    };
    int moments = 0;
    for (auto& [doing, act] : doings)
        for (int answer = 1, reached = true; reached; ++answer) {
            SCOPED_TRACE(std::string(doing) + ", left before answer " + std::to_string(answer));
            ASSERT_EQ(LogIn("Ada"), AccountResult::Success);
            ASSERT_EQ(Shown(), "Ada");
            meddling->left = answer;
            meddling->meddle = [&] { session.BeginNewAccount(); };
            act();  // must end, or `Finish` throws
            Pass(5);
            // An empty `meddle` means the callback ran. If it is still there, the action took
            // fewer than `answer` answers and its loop ends. Taking it out also keeps it from
            // running during Bob's login below.
            reached = !std::exchange(meddling->meddle, nullptr);
            moments += reached;
            // Either no profile is stored or the new account's has no nickname yet; "Ada" would
            // mean that a late answer brought her data back.
            if (reached) EXPECT_TRUE(Shown() == "nobody" || Shown() == "") << Shown();
            ASSERT_EQ(LogIn("Bob"), AccountResult::Success);
            EXPECT_EQ(Shown(), "Bob");
        }
    EXPECT_GE(moments, 6);
}

TEST_F(AccountChanges, KeepThePlayerAfterAnOfflineStart) {
    The<GameSave>().Data().SessionData = {};  // the session has expired
    The<GameSave>().Write();
    World nextStart;
    const World::Use use(nextStart);
    Backend::Use(transport);
    transport->Hook("down", R"({"seconds":20})");
    auto& data = The<DataManager>();
    The<BackendSession>().ConnectWithDevice(false);
    data.InitLocalAndCloud();
    // Game time and `now` advance together. From second 6 on a profile must be there, well before
    // the 20 seconds of the outage are over, so it has to come from the phone.
    for (int second = 0; second < 150; ++second) {
        nextStart.Step(1);
        now += 1;
        if (second > 5) ASSERT_TRUE(data.ProfilActu()) << second;
    }
    EXPECT_TRUE(The<BackendSession>().IsLoggedIn());
    EXPECT_EQ(data.ProfilActu()->nickname, "Bob");
}

}  // namespace
}  // namespace Vorlane
