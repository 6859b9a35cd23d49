// Whatever fails between payment and delivery, each request is paid once and delivered once.

#include "ServedFixture.h"
#include "player/CollectionService.h"
#include "player/Wallet.h"

using namespace Vorlane;

namespace {

// Runs the same three purchases through different failures. Each test notes the server's books
// before, lets something go wrong, repeats the purchase and compares the books with one price and
// one delivery.
class Purchases : public ServedFixture {
protected:
    using Cards = std::vector<DrawnCard>;
    // The procedure is the server call that a test breaks, and run starts the purchase. The price
    // is written down here so that the expected books do not depend on the wallet.
    struct Action {
        const char *name, *procedure;
        std::function<Task<Reply<Cards>>()> run;
        int pieces, billets;  // the price
    };
    // A shop purchase yields only an outcome. Turning it into one drawn card lets the shop go
    // through the same checks as the draws.
    static Task<Reply<Cards>> BuySun() {
        const Outcome outcome = co_await The<Wallet>().Buy("ball_soleil", Pay::Pieces);
        if (!outcome) co_return outcome;
        co_return Cards{{.id = "ball_soleil", .card = true}};
    }
    const std::vector<Action> actions{
        {"one card", "wallet_draw", [] { return The<Wallet>().Draw(Pay::Pieces, 1); }, 1000, 0},
        {"ten cards", "wallet_draw", [] { return The<Wallet>().Draw(Pay::Billets, 10); }, 0, 1000},
        {"an item", "shop_buy", &BuySun, 1500, 0}};

    // Pays the account that is signed in now, so a session must have begun.
    void Grant() {
        transport->Hook("grant",
                        R"({"user":")" + The<BackendSession>().UserId() + R"(","pieces":9000,"billets":9000})");
    }
    struct Books {
        int pieces = 0, billets = 0, items = 0, xp = 0;
        bool operator==(const Books&) const = default;
        friend void PrintTo(const Books& b, std::ostream* out) {
            *out << b.pieces << " coins, " << b.billets << " tickets, " << b.items << " things, " << b.xp << " XP";
        }
    };
    /// The balances as stored on the server.
    static Books Read(Run& phone) {
        // Both are fetched again, since the figures held on the phone could hide a wrong charge.
        phone.Finish(The<Wallet>().ReadAgain());
        phone.Finish(The<CollectionService>().ReadAgain());
        Books books{.pieces = The<Wallet>().BalanceOf(Pay::Pieces), .billets = The<Wallet>().BalanceOf(Pay::Billets)};
        for (const ItemCount& item : The<CollectionService>().Current().items) books.items += item.qty;
        for (const CardXp& card : The<CollectionService>().Current().xp) books.xp += card.xp;
        return books;
    }
    // One price and the received cards: a draw for 1000 takes 9000 coins to 8000. A card adds one
    // thing when its flag is set, and its gained XP in either case.
    static Books After(Books before, const Action& action, const Cards& received) {
        before.pieces -= action.pieces, before.billets -= action.billets;
        for (const DrawnCard& card : received) before.items += card.card, before.xp += card.gained_xp;
        return before;
    }
    // A new account for each round, so that nothing bought earlier counts in its books.
    Books Begin(Run& phone) {
        EXPECT_TRUE(phone.Finish(The<BackendSession>().BeginNewAccount()));
        Grant();
        return Read(phone);
    }
};

}  // namespace

TEST_F(Purchases, ArePaidOnceWhereverTheNetworkFails) {
    // Three purchases, three failures, with and without a restart: 18 rounds.
    for (const Action& action : actions)
        for (const char* how : {"request_lost", "reply_lost", "503"})
            for (const bool restarted : {false, true}) {
                SCOPED_TRACE(std::string(action.name) + ", " + how + (restarted ? ", restarted" : ""));
                auto phone = std::make_unique<Run>(*this);
                const Books before = Begin(*phone);
                Break(action.procedure, how);
                EXPECT_EQ(phone->Finish(action.run()).outcome.end, Outcome::Offline);
                if (restarted) {
                    // The old run has to end before the new one begins; a plain assignment would
                    // build the second while the first still lives.
                    phone.reset();
                    phone = std::make_unique<Run>(*this);
                }
                const auto reply = phone->Finish(action.run());  // at once, without waiting for the next server check
                ASSERT_TRUE(reply);
                // With a lost reply the server has already taken the price. The repeat must then
                // bring back the first result, so a 1000-coin draw leaves 8000 and not 7000, and
                // the cards in this reply are the ones in the books.
                EXPECT_EQ(Read(*phone), After(before, action, *reply));
                EXPECT_FALSE(The<Wallet>().Pending());
            }
}

TEST_F(Purchases, ArePaidOnceWhenTheGameIsKilledBeforeTheAnswer) {
    for (const Action& action : actions) {
        SCOPED_TRACE(action.name);
        auto phone = std::make_unique<Run>(*this);
        const Books before = Begin(*phone);
        Break(action.procedure, "reply_lost", 1);
        // Nobody waits for this task: the run ends right after it starts. The next run can know of
        // the purchase only from what was stored on the phone.
        action.run();
        phone.reset();
        phone = std::make_unique<Run>(*this);
        const auto reply = phone->Finish(action.run());
        ASSERT_TRUE(reply);
        EXPECT_EQ(Read(*phone), After(before, action, *reply));
    }
}

TEST_F(Purchases, AreNotRepeatedWhenSomethingElseIsBoughtNext) {
    const int sun = CollectionCatalog::Find("ball_soleil")->shopPrice;
    const int moon = CollectionCatalog::Find("ball_lune")->shopPrice;
    // If the reply was lost, the sun is bought and both prices are gone. If the request was lost,
    // only the moon is paid: the old purchase must not be sent after all.
    for (const bool made : {false, true})
        for (const bool restarted : {false, true}) {
            SCOPED_TRACE(std::string(made ? "made" : "not made") + (restarted ? ", restarted" : ""));
            auto phone = std::make_unique<Run>(*this);
            const Books before = Begin(*phone);
            Break("shop_buy", made ? "reply_lost" : "request_lost");
            EXPECT_EQ(phone->Finish(The<Wallet>().Buy("ball_soleil", Pay::Pieces)).end, Outcome::Offline);
            if (restarted) {
                phone.reset();
                phone = std::make_unique<Run>(*this);
            }
            EXPECT_TRUE(phone->Finish(The<Wallet>().Buy("ball_lune", Pay::Pieces)));  // at once, too
            const Books after = Read(*phone);
            EXPECT_EQ(after.pieces, before.pieces - moon - (made ? sun : 0));
            EXPECT_EQ(The<CollectionService>().Current().Has("ball_soleil"), made) << "nobody wants it any more";
        }
}

TEST_F(Purchases, AreNotSentWhenThePhoneCantStoreThem) {
    for (const Action& action : actions) {
        SCOPED_TRACE(action.name);
        Run phone(*this);
        const Books before = Begin(phone);
        // The local phone hides the fixture's one, which owns the folder.
        const auto blocked = this->phone.folder / "preferences.json";
        std::filesystem::remove(blocked);
        // A folder with something in it takes the file's place, so the file can be neither written
        // nor replaced.
        std::filesystem::create_directories(blocked / "in the way");
        const Outcome outcome = phone.Finish(action.run()).outcome;
        std::filesystem::remove_all(blocked);
        EXPECT_TRUE(outcome.IsFullDisk());
        EXPECT_EQ(Wallet::Explain(outcome),
                  "La mémoire de ton téléphone est pleine. Libère de la place, puis réessaie.");
        // The purchase has to be stored before it is sent; as that failed, the server must not
        // have heard of it.
        EXPECT_EQ(Read(phone), before);
        EXPECT_TRUE(phone.Finish(action.run())) << "once there is room again";
    }
}

TEST_F(Purchases, ArePaidByTheAccountThatSentThem) {
    Run phone(*this);
    Begin(phone);
    auto drawing = The<Wallet>().Draw(Pay::Pieces, 1);
    // The account changes while the draw is still under way.
    ASSERT_TRUE(phone.Finish(The<BackendSession>().BeginNewAccount()));
    phone.Finish(drawing);
    const Books other = Read(phone);
    EXPECT_FALSE(The<Wallet>().Pending());
    // The new account was never granted anything, so a draw carried over to it would show here or
    // as pending.
    EXPECT_EQ(other.pieces, 0);
    // The refusal shows that this is a purchase of its own, not the other account's result handed
    // out again.
    EXPECT_EQ(phone.Finish(The<Wallet>().Draw(Pay::Pieces, 1)).outcome, Outcome::Refusal("not_enough"));
    EXPECT_EQ(Read(phone), other);
}

TEST_F(Purchases, ArePaidOnceWhenTappedTwice) {
    for (const Action& action : actions) {
        SCOPED_TRACE(action.name);
        Run phone(*this);
        const Books before = Begin(phone);
        // The slow server keeps the first request unanswered while the second tap arrives.
        transport->Hook("delay", R"({"seconds":0.3})");
        auto first = action.run(), second = action.run();
        const auto reply = phone.Finish(first);
        EXPECT_TRUE(phone.Finish(second));
        // The delay stays on the server until it is changed, and would slow the following rounds.
        transport->Hook("delay", R"({"seconds":0})");
        // Both taps succeed, but the price and the cards of the first reply count once.
        EXPECT_EQ(Read(phone), After(before, action, *reply));
    }
}
