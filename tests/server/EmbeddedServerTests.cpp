/*
 * Checks the server that runs inside the game: how calls and live messages are delivered, and how
 * its store file survives damage, a full disk and a copy without its log. In SameFrame pace a test
 * moves `now` and calls Tick itself, so delays are exact. In OwnThread pace the answer comes from
 * another thread and the Ask helper waits for it. Live channels write what happens to them into
 * `events`, in order.
 */
#include "server/EmbeddedServer.h"

#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <future>

#include "ServerFixture.h"
#include "protocol/Social.h"

using namespace Vorlane;

namespace {

class EmbeddedServerTest : public ServerTest {
protected:
    // Replaces the usual set-up, because the tests here start servers of their own.
    void SetUp() override {}

    // Waits for the answer, so it works in both paces. In SameFrame pace it must not be used for a
    // delayed call: nobody would call Tick while it waits.
    static ServerAnswer Ask(EmbeddedServer& transport, const std::string& procedure, const std::string& body,
                            const std::string& token = {}) {
        std::promise<ServerAnswer> answer;
        transport.Call({procedure, body, token}, [&](ServerAnswer a) { answer.set_value(std::move(a)); });
        return answer.get_future().get();
    }
    std::string SignIn(EmbeddedServer& transport) {
        return FromJson<SessionTokens>(Ask(transport, "sign_in_device", ToJson(DeviceSignIn{Id(), true})).body)->access;
    }
    static std::string IdOf(const std::string& token) { return ReadToken(token)->uid; }

    // The callbacks write to `events` without a lock. That is enough in SameFrame pace, where they
    // run on the test's thread.
    LiveEvents RecordEvents() {
        return {.opened = [this] { events.push_back("opened"); },
                .received = [this](std::string text) { events.push_back(std::move(text)); },
                .closed = [this](std::string why) { events.push_back("closed " + why); }};
    }
    std::vector<std::string> events;
};

}  // namespace

TEST_F(EmbeddedServerTest, AnswersWithinTheCallInSameFramePace) {
    EmbeddedServer transport([this] { return Options(); }, EmbeddedServer::Pace::SameFrame);
    int status = -1;
    transport.Call({"account_read"}, [&](ServerAnswer answer) { status = answer.status; });
    EXPECT_EQ(status, 401);

    transport.Hook("delay", R"({"procedure":"account_read","seconds":3})");
    // Forgets the 401 from above, which would otherwise pass for the delayed answer.
    status = -1;
    transport.Call({"account_read"}, [&](ServerAnswer answer) { status = answer.status; });
    // Two of the three seconds: still no answer. The next one completes them.
    now += 2;
    transport.Tick();
    EXPECT_EQ(status, -1);
    now += 1;
    transport.Tick();
    EXPECT_EQ(status, 401);
}

TEST_F(EmbeddedServerTest, KeepsAccountsAndReplacesADamagedStore) {
    const Files::Path file = folder / "server.db";
    ServerOptions options = Options();
    options.file = file;
    std::string device = ToJson(DeviceSignIn{Id(), true});
    // Starts a server on the same file and shuts it down again on return, so each call is like a
    // new start of the game. The result tells whether the account had to be created.
    const auto isNew = [&] {
        EmbeddedServer transport([&] { return options; }, EmbeddedServer::Pace::OwnThread);
        return FromJson<SessionTokens>(Ask(transport, "sign_in_device", device).body)->created;
    };
    EXPECT_TRUE(isNew());
    EXPECT_FALSE(isNew());
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);

    // The write-ahead log goes first, since SQLite might otherwise bring back pages from it and
    // hide the damage.
    std::filesystem::remove(file.string() + "-wal");
    std::ofstream(file) << "not a database, but longer than the header of one, which SQLite checks first";
    device = ToJson(DeviceSignIn{Id(), true, "the lost account"});
    EXPECT_TRUE(isNew());
    int aside = 0;
    for (auto& entry : std::filesystem::directory_iterator(folder))
        aside += entry.path().string().find(".broken-") != std::string::npos;
    // The damaged file is moved aside under a new name, not deleted.
    EXPECT_EQ(aside, 1);
}

TEST_F(EmbeddedServerTest, StartsOnceTheFullDiskHasRoom) {
    ServerOptions options = Options();
    options.file = folder / "server.db";
    const std::string device = ToJson(DeviceSignIn{Id(), true});
    // Creates the store and the account while there is still room. This server is gone at the end
    // of the line.
    Server(options).Handle({"sign_in_device", device});

    // Writing beyond the size limit would otherwise end the whole process. With the signal
    // ignored, the write just fails, much as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowers the soft limit only. The hard one stays as it was, so the process may raise the limit
    // again.
    const rlimit full{0, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EmbeddedServer transport([options] { return options; }, EmbeddedServer::Pace::SameFrame);
    EXPECT_EQ(Ask(transport, "sign_in_device", device).status, ServerAnswer::DiskFull);
    // The limit holds for the whole process, so it is lifted as soon as the answer is known. The
    // same transport must now start its store.
    setrlimit(RLIMIT_FSIZE, &before);
    const auto session = FromJson<SessionTokens>(Ask(transport, "sign_in_device", device).body);
    ASSERT_TRUE(session);
    // The account from before the trouble is found: a full disk must not be taken for a damaged
    // store and lead to a new one.
    EXPECT_FALSE(session->created);
}

TEST_F(EmbeddedServerTest, MakesACheckpointWhenIdle) {
    ServerOptions options = Options();
    options.file = folder / "server.db";
    EmbeddedServer transport([options] { return options; }, EmbeddedServer::Pace::OwnThread);
    const std::string device = ToJson(DeviceSignIn{Id(), true});
    Ask(transport, "sign_in_device", device);
    // Opens a copy of the main file alone. If the sign-in creates the account there, the original
    // was still just in the log. Each copy gets a new name, because that sign-in writes the
    // account into it.
    const auto isInTheFile = [&] {
        ServerOptions copied = options;
        copied.file = folder / (NewGuid() + ".db");  // without the write-ahead log beside it
        std::filesystem::copy_file(options.file, copied.file);
        try {
            return !FromJson<SessionTokens>(Server(copied).Handle({"sign_in_device", device}).body)->created;
        } catch (const StoreError&) {
            return false;  // copied in the middle of a write
        }
    };
    // Waits ten seconds at most, in real time, since the server works on its own thread.
    for (int wait = 0; wait < 100 && !isInTheFile(); ++wait)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_TRUE(isInTheFile());
}

TEST_F(EmbeddedServerTest, KeepsTheOrderOfDelayedMessages) {
    EmbeddedServer transport([this] { return Options(); }, EmbeddedServer::Pace::SameFrame);
    const auto link = transport.OpenLive(SignIn(transport), RecordEvents());
    events.clear();
    transport.Hook("delay", R"({"procedure":"live","seconds":1})");
    link->Send(R"({"do":"dance","id":1})");
    // Ends the delay before the second message is sent. It could be handled at once, but must not
    // overtake the first.
    transport.Hook("delay", R"({"procedure":"live","seconds":0})");
    link->Send(R"({"do":"dance","id":2})");
    EXPECT_TRUE(events.empty());
    now += 1;
    transport.Tick();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_NE(events[0].find(R"("re":1)"), std::string::npos);
}

TEST_F(EmbeddedServerTest, SendsNoticesToTheOpenChannelOnly) {
    EmbeddedServer transport([this] { return Options(); }, EmbeddedServer::Pace::SameFrame);
    const std::string one = SignIn(transport), two = SignIn(transport);
    auto refused = transport.OpenLive("forged", RecordEvents());
    EXPECT_EQ(events, std::vector<std::string>{"closed no_session"});
    events.clear();

    auto link = transport.OpenLive(one, RecordEvents());
    // The second account's request causes a notice for the first one, which arrives before the
    // answer to the message sent next.
    Ask(transport, "friend_add", ToJson(FriendCall{{IdOf(one)}}), two);
    link->Send(R"({"do":"dance","id":4})");
    ASSERT_EQ(events.size(), 3u);
    EXPECT_EQ(events[0], "opened");
    EXPECT_NE(events[1].find(R"("code":-2)"), std::string::npos) << events[1];
    EXPECT_EQ(events[2], R"({"re":4,"ok":false,"error":"unknown"})");

    auto newer = transport.OpenLive(one, RecordEvents());
    // The new channel opens before the old one hears that it was replaced. Both write into the
    // same list.
    ASSERT_EQ(events.size(), 5u);
    EXPECT_EQ(events[3], "opened");
    EXPECT_EQ(events[4], "closed replaced");
    newer.reset();
    // The friendship is undone first, so that adding it again is news that would be sent to an
    // open channel.
    Ask(transport, "friend_remove", ToJson(FriendCall{{IdOf(one)}}), two);
    Ask(transport, "friend_add", ToJson(FriendCall{{IdOf(one)}}), two);
    EXPECT_EQ(events.size(), 5u);  // closed: no more messages
}
