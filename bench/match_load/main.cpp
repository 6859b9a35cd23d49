// Load test for many matches on one server. The server's threads share one core; the phones use the other cores and
// real sockets. Prints the server's CPU use and how long a shot takes from one phone to the other.
//
//     match-load [MATCHES] [SAVING_PHONES] [SECONDS]

#include <pthread.h>
#include <sys/resource.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <thread>

#include "../TrialServer.h"
#include "protocol/MatchSearch.h"
#include "protocol/Storage.h"
#include "referee/ScriptedPlayer.h"
#include "server/RunningMatches.h"

using namespace Vorlane;

namespace {

/// Binds this thread, and threads that it starts later, to these cores.
void UseCores(int firstCore, int lastCore) {
    // A new thread inherits the cores of the thread that starts it, so main chooses cores before
    // it creates the server and again before it starts the phones.
    cpu_set_t cores;
    CPU_ZERO(&cores);
    for (int core = firstCore; core <= lastCore; ++core) CPU_SET(core, &cores);
    pthread_setaffinity_np(pthread_self(), sizeof cores, &cores);
}

/// Gives this thread real-time priority, if the system allows it.
void SetRealTimePriority(bool realTime) {
    // SCHED_RR needs a priority of at least 1 and SCHED_OTHER accepts only 0, so both values
    // change together. A refusal is ignored: the thread then keeps its normal scheduling.
    sched_param priority{.sched_priority = realTime ? 1 : 0};
    pthread_setschedparam(pthread_self(), realTime ? SCHED_RR : SCHED_OTHER, &priority);
}

// The process clock adds up all threads, but the thread clock covers only the caller. Each phone
// thread therefore has to read its own.
double CpuOf(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

/// Measures how long shots take from one phone to the other.
class ShotTimes {
public:
    // Keeps one pending shot for each match: a second call before the relay arrives replaces the
    // first time.
    void Sent(const std::string& match) {
        std::lock_guard lock(mutex);
        sentAt[match] = Now();
    }
    void Received(const std::string& match) {
        std::lock_guard lock(mutex);
        times.push_back(Now() - sentAt[match]);
    }
    // Leaves `sentAt` alone, so a shot that is under way during the call still gets its true time.
    void Clear() {
        std::lock_guard lock(mutex);
        times.clear();
    }
    // Takes no lock, so call it only after the threads that record shots have been joined.
    void Print() const {
        if (times.empty()) return;
        std::printf("%zu shots relayed: %s\n", times.size(), DescribeTimes(times).c_str());
    }

private:
    std::mutex mutex;
    std::map<std::string, double> sentAt;  // by match id
    std::vector<double> times;
};

// One phone: a ScriptedPlayer decides, and the websocket carries its messages. The callback and
// the running coroutines hold `this`, so the object must stay at one address.
class Player {
public:
    Player(uint16_t port, std::string token, std::string match, ShotTimes* shots)
        : port(port),
          token(std::move(token)),
          match(std::move(match)),
          shots(shots),
          player("shoot", [this](OnlineOp op, std::string body) { Send(op, std::move(body)); }) {
        player.sendsFrames = true;
    }

    // The loop has no exit of its own. A failed connect, handshake or read throws, which ends the
    // coroutine, and asio::detached drops the exception.
    Awaitable<> Run() {
        socket.emplace(co_await asio::this_coro::executor);
        co_await socket->next_layer().async_connect({asio::ip::make_address("127.0.0.1"), port}, asio::use_awaitable);
        // Otherwise TCP may hold back small messages to join them, which would lengthen the
        // measured times.
        socket->next_layer().set_option(Tcp::no_delay(true));
        // Must be set before the handshake, because the token travels in the upgrade request.
        socket->set_option(beast::websocket::stream_base::decorator(
            [this](beast::websocket::request_type& request) { request.set("Authorization", "Bearer " + token); }));
        co_await socket->async_handshake("127.0.0.1", "/v1/live", asio::use_awaitable);
        LiveJoin join{.match = match,
                      .about = {.client_version = "999", .match_protocol = std::to_string(MatchProtocol)}};
        join.action = "join";
        Write(ToJson(join));
        for (;;) {
            // async_read appends to its buffer, so each message gets a new one.
            beast::flat_buffer buffer;
            co_await socket->async_read(buffer, asio::use_awaitable);
            const auto message = FromJson<LiveMatchMessage>(beast::buffers_to_string(buffer.data()));
            if (!message || message->on != "match" || message->match.empty()) continue;
            // Taken before the player handles the message, so its own work does not count as
            // travel time.
            if (shots && message->op == OnlineOp::ShotRelay) shots->Received(match);
            player.Receive(message->op, message->body);
        }
    }
    void Tick() { player.Tick(Now()); }
    bool Plays() const { return player.turn > 0; }

private:
    void Send(OnlineOp op, std::string body) {
        LiveSend message{.match = match, .op = op, .body = std::move(body)};
        message.action = "send";
        // Taken before the message is queued, so time spent behind earlier messages counts too.
        if (shots && op == OnlineOp::Shot) shots->Sent(match);
        Write(ToJson(message));
    }
    void Write(std::string text) {
        // A websocket stream allows one write at a time. Only the text that finds the queue empty
        // starts WriteAll: a second text makes the size 2 and is sent by the loop that already
        // runs.
        waiting.push_back(std::move(text));
        if (waiting.size() == 1) asio::co_spawn(socket->get_executor(), WriteAll(), asio::detached);
    }
    Awaitable<> WriteAll() {
        while (!waiting.empty()) {
            // The buffer only points at the text, so the text stays in the queue until the write
            // is done. That also keeps the size above 0 meanwhile, so Write starts no second loop.
            co_await socket->async_write(asio::buffer(waiting.front()), asio::use_awaitable);
            waiting.pop_front();
        }
    }

    uint16_t port;
    std::string token, match;
    ShotTimes* shots;  // null: not measured
    ScriptedPlayer player;
    // Empty until Run starts, since the stream needs the executor of that coroutine.
    std::optional<beast::websocket::stream<Tcp::socket>> socket;
    std::deque<std::string> waiting;
};

/// Uploads a large profile once a second.
Awaitable<> SaveForever(uint16_t port, std::string token, std::atomic<int>& saves) {
    CallConnection connection;
    co_await connection.Open(port, std::move(token));
    const std::string profile = R"({"idEquipe":7,"notes":")" + std::string(16'000, 'x') + "\"}";
    // Each write passes the version that the last successful answer returned. An answer without
    // objects changes nothing and is not counted.
    for (std::string version = "*";;) {
        const auto response = co_await connection.Call(
            "storage_write", ToJson(ObjectList{{{"save_data", "SaveData", profile, version}}}));
        if (const auto written = FromJson<WrittenObjects>(response.body()); written && !written->objects.empty()) {
            version = written->objects[0].version;
            ++saves;
        }
        co_await Pause(1);
    }
}

/// Phones that share one thread.
class PhoneThread {
public:
    void Add(std::unique_ptr<Player> player) {
        asio::co_spawn(io, player->Run(), asio::detached);
        players.push_back(std::move(player));
    }
    void Add(Awaitable<> other) { asio::co_spawn(io, std::move(other), asio::detached); }
    // Add everything before this: the new thread walks through `players` without a lock.
    void Start(bool realTime) {
        thread = std::thread([this, realTime] {
            SetRealTimePriority(realTime);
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
            // Refreshed at each tick, so main reads a value that is about 20 ms old, little
            // against a run of many seconds.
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

    UseCores(0, 0);
    setpriority(PRIO_PROCESS, 0, -20);  // for this thread and its children, so that other programs disturb less
    const TrialServer server;
    // The server's threads already exist and keep core 0 and their priority. Only this thread and
    // the phones started later move away.
    UseCores(1, int(std::thread::hardware_concurrency()) - 1);
    setpriority(PRIO_PROCESS, 0, 0);

    ShotTimes shots;
    std::atomic<int> saves = 0;
    std::array<PhoneThread, 5> threads;  // the last one runs the few matches whose shots are measured
    constexpr int Measured = 40;
    for (int i = 0; i < matches; ++i) {
        // With five threads, matches 0 to 39 go to the last one, match 40 to thread 0, match 41 to
        // thread 1 and match 44 to thread 0 again.
        PhoneThread& thread = i < Measured ? threads.back() : threads[size_t(i) % (threads.size() - 1)];
        const std::string first = server.SignIn(), second = server.SignIn();
        const std::string match = server->Matches().Open({.config = {.match_duration = 3600, .pions = 5},
                                                          .expected = {ReadToken(first)->uid, ReadToken(second)->uid}});
        for (const std::string& token : {first, second})
            thread.Add(std::make_unique<Player>(server.Port(), token, match, i < Measured ? &shots : nullptr));
    }
    // Skips the last thread, so that sending large profiles does not delay the measured shots.
    for (int i = 0; i < savers; ++i)
        threads[size_t(i) % (threads.size() - 1)].Add(SaveForever(server.Port(), server.SignIn(), saves));
    for (PhoneThread& thread : threads) thread.Start(&thread == &threads.back());

    const auto playing = [&] {
        int sum = 0;
        for (PhoneThread& thread : threads) sum += thread.playing;
        return sum;
    };
    // Waits up to 60 seconds for both phones of each match, then measures anyway. The printed
    // count shows how many play.
    for (int i = 0; i < 600 && playing() < 2 * matches; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // Server and phones share this process, so the server's part is the total less the phone
    // threads. This thread's own small use stays in it.
    const auto serverCpu = [&] {
        double cpu = CpuOf(CLOCK_PROCESS_CPUTIME_ID);
        for (PhoneThread& thread : threads) cpu -= thread.cpu;
        return cpu;
    };
    shots.Clear();
    saves = 0;
    const double cpu = serverCpu(), start = Now();
    std::this_thread::sleep_for(std::chrono::seconds(seconds));
    std::printf("%d phones play %d matches, %d saves a second\n", playing(), matches, saves / seconds);
    // CPU seconds over elapsed seconds: 15 seconds of CPU time in a run of 30 print as 50 %.
    std::printf("the server needs %.0f %% of a core\n", 100 * (serverCpu() - cpu) / (Now() - start));
    for (PhoneThread& thread : threads) thread.Stop();
    shots.Print();
}
