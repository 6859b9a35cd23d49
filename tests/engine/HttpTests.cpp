/*
 * Runs HTTP requests against small servers on the local machine and checks the replies, the stored
 * files and the bytes that were sent. A server starts its thread when constructed and puts its
 * address in `url`; the test gives that to a request and steps a world in `Wait` until the reply
 * is there. Named requests are declared after their servers, so they are destroyed and
 * disconnected first, and the servers' destructors can join their threads.
 */
#include <poll.h>

#include <atomic>

#include "../base/WaitUntil.h"
#include "OneAnswerServer.h"
#include "base/Files.h"
#include "engine/Http.h"
#include "engine/World.h"

namespace Vorlane {
namespace {

// Steps a world of its own, 1 ms at a time, until the request has ended, well or badly. The task
// is declared last, so it is destroyed before the world.
HttpReply Wait(const HttpRequest& request) {
    World world;
    World::Use here(world);
    const Task<HttpReply> ended = request.Ended();
    WaitUntil([&] { return ended.Done(); }, [&] { world.Step(0.001f); });
    return ended.Result();
}

TEST(Http, IsOkOnlyWithAGoodStatusAndTheWholeBody) {
    // A body cut short keeps what arrived: 5 of 50 bytes give "hello" without ok. One above
    // `maxBytes` is dropped: 9 bytes against 8 leave it empty, though the status stays 200. A
    // redirect isn't followed, so its 302 is the result.
    const struct {
        const char* answer;
        bool ok;
        int status;
        const char* body;
    } cases[] = {{"HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello", true, 200, "hello"},
                 {"HTTP/1.1 404 Not Found\r\nContent-Length: 2\r\n\r\nno", false, 404, "no"},
                 {"HTTP/1.1 200 OK\r\nContent-Length: 50\r\n\r\nhello", false, 200, "hello"},
                 {"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\ntoo large", false, 200, ""},
                 {"HTTP/1.1 302 Found\r\nLocation: http://127.0.0.1:1/\r\nContent-Length: 0\r\n\r\n", false, 302, ""},
                 {"nonsense", false, 0, ""}};
    for (const auto& c : cases) {
        OneAnswerServer server(c.answer);
        const HttpReply reply = Wait(HttpRequest(server.url, {.maxBytes = 8}));
        EXPECT_EQ(reply.ok, c.ok) << c.answer;
        EXPECT_EQ(reply.status, c.status) << c.answer;
        EXPECT_EQ(reply.body, c.body) << c.answer;
        EXPECT_EQ(reply.error.empty(), c.ok) << c.answer;
    }
    EXPECT_FALSE(Wait(HttpRequest("file:///etc/hostname")).ok);
}

TEST(Http, SendsMethodHeadersAndBody) {
    std::string request;
    {
        OneAnswerServer server("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
        const HttpOptions options{.method = "POST", .body = "{\"a\":1}", .headers = {"Authorization: Bearer x"}};
        EXPECT_TRUE(Wait(HttpRequest(server.url, options)).ok);
        request = server.heard;
    }
    EXPECT_EQ(request.find("POST /file HTTP/1.1\r\n"), 0u);
    EXPECT_NE(request.find("Authorization: Bearer x\r\n"), request.npos);
    EXPECT_TRUE(request.ends_with("{\"a\":1}"));
}

TEST(Http, KeepsOnlyCompleteFiles) {
    const auto file = std::filesystem::temp_directory_path() / "vorlane-http-test";
    OneAnswerServer good("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello");
    EXPECT_TRUE(Wait(HttpRequest(good.url, {.file = file})).ok);
    EXPECT_EQ(Files::ReadText(file), "hello");
    // Uses the path of the good download, so the check below also shows that a failed one leaves
    // no earlier contents behind.
    OneAnswerServer cut("HTTP/1.1 200 OK\r\nContent-Length: 50\r\n\r\nhello");
    EXPECT_FALSE(Wait(HttpRequest(cut.url, {.file = file})).ok);
    EXPECT_FALSE(std::filesystem::exists(file));
}

TEST(Http, EndsByTimeoutAbortOrDestruction) {
    OneAnswerServer silent("");
    EXPECT_FALSE(Wait(HttpRequest(silent.url, {.timeout = 0.05f})).ok);

    OneAnswerServer other("");
    // With so long a timeout, only `Abort` can explain that the request ends.
    HttpRequest request(other.url, {.timeout = 1000});
    EXPECT_FALSE(request.Done());
    request.Abort();
    EXPECT_FALSE(Wait(request).ok);

    OneAnswerServer third("");
    HttpRequest(third.url, {.timeout = 1000});  // destroyed at once: aborts without waiting
}

/// Holds all requests open until told to answer them, and counts how many are open at once.
class QueueingServer {
public:
    QueueingServer() : listener(ListenHere(url, 64)), server([this] { Serve(); }) {}
    ~QueueingServer() {
        answering = true;
        shutdown(listener, SHUT_RDWR);
        server.join();
        for (const int client : clients) close(client);
        close(listener);
    }
    std::string url;
    std::atomic<int> accepted = 0;
    std::atomic<bool> answering = false;

private:
    // One thread accepts and answers. The 1 ms limit on `poll` lets it notice `answering` even
    // when nobody connects; after the destructor's `shutdown`, `accept` fails and ends the loop.
    void Serve() {
        pollfd arriving{listener, POLLIN, 0};
        for (size_t answered = 0;;) {
            if (poll(&arriving, 1, 1) > 0) {
                const int client = accept(listener, nullptr, nullptr);
                if (client < 0) return;
                clients.push_back(client);
                ++accepted;
            }
            for (; answering && answered < clients.size(); ++answered) Answer(clients[answered]);
        }
    }
    static void Answer(int client) {
        constexpr std::string_view answer = "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 0\r\n\r\n";
        char bytes[2048];
        EXPECT_GT(read(client, bytes, sizeof bytes), 0);
        EXPECT_GT(send(client, answer.data(), answer.size(), MSG_NOSIGNAL), 0);
        shutdown(client, SHUT_WR);
    }
    int listener;
    std::vector<int> clients;
    // Declared last, so the thread finds the other members initialised.
    std::thread server;
};

TEST(Http, SendsSixRequestsPerHostAtOnceAndQueuesTheOthers) {
    QueueingServer server;
    std::vector<HttpRequest> requests;
    for (int i = 0; i < 30; ++i) requests.emplace_back(server.url, HttpOptions{.timeout = 20});
    WaitUntil([&] { return server.accepted == 6; }, [] {});
    // Gives a seventh connection time to show up.
    std::this_thread::sleep_for(std::chrono::milliseconds(30));
    EXPECT_EQ(server.accepted, 6);

    requests.back().Abort();  // still in the queue
    EXPECT_FALSE(Wait(requests.back()).ok);
    requests.pop_back();
    EXPECT_FALSE(requests.front().Done());
    server.answering = true;
    for (const HttpRequest& request : requests) EXPECT_TRUE(Wait(request).ok);
    // 30 requests less the aborted one: the 6 accepted first and 23 from the queue. `Connection:
    // close` keeps them from sharing connections, so counting connections counts requests.
    EXPECT_EQ(server.accepted, 29);
}

}  // namespace
}  // namespace Vorlane
