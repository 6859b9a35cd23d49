/*
 * Sends small jobs to FairWorkers and checks who is served, who waits and who is refused. Requests
 * start as coroutines on one thread of the fixture, and each gives a future that turns true once
 * its job has run. Some tests hold jobs on a shared promise to fill the places; another spends CPU
 * time to use up a share. Each future has to be collected before `workers` goes out of scope,
 * because the coroutines refer to it.
 */
#include "server_http/FairWorkers.h"

#include <gtest/gtest.h>

#include <ctime>
#include <future>
#include <thread>

#include "../base/WaitUntil.h"

using namespace Vorlane;

namespace {

using Clock = std::chrono::steady_clock;

double SecondsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

class FairWorkersTest : public testing::Test {
protected:
    ~FairWorkersTest() override {
        // Without this, run() would keep waiting for work and join() would never return.
        keepRunning.reset();
        thread.join();
    }
    /// False when the request was refused.
    std::future<bool> Send(FairWorkers& workers, const Sender& sender, std::function<void()> work) {
        auto served = std::make_shared<std::promise<bool>>();
        asio::co_spawn(
            asio::make_strand(io),
            [&workers, sender, work = std::move(work), served]() -> Awaitable<> {
                const auto done = co_await workers.Run(sender, [&] { return work(), true; });
                served->set_value(done.has_value());
            },
            asio::detached);
        return served->get_future();
    }
    // Spins instead of sleeping, since a sleeping job uses no CPU time. std::clock counts the
    // whole process, so other busy threads shorten the loop.
    static void UseCpu(double seconds) {
        for (const auto start = std::clock(); std::clock() - start < seconds * CLOCKS_PER_SEC;) {
        }
    }

private:
    asio::io_context io;
    std::optional<asio::executor_work_guard<asio::io_context::executor_type>> keepRunning{io.get_executor()};
    // Declared last, because the thread uses `io` as soon as it is created and needs the guard in
    // place, or run() could return before the first request.
    std::thread thread{[this] { io.run(); }};
};

}  // namespace

TEST_F(FairWorkersTest, ServeEachAccountAndAddressInTurn) {
    // There are more workers than anyone may use, so only the shares hold jobs back: one at once
    // for an account, two for an address.
    FairWorkers workers(8, {.atOnce = 1, .waiting = 2, .perSecond = 1, .saved = 1},
                        {.atOnce = 2, .waiting = 2, .perSecond = 1, .saved = 1});
    std::promise<void> release;
    const std::shared_future<void> released = release.get_future().share();
    std::atomic<int> running = 0;
    const auto hold = [&] {
        ++running;
        released.wait();
    };
    std::vector<std::future<bool>> waiting;
    // Ada's first job and Bob's run, which fills the address; Ada's other two wait. Her fourth is
    // refused, while Eve at another address is served at once.
    for (const char* account : {"ada", "ada", "ada", "bob"})
        waiting.push_back(Send(workers, {account, "school"}, hold));
    EXPECT_FALSE(Send(workers, {"ada", "school"}, hold).get()) << "two wait already";
    EXPECT_TRUE(Send(workers, {"eve", "home"}, [] {}).get());
    EXPECT_NO_THROW(WaitUntil([&] { return running >= 2; }, [] {}));  // a thread may start late on a busy machine
    EXPECT_EQ(running, 2);

    release.set_value();
    for (auto& call : waiting) EXPECT_TRUE(call.get());
    EXPECT_EQ(running, 4);
}

TEST_F(FairWorkersTest, LetOnlyThoseWaitWhoHaveUsedUpTheirShare) {
    const Share ample{.atOnce = 8, .waiting = 8, .perSecond = 1, .saved = 1};
    // The first job spends 0.1 s with 0.02 s saved, so 0.08 s are owed. At 0.2 s per second that
    // takes 0.4 s, about 0.5 s with the job itself.
    const Share small{.atOnce = 8, .waiting = 8, .perSecond = 0.2, .saved = 0.02};
    for (const bool byAccount : {true, false}) {
        FairWorkers workers(4, byAccount ? small : ample, byAccount ? ample : small);
        // When the account is short, the neighbour shares the address, and when the address is
        // short, he has another. Either way he passes the greedy sender's waiting job.
        const Sender greedy{"ada", "home"}, neighbour{"bob", byAccount ? "home" : "school"};
        const auto start = Clock::now();
        EXPECT_TRUE(Send(workers, greedy, [] { UseCpu(0.1); }).get());
        auto next = Send(workers, greedy, [] {});
        EXPECT_TRUE(Send(workers, neighbour, [] {}).get());
        EXPECT_EQ(next.wait_for(std::chrono::seconds(0)), std::future_status::timeout);
        EXPECT_TRUE(next.get());
        EXPECT_GT(SecondsSince(start), 0.45);
    }
}

TEST_F(FairWorkersTest, LetPlayersPassTheStrangersAtTheirAddress) {
    const Share ample{.atOnce = 2, .waiting = 8, .perSecond = 1, .saved = 1};
    // The third share lets one stranger run at a time. The address allows two, so a place stays
    // free for Ada although three strangers came before her.
    FairWorkers workers(4, ample, ample, {.atOnce = 1, .waiting = 8, .perSecond = 1, .saved = 1});
    std::promise<void> release;
    const std::shared_future<void> released = release.get_future().share();
    std::vector<std::future<bool>> strangers;
    for (int i = 0; i < 4; ++i) strangers.push_back(Send(workers, {"", "school"}, [&] { released.wait(); }));
    auto player = Send(workers, {"ada", "school"}, [] {});
    // Checked before the release: had strangers taken both places, this wait would run out.
    EXPECT_EQ(player.wait_for(std::chrono::seconds(5)), std::future_status::ready);
    release.set_value();
    for (auto& call : strangers) EXPECT_TRUE(call.get());
}
