/*
 * Checks how a saved login is restored, refreshed, replaced, ended or run out, against a scripted
 * server. The fixture signs in and saves in a first world; Restart then runs a second world on the
 * same transport, so the login passes between them through the save. A test picks the server's
 * behaviour with `reachable` or its own answers, usually before the restart, and Frames and Ends
 * step whichever world `now` points to.
 */
#include <gtest/gtest.h>

#include "BackendFixture.h"
#include "backend/GameSave.h"
#include "base/Calendar.h"
#include "engine/InputSource.h"

namespace Vorlane {
namespace {

/// A phone that "ada" has used; then the game restarts and the server answers differently.
class Sessions : public BackendFixture {
protected:
    // The nickname is set before Write so that a restarted game finds it; later tests check that
    // it outlives a change of session.
    Sessions() {
        The<GameSave>().Data().savedProfiles.emplace().nickname = "Ada";
        The<BackendSession>().DeviceId();
        The<GameSave>().Write();
        // The answers look at `reachable` on each call, so a test can cut or restore the
        // connection halfway without replacing them.
        transport->answers["healthcheck"] = [this](auto&) { return ServerAnswer{reachable ? 200 : 0}; };
        transport->answers["sign_in_device"] = [this](auto&) {
            return reachable ? SessionAnswer("ada") : ServerAnswer{};
        };
        transport->answers["refresh"] = [this](auto&) {
            return reachable ? SessionAnswer("ada", "2") : ServerAnswer{};
        };
    }

    // Call this before Restart, since the second world has to find the tokens already written.
    void Keep(SessionTokens stored) {
        The<GameSave>().Data().SessionData = {stored.access, stored.refresh};
        The<GameSave>().Write();
    }
    /// Runs `play` in a second start of the game; the first world is paused.
    template <class Play>
    void Restart(Play play) {
        // `here` makes The<...> find the services of the second world, so it comes before the
        // transport is installed. Being declared after `second`, it is undone before that world is
        // destroyed.
        World second;
        const World::Use here(second);
        Backend::Use(transport);
        now = &second;
        play(The<BackendSession>());
        // Must happen before `second` goes out of scope, or Frames and Ends would step a destroyed
        // world.
        now = &world;
    }
    // Plays time in steps of 0.05 seconds, so 0.1 gives two steps and 60 about 1200.
    void Frames(float seconds) {
        for (; seconds > 0; seconds -= 0.05f) now->Step(0.05f);
    }
    // Steps `now`, so a task begun inside Restart is driven by the second world.
    bool Ends(Task<bool> task) { return FinishOn(*now, std::move(task)); }

    World* now = &world;
    bool reachable = true;
};

TEST_F(Sessions, AreRestoredFromTheSavedTokens) {
    // Each row gives saved tokens and the server calls they should cost. An access token with 200
    // left is renewed early, but if the refresh token is over it is simply used, as it still
    // works. Only a session that is over, unreadable or missing costs a device sign-in.
    const struct {
        const char* what;
        SessionTokens stored;
        size_t refreshes, signIns;
    } cases[] = {
        {"good for an hour", Session("ada"), 0, 0},
        {"nearly over", {Token("ada", "a", 200), Token("ada", "r", 5000)}, 1, 0},
        {"nearly over, without another", {Token("ada", "a", 200), Token("ada", "r", -5)}, 0, 0},
        {"over", {Token("ada", "a", -5), Token("ada", "r", -5)}, 0, 1},
        {"unreadable", {"junk", "junk"}, 0, 1},
        {"none", {}, 0, 1},
    };
    for (auto& expected : cases) {
        SCOPED_TRACE(expected.what);
        Keep(expected.stored);
        Restart([&](BackendSession& session) {
            // The transport is shared by all restarts, so earlier calls must be forgotten before
            // counting.
            transport->asked.clear();
            EXPECT_TRUE(Ends(session.ConnectWithDevice(false)));
            EXPECT_EQ(session.UserId(), "ada");
            EXPECT_EQ(transport->Count("refresh"), expected.refreshes);
            EXPECT_EQ(transport->Count("sign_in_device"), expected.signIns);
            EXPECT_EQ(The<GameSave>().Data().savedProfiles->nickname, "Ada");
            // New tokens have to reach the save data too, or the next start would begin with the
            // old ones.
            EXPECT_EQ(The<GameSave>().Data().SessionData.KeyAuthToken, session.AccessToken());
        });
    }
}

TEST_F(Sessions, StartByThemselvesWhenTheServerIsBack) {
    // The first case can come back with a refresh, the second only with a device sign-in.
    for (SessionTokens stored : {SessionTokens{Token("ada", "a", -5), Token("ada", "r", 5000)}, SessionTokens{}}) {
        Keep(stored);
        reachable = false;
        Restart([&](BackendSession& session) {
            EXPECT_FALSE(Ends(session.ConnectWithDevice(false)));
            // A failed connection must not cost the player the stored refresh token.
            EXPECT_EQ(The<GameSave>().Data().SessionData.KeyRefreshToken, stored.refresh);
            Frames(60);
            EXPECT_FALSE(session.IsLoggedIn());
            reachable = true;
            // The test calls nothing on the session here, so it has to try again by itself within
            // these 95 seconds.
            Frames(95);
            EXPECT_TRUE(session.IsLoggedIn());
        });
    }
}

TEST_F(Sessions, AreReplacedByADeviceSignInWhenTheServerEndedThem) {
    transport->answers["refresh"] = [](auto&) { return ServerAnswer{401, "{}"}; };
    transport->answers["sign_in_device"] = [](auto&) { return SessionAnswer("ada", "device"); };
    // Accepts only the token that the device sign-in hands out. The call below therefore succeeds
    // only if the 401 leads past the refused refresh to a device sign-in, and the request is then
    // repeated with the new token.
    transport->answers["purse"] = [](const ServerCall& call) {
        return ServerAnswer{call.token == Token("ada", "device") ? 200 : 401, "{}"};
    };
    EXPECT_TRUE(Finish(Backend::Call("purse")));  // the server refuses the session while the game is running

    // With 100 left the access token is due for renewal, so this start also meets the refused
    // refresh and must fall back to the device.
    Keep({Token("ada", "a", 100), Token("ada", "r", 5000)});
    Restart([&](BackendSession& session) { EXPECT_TRUE(Ends(session.ConnectWithDevice(false))); });
}

TEST_F(Sessions, KeepTheProfileWhenTheServerLostTheAccount) {
    Keep({});
    // The same device now gets a newly created account with another id. The local profile must
    // pass to that account and count as unsent.
    transport->answers["sign_in_device"] = [](auto&) {
        auto session = Session("ada-again");
        session.created = true;
        return ServerAnswer{200, ToJson(session)};
    };
    Restart([&](BackendSession& session) {
        EXPECT_TRUE(Ends(session.ConnectWithDevice(false)));
        const SaveData& save = The<GameSave>().Data();
        EXPECT_TRUE(save.Owns("ada-again"));
        ASSERT_TRUE(save.savedProfiles);
        EXPECT_EQ(save.savedProfiles->nickname, "Ada");
        EXPECT_TRUE(The<GameSave>().Unsent());
    });
}

TEST_F(Sessions, BelongToTheLatestSignIn) {
    auto& session = The<BackendSession>();
    The<GameSave>().Data().SessionData = {};
    // Without a scripted answer the requests stay open until the test answers them by hand, which
    // lets two sign-ins overlap.
    transport->answers.erase("sign_in_device");
    auto first = session.ConnectWithDevice(true), second = session.ConnectWithDevice(true);
    transport->Answer(200, SessionAnswer("first").body);
    // The second sign-in has overtaken the first, whose answer must neither succeed nor change the
    // user.
    EXPECT_FALSE(Finish(first));
    EXPECT_EQ(session.UserId(), "ada");
    transport->Answer(200, SessionAnswer("second").body);
    EXPECT_TRUE(Finish(second));
    EXPECT_EQ(session.UserId(), "second");

    The<GameSave>().Data().SessionData = {};
    auto third = session.ConnectWithDevice(true);
    session.Logout();
    while (!transport->open.empty()) transport->Answer(200, SessionAnswer("third").body);
    EXPECT_FALSE(Finish(third));
    EXPECT_FALSE(session.IsLoggedIn());
}

TEST_F(Sessions, StayEndedAfterALogoutUntilAnAccountIsRemembered) {
    auto& session = The<BackendSession>();
    // A copy, because BeginNewAccount changes the device id.
    const std::string before = session.DeviceId();
    session.Logout();
    Restart([&](BackendSession& session) {
        transport->asked.clear();
        EXPECT_FALSE(Ends(session.ConnectWithDevice(false)));
        EXPECT_TRUE(transport->asked.empty());

        EXPECT_TRUE(Ends(session.BeginNewAccount()));
        EXPECT_NE(session.DeviceId(), before);
        EXPECT_EQ(The<GameSave>().Data().SessionData.KeyAuthToken, "");  // stored only once the player confirms
        EXPECT_TRUE(AccountSessionState::RequiresSignIn());
        EXPECT_TRUE(session.RememberCurrentAccount());
    });
    // The test writes nothing itself, so this start relies on what the previous one stored.
    Restart([&](BackendSession& session) { EXPECT_TRUE(Ends(session.ConnectWithDevice(false))); });
}

TEST_F(Sessions, LeaveNoSecretsInLogsOrReadableFiles) {
    std::string log;
    const auto before = ListenToLog([&](LogLevel, std::string_view line) { log += line; });
    auto& session = The<BackendSession>();
    const std::string credential = session.DeviceId(), token = session.AccessToken();
    // Being offline makes the sign-in fail, so that failures are logged as well.
    reachable = false;
    session.Logout();
    Finish(session.ConnectWithDevice(true));
    // The listener refers to the local `log`, so it must be replaced before the test ends.
    ListenToLog(before);
    // Without any log lines the search below would prove nothing.
    EXPECT_NE(log, "");
    for (auto& secret : {credential, token, session.DeviceId()}) EXPECT_EQ(log.find(secret), log.npos);
    for (auto& file : std::filesystem::recursive_directory_iterator(phone.folder)) {
        // Covers all rights of group and others: mode 0644 leaves 0044 and fails, 0600 leaves
        // nothing and passes.
        const auto others = std::filesystem::perms::group_all | std::filesystem::perms::others_all;
        if (file.is_regular_file()) EXPECT_EQ(file.status().permissions() & others, std::filesystem::perms::none);
    }
}

/// Otherwise the phone would use an expired token after it has slept.
TEST_F(Sessions, ExpireWhileThePhoneSleeps) {
    // Static, so that the lambda can read it without a capture. It is set in a separate statement
    // because a static initializer runs only once.
    static double date;
    date = Calendar::Now();
    Calendar::Use([] { return date; });
    EXPECT_FALSE(The<BackendSession>().ExpiresSoon());
    InputSource::Focus(false);
    Frames(0.1f);
    // Only the calendar moves by an hour; the game itself plays a few frames. The session must
    // therefore measure its age by the date and not by played time.
    date += 3600;
    InputSource::Focus(true);
    Frames(0.1f);
    EXPECT_TRUE(The<BackendSession>().ExpiresSoon());
    // The clock is shared, so later tests would otherwise see a date that stands still.
    Calendar::Use([] { return double(std::time(nullptr)); });
}

}  // namespace
}  // namespace Vorlane
