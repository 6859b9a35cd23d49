// A repeated request is paid once and delivered once, whatever gets lost on the way.

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <thread>

#include "EconomyFixture.h"

using namespace Vorlane;

namespace {

// The body is built from a request id, which travels inside the JSON. It is separate from the call
// id handed to Phone::Send, so a test can repeat the same request under a new call id.
struct PaidAction {
    std::string procedure;
    std::function<std::string(const std::string& requestId)> body;
};

class PaidOnceTest : public EconomyTest {
protected:
    // Each entry builds its body only when a test calls it, so ForSale reads the catalog at that
    // moment and not when the list is made.
    static std::vector<PaidAction> Actions() {
        const auto draw = [](const char* pay, int count) {
            return PaidAction{"wallet_draw", [=](auto& id) { return ToJson(DrawRequest{pay, count, id}); }};
        };
        const auto spin = [](const char* pay) {
            return PaidAction{"lucky_wheel_spin", [=](auto& id) { return ToJson(SpinRequest{id, pay}); }};
        };
        const auto buy = [](auto& id) { return ToJson(BuyRequest{ForSale(), "", id}); };
        const auto use = [](auto& id) { return ToJson(UseRequest{"xp_small", 3, "player_wilo", id}); };
        // A claim has no request id, so its body is the same for each call. A repeat must still
        // answer ok, but finds an inbox that is already empty.
        const auto claim = [](auto&) { return std::string(R"({"exclude_daily":true})"); };
        return {draw("pieces", 10), draw("billets", 1),      draw("jetons", 10), draw("ads", 1),
                {"shop_buy", buy},  {"collection_use", use}, spin("free"),       spin("billets"),
                spin("ads"),        {"rewards_claim", claim}};
    }
    static std::string ForSale() {
        for (const auto& item : CollectionCatalog::Items())
            if (item->ForSale()) return item->id;
        return {};
    }
    /// A player who can afford everything. The free spin is used up if `body` pays with tickets.
    Phone Customer(const std::string& body) {
        Phone phone = RichPhone();
        GrantItem(phone, "xp_small", 20);
        // Draws and spins paid with "ads" use these credits, which are set directly so that no ad
        // is needed. The UPDATE has no WHERE and resets the credits of all wallets on the server,
        // so compare belongings only within one case.
        server->Do([&](Work& work) { work.store.Run("UPDATE wallets SET card_credits = 5, wheel_credits = 5"); });
        // The closing brace makes the search match the wheel spin, whose pay comes last, and not
        // the draw for billets, where the count and the id follow it.
        if (body.find(R"("billets"})") != body.npos) {
            phone.Ask<WheelReply>("lucky_wheel_spin", SpinRequest{Id(), "free"});
            // The prize has to be claimed as well: while one is pending, the next spin is refused
            // with claim_pending.
            phone.Ask<RewardsReply>("rewards_claim", ClaimCall{.exclude_daily = true});
        }
        Belongings(phone);  // registers today's visit, which adds a daily gift
        return phone;
    }
};

}  // namespace

TEST_F(PaidOnceTest, WhenTheRequestOrTheAnswerGetsLost) {
    for (const PaidAction& action : Actions())
        for (const char* fault : {"request_lost", "reply_lost", "503"})
            for (bool afterRestart : {false, true}) {
                // The body, with its request id, stays the same for all sends of a case. Only the
                // call id changes.
                const std::string body = action.body(Id()), call = Id();
                SCOPED_TRACE(action.procedure + body + fault + (afterRestart ? " after a restart" : ""));
                Phone phone = Customer(body);
                const std::string before = Belongings(phone);
                // Set the fault only after Customer, which may itself call lucky_wheel_spin or
                // rewards_claim and would run into it.
                server->Hooks()->Fail({action.procedure, fault});
                EXPECT_NE(phone.Send(action.procedure, body, call).status, 200);
                // When only the reply is lost, the action has already been carried out, so the
                // belongings may differ. The other two faults must leave them untouched.
                if (std::string_view(fault) != "reply_lost") EXPECT_EQ(Belongings(phone), before);

                // After a restart, the phone repeats the stored request with a new call id.
                const ServerAnswer answer = phone.Send(action.procedure, body, afterRestart ? Id() : call);
                EXPECT_NE(answer.body.find(R"("ok":true)"), answer.body.npos) << answer.body;
                const std::string once = Belongings(phone);
                // Without this check, an action that does nothing at all would pass the comparison
                // after the third send.
                EXPECT_NE(once, before);
                // The new call id makes sure that the answer can't come from a remembered call:
                // the request id, or for a claim the empty inbox, has to prevent the second
                // payment.
                EXPECT_NE(phone.Send(action.procedure, body, Id()).body.find(R"("ok":true)"), std::string::npos);
                EXPECT_EQ(Belongings(phone), once);
                EXPECT_EQ(BrokenLedgers(), 0);
            }
}

TEST_F(PaidOnceTest, ARequestIdIsRefusedWithOtherParameters) {
    Phone phone = RichPhone();
    const std::string id = Id();
    const auto first = phone.Ask<WalletState>("wallet_draw", DrawRequest{"jetons", 1, id});
    EXPECT_EQ(phone.Ask<WalletState>("wallet_draw", DrawRequest{"jetons", 10, id}).error, "bad_request");
    Grant(phone, {.pieces = 5});
    // After 89 days the request must still be known. The sign-in that follows is needed because
    // sessions expire as days pass.
    now += 89 * 24 * 60 * 60;
    SignIn(phone);
    const auto again = phone.Ask<WalletState>("wallet_draw", DrawRequest{"jetons", 1, id});
    EXPECT_EQ(ToJson(*again.draws), ToJson(*first.draws));
    EXPECT_EQ(again.pieces, first.pieces + 5);  // the old draws, but today's balance
}

/// A child process draws until it is killed at any moment. Repeating all its requests must charge each only once.
TEST_F(PaidOnceTest, WhenTheServerIsKilled) {
    // The data lives in a file, so it outlasts both a killed process and the Server object.
    const auto open = [&] {
        ServerOptions options = Options();
        options.file = folder / "server.db";
        server = std::make_unique<Server>(std::move(options));
    };
    open();
    Phone phone = RichPhone();
    const int start = phone.Ask<WalletState>("wallet_read").jetons;
    // The id follows from the number alone, such as 31 zeros and a 7 for number 7. So the parent
    // can rebuild each request that a child sent.
    const auto request = [](int number) {
        const std::string digits = std::to_string(number);
        return DrawRequest{"jetons", 1, std::string(32 - digits.size(), '0') + digits};
    };
    // Counts the requests of all rounds. A new child starts at this number, so it doesn't reuse
    // the ids of earlier rounds.
    int begun = 0;
    for (int kill = 0; kill < 8; ++kill) {
        // Close the server before the fork: a child gets only the thread that called fork, so it
        // must open a server of its own.
        server.reset();
        int pipeEnds[2];
        ASSERT_EQ(pipe(pipeEnds), 0);
        const pid_t child = fork();
        if (child == 0) {
            open();
            // The byte is written before the draw, so a draw that is cut off halfway is counted
            // too. Written afterwards, a draw could be paid but missing from the count.
            for (int number = begun; write(pipeEnds[1], "x", 1) == 1; ++number)
                phone.Send("wallet_draw", ToJson(request(number)));
            // Leaves without running exit handlers or returning into the test runner, which
            // belongs to the parent.
            _exit(0);
        }
        // While the parent holds a writing end, the pipe doesn't report its end, and the last read
        // loop would wait forever.
        close(pipeEnds[1]);
        char sign;
        // Waits for 20 draws to begin in the first round and for 41 in the last (20 + 7 * 3).
        for (int i = 0; i < 20 + kill * 3 && read(pipeEnds[0], &sign, 1) == 1; ++i) ++begun;
        // The pause grows from 0 to 959 microseconds, so that the kills hit different moments of a
        // draw.
        std::this_thread::sleep_for(std::chrono::microseconds(137 * kill));
        ::kill(child, SIGKILL);
        // Once the child is gone, the pipe holds its last bytes and the file can be opened again
        // without a second user.
        waitpid(child, nullptr, 0);
        while (read(pipeEnds[0], &sign, 1) == 1) ++begun;
        close(pipeEnds[0]);

        open();
        // Starts at 0 to repeat the earlier rounds too. A draw that was cut off before it was
        // stored is carried out now, so exactly `begun` draws have been charged afterwards.
        for (int number = 0; number < begun; ++number)
            ASSERT_TRUE(phone.Ask<WalletState>("wallet_draw", request(number)).ok);
        // Duplicate cards give jetons back. With 25 draws begun, the balance must be the start
        // minus 250 plus these.
        const int tokens = Stored<int>("SELECT sum(jetons) FROM ledger WHERE why = 'duplicate'");
        EXPECT_EQ(phone.Ask<WalletState>("wallet_read").jetons, start - 10 * begun + tokens);
        EXPECT_EQ(BrokenLedgers(), 0);
    }
}

/// Fifty phones send random requests in parallel.
TEST_F(PaidOnceTest, TheLedgerAlwaysAddsUp) {
    std::vector<Phone> phones;
    for (int i = 0; i < 50; ++i) {
        phones.push_back(NewPhone());
        Grant(phones.back(), {20'000, 2'000, 200});
        GrantItem(phones.back(), "xp_small", 5);
    }
    const auto actions = Actions();
    const auto play = [&](int player) {
        // A fixed seed per player gives the same choices in each run. Range leaves out its upper
        // end, so the index below stays inside the list, and about one request in four is a
        // repeat.
        Random random(uint64_t(player) + 1);
        std::string id, body;
        const PaidAction* action = nullptr;
        for (int i = 0; i < 200; ++i) {
            if (!action || random.Range(0, 4) > 0) {  // otherwise repeat the last request
                action = &actions[size_t(random.Range(0, int(actions.size())))];
                // NewGuid and not Id(), because Id() increments lastId without a lock and fifty
                // threads run this code.
                body = action->body(NewGuid());
            }
            // A refusal such as no_spins also has status 200, with the reason in its body, so
            // running out of money doesn't fail the test.
            EXPECT_EQ(phones[size_t(player)].Send(action->procedure, body, NewGuid()).status, 200);
        }
    };
    std::vector<std::thread> threads;
    for (int player = 0; player < 50; ++player) threads.emplace_back(play, player);
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(BrokenLedgers(), 0);
    // Makes sure that the 10,000 requests weren't nearly all refused, which would leave a ledger
    // that adds up but proves little.
    EXPECT_GT(Stored<int>("SELECT count(*) FROM ledger"), 1000);
}
