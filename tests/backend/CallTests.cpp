/*
 * Backend::Call and Service run here against FakeTransport, without a network. A test sets an
 * answer or leaves a call open, then steps the world with Pass or Finish, because timeouts,
 * retries and health checks advance with those steps. It checks both the outcome and the requests
 * that the transport recorded. ServerLink is shared by the calls of a test: failures make it
 * unavailable and health checks bring it back, so the order of calls and answers matters.
 */
#include <gtest/gtest.h>

#include <thread>

#include "BackendFixture.h"
#include "backend/GameSave.h"
#include "backend/Service.h"

namespace Vorlane {
namespace {

struct Balance {
    int pieces = 0;
    VORLANE_RECORD(pieces)
};
struct Purchase {
    std::string id;
    VORLANE_RECORD(id)
};

// Read fetches the whole state for Refresh, while Buy stores the state that comes with its own
// answer, so a purchase needs no second read.
class Purse : public Service<Balance> {
public:
    // Both arguments are taken by value and so live in the coroutine; with references, a caller's
    // temporary could be gone when it resumes.
    Task<Outcome> Buy(std::string id, std::shared_ptr<int> receipts) {
        auto reply = co_await Backend::Call<Balance>("buy", Purchase{.id = std::move(id)});
        // The comma keeps both effects under the if: a failed purchase neither changes the state
        // nor counts as a receipt.
        if (reply) Put(*reply), ++*receipts;
        co_return reply.outcome;
    }

private:
    Task<Reply<Balance>> Read() override { return Backend::Call<Balance>("purse"); }
};

class Calls : public BackendFixture {};

TEST_F(Calls, HaveOneOfFourOutcomes) {
    const Outcome offline{Outcome::Offline};
    const struct {
        int status;
        const char* body;
        Outcome outcome;
    } cases[] = {
        {200, R"({"pieces":7})", {}},
        {200, R"({"ok":true,"pieces":7})", {}},
        {200, R"({"ok":false,"error":"not_enough","pieces":7})", Outcome::Refusal("not_enough")},
        {409, R"({"error":"taken","pieces":7})", Outcome::Refusal("taken")},
        {429, "slow down", Outcome::Refusal("")},
        {200, "<html>", offline},
        {200, R"({"pieces":"many"})", offline},
        {0, "", offline},
        {200, R"({"pieces":7})", {}},
        {503, R"({"pieces":7})", offline},
    };
    transport->answers["healthcheck"] = [](auto&) { return ServerAnswer{200}; };
    for (auto& [status, body, outcome] : cases) {
        SCOPED_TRACE(body);
        transport->answers["purse"] = [&](auto&) { return ServerAnswer{status, body}; };
        auto reply = Finish(Backend::Call<Balance>("purse"));
        EXPECT_EQ(reply.outcome, outcome);
        // A refusal can carry data too: 409 with a JSON object gives 7 pieces, while 429 with
        // plain text and every offline row give 0.
        const bool told = outcome != offline && body[0] == '{';
        EXPECT_EQ(reply->pieces, told ? 7 : 0);
        // The status alone decides this: 200 with an HTML body is an offline outcome, yet the
        // server counts as reachable.
        EXPECT_EQ(The<ServerLink>().Available(), status > 0 && status < 500);
        Pass(7);  // long enough for the connection to count as restored
    }
}

TEST_F(Calls, AreRetriedWithTheSameIdForAtMost25Seconds) {
    const double start = Time::RealNow();
    auto call = Backend::Call("buy", Purchase{"hat"});
    // Nothing answers "buy", so the first attempt has to be given up; after 21.1 s exactly two
    // requests have been sent.
    Pass(20.1f);
    Pass(1);
    ASSERT_EQ(transport->asked.size(), 2u);
    EXPECT_EQ(transport->asked[0].callId, transport->asked[1].callId);
    EXPECT_EQ(transport->asked[0].callId.size(), 32u);
    EXPECT_EQ(transport->asked[1].body, R"({"id":"hat"})");
    EXPECT_EQ(Finish(call).outcome, Outcome{Outcome::Offline});
    EXPECT_LT(Time::RealNow() - start, 25.1);
    transport->open.front().answer({200, "{}"});  // after the timeout: ignored
}

/// As when a phone changes from Wi-Fi to its mobile network.
TEST_F(Calls, OutlastASecondWithoutALine) {
    double back = 0;
    transport->answers["purse"] = [&](auto&) { return ServerAnswer{Time::RealNow() < back ? 0 : 200, "{}"}; };
    for (int i = 0; i < 20; ++i) {
        // Attempts fail for the first 1.4 s, so the call succeeds only if it is tried again after
        // that. Twenty such gaps in a row must not add up to an outage.
        back = Time::RealNow() + 1.4;
        EXPECT_TRUE(Finish(Backend::Call("purse")));
    }
    EXPECT_TRUE(The<ServerLink>().Available());
}

TEST_F(Calls, FailAtOnceDuringAnOutage) {
    std::vector<bool> told;
    The<ServerLink>().AvailabilityChanged.Add([&](bool now) { told.push_back(now); });
    int health = 503;
    transport->answers["purse"] = [](auto&) { return ServerAnswer{0}; };
    transport->answers["healthcheck"] = [&](auto&) { return ServerAnswer{health, ""}; };
    Finish(Backend::Call("purse"));
    // One call makes three attempts before it gives up; the next one ends without any, so the
    // count stays at 3.
    EXPECT_EQ(transport->Count("purse"), 3u);
    EXPECT_EQ(Finish(Backend::Call("purse")).outcome, Outcome{Outcome::Offline});
    EXPECT_EQ(transport->Count("purse"), 3u);
    // The longest allowed pauses add up to 6 + 12 + 24 + 48 + 60 + 60 = 210 s, so the sixth check
    // is due by now.
    Pass(211);
    EXPECT_GE(transport->Count("healthcheck"), 6u);  // after at most 6, 12, 24, 48, 60 and 60 s
    EXPECT_LT(transport->Count("healthcheck"), 40u);
    health = 200;
    Pass(61);
    transport->answers["purse"] = [](auto&) { return ServerAnswer{200, "{}"}; };
    EXPECT_TRUE(Finish(Backend::Call("purse")));
    EXPECT_EQ(told, (std::vector{false, true}));

    transport->answers["purse"] = [](auto&) { return ServerAnswer{0}; };
    Finish(Backend::Call("purse"));
    transport->answers["purse"] = [](auto&) { return ServerAnswer{200, "{}"}; };
    // A successful check has to lift the block at once, without waiting for a further pause.
    Finish(The<ServerLink>().CheckNow());
    EXPECT_TRUE(Finish(Backend::Call("purse")));  // screens refresh at this moment, however soon it comes
}

/// A phone that reads again whenever the server is back must not call a broken procedure all the time.
TEST_F(Calls, ThatKeepFailingAreCalledWithGrowingPauses) {
    std::vector<bool> told;
    The<ServerLink>().AvailabilityChanged.Add([&](bool now) { told.push_back(now); });
    int health = 200;
    transport->answers["purse"] = [](auto&) { return ServerAnswer{500}; };
    transport->answers["friends"] = [](auto&) { return ServerAnswer{200, "{}"}; };
    transport->answers["healthcheck"] = [&](auto&) { return ServerAnswer{health, ""}; };
    for (int second = 0; second < 120; ++second) {
        Finish(Backend::Call("purse"));
        Pass(1);
    }
    // One request for each of the 120 calls would already exceed this, so many calls must end
    // without one.
    EXPECT_LT(transport->Count("purse"), 30u);
    // The link goes down and recovers once; after that, failures of one procedure on a healthy
    // server no longer change it.
    EXPECT_EQ(told, (std::vector{false, true}));
    EXPECT_TRUE(Finish(Backend::Call("friends")));
    EXPECT_FALSE(Finish(Backend::Call("purse", {}, RetryPolicy::ForPlayer())));
    EXPECT_TRUE(The<ServerLink>().Available());

    health = 503;  // now the whole server has failed
    Finish(Backend::Call("purse", {}, RetryPolicy::ForPlayer()));
    EXPECT_FALSE(The<ServerLink>().Available());
}

// The first token is refused with 401. Two overlapping calls must share one refresh, and both must
// get the answer meant for the new token.
TEST_F(Calls, RenewARefusedSessionOnce) {
    transport->answers["refresh"] = [](auto&) { return SessionAnswer("ada", "second"); };
    transport->answers["purse"] = [](const ServerCall& call) {
        return call.token == Token("ada", "second") ? ServerAnswer{200, R"({"pieces":3})"} : ServerAnswer{401, "{}"};
    };
    auto first = Backend::Call<Balance>("purse"), second = Backend::Call<Balance>("purse");
    EXPECT_EQ(Finish(first)->pieces, 3);
    EXPECT_EQ(Finish(second)->pieces, 3);
    EXPECT_EQ(transport->Count("refresh"), 1u);
}

TEST_F(Calls, ReturnStaleWhenTheAccountHasChanged) {
    auto waiting = Backend::Call<Balance>("purse");
    SignIn("bob");
    transport->Answer(200, R"({"pieces":7})");
    EXPECT_EQ(Finish(waiting).outcome, Outcome{Outcome::Stale});

    // Called while another account is signing in: the call must not be sent for that account.
    The<GameSave>().Data().SessionData = {};
    The<BackendSession>().ConnectWithDevice(true);
    auto early = Backend::Call<Balance>("purse");
    Pass(0.1f);
    // This goes to the device sign-in, the oldest open call, and makes carol the account.
    transport->Answer(200, SessionAnswer("carol").body);
    EXPECT_EQ(Finish(early).outcome, Outcome{Outcome::Stale});
    // The one request is that of the first call; the early one was not sent.
    EXPECT_EQ(transport->Count("purse"), 1u);

    The<BackendSession>().Logout();
    EXPECT_EQ(Finish(Backend::Call("purse")).outcome, Outcome{Outcome::Offline});
}

TEST_F(Calls, WaitForARunningSignIn) {
    The<BackendSession>().BeginNewAccount();
    auto call = Backend::Call("purse");
    transport->Answer(200);  // the logout
    // The account is ada again, so the waiting call is sent instead of ending as stale.
    transport->Answer(200, SessionAnswer("ada").body);
    Pass(0.1f);
    ASSERT_EQ(transport->open.size(), 1u);
    EXPECT_EQ(transport->open.front().token, Token("ada"));
    transport->Answer(200);
    EXPECT_TRUE(Finish(call));
}

TEST_F(Calls, MayBeAnsweredOnAnotherThread) {
    auto call = Backend::Call<Balance>("purse");
    // The join ensures that the answer is in before the next check. The call still isn't done,
    // because it completes only when the world is stepped.
    std::thread([this] { transport->Answer(200, R"({"pieces":5})"); }).join();
    EXPECT_FALSE(call.Done());
    EXPECT_EQ(Finish(call)->pieces, 5);
}

TEST_F(Calls, KeepTheirArgumentsAlive) {
    auto receipts = std::make_shared<int>(0);
    auto buyTwice = [](std::shared_ptr<int> receipts) -> Task<> {
        co_await The<Purse>().Buy("a hat whose name is too long to be kept in place", receipts);
        co_await The<Purse>().Buy(std::string(60, 'x'), receipts);
    };
    auto task = buyTwice(receipts);
    // Pass must run between the answers: it resumes the coroutine, which then opens the second
    // call for the next Answer.
    for (int i = 0; i < 2; ++i, Pass(0.1f)) transport->Answer(200, R"({"pieces":1})");
    Finish(task);
    EXPECT_EQ(*receipts, 2);
    // Finished coroutines have released their copies, even though the task still exists; only the
    // local pointer is left.
    EXPECT_EQ(receipts.use_count(), 1);
    EXPECT_EQ(transport->asked.back().body, R"({"id":")" + std::string(60, 'x') + R"("})");
}

TEST_F(Calls, ServicesShareOneReadAndKeepTheNewestState) {
    Purse& purse = The<Purse>();
    int changes = 0;
    purse.Changed.Add([&] { ++changes; });
    auto first = purse.Refresh(), second = purse.Refresh();
    EXPECT_EQ(transport->Count("purse"), 1u);
    transport->Answer(200, R"({"pieces":10})");
    EXPECT_TRUE(Finish(first) && Finish(second));
    EXPECT_EQ(changes, 1);

    auto read = purse.Refresh();
    auto bought = purse.Buy("hat", std::make_shared<int>());
    // The read was sent first; the swap lets Answer reach the purchase before it.
    std::swap(transport->open[0], transport->open[1]);
    transport->Answer(200, R"({"pieces":4})");
    Finish(bought);
    transport->Answer(200, R"({"pieces":10})");  // outdated: it was read before the purchase
    Pass(0.1f);
    EXPECT_EQ(purse.Current().pieces, 4);
    transport->Answer(200, R"({"pieces":3})");  // so the service reads again, and that answer counts
    EXPECT_TRUE(Finish(read));
    EXPECT_EQ(purse.Current().pieces, 3);
}

TEST_F(Calls, ServicesAreClearedWhenTheAccountChanges) {
    Purse& purse = The<Purse>();
    transport->answers["purse"] = [](auto&) { return ServerAnswer{200, R"({"pieces":10})"}; };
    Finish(purse.Refresh());
    transport->answers.clear();
    auto old = purse.Refresh();
    SignIn("bob");
    EXPECT_FALSE(purse.Loaded());
    EXPECT_EQ(purse.Current().pieces, 0);
    // This must be a request of its own: joined to ada's open read, bob would receive her 10
    // pieces. Answer serves the oldest call first, so 10 goes to the old read and 2 to this one.
    auto fresh = purse.Refresh();
    transport->Answer(200, R"({"pieces":10})");
    transport->Answer(200, R"({"pieces":2})");
    EXPECT_EQ(Finish(old), Outcome{Outcome::Stale});
    EXPECT_TRUE(Finish(fresh));
    EXPECT_EQ(purse.Current().pieces, 2);
}

}  // namespace
}  // namespace Vorlane
