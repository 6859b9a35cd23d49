// Load test with the calls of the home screen. Prints how many calls per second the server answers during a league, and
// while the league's prizes are paid.
//
//     call-load [PHONES] [LEAGUE_PLAYERS] [SECONDS]

#include <atomic>
#include <cstdio>
#include <span>
#include <thread>

#include "../TrialServer.h"

using namespace Vorlane;

namespace {

constexpr const char* HomeCalls[] = {"wallet_read",    "collection_read",  "rewards_list",        "lucky_wheel_status",
                                     "ranked_profile", "tournaments_list", "monetization_config", "account_read",
                                     "friends_list",   "notices_list"};

/// Phones that share one thread, and how long their calls took.
class PhoneThread {
public:
    // Only queues the phone; it connects once Start runs the thread.
    void Add(uint16_t port, std::string token) {
        asio::co_spawn(io, CallForever(port, std::move(token)), asio::detached);
    }
    void Start() {
        thread = std::thread([this] { io.run(); });
    }
    // The phones never finish by themselves, so run() returns only when stopped. Calls still under
    // way are dropped.
    void Stop() {
        io.stop();
        thread.join();
    }
    std::vector<double> TakeTimes() {
        // The main thread takes the times while the phones go on adding theirs.
        std::lock_guard lock(mutex);
        return std::exchange(times, {});
    }
    std::atomic<int> refused = 0;

private:
    Awaitable<> CallForever(uint16_t port, std::string token) {
        CallConnection connection;
        co_await connection.Open(port, std::move(token));
        for (;;)
            for (const char* procedure : HomeCalls) {
                const double start = Now();
                const auto response = co_await connection.Call(procedure, "");
                if (response.result() != beast::http::status::ok) ++refused;
                // Locked only after the answer has arrived, so the lock is never held while the
                // coroutine waits. Refused calls are timed too.
                std::lock_guard lock(mutex);
                times.push_back(Now() - start);
            }
    }

    asio::io_context io{1};
    std::thread thread;
    std::mutex mutex;
    std::vector<double> times;
};

// Counts the calls that end within the period, even if they began before it: 5000 in 10 s are 500
// a second. Without any, it prints nothing, as DescribeTimes needs at least one.
void Measure(std::span<PhoneThread> threads, double seconds, const char* when) {
    for (PhoneThread& thread : threads) thread.TakeTimes();  // drops earlier ones
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    std::vector<double> times;
    for (PhoneThread& thread : threads) std::ranges::copy(thread.TakeTimes(), std::back_inserter(times));
    if (times.empty()) return;
    std::printf("%s: %.0f calls a second, %s\n", when, double(times.size()) / seconds, DescribeTimes(times).c_str());
}

}  // namespace

int main(int count, char** words) {
    const int phones = Argument(count, words, 1, 200), players = Argument(count, words, 2, 100'000);
    const int seconds = Argument(count, words, 3, 10);
    const int64_t end = GameDay::Start(20'528);  // a Monday
    // Moves the monotonic clock to half an hour before the league's end; from there it runs at
    // normal speed. It's atomic because the server may read it while main changes it, and declared
    // first because the server's clock refers to it.
    std::atomic<double> clockOffset = double(end) - 1800 - Now();
    const TrialServer server([&clockOffset] { return Now() + clockOffset; });
    server.FillLeague(players, end);

    std::array<PhoneThread, 4> threads;
    // Deals the phones out in turn: 200 phones make 50 per thread. All have signed in before the
    // first thread starts.
    for (int i = 0; i < phones; ++i) threads[size_t(i) % threads.size()].Add(server.Port(), server.SignIn());
    for (PhoneThread& thread : threads) thread.Start();
    // Time for the phones to connect before anything is measured.
    std::this_thread::sleep_for(std::chrono::seconds(2));
    Measure(threads, seconds, "During the league");
    // Jumps to the league's end while the phones keep calling, so the second measurement falls
    // into the payment.
    clockOffset = double(end) - Now();
    Measure(threads, seconds, "While its prizes are paid");
    int refused = 0;
    for (PhoneThread& thread : threads) {
        // After Stop the thread has ended, so its count is final.
        thread.Stop();
        refused += thread.refused;
    }
    if (refused) std::printf("%d calls were refused\n", refused);
    return refused ? 1 : 0;
}
