// Old data that a public server has to delete.

#include <array>

#include "ServerFixture.h"
#include "protocol/Social.h"
#include "protocol/Storage.h"
#include "protocol/Tournaments.h"
#include "server/Leagues.h"
#include "server/MatchResults.h"
#include "server/Wallets.h"

using namespace Vorlane;

namespace {

class CleanupTest : public ServerTest {
protected:
    // The padding sets the size of the save, so that it can be made larger than a trivial one.
    static ObjectList Profile(size_t bytes) {
        return {{{"save_data", "SaveData", R"({"idEquipe":7,"a":")" + std::string(bytes, 'x') + "\"}", "*"}}};
    }
    // Reads the table directly, because signing in to find out would count as a use and put off
    // the expiry.
    bool Lives(const Phone& phone) {
        bool lives = false;
        server->Do([&](Work& work) {
            lives = work.store.Value<int>("SELECT 1 FROM accounts WHERE id = ?", phone.id).has_value();
        });
        return lives;
    }
    /// Each call to the server does one step of the clean-up.
    void CleanUpAfter(int days) {
        // Ten calls, one second apart, give the clean-up ten steps. The new phones are only there
        // to make calls, and they leave unused accounts behind.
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
    // The database is a file so that its content outlives Restart. Only the system's clock gets
    // the error, while the steady one stays right, so the server can notice when the two drift
    // apart.
    ServerOptions Options() override {
        ServerOptions options = ServerTest::Options();
        options.file = folder / "server.db";
        options.isPublic = isPublic;
        options.clock = [this] { return now + wrongBy; };
        options.steadyClock = [this] { return now; };
        return options;
    }
    static Tournament League(Phone& phone) { return phone.Ask<TournamentList>("tournaments_list").tournaments.at(1); }

    bool isPublic = true;
    double wrongBy = 0;  // seconds that the system's date is ahead
};

}  // namespace

TEST_F(CleanupTest, AccountsExpireByTheirUse) {
    Phone unused = NewPhone(), visitor = NewPhone(), secured = NewPhone(), regular = NewPhone(), guest = NewPhone(),
          solo = NewPhone();
    for (Phone* phone : {&visitor, &secured, &regular, &guest}) phone->Try("storage_write", Profile(10 << 10));
    const std::string played = R"({"idEquipe":7,"finishedLocalMatch":true})";
    solo.Try("storage_write", ObjectList{{{"save_data", "SaveData", played, "*"}}});
    FinishMatch(guest, regular);
    secured.Ask<AccountInfo>("email_link", EmailLink{"awa@mail.cm", "mot de passe"});
    now += GameDay::Seconds;
    SignIn(regular);
    // One day has passed already, so the rows fall on days 6, 8, 59, 61, 729 and 733. An unused
    // account goes after a week, one with only a save after 60 days, and one with an e-mail
    // address or a finished match after two years without use.
    const struct {
        int days;
        std::array<bool, 6> live;
    } checks[] = {{5, {true, true, true, true, true, true}},     {2, {false, true, true, true, true, true}},
                  {51, {false, true, true, true, true, true}},   {2, {false, false, true, true, true, true}},
                  {668, {false, false, true, true, true, true}}, {4, {false, false, false, false, false, false}}};
    for (const auto& [days, live] : checks) {
        CleanUpAfter(days);
        EXPECT_EQ(
            (std::array{Lives(unused), Lives(visitor), Lives(secured), Lives(regular), Lives(guest), Lives(solo)}),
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
        // A match that was called off must leave no row, so the count below is 1 for the finished
        // match alone.
        MatchResults::StoreOpen(work, {.id = "called off"}, one.id);
        MatchResults::Cancel(work, "called off");
    });
    EXPECT_EQ(Count("matches"), 1);
    // After 2 days the match and the ticket are both kept, 1 + 1 = 2. After 8 days both are gone.
    CleanUpAfter(2);
    EXPECT_EQ(Count("matches") + Count("ad_tickets"), 2);
    CleanUpAfter(6);
    EXPECT_EQ(Count("matches") + Count("ad_tickets"), 0);
}

TEST_F(CleanupTest, AWrongDateDeletesNobody) {
    constexpr double Year = 365 * double(GameDay::Seconds);
    for (const bool restarts : {false, true})
        for (const double error : {3 * Year, -2 * Year}) {
            const auto setDate = [&](double wrong) {
                wrongBy = wrong;
                if (restarts) Restart();
            };
            // One account rests throughout, one signs in while the date is wrong, and one has an
            // e-mail address. A fourth is created under the wrong date, so two years behind it
            // would look long expired once the date is right.
            Phone stays = NewPhone(), returns = NewPhone(), secured = NewPhone();
            secured.Ask<AccountInfo>("email_link", EmailLink{Id() + "@mail.cm", "mot de passe"});
            CleanUpAfter(1);
            setDate(error);
            CleanUpAfter(0);
            SignIn(returns);
            Phone isNew = NewPhone();
            isNew.Try("storage_write", Profile(100));
            setDate(0);
            for (int day = 0; day < 3; ++day) {
                CleanUpAfter(1);
                for (const Phone* phone : {&stays, &returns, &secured, &isNew})
                    EXPECT_TRUE(Lives(*phone)) << error << " " << restarts << " " << day;
            }
        }
}

TEST_F(CleanupTest, AWrongDateDeletesNobodyWhenNoneIsKnownYet) {
    constexpr double Year = 365 * double(GameDay::Seconds);
    wrongBy = -2 * Year;  // at the first start
    Phone first = NewPhone();
    first.Try("storage_write", Profile(100));
    // The jump forward by two years makes the first account look that old, far beyond the 60 days
    // for a mere save.
    wrongBy = 0;
    CleanUpAfter(0);
    CleanUpAfter(2);
    EXPECT_TRUE(Lives(first));

    server->Do([](Work& work) { work.store.Run("DELETE FROM settings WHERE key LIKE 'date%'"); });
    wrongBy = 3 * Year;  // at an upgrade from a version that stored no date
    Restart();
    CleanUpAfter(0);
    EXPECT_TRUE(Lives(first));
}

TEST_F(CleanupTest, UnusedAccountsExpireWhenTheServerIsOffEachWeekend) {
    const auto weekend = [&] {
        // Three days off each weekend look like a jump of the date. The account is 4 + 3 + 4 + 3 +
        // 4 = 18 days old at the end, so the delay after each pause must not put off its expiry
        // for good.
        now += 3 * double(GameDay::Seconds);
        Restart();
        CleanUpAfter(0);
    };
    CleanUpAfter(0);
    weekend();
    Phone unused = NewPhone();
    CleanUpAfter(4);
    weekend();
    CleanUpAfter(4);
    weekend();
    CleanUpAfter(4);
    EXPECT_FALSE(Lives(unused));
}

/// A pause of the server looks the same as a wrong date.
TEST_F(CleanupTest, APauseOfTheServerDelaysDeletionsByADay) {
    Phone phone = NewPhone();
    phone.Ask<AccountInfo>("email_link", EmailLink{"awa@mail.cm", "mot de passe"});
    CleanUpAfter(8);
    now += 3 * 365 * double(GameDay::Seconds);
    Restart();
    CleanUpAfter(0);
    EXPECT_TRUE(Lives(phone));
    // The account is long past its two years, but the first clean-up after the pause spares it.
    // Only when the new date has held for a day is it deleted.
    CleanUpAfter(1);
    EXPECT_FALSE(Lives(phone));
}

TEST_F(CleanupTest, ALeagueDoesntEndByAWrongDate) {
    Phone phone = NewPhone(), late = NewPhone();
    const Tournament league = League(phone);
    const auto join = [&](Phone& player) {
        return player.Ask<TournamentReply>("tournament_join", TournamentCall{league.id}).error;
    };
    const auto prizes = [&] {
        SignIn(phone);
        return phone.Ask<NoticeList>("notices_list").notices.size();
    };
    EXPECT_EQ(join(phone), "");
    // Gives the player a result in the league, so that there is a prize to pay when it ends.
    server->Do([&](Work& work) { Leagues::Count(work, phone.id, league.id, 1, 0); });
    // The league must neither pay nor close while the date is wrong. Afterwards another player can
    // still join it.
    wrongBy = 4 * double(GameDay::Seconds);
    CleanUpAfter(0);
    wrongBy = 0;
    CleanUpAfter(0);
    EXPECT_EQ(prizes(), 0u);
    EXPECT_EQ(join(late), "");

    now = double(league.end) + 14 * double(GameDay::Seconds);  // the server was off for a fortnight
    Restart();
    CleanUpAfter(0);
    EXPECT_EQ(prizes(), 0u);
    // After a restart the end of the league has to be confirmed by ten more minutes of running.
    // The prize is then paid once, however late.
    now += 10 * 60;
    CleanUpAfter(0);
    EXPECT_EQ(prizes(), 1u);
}

TEST_F(CleanupTest, DamagedOldDataFailsNoCall) {
    Phone phone = NewPhone();
    // The clean-up of tickets now fails. Each of the five calls below may run into that step and
    // must still be answered.
    server->Do([](Work& work) { work.store.Run("DROP TABLE ad_tickets"); });
    now += GameDay::Seconds;
    SignIn(phone);
    for (int call = 0; call < 5; ++call, ++now) EXPECT_EQ(phone.Try("account_rename", RenameCall{"Awa"}), "200");
}

TEST_F(CleanupTest, TheLedgerIsKeptForAYear) {
    isPublic = false;
    Restart();
    Phone rich = NewPhone(), poor = NewPhone();
    server->Do([&](Work& work) { Wallets::Earn(work, rich.id, {.pieces = 5}, "grant", ""); });
    CleanUpAfter(8);
    EXPECT_FALSE(Lives(poor));
    // 8 + 356 = 364 days after the entry it is still there. Two more days make 366, and it is
    // gone.
    CleanUpAfter(356);
    EXPECT_EQ(Count("ledger"), 1);
    CleanUpAfter(2);
    EXPECT_EQ(Count("ledger"), 0);
    CleanUpAfter(30);
    EXPECT_TRUE(Lives(rich)) << "it has had money";
    // The balance is stored apart from the ledger, so it survives the deletion of the entry that
    // explains it.
    server->Do([&](Work& work) { EXPECT_EQ(Wallets::Of(work, rich.id).pieces, 5); });
}
