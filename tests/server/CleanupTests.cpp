// Old data that a public server has to delete.

#include <array>

#include "ServerFixture.h"
#include "protocol/Storage.h"
#include "server/MatchResults.h"

using namespace Vorlane;

namespace {

class CleanupTest : public ServerTest {
protected:
    static ObjectList Profile(size_t bytes, int matches = 0) {
        return {{{"save_data", "SaveData",
                  R"({"idEquipe":7,"stats":{"NbrPlayerGames":)" + std::to_string(matches) + R"(},"a":")" +
                      std::string(bytes, 'x') + "\"}",
                  "*"}}};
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

TEST_F(CleanupTest, AccountsExpireByTheirUse) {
    Phone unused = NewPhone(), visitor = NewPhone(), secured = NewPhone(), regular = NewPhone(), guest = NewPhone(),
          soloist = NewPhone();
    for (Phone* phone : {&secured, &regular, &guest}) phone->Try("storage_write", Profile(10 << 10));
    ObjectList unreadable = Profile(10 << 10);
    unreadable.objects[0].value.insert(0, "\xEF\xBB\xBF");  // SQLite refuses this mark
    visitor.Try("storage_write", unreadable);
    soloist.Try("storage_write", Profile(100, 3));
    FinishMatch(guest, regular);
    secured.Ask<AccountInfo>("email_link", EmailLink{"awa@mail.cm", "mot de passe"});
    now += GameDay::Seconds;
    SignIn(regular);
    const struct {
        int days;
        std::array<bool, 6> live;
    } checks[] = {{5, {true, true, true, true, true, true}},     {2, {false, true, true, true, true, true}},
                  {51, {false, true, true, true, true, true}},   {2, {false, false, true, true, true, true}},
                  {668, {false, false, true, true, true, true}}, {4, {false, false, false, false, false, false}}};
    for (const auto& [days, live] : checks) {
        CleanUpAfter(days);
        EXPECT_EQ(
            (std::array{Lives(unused), Lives(visitor), Lives(secured), Lives(regular), Lives(guest), Lives(soloist)}),
            live)
            << days;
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
