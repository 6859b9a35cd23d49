#include "server/EmbeddedServer.h"

#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <future>

#include "ServerFixture.h"
#include "base/Hash.h"
#include "protocol/Social.h"

using namespace Vorlane;

namespace {

class EmbeddedDoorTest : public ServerTest {
protected:
    void SetUp() override {}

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

    LiveEvents Note() {
        return {.opened = [this] { heard.push_back("opened"); },
                .received = [this](std::string text) { heard.push_back(std::move(text)); },
                .closed = [this](std::string why) { heard.push_back("closed " + why); }};
    }
    std::vector<std::string> heard;
};

}  // namespace

TEST_F(EmbeddedDoorTest, AnswersWithinTheCallInScripts) {
    EmbeddedServer transport([this] { return Options(); }, EmbeddedServer::Pace::SameFrame);
    int status = -1;
    transport.Call({"account_read"}, [&](ServerAnswer answer) { status = answer.status; });
    EXPECT_EQ(status, 401);

    transport.Hook("delay", R"({"procedure":"account_read","seconds":3})");
    status = -1;
    transport.Call({"account_read"}, [&](ServerAnswer answer) { status = answer.status; });
    now += 2;
    transport.Tick();
    EXPECT_EQ(status, -1);
    now += 1;
    transport.Tick();
    EXPECT_EQ(status, 401);
}

TEST_F(EmbeddedDoorTest, KeepsAnAccountOnItsOwnThread) {
    const auto file = std::filesystem::temp_directory_path() / ("vorlane-" + NewGuid()) / "server.db";
    const auto options = [&] {
        ServerOptions o = Options();
        o.file = file;
        return o;
    };
    const std::string device = ToJson(DeviceSignIn{Id(), true});
    const auto isNew = [&] {
        EmbeddedServer transport(options, EmbeddedServer::Pace::OwnThread);
        return FromJson<SessionTokens>(Ask(transport, "sign_in_device", device).body)->created;
    };
    EXPECT_TRUE(isNew());
    EXPECT_FALSE(isNew());
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);

    std::filesystem::remove(file.string() + "-wal");
    std::ofstream(file) << "not a database, but long enough to be taken for one by somebody in a hurry";
    EXPECT_TRUE(isNew());
    int aside = 0;
    for (auto& entry : std::filesystem::directory_iterator(file.parent_path()))
        aside += entry.path().string().find(".broken-") != std::string::npos;
    EXPECT_EQ(aside, 1);
    std::filesystem::remove_all(file.parent_path());
}

TEST_F(EmbeddedDoorTest, WaitsForRoomOnAFullDisk) {
    const auto folder = std::filesystem::temp_directory_path() / ("vorlane-" + NewGuid());
    ServerOptions options = Options();
    options.file = folder / "server.db";
    const std::string device = ToJson(DeviceSignIn{Id(), true});
    Server(options).Handle({"sign_in_device", device});

    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{0, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EmbeddedServer transport([options] { return options; }, EmbeddedServer::Pace::SameFrame);
    EXPECT_EQ(Ask(transport, "sign_in_device", device).status, ServerAnswer::DiskFull);
    setrlimit(RLIMIT_FSIZE, &before);
    const auto session = FromJson<SessionTokens>(Ask(transport, "sign_in_device", device).body);
    ASSERT_TRUE(session);
    EXPECT_FALSE(session->created);
    std::filesystem::remove_all(folder);
}

TEST_F(EmbeddedDoorTest, BringsEverythingIntoTheFileInACalmMoment) {
    const auto folder = std::filesystem::temp_directory_path() / ("vorlane-" + NewGuid());
    ServerOptions options = Options();
    options.file = folder / "server.db";
    EmbeddedServer transport([options] { return options; }, EmbeddedServer::Pace::OwnThread);
    const std::string device = ToJson(DeviceSignIn{Id(), true});
    Ask(transport, "sign_in_device", device);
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
    for (int wait = 0; wait < 100 && !isInTheFile(); ++wait)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_TRUE(isInTheFile());
    std::filesystem::remove_all(folder);
}

TEST_F(EmbeddedDoorTest, KeepsTheOrderOfALineThatWasSlow) {
    EmbeddedServer transport([this] { return Options(); }, EmbeddedServer::Pace::SameFrame);
    const auto link = transport.OpenLive(SignIn(transport), Note());
    heard.clear();
    transport.Hook("delay", R"({"procedure":"live","seconds":1})");
    link->Send(R"({"do":"dance","id":1})");
    transport.Hook("delay", R"({"procedure":"live","seconds":0})");
    link->Send(R"({"do":"dance","id":2})");
    EXPECT_TRUE(heard.empty());
    now += 1;
    transport.Tick();
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_NE(heard[0].find(R"("re":1)"), std::string::npos);
}

TEST_F(EmbeddedDoorTest, TellsNoticesAtOnce) {
    EmbeddedServer transport([this] { return Options(); }, EmbeddedServer::Pace::SameFrame);
    const std::string one = SignIn(transport), two = SignIn(transport);
    auto refused = transport.OpenLive("forged", Note());
    EXPECT_EQ(heard, std::vector<std::string>{"closed no_session"});
    heard.clear();

    auto link = transport.OpenLive(one, Note());
    Ask(transport, "friend_add", ToJson(FriendCall{{IdOf(one)}}), two);
    link->Send(R"({"do":"dance","id":4})");
    ASSERT_EQ(heard.size(), 3u);
    EXPECT_EQ(heard[0], "opened");
    EXPECT_NE(heard[1].find(R"("code":-2)"), std::string::npos) << heard[1];
    EXPECT_EQ(heard[2], R"({"re":4,"ok":false,"error":"unknown"})");

    auto newer = transport.OpenLive(one, Note());
    ASSERT_EQ(heard.size(), 5u);
    EXPECT_EQ(heard[3], "opened");
    EXPECT_EQ(heard[4], "closed replaced");
    newer.reset();
    Ask(transport, "friend_remove", ToJson(FriendCall{{IdOf(one)}}), two);
    Ask(transport, "friend_add", ToJson(FriendCall{{IdOf(one)}}), two);
    EXPECT_EQ(heard.size(), 5u);  // closed: no more messages
}
