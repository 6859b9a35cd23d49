// Load test for many matches on one server: `match-load [matches] [saving phones] [seconds]`. The server's threads
// share one core; the phones use the other cores and real sockets. Prints the server's CPU use and how long a shot
// takes from one phone to the other.

#include <pthread.h>
#include <sys/resource.h>

#include <algorithm>
#include <atomic>
#include <boost/beast/http.hpp>
#include <cstdio>
#include <thread>

#include "../TrialServer.h"
#include "protocol/MatchSearch.h"
#include "protocol/Storage.h"
#include "referee/ScriptedPlayer.h"
#include "server/RunningMatches.h"
#include "server_http/Network.h"

using namespace Vorlane;

namespace {

namespace http = beast::http;

/// Binds this thread, and threads that it starts later, to these cores.
void StayOn(int firstCore, int lastCore) {
    cpu_set_t cores;
    CPU_ZERO(&cores);
    for (int core = firstCore; core <= lastCore; ++core) CPU_SET(core, &cores);
    pthread_setaffinity_np(pthread_self(), sizeof cores, &cores);
}

/// Gives this thread real-time priority, if the system allows it.
void ComeFirst(bool first) {
    sched_param priority{.sched_priority = first ? 1 : 0};
    pthread_setschedparam(pthread_self(), first ? SCHED_RR : SCHED_OTHER, &priority);
}

double CpuOf(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

/// Measures how long shots take from one phone to the other.
struct Shots {
    std::map<std::string, double> sentAt;  // by match id
    std::mutex gate;
    std::vector<double> took;

    void Left(const std::string& match) {
        std::lock_guard lock(gate);
        sentAt[match] = Now();
    }
    void Arrived(const std::string& match) {
        std::lock_guard lock(gate);
        took.push_back(Now() - sentAt[match]);
    }
    void Print() {
        std::ranges::sort(took);
        if (took.empty()) return;
        const auto at = [&](double share) { return took[size_t(double(took.size() - 1) * share)] * 1000; };
        std::printf("%zu shots relayed: half within %.2f ms, 99 %% within %.2f ms, all within %.2f ms\n", took.size(),
                    at(0.5), at(0.99), at(1));
    }
};

class Player {
public:
    Player(uint16_t port, std::string token, std::string match, Shots* shots)
        : port(port),
          token(std::move(token)),
          match(std::move(match)),
          shots(shots),
          player("shoot", [this](OnlineOp op, std::string body) { Send(op, std::move(body)); }) {
        player.sendsFrames = true;
    }

    Awaitable<> Run() {
        socket.emplace(co_await asio::this_coro::executor);
        co_await socket->next_layer().async_connect({asio::ip::make_address("127.0.0.1"), port}, asio::use_awaitable);
        socket->next_layer().set_option(Tcp::no_delay(true));
        socket->set_option(beast::websocket::stream_base::decorator(
            [this](beast::websocket::request_type& request) { request.set("Authorization", "Bearer " + token); }));
        co_await socket->async_handshake("127.0.0.1", "/v1/live", asio::use_awaitable);
        LiveJoin join;
        join.action = "join";
        join.match = match;
        join.about = {.client_version = "999", .match_protocol = std::to_string(MatchProtocol)};
        Write(ToJson(join));
        for (;;) {
            beast::flat_buffer buffer;
            co_await socket->async_read(buffer, asio::use_awaitable);
            const auto message = FromJson<LiveMatchMessage>(beast::buffers_to_string(buffer.data()));
            if (!message || message->on != "match" || message->match.empty()) continue;
            if (shots && message->op == OnlineOp::ShotRelay) shots->Arrived(match);
            player.Hear(message->op, message->body);
        }
    }
    void Tick() { player.Tick(Now()); }
    bool Plays() const { return player.turn > 0; }

private:
    void Send(OnlineOp op, std::string body) {
        LiveSend message;
        message.action = "send";
        message.match = match;
        message.op = op;
        message.body = std::move(body);
        if (shots && op == OnlineOp::Shot) shots->Left(match);
        Write(ToJson(message));
    }
    void Write(std::string text) {
        waiting.push_back(std::move(text));
        if (waiting.size() == 1) asio::co_spawn(socket->get_executor(), WriteAll(), asio::detached);
    }
    Awaitable<> WriteAll() {
        while (!waiting.empty()) {
            co_await socket->async_write(asio::buffer(waiting.front()), asio::use_awaitable);
            waiting.pop_front();
        }
    }

    uint16_t port;
    std::string token, match;
    Shots* shots;  // null: not measured
    ScriptedPlayer player;
    std::optional<beast::websocket::stream<Tcp::socket>> socket;
    std::deque<std::string> waiting;
};

/// Uploads a large profile once a second.
Awaitable<> SaveForever(uint16_t port, std::string token, std::atomic<int>& saves) {
    Tcp::socket socket(co_await asio::this_coro::executor);
    co_await socket.async_connect({asio::ip::make_address("127.0.0.1"), port}, asio::use_awaitable);
    const std::string profile = R"({"idEquipe":7,"notes":")" + std::string(20'000, 'x') + "\"}";
    beast::flat_buffer buffer;
    for (std::string version = "*";;) {
        http::request<http::string_body> request(http::verb::post, "/v1/storage_write", 11);
        request.set(http::field::host, "127.0.0.1");
        request.set(http::field::authorization, "Bearer " + token);
        request.set("Call-Id", NewGuid());
        request.body() = ToJson(ObjectList{{{"save_data", "SaveData", profile, version}}});
        request.prepare_payload();
        co_await http::async_write(socket, request, asio::use_awaitable);
        http::response<http::string_body> response;
        co_await http::async_read(socket, buffer, response, asio::use_awaitable);
        const auto written = FromJson<WrittenObjects>(response.body());
        if (written && !written->objects.empty()) version = written->objects[0].version, ++saves;
        co_await Pause(1);
    }
}

/// The phones that run on one thread.
class Crowd {
public:
    void Add(std::unique_ptr<Player> player) {
        asio::co_spawn(io, player->Run(), asio::detached);
        players.push_back(std::move(player));
    }
    void Add(Awaitable<> other) { asio::co_spawn(io, std::move(other), asio::detached); }
    void Start(bool first) {
        thread = std::thread([this, first] {
            ComeFirst(first);
            asio::co_spawn(io, TickForever(), asio::detached);
            io.run();
            cpu = CpuOf(CLOCK_THREAD_CPUTIME_ID);
        });
    }
    void Stop() {
        io.stop();
        thread.join();
    }
    std::atomic<double> cpu = 0;
    std::atomic<int> playing = 0;

private:
    Awaitable<> TickForever() {
        for (;;) {
            for (auto& player : players) player->Tick();
            playing = int(std::ranges::count_if(players, [](auto& player) { return player->Plays(); }));
            cpu = CpuOf(CLOCK_THREAD_CPUTIME_ID);
            co_await Pause(0.02);
        }
    }
    asio::io_context io{1};
    std::vector<std::unique_ptr<Player>> players;
    std::thread thread;
};

}  // namespace

int main(int count, char** words) {
    const int matches = Argument(count, words, 1, 500), savers = Argument(count, words, 2, 200);
    const int seconds = Argument(count, words, 3, 30);

    StayOn(0, 0);
    setpriority(PRIO_PROCESS, 0, -20);  // for this thread and its children, so that other programs disturb less
    const TrialServer server;
    StayOn(1, int(std::thread::hardware_concurrency()) - 1);
    setpriority(PRIO_PROCESS, 0, 0);

    Shots shots;
    std::atomic<int> saves = 0;
    std::array<Crowd, 5> crowds;  // the last one runs the few matches that are measured
    constexpr int Timed = 40;
    for (int i = 0; i < matches; ++i) {
        Crowd& crowd = i < Timed ? crowds.back() : crowds[size_t(i) % (crowds.size() - 1)];
        const std::string first = server.SignIn(), second = server.SignIn();
        const std::string match = server->Matches().Open({.config = {.match_duration = 3600, .pions = 5},
                                                          .expected = {ReadToken(first)->uid, ReadToken(second)->uid}});
        for (const std::string& token : {first, second})
            crowd.Add(std::make_unique<Player>(server.Port(), token, match, i < Timed ? &shots : nullptr));
    }
    for (int i = 0; i < savers; ++i)
        crowds[size_t(i) % (crowds.size() - 1)].Add(SaveForever(server.Port(), server.SignIn(), saves));
    server->Do([](Work& work) { work.store.Run("UPDATE accounts SET played = 1"); });  // or the limit is lower
    for (Crowd& crowd : crowds) crowd.Start(&crowd == &crowds.back());

    const auto playing = [&] {
        int sum = 0;
        for (Crowd& crowd : crowds) sum += crowd.playing;
        return sum;
    };
    for (int i = 0; i < 600 && playing() < 2 * matches; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    const auto serversCpu = [&] {
        double cpu = CpuOf(CLOCK_PROCESS_CPUTIME_ID);
        for (Crowd& crowd : crowds) cpu -= crowd.cpu;
        return cpu;
    };
    {
        std::lock_guard lock(shots.gate);
        shots.took.clear();
    }
    saves = 0;
    const double cpu = serversCpu(), start = Now();
    std::this_thread::sleep_for(std::chrono::seconds(seconds));
    std::printf("%d phones play %d matches, %d saves a second\n", playing(), matches, saves / seconds);
    std::printf("the server needs %.0f %% of a core\n", 100 * (serversCpu() - cpu) / (Now() - start));
    for (Crowd& crowd : crowds) crowd.Stop();
    shots.Print();
}
