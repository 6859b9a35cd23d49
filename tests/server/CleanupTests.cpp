// Old data that a public server has to delete.

#include "ServerFixture.h"
#include "protocol/Storage.h"
#include "server/MatchResults.h"

using namespace Vorlane;

namespace {

class CleanupTest : public ServerTest {
protected:
    static ObjectList Profile(size_t bytes) {
        return {{{"save_data", "SaveData", R"({"idEquipe":7,"a":")" + std::string(bytes, 'x') + "\"}", "*"}}};
    }
    bool Lives(const Phone& phone) {
        bool lives = false;
        server->Do([&](Work& work) {
            lives = work.store.Value<int>("SELECT 1 FROM accounts WHERE id = ?", phone.id).has_value();
        });
        return lives;
    }
    /// Each call to the server does one step of the clean-up.
    void CleanUpAfter(int days) {
        now += days * double(GameDay::Seconds);
        for (int step = 0; step < 10; ++step, ++now) NewPhone();
    }
    int Count(const std::string& table) {
        int count = 0;
        server->Do([&](Work& work) { count = *work.store.Value<int>("SELECT count(*) FROM " + table); });
        return count;
    }
    /// Stores a finished match; the second player gave up.
    void FinishMatch(const Phone& first, const Phone& second) {
        server->Do([&](Work& work) {
            MatchResults::Save(work, {.id = Id(),
                                      .accounts = {first.id, second.id},
                                      .terms = {.mode = "friendly"},
                                      .verdict = {.reason = "forfeit", .winner = 0, .forfeitSlot = 1}});
        });
    }
    ServerOptions Options() override {
        ServerOptions options = ServerTest::Options();
        options.isPublic = true;
        return options;
    }
};

}  // namespace

TEST_F(CleanupTest, UnplayedAccountsExpire) {
    Phone newcomer = NewPhone(), player = NewPhone(), coward = NewPhone(), secured = NewPhone();
    FinishMatch(player, coward);
    for (Phone* phone : {&newcomer, &player, &coward, &secured})
        EXPECT_EQ(phone->Try("storage_write", Profile(100)), "200");
    secured.Ask<AccountInfo>("email_link", EmailLink{"awa@mail.cm", "mot de passe"});
    for (const auto& [days, lives] : {std::pair(59, true), {2, false}}) {
        CleanUpAfter(days);
        EXPECT_EQ(Lives(newcomer), lives);
        EXPECT_EQ(Lives(coward), lives);
        EXPECT_TRUE(Lives(player));
        EXPECT_TRUE(Lives(secured));
    }
}

TEST_F(CleanupTest, OldMatchesAndAdTicketsExpire) {
    Phone one = NewPhone(), other = NewPhone();
    FinishMatch(one, other);
    server->Do([&](Work& work) {
        work.store.Run("INSERT INTO ad_tickets VALUES ('t', ?, 'android', 'wheel', 'u', 'verified', ?, ?)", one.id,
                       work.now, work.now + 600);
        MatchResults::StoreOpen(work, {.id = "called off"}, one.id);
        MatchResults::Cancel(work, "called off");
    });
    EXPECT_EQ(Count("matches"), 1);
    CleanUpAfter(2);
    EXPECT_EQ(Count("matches") + Count("ad_tickets"), 2);
    CleanUpAfter(6);
    EXPECT_EQ(Count("matches") + Count("ad_tickets"), 0);
}
