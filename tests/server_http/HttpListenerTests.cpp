#include "server_http/HttpListener.h"

#include <atomic>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <chrono>
#include <filesystem>
#include <thread>

#include "../server/ServerFixture.h"
#include "HttpClient.h"
#include "protocol/Social.h"
#include "protocol/Storage.h"

using namespace Vorlane;

namespace {

class HttpListenerTest : public ServerTest {
protected:
    // The listener is given the server that exists at this moment, so a test that replaces the
    // server does so before calling this.
    void Listen(bool limits) {
        HttpListener::Options options{.port = 0, .content = "content", .limits = limits, .address = "127.0.0.1"};
        listener = std::make_unique<HttpListener>(*server, std::move(options));
    }
    void TearDown() override { listener.reset(); }
    HttpClient Client() { return HttpClient(listener->Port()); }
    // A new id makes each sign-in come from a different device, so two clients never share an
    // account by chance.
    static std::string SignInBody() { return ToJson(DeviceSignIn{NewGuid(), true}); }
    static std::string SignIn(HttpClient& client) {
        return FromJson<SessionTokens>(client.Post("/v1/sign_in_device", SignInBody()).body)
            .value_or(SessionTokens{})
            .access;
    }

    std::unique_ptr<HttpListener> listener;
};

/// A phone's live channel that blocks until the next message arrives.
class LiveClient {
public:
    LiveClient(int port, const std::string& token) : socket(io) {
        using Stream = boost::beast::websocket::stream_base;
        socket.next_layer().connect({boost::asio::ip::make_address("127.0.0.1"), uint16_t(port)});
        socket.set_option(Stream::decorator([token](boost::beast::websocket::request_type& request) {
            request.set("Authorization", "Bearer " + token);
        }));
        // A refused handshake ends up in `error`, which tests read, whereas a failed connect above
        // throws.
        socket.handshake("127.0.0.1", "/v1/live", error);
    }
    std::string Receive() {
        boost::beast::flat_buffer buffer;
        socket.read(buffer, error);
        // The reason is the one in the server's close message. It stays empty if the connection
        // ended without one, so the result is then just "closed ".
        if (error) return "closed " + std::string(socket.reason().reason.c_str());
        return boost::beast::buffers_to_string(buffer.data());
    }
    void Send(const std::string& text) { socket.write(boost::asio::buffer(text), error); }

    boost::system::error_code error;

private:
    boost::asio::io_context io;
    boost::beast::websocket::stream<boost::asio::ip::tcp::socket> socket;
};

}  // namespace

TEST_F(HttpListenerTest, AnswersCallsAndPages) {
    Listen(true);
    HttpClient client = Client();
    EXPECT_EQ(client.Get("/healthcheck").status, 200);
    EXPECT_EQ(client.Head("/legal/privacy.html").status, 200);
    EXPECT_NE(client.Get("/legal/privacy.html").body.find("<html"), std::string::npos);
    EXPECT_NE(client.Get("/legal/delete-account.html").body.find("<html"), std::string::npos);
    EXPECT_EQ(client.Get("/legal/../server.json").status, 404);
    EXPECT_EQ(client.Get("/v1/account_read").status, 404);
    const std::string token = SignIn(client);
    EXPECT_EQ(client.Post("/v1/account_read", "", token).status, 200);
    EXPECT_EQ(client.Post("/v1/account_read", "", "x").status, 401);
}

TEST_F(HttpListenerTest, HasNoTestHooksByDefault) {
    ServerOptions options = Options();
    // The fixture's options leave the hooks on, as other tests use them, so they are switched off
    // here.
    options.testHooks = false;
    server = std::make_unique<Server>(std::move(options));
    Listen(true);
    HttpClient client = Client();
    EXPECT_EQ(client.Post("/test/outbox", "{}").status, 404);
}

TEST_F(HttpListenerTest, LimitsTheSizeOfEachCall) {
    Listen(true);
    HttpClient client = Client();
    const std::string token = SignIn(client);
    EXPECT_EQ(client.Post("/v1/account_rename", std::string(17 << 10, ' '), token).status, 413);
    std::string profile = "{\"a\":0";  // as many quotation marks as fit
    while (profile.size() < (16 << 10) - 8) profile += ",\"b\":0";
    // The loop stops at 16380 bytes, so with the closing brace the profile has 16381. Its 5460
    // quotation marks each gain a backslash in the JSON text, which makes more than 21800 bytes:
    // above the 17 KiB that a rename is refused for, yet storage_write has to take it.
    const auto save = ToJson(ObjectList{{{"save_data", "SaveData", profile + "}", "*"}}});
    EXPECT_EQ(client.Post("/v1/storage_write", save, token).status, 200);
    EXPECT_EQ(client.Post("/v1/storage_write", std::string(41 << 10, ' '), token).status, 413);
}

/// Limits on wrong codes and connections count per client address, even if all clients come through one proxy.
class ForwardedAddresses : public HttpListenerTest {
protected:
    /// The answer to a wrong code for a password reset. Five of them lock the address.
    static std::string TryCode(HttpClient& client, const std::string& from) {
        client.headers = {"X-Forwarded-For: " + from};
        const ResetRequest wrong{"awa@mail.cm", "0", "new password"};
        const auto answer = client.Post("/v1/auth_reset_confirm", ToJson(wrong));
        return FromJson<LoginReply>(answer.body).value_or(LoginReply{}).error;
    }
};

TEST_F(ForwardedAddresses, AreTrustedFromTheProxyOnly) {
    for (const bool behindProxy : {true, false}) {
        // Wrong codes of the first pass must not count in the second, which expects five more
        // before the lock.
        Restart();
        HttpListener here(*server, {.port = 0,
                                    .content = "content",
                                    .address = "127.0.0.1",
                                    .proxy = behindProxy ? "127.0.0.1" : "127.0.0.2",
                                    .connectionsPerAddress = 2});
        HttpClient one(here.Port()), two(here.Port());
        for (int i = 0; i < 5; ++i) EXPECT_EQ(TryCode(one, "10.0.0.1"), "invalid_code");
        EXPECT_EQ(TryCode(one, "10.0.0.1"), "locked");
        EXPECT_EQ(TryCode(two, "10.0.0.1, 10.0.0.2"), behindProxy ? "invalid_code" : "locked");
        EXPECT_EQ(HttpClient(here.Port()).Get("/healthcheck").status, behindProxy ? 200 : 0);
    }
}

/// A home line with IPv6 may use 2^72 addresses.
TEST_F(ForwardedAddresses, CountByTheirFirst56BitsForIpv6) {
    HttpListener here(*server, {.port = 0, .content = "content", .address = "127.0.0.1", .proxy = "127.0.0.1"});
    HttpClient client(here.Port());
    for (int i = 0; i < 5; ++i) TryCode(client, "2001:db8:1:2::" + std::to_string(i));
    // An IPv4 address written as IPv6 is the same address: three codes in one form and two in the
    // other make the five that lock it.
    for (int i = 0; i < 5; ++i) TryCode(client, i % 2 ? "10.0.0.1" : "::ffff:10.0.0.1");
    // The first 56 bits end in the middle of the fourth group. Groups 2 and 3 both begin with the
    // byte 00 there, so they count together, while 102 begins with 01 and counts apart.
    const std::pair<const char*, const char*> expected[] = {{"2001:db8:1:3:aaaa::", "locked"},
                                                            {"2001:db8:1:102::1", "invalid_code"},
                                                            {"10.0.0.1", "locked"},
                                                            {"10.0.0.2", "invalid_code"}};
    for (const auto& [address, error] : expected) EXPECT_EQ(TryCode(client, address), error) << address;
}

TEST_F(HttpListenerTest, AnswersOtherCallsWhileGoogleHangs) {
    std::atomic<bool> hangs = true;
    ServerOptions options = Options();
    options.services.checkGoogleToken = [&](const std::string&) -> std::optional<GoogleIdentity> {
        while (hangs) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return {};
    };
    server = std::make_unique<Server>(std::move(options));
    Listen(false);
    std::vector<std::thread> waiting;
    for (int i = 0; i < 40; ++i)
        waiting.emplace_back([this] { Client().Post("/v1/sign_in_google", ToJson(GoogleSignInCall{"any"})); });
    // Gives the 40 calls time to reach the token check and hang there before the login is tried.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    EXPECT_EQ(Client().Post("/v1/auth_login", ToJson(LoginRequest{"awa", "mot de passe"})).status, 200);
    hangs = false;
    for (std::thread& thread : waiting) thread.join();
}

TEST_F(HttpListenerTest, NamesTheContactOnLegalPages) {
    for (const auto& [contact, expected] : {std::pair("", "page du jeu"), {"aide@vorlane.org", "aide@vorlane.org"}}) {
        ServerOptions options = Options();
        options.settings.contact = contact;
        // The listener must be gone before the server it was given is replaced.
        listener.reset();
        server = std::make_unique<Server>(std::move(options));
        Listen(true);
        for (const char* page : {"/legal/delete-account.html", "/legal/privacy.html"}) {
            const std::string text = Client().Get(page).body;
            EXPECT_NE(text.find(expected), std::string::npos) << page;
            EXPECT_EQ(text.find("{0}"), std::string::npos) << page;
        }
    }
}

TEST_F(HttpListenerTest, LosesCallsOnATestsRequest) {
    Listen(false);
    HttpClient client = Client();
    const std::string token = SignIn(client);
    EXPECT_EQ(client.Post("/test/fail", R"({"procedure":"account_read","how":"reply_lost"})").status, 200);
    // Uses a new connection: on a reused one, the client repeats the request by itself.
    EXPECT_EQ(Client().Post("/v1/account_read", "", token).status, 0);
    EXPECT_EQ(client.Post("/v1/account_read", "", token).status, 200);
    client.Post("/test/down", R"({"seconds":5})");
    EXPECT_EQ(Client().Get("/healthcheck").status, 0);
    // The hook can still be called while the server plays dead, so 0 seconds end the outage before
    // its five are over.
    client.Post("/test/down", R"({"seconds":0})");
    EXPECT_EQ(client.Get("/healthcheck").status, 200);
}

TEST_F(HttpListenerTest, SendsNoticesLive) {
    Listen(false);
    HttpClient client = Client();
    const std::string one = SignIn(client), two = SignIn(client);
    EXPECT_TRUE(LiveClient(listener->Port(), "forged").error);
    LiveClient phone(listener->Port(), one);
    ASSERT_FALSE(phone.error) << phone.error.message();
    phone.Send(R"({"do":"dance","id":4})");
    // The reply carries the message's id as "re", which tells it from messages the server sends by
    // itself.
    EXPECT_EQ(phone.Receive(), R"({"re":4,"ok":false,"error":"unknown"})");
    client.Post("/v1/friend_add", ToJson(FriendCall{{ReadToken(one)->uid}}), two);
    EXPECT_NE(phone.Receive().find(R"("on":"notice")"), std::string::npos);

    LiveClient newer(listener->Port(), one);
    EXPECT_EQ(phone.Receive(), "closed replaced");
    client.Post("/v1/sign_out", ToJson(SignOutCall{one}));
    EXPECT_EQ(newer.Receive(), "closed signed_out");
}

TEST_F(HttpListenerTest, DisconnectsAPhoneThatFloodsIt) {
    Listen(true);
    HttpClient client = Client();
    LiveClient phone(listener->Port(), SignIn(client));
    for (int i = 0; i < 1000 && !phone.error; ++i) phone.Send(R"({"do":"dance"})");
    EXPECT_EQ(phone.Receive(), "closed ");
}

/// A client that sends but never reads is disconnected, so that messages for it don't pile up.
TEST_F(HttpListenerTest, DisconnectsAPhoneThatDoesntRead) {
    Listen(true);
    HttpClient client = Client();
    const std::string token = SignIn(client), account = ReadToken(token)->uid;
    const LiveClient phone(listener->Port(), token);
    const std::string text(256 << 10, 'x');
    // At most 50 MiB are sent, in 200 steps of 256 KiB. The client stays connected but never
    // reads, so once the buffers in between are full the messages wait at the server, which has to
    // give up on it.
    for (int i = 0; i < 200 && server->Live().IsOnline(account); ++i) {
        server->Live().Send(account, text);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_FALSE(server->Live().IsOnline(account));
}

/// 200 phones sign in at once, save repeatedly, and read back what they saved.
TEST_F(HttpListenerTest, ServesTwoHundredPhonesWithoutLosingASave) {
    ServerOptions options = Options();
    options.file = folder / "server.db";
    options.durability = Store::Durability::EveryCommit;
    server = std::make_unique<Server>(std::move(options));
    Listen(false);

    constexpr int phones = 200, saves = 10;
    std::atomic<int> errors = 0;
    const auto play = [&](int number) {
        HttpClient client = Client();
        const std::string token = SignIn(client);
        std::string version = "*", value;
        for (int i = 0; i < saves; ++i) {
            // Each save has its own number, such as 7003 for phone 7 and its save 3, so a lost or
            // foreign save can't pass for the last one.
            value = R"({"idEquipe":1,"coins":)" + std::to_string(number * 1000 + i) + "}";
            const auto written = FromJson<WrittenObjects>(
                client.Post("/v1/storage_write", ToJson(ObjectList{{{"save_data", "SaveData", value, version}}}), token)
                    .body);
            // Ends this phone at its first error, so a phone adds at most one to the count.
            if (!written || written->objects.empty()) return void(++errors);
            // The next save names the version it replaces; only the first uses "*".
            version = written->objects[0].version;
        }
        const auto read = FromJson<ObjectList>(
            client.Post("/v1/storage_read", ToJson(ObjectKeys{{{"save_data", "SaveData"}}}), token).body);
        if (!read || read->objects.empty() || read->objects[0].value != value) ++errors;
    };
    const auto start = std::chrono::steady_clock::now();
    std::vector<std::thread> threads;
    for (int i = 0; i < phones; ++i) threads.emplace_back(play, i);
    for (std::thread& thread : threads) thread.join();
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    EXPECT_EQ(errors, 0);
    // Each phone makes 12 calls, a sign-in, ten saves and a read, which gives 2400.
    std::printf("%d calls in %.2f s: %.0f a second\n", phones * (saves + 2), seconds, phones * (saves + 2) / seconds);
}
