/*
 * Runs a complete server on this machine over HTTP and plays the phones that call it. TrialServer
 * owns the database folder, the server and the listener; league players and sign-ins go straight
 * to the server, without HTTP. A phone takes the port and an access token from it, opens a
 * CallConnection once and then sends its calls over that one socket. The free functions read the
 * time and the command line and sum up measured durations.
 */
#pragma once
#include <algorithm>
#include <boost/beast/http.hpp>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "GameSettings.h"
#include "base/Hash.h"
#include "protocol/Accounts.h"
#include "server/Accounts.h"
#include "server/Leagues.h"
#include "server/Server.h"
#include "server_http/HttpListener.h"
#include "server_http/Network.h"

namespace Vorlane {

/// Monotonic time in seconds.
inline double Now() {
    // The zero point is arbitrary, so use differences, or add an offset to get a date.
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// A number from the command line.
inline int Argument(int count, char** words, int index, int defaultValue) {
    // Index 0 is the program's name. A word that isn't a number gives 0, not the default.
    return count > index ? std::atoi(words[index]) : defaultValue;
}

/// "half within 1.20 ms, 99 % within 3.40 ms, all within 9.00 ms". `seconds` must not be empty.
inline std::string DescribeTimes(std::vector<double> seconds) {
    std::ranges::sort(seconds);
    // The position is rounded down: of 200 times, 99 % picks index 197, and a share of 1 the last.
    // With no times, size() - 1 would wrap round to a huge number.
    const auto within = [&](double share) { return seconds[size_t(double(seconds.size() - 1) * share)] * 1000; };
    char text[100];
    std::snprintf(text, sizeof text, "half within %.2f ms, 99 %% within %.2f ms, all within %.2f ms", within(0.5),
                  within(0.99), within(1));
    return text;
}

/// A server with the same settings as vorlane-server, on a free port, with a temporary database.
class TrialServer {
public:
    explicit TrialServer(std::function<double()> clock = {}, bool limits = false) {
        server = std::make_unique<Server>(ServerOptions{.file = folder / "server.db",
                                                        .durability = Store::Durability::EveryCommit,
                                                        .settings = LoadGameSettings(),
                                                        .clock = std::move(clock)});
        // The listener works with a reference to the server, so it's created after it. Port 0 lets
        // the system choose, and Port() tells the result.
        listener = std::make_unique<HttpListener>(
            *server,
            HttpListener::Options{.port = 0, .content = VORLANE_CONTENT, .limits = limits, .address = "127.0.0.1"});
    }
    // The reverse of the creation: no more calls, then the database is closed, then its folder
    // deleted.
    ~TrialServer() {
        listener.reset();
        server.reset();
        std::filesystem::remove_all(folder);
    }

    // Gives access to a changeable server even if the TrialServer is const.
    Server* operator->() const { return server.get(); }
    uint16_t Port() const { return listener->Port(); }
    /// Adds players with matches during the week before `end`.
    void FillLeague(int players, int64_t end) const {
        // Each batch is one piece of work for the server: 2500 players become 1000, 1000 and 500.
        constexpr int BatchSize = 1000;
        std::string league;
        server->Do([&](Work& work) { league = Leagues::Describe(work, "").id; });
        for (int done = 0; done < players; done += BatchSize)
            server->Do([&](Work& work) {
                const int64_t now = work.now;
                for (int i = done; i < std::min(players, done + BatchSize); ++i) {
                    // The matches below move the work's time into the past. Without this line, the
                    // next account would be created at the time of the previous player's last
                    // match.
                    work.now = now;
                    const std::string account = CreateAccount(work);
                    Leagues::Join(work, account, league);
                    // Counts down to 0 inclusive, so everyone has at least one match: a 4 gives
                    // five.
                    for (int match = work.random.Below(10); match >= 0; --match) {
                        // At the latest one second before the end, because the end itself is no
                        // longer part of the week.
                        work.now = end - 1 - work.random.Below(6 * GameDay::Seconds);
                        Leagues::Count(work, account, league, work.random.Below(3), work.random.Below(3));
                    }
                }
            });
    }
    /// Creates a player and returns the access token.
    std::string SignIn() const {
        const auto answer = server->Handle({"sign_in_device", ToJson(DeviceSignIn{NewGuid(), true}), "", NewGuid()});
        return FromJson<SessionTokens>(answer.body)->access;
    }

private:
    const Files::Path folder = std::filesystem::temp_directory_path() / ("vorlane-" + NewGuid());
    std::unique_ptr<Server> server;
    std::unique_ptr<HttpListener> listener;
};

/// One phone's HTTP connection to the server, for calls one after another.
class CallConnection {
public:
    using Response = beast::http::response<beast::http::string_body>;

    /// `address`: this phone's own, 127.0.0.1 to 127.255.255.254.
    Awaitable<> Open(uint16_t port, std::string accessToken, std::string address = "127.0.0.1") {
        token = std::move(accessToken);
        // The socket needs the executor of the running coroutine, so it can't exist before. Port 0
        // leaves the local port to the system; only the address is set.
        socket.emplace(co_await asio::this_coro::executor, Tcp::endpoint(asio::ip::make_address(address), 0));
        co_await socket->async_connect({asio::ip::make_address("127.0.0.1"), port}, asio::use_awaitable);
        // Otherwise the system might hold back small packets, and that delay would show up in the
        // times.
        socket->set_option(Tcp::no_delay(true));
    }
    // Takes its texts by value, because a coroutine can outlive the caller's. Wait for the answer
    // before the next call: socket and buffer are shared by all calls. HTTP 1.1 keeps the
    // connection open between them.
    Awaitable<Response> Call(std::string procedure, std::string body) {
        beast::http::request<beast::http::string_body> request(beast::http::verb::post, "/v1/" + procedure, 11);
        request.set(beast::http::field::host, "127.0.0.1");
        request.set(beast::http::field::authorization, "Bearer " + token);
        request.set("Call-Id", NewGuid());
        request.body() = std::move(body);
        // Sets the content length, so the body must be complete by now.
        request.prepare_payload();
        co_await beast::http::async_write(*socket, request, asio::use_awaitable);
        Response response;
        co_await beast::http::async_read(*socket, buffer, response, asio::use_awaitable);
        co_return response;
    }

private:
    std::string token;
    std::optional<Tcp::socket> socket;
    // Kept between calls, because a read may fetch more bytes than one response needs.
    beast::flat_buffer buffer;
};

}  // namespace Vorlane
