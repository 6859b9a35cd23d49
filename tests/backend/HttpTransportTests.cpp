/*
 * Tests the real HttpTransport over loopback sockets against a small server on its own thread. The
 * test thread steps the world until an answer or event has arrived, while the server reads
 * requests and replies with raw HTTP or WebSocket messages. Real time passes here, so waits have a
 * deadline instead of a fixed number of steps.
 */
#include "backend/HttpTransport.h"

#include <gtest/gtest.h>

#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <thread>

#include "BackendFixture.h"

namespace Vorlane {
namespace {

namespace beast = boost::beast;
namespace http = beast::http;
using Tcp = boost::asio::ip::tcp;
using Request = http::request<http::string_body>;

/// A local server that accepts one connection after another and serves each with the test's function.
class Machine {
public:
    // Connections are served one at a time on this thread, so the next one is accepted only after
    // the function has returned.
    explicit Machine(std::function<void(Tcp::socket)> serve)
        : thread([this, serve = std::move(serve)] {
              for (;;) {
                  Tcp::socket visitor(context);
                  acceptor.accept(visitor);
                  if (closing) return;
                  serve(std::move(visitor));
              }
          }) {}
    ~Machine() {
        // The flag must be set before connecting: the thread is blocked in accept, and this last
        // connection wakes it to see the flag and leave the loop.
        closing = true;
        Tcp::socket(context).connect(acceptor.local_endpoint());
        thread.join();
    }
    std::string Url() const { return "http://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()) + "/"; }

private:
    boost::asio::io_context context;
    // Port 0 lets the system choose a free port, which Url then reads from the acceptor.
    Tcp::acceptor acceptor{context, {boost::asio::ip::make_address("127.0.0.1"), 0}};
    std::atomic<bool> closing = false;
    // Declared last, so that the acceptor and the flag are ready before the thread starts to use
    // them.
    std::thread thread;
};

Request ReadRequest(Tcp::socket& visitor) {
    beast::flat_buffer buffer;
    Request request;
    http::read(visitor, buffer, request);
    return request;
}

class HttpTransports : public ::testing::Test {
protected:
    World world;

    // Steps the world and also sleeps, because the network needs real time. It gives up after 10 s
    // and returns the condition's final state, so a timeout shows as false.
    template <class Condition>
    bool Until(Condition condition) {
        const auto last = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (!condition() && std::chrono::steady_clock::now() < last) {
            world.Step(0.01f);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return condition();
    }
};

TEST_F(HttpTransports, SendRequestsAsTheServerExpectsThem) {
    std::vector<Request> heard;
    // The server captures this pointer by reference, so assigning another text changes what the
    // next request is answered with.
    const char* answer =
        "HTTP/1.1 409 Conflict\r\nContent-Length: 17\r\nConnection: close\r\n\r\n{\"error\":\"taken\"}";
    Machine server([&](Tcp::socket visitor) {
        heard.push_back(ReadRequest(visitor));
        boost::asio::write(visitor, boost::asio::buffer(answer, strlen(answer)));
    });
    HttpTransport transport(server.Url(), "key");
    // Waits for each answer before returning, so the requests are heard in the order in which they
    // were asked.
    const auto ask = [&](ServerCall call) {
        std::optional<ServerAnswer> got;
        transport.Call(std::move(call), [&](ServerAnswer answer) { got = std::move(answer); });
        EXPECT_TRUE(Until([&] { return got.has_value(); }));
        return got.value_or(ServerAnswer{});
    };
    const auto refused = ask({.procedure = "account_rename", .body = "{\"a\":1}", .token = "secret", .callId = "c1"});
    EXPECT_EQ(refused.status, 409);
    EXPECT_EQ(refused.body, "{\"error\":\"taken\"}");
    ask({.procedure = "sign_in_device"});
    ask({.procedure = "healthcheck"});
    // The header promises 99 bytes, but only 7 follow before the connection closes. Such a cut-off
    // body must not pass as a 200.
    answer = "HTTP/1.1 200 OK\r\nContent-Length: 99\r\nConnection: close\r\n\r\n{\"half\"";
    EXPECT_LE(ask({.procedure = "purse"}).status, 0);

    ASSERT_EQ(heard.size(), 4u);
    EXPECT_EQ(heard[0].target(), "/v1/account_rename");
    EXPECT_EQ(heard[0].method(), http::verb::post);
    EXPECT_EQ(heard[0].body(), "{\"a\":1}");
    EXPECT_EQ(heard[0]["Authorization"], "Bearer secret");
    EXPECT_EQ(heard[0]["Call-Id"], "c1");
    // Without a token the client key is sent instead, and an empty body becomes an empty JSON
    // object.
    EXPECT_EQ(heard[1]["Client-Key"], "key");
    EXPECT_EQ(heard[1].count("Authorization"), 0u);
    EXPECT_EQ(heard[1].body(), "{}");
    EXPECT_EQ(heard[2].target(), "/healthcheck");
    EXPECT_EQ(heard[2].method(), http::verb::get);
}

TEST_F(HttpTransports, DeliverLiveMessagesInOrder) {
    std::string token;
    Machine server([&](Tcp::socket visitor) {  // echoes every message, and closes on "bye"
        const Request request = ReadRequest(visitor);
        token = std::string(request["Authorization"]);
        beast::websocket::stream<Tcp::socket> channel(std::move(visitor));
        beast::error_code error;
        // The request was already read from the socket to get its header, so it is handed to
        // accept instead of being read again.
        channel.accept(request, error);
        while (!error) {
            beast::flat_buffer buffer;
            channel.read(buffer, error);
            const auto text = beast::buffers_to_string(buffer.data());
            if (text == "bye")
                channel.close({beast::websocket::close_code::normal, "replaced"}, error);
            else if (!error)
                channel.write(buffer.data(), error);
        }
    });
    HttpTransport transport(server.Url(), "key");
    // Guards the list, since events may arrive on a thread other than the test's.
    std::mutex mutex;
    std::vector<std::string> told;
    const auto tell = [&](std::string what) {
        const std::lock_guard lock(mutex);
        told.push_back(std::move(what));
    };
    const auto count = [&] {
        const std::lock_guard lock(mutex);
        return told.size();
    };
    const LiveEvents events{.opened = [&] { tell("opened"); },
                            .received = [&](std::string text) { tell(text); },
                            .closed = [&](const std::string& why) { tell(why); }};
    auto link = transport.OpenLive("secret", events);
    const std::string big(100'000, 'x');
    // The messages are sent without waiting for the channel to open, so the link has to keep them
    // and send them in order.
    for (auto& text : {std::string("one"), big, std::string("bye")}) link->Send(text);
    // Four events: the opening, two echoes and the closing; "bye" is not echoed.
    ASSERT_TRUE(Until([&] { return count() == 4; }));
    EXPECT_EQ(told, (std::vector<std::string>{"opened", "one", big, "replaced"}));
    EXPECT_EQ(token, "Bearer secret");

    told.clear();
    link = transport.OpenLive("secret", events);
    ASSERT_TRUE(Until([&] { return count() == 1; }));
    link->Send("two");
    link.reset();  // closed: no more events may arrive
    // The echo of "two" may or may not have arrived before the reset, so the count is taken now
    // and must be the same 100 ms later.
    const size_t heard = count();
    Until([&, last = std::chrono::steady_clock::now() + std::chrono::milliseconds(100)] {
        return std::chrono::steady_clock::now() > last;
    });
    EXPECT_EQ(count(), heard);

    // Nothing is expected to listen on this port, so the only event is the closing, with the
    // system's error text.
    HttpTransport nowhere("http://127.0.0.1:1", "");
    told.clear();
    link = nowhere.OpenLive("", events);
    ASSERT_TRUE(Until([&] { return count() == 1; }));
    EXPECT_EQ(told[0], "Connection refused");
}

}  // namespace
}  // namespace Vorlane
