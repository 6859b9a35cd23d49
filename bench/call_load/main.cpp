// Load test with the calls of the home screen: `call-load [phones] [players of the league] [seconds]`. Prints how many
// calls per second the server answers during a league, and while the league's prizes are paid.

#include <algorithm>
#include <atomic>
#include <boost/beast/http.hpp>
#include <cstdio>
#include <thread>

#include "../TrialServer.h"
#include "server/Accounts.h"
#include "server/Leagues.h"
#include "server_http/Network.h"

using namespace Vorlane;

namespace {

namespace http = beast::http;

constexpr const char* Questions[] = {"wallet_read",    "collection_read",  "rewards_list",        "lucky_wheel_status",
                                     "ranked_profile", "tournaments_list", "monetization_config", "account_read",
                                     "friends_list",   "notices_list"};

/// The phones that run on one thread, and how long their calls took.
class Crowd {
public:
    void Add(uint16_t port, std::string token) {
        asio::co_spawn(io, AskForever(port, std::move(token)), asio::detached);
    }
    void Start() {
        thread = std::thread([this] { io.run(); });
    }
    void Stop() {
        io.stop();
        thread.join();
    }
    std::vector<double> Take() {
        std::lock_guard lock(gate);
        return std::exchange(took, {});
    }
    std::atomic<int> refused = 0;

private:
    Awaitable<> AskForever(uint16_t port, std::string token) {
        Tcp::socket socket(co_await asio::this_coro::executor);
        co_await socket.async_connect({asio::ip::make_address("127.0.0.1"), port}, asio::use_awaitable);
        socket.set_option(Tcp::no_delay(true));
        beast::flat_buffer buffer;
        for (;;)
            for (const std::string question : Questions) {
                http::request<http::string_body> request(http::verb::post, "/v1/" + question, 11);
                request.set(http::field::host, "127.0.0.1");
                request.set(http::field::authorization, "Bearer " + token);
                request.set("Call-Id", NewGuid());
                request.prepare_payload();
                const double start = Now();
                co_await http::async_write(socket, request, asio::use_awaitable);
                http::response<http::string_body> response;
                co_await http::async_read(socket, buffer, response, asio::use_awaitable);
                if (response.result() != http::status::ok) ++refused;
                std::lock_guard lock(gate);
                took.push_back(Now() - start);
            }
    }

    asio::io_context io{1};
    std::thread thread;
    std::mutex gate;
    std::vector<double> took;
};

void Measure(std::span<Crowd> crowds, double seconds, const char* when) {
    for (Crowd& crowd : crowds) crowd.Take();
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    std::vector<double> took;
    for (Crowd& crowd : crowds) std::ranges::copy(crowd.Take(), std::back_inserter(took));
    std::ranges::sort(took);
    if (took.empty()) return;
    const auto at = [&](double share) { return took[size_t(double(took.size() - 1) * share)] * 1000; };
    std::printf("%s: %.0f calls a second, half within %.1f ms, 99 %% within %.1f ms, all within %.0f ms\n", when,
                double(took.size()) / seconds, at(0.5), at(0.99), at(1));
}

/// Adds players with matches during the week before `end`.
void FillLeague(const TrialServer& server, int players, int64_t end) {
    constexpr int AtOnce = 1000;
    std::string league;
    server->Do([&](Work& work) { league = Leagues::Describe(work, "").id; });
    for (int done = 0; done < players; done += AtOnce)
        server->Do([&](Work& work) {
            const int64_t now = work.now;
            for (int i = done; i < std::min(players, done + AtOnce); ++i) {
                work.now = now;
                const std::string account = CreateAccount(work);
                Leagues::Join(work, account, league);
                for (int match = work.chance.Below(10); match >= 0; --match) {
                    work.now = end - 1 - work.chance.Below(6 * GameDay::Seconds);
                    Leagues::Count(work, account, league, work.chance.Below(3), work.chance.Below(3));
                }
            }
        });
}

}  // namespace

int main(int count, char** words) {
    const int phones = Argument(count, words, 1, 200), players = Argument(count, words, 2, 100'000);
    const int seconds = Argument(count, words, 3, 10);
    const int64_t end = GameDay::Start(20'528);  // a Monday
    std::atomic<double> ahead = double(end) - 1800 - Now();
    const TrialServer server([&ahead] { return Now() + ahead; });
    FillLeague(server, players, end);

    std::array<Crowd, 4> crowds;
    for (int i = 0; i < phones; ++i) crowds[size_t(i) % crowds.size()].Add(server.Port(), server.SignIn());
    for (Crowd& crowd : crowds) crowd.Start();
    std::this_thread::sleep_for(std::chrono::seconds(2));
    Measure(crowds, seconds, "While the league is under way");
    ahead = double(end) - Now();
    Measure(crowds, seconds, "While its prizes go out");
    int refused = 0;
    for (Crowd& crowd : crowds) crowd.Stop(), refused += crowd.refused;
    if (refused) std::printf("%d calls were refused\n", refused);
    return refused ? 1 : 0;
}
