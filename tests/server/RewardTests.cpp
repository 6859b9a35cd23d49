/*
 * Plays through daily gifts, the reward inbox, the wheel, match pay and ad credits by calling the
 * server as a phone does, while the tests move its clock by hand. Rewards wait in an inbox until a
 * claim pays them into the wallet. A wheel prize waits there too and blocks the next spin, so a
 * spin is usually followed by a claim. After moving the clock by a day or more, a test has to sign
 * in again before its next call, which Visit does by itself.
 */
#include "EconomyFixture.h"
#include "protocol/Ads.h"
#include "server/MatchPay.h"

using namespace Vorlane;

namespace {

class RewardTest : public EconomyTest {
protected:
    DailyStatus Visit(Phone& phone) {
        SignIn(phone);  // sessions expire as days pass
        return *phone.Ask<RewardsReply>("rewards_list").daily;
    }
    // Joins the numbers without a separator, so days 1 and 2 give "12" and an empty list gives "".
    // This stays readable because a cycle has only the days 1 to 7.
    static std::string Days(const std::optional<std::vector<int>>& days) {
        std::string text;
        for (int day : *days) text += std::to_string(day);
        return text;
    }
    WheelReply Spin(Phone& phone, const std::string& pay) {
        return phone.Ask<WheelReply>("lucky_wheel_spin", SpinRequest{Id(), pay});
    }
    // Call this only between a spin and its claim, because it needs a pending prize to read the id
    // from.
    static std::string Pending(Phone& phone) { return phone.Ask<WheelReply>("lucky_wheel_status").status->pending->id; }
    // For claims that succeed. A test that expects a refusal asks the server directly and reads
    // the error.
    static std::vector<Reward> Claim(Phone& phone, const ClaimCall& call) {
        return *phone.Ask<RewardsReply>("rewards_claim", call).claimed;
    }
};

}  // namespace

TEST_F(RewardTest, SevenDaysMakeACycleAndAMissedDayRestartsIt) {
    Phone phone = NewPhone();
    DailyStatus daily = Visit(phone);
    // The game's day changes 11 hours after the fixture's Noon: 1,773,489,600 + 39,600.
    EXPECT_EQ(daily.next_at, 1'773'529'200);  // 2026-03-14 23:00 UTC
    EXPECT_EQ(daily.schedule->size(), 7u);
    EXPECT_EQ(daily.schedule->front().id, "quotidien_2026-03-14");
    EXPECT_EQ(daily.schedule->front().title, "Bienvenue · Jour 1 sur 7");

    now = 1'773'529'199;  // the last second of the day
    EXPECT_EQ(Visit(phone).day, 1);
    now += 1;
    daily = Visit(phone);
    EXPECT_EQ(daily.day, 2);
    // Days that can be claimed stand before the slash and received ones after it: two gifts are
    // waiting and none has been taken.
    EXPECT_EQ(Days(daily.available_days) + "/" + Days(daily.received_days), "12/");
    Claim(phone, {.daily_only = true});
    now += GameDay::Seconds;
    daily = Visit(phone);
    EXPECT_EQ(Days(daily.available_days) + "/" + Days(daily.received_days), "3/12");

    // A visit on each day is needed here, since a gap would restart the cycle.
    for (int day = 4; day <= 7; ++day) {
        now += GameDay::Seconds;
        Visit(phone);
    }
    now += GameDay::Seconds;
    daily = Visit(phone);
    // The eighth day in a row is day 1 of a new cycle, but the streak goes on to 8.
    EXPECT_EQ(daily.cycle_name + std::to_string(daily.day) + std::to_string(daily.streak), "Progression18");
    // Two days ahead leaves one day without a visit, so both the day and the streak fall back to
    // 1.
    now += 2 * GameDay::Seconds;
    daily = Visit(phone);
    EXPECT_EQ(daily.cycle_name + std::to_string(daily.day) + std::to_string(daily.streak), "Progression11");
    // Days 1 and 2 were claimed above. Days 3 to 7 make five gifts, and the two visits after them
    // add one each.
    EXPECT_EQ(Claim(phone, {.daily_only = true}).size(), 7u);  // unclaimed rewards stay in the inbox
}

TEST_F(RewardTest, TheWeekShowsWhatAWaitingGiftBrings) {
    Phone phone = NewPhone();
    const int first = Visit(phone).schedule->front().pieces;
    // The first gift is already waiting and keeps the pieces it was given with. The second day
    // hasn't come yet, so its entry follows the new settings.
    server->ChangeSettings(R"({"daily":{"gifts":[{"pieces":75},{"pieces":85},{},{},{},{},{"pieces":300}]}})");
    const auto week = *Visit(phone).schedule;
    EXPECT_EQ(week[0].pieces, first);
    EXPECT_EQ(week[1].pieces, 85);
    EXPECT_EQ(Claim(phone, {.daily_only = true}).front().pieces, first);
}

TEST_F(RewardTest, ClaimingEmptiesTheInboxOnce) {
    Phone phone = NewPhone();
    phone.Ask<RewardsReply>("rewards_list");
    // A reward that is only listed isn't paid yet.
    EXPECT_EQ(phone.Ask<WalletState>("wallet_read").pieces, 0);
    const std::vector<Reward> welcome = Claim(phone, {.exclude_daily = true});
    ASSERT_EQ(welcome.size(), 1u);
    EXPECT_EQ(welcome[0].title + welcome[0].title_key, "Bienvenue sur le terrainContent_WelcomePitch");
    EXPECT_TRUE(Claim(phone, {.exclude_daily = true}).empty());
    const WalletState wallet = phone.Ask<WalletState>("wallet_read");
    EXPECT_EQ(ToJson(std::vector{wallet.pieces, wallet.billets, wallet.jetons}), "[1400,100,10]");
    // The claims above left the daily gift out, so it can still be taken by its id, which contains
    // the date of the game's day.
    EXPECT_EQ(Claim(phone, {.reward_id = "quotidien_2026-03-14"}).size(), 1u);
    // A claim has to select something, and daily_only together with exclude_daily contradicts
    // itself.
    EXPECT_EQ(phone.Ask<RewardsReply>("rewards_claim", ClaimCall{}).error, "bad_request");
    EXPECT_EQ(phone.Ask<RewardsReply>("rewards_claim", ClaimCall{true, true}).error, "bad_request");
}

TEST_F(RewardTest, SettingTheClockBackGivesNothingTwice) {
    Phone phone = NewPhone();
    now += 2 * GameDay::Seconds;
    Visit(phone);
    EXPECT_TRUE(Spin(phone, "free").ok);
    Claim(phone, {.daily_only = true});
    // Takes the wheel prize as well. If it stayed pending, the spins below would fail with
    // claim_pending instead of no_spins.
    Claim(phone, {.exclude_daily = true});
    // Only the third day has been visited so far. Going back to the second and forward to the
    // third again brings nothing, and the fourth day is then day 2 of the cycle.
    now -= GameDay::Seconds;
    EXPECT_EQ(Days(Visit(phone).available_days), "");
    EXPECT_EQ(Spin(phone, "free").error, "no_spins");
    now += GameDay::Seconds;
    EXPECT_EQ(Days(Visit(phone).available_days), "");
    EXPECT_EQ(Spin(phone, "free").error, "no_spins");
    now += GameDay::Seconds;
    EXPECT_EQ(Days(Visit(phone).available_days), "2");
    EXPECT_TRUE(Spin(phone, "free").ok);
}

TEST_F(RewardTest, OnlyTheFirstWinsOfADayBringTickets) {
    Phone phone = NewPhone();
    const int before = phone.Ask<WalletState>("wallet_read").billets;
    // The sixth and seventh win report that their tickets are capped, and all seven together bring
    // 30.
    for (int win = 1; win <= 7; ++win)
        server->Do([&](Work& work) {
            const auto capped = MatchPay::PayMoney(work, phone.id, 0, Match::MatchResult::Win, std::to_string(win));
            EXPECT_EQ(capped.billets, win >= 6) << win;
        });
    EXPECT_EQ(phone.Ask<WalletState>("wallet_read").billets, before + 30);
}

TEST_F(RewardTest, AWrongFutureDateBlocksNothingAfterwards) {
    Phone phone = NewPhone();
    // Returns the pieces that count as earned today, not the balance.
    const auto earn = [&] {
        server->Do([&](Work& work) { MatchPay::PayMoney(work, phone.id, 10, Match::MatchResult::Win, "m"); });
        return phone.Ask<WalletState>("wallet_read").pieces_today;
    };
    const double today = now;
    now += 400 * GameDay::Seconds;
    Visit(phone);
    EXPECT_TRUE(Spin(phone, "free").ok);
    EXPECT_EQ(earn(), 200);
    Claim(phone, {.exclude_daily = true});
    // Back on the real day, what was used on the false one still counts: no free spin is left and
    // 200 pieces are already earned. The visit itself starts at day 1.
    now = today;
    EXPECT_EQ(Visit(phone).day, 1);
    EXPECT_EQ(phone.Ask<WheelReply>("lucky_wheel_status").status->remaining, 0);
    EXPECT_EQ(phone.Ask<WalletState>("wallet_read").pieces_today, 200);
    // One real day later everything begins afresh, instead of staying blocked until the false
    // date, 400 days ahead, is reached.
    now += GameDay::Seconds;
    EXPECT_EQ(Visit(phone).day, 2);
    EXPECT_TRUE(Spin(phone, "free").ok);
    EXPECT_EQ(phone.Ask<WalletState>("wallet_read").pieces_today, 0);
    EXPECT_EQ(earn(), 200);
}

TEST_F(RewardTest, TheWheelTurnsOncePerDayAndThreeTimesForTickets) {
    Phone phone = NewPhone();
    EXPECT_EQ(Spin(phone, "billets").error, "free_available");
    EXPECT_EQ(Spin(phone, "ads").error, "no_spins");
    const WheelReply first = Spin(phone, "free");
    ASSERT_TRUE(first.ok);
    EXPECT_EQ(first.status->pending->id, first.reward->id);
    EXPECT_EQ(first.status->segment, first.segment);
    EXPECT_EQ(Spin(phone, "free").error, "claim_pending");
    const auto claim = [&] { return Claim(phone, {.reward_id = Pending(phone)}).size(); };
    EXPECT_EQ(claim(), 1u);
    EXPECT_EQ(Spin(phone, "free").error, "no_spins");
    // Takes out exactly what the wallet holds, so that the paid spin fails for lack of billets.
    server->Do([&](Work& work) { Wallets::Pay(work, phone.id, Wallets::Of(work, phone.id), "test", ""); });
    EXPECT_EQ(Spin(phone, "billets").error, "insufficient_billets");
    Grant(phone, {.billets = 1000});
    // The third value is the price that the phone expects. If it differs from the server's price,
    // the spin is refused.
    EXPECT_EQ(phone.Ask<WheelReply>("lucky_wheel_spin", SpinRequest{Id(), "billets", 20}).error, "price_changed");
    // Each prize is claimed before the next spin, or that spin would be refused because of the
    // pending one.
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(Spin(phone, "billets").error, "");
        EXPECT_EQ(claim(), 1u);
    }
    EXPECT_EQ(Spin(phone, "billets").error, "paid_limit");
    now += GameDay::Seconds;
    SignIn(phone);
    const WheelStatus status = *phone.Ask<WheelReply>("lucky_wheel_status").status;
    // One free spin and three paid ones are back on the new day.
    EXPECT_EQ(status.remaining + status.paid_remaining, 4);
    EXPECT_EQ(status.segment, -1);
}

TEST_F(RewardTest, OnlyTheAdNetworkGivesCredits) {
    Phone phone = NewPhone();
    const auto begin = [&](const std::string& id) {
        return phone.Ask<AdReply>("ads_begin", AdRequest{"wheel", "android", "app", id});
    };
    EXPECT_EQ(begin(Id()).error, "disabled");
    EXPECT_FALSE(phone.Ask<AdReply>("monetization_config").config->ads_enabled);

    // Ads are off in the test options, so a second server with other settings replaces the first.
    // Its data starts empty, which is why a new phone is needed.
    ServerOptions options = Options();
    options.settings.ads.ads_enabled = options.settings.ads.approved = true;
    options.settings.ads.android_app_id = "app";
    server = std::make_unique<Server>(std::move(options));
    phone = NewPhone();
    const std::string id = Id(), ticket = begin(id).ticket->id;
    // Repeating the same request id gives the same ticket and doesn't begin a second ad.
    EXPECT_EQ(begin(id).ticket->id, ticket);
    EXPECT_EQ(phone.Ask<AdReply>("ads_close", AdTicketCall{ticket}).ticket->status, "closed");
    // Closing the ad on the phone brings no credit. Only the verify_ad call does, and only once
    // per ticket.
    EXPECT_EQ(phone.Ask<AdReply>("ads_status", AdTicketCall{ticket}).status->wheel_credits, 0);
    const auto verify = [&](const std::string& which) {
        return server->Hooks()->Call("verify_ad", R"({"ticket":")" + which + "\"}").status;
    };
    EXPECT_EQ(verify(ticket), 200);
    EXPECT_EQ(verify(ticket), 404);
    EXPECT_EQ(phone.Ask<AdReply>("ads_status", AdTicketCall{ticket}).ticket->status, "verified");
    EXPECT_EQ(Spin(phone, "ads").error, "");
    std::vector<std::string> sideBySide;
    for (int i = 0; i < 5; ++i) sideBySide.push_back(begin(Id()).ticket->id);
    // All five tickets were begun before any of them was verified, so the limit has to hold at
    // verification too. One ad was verified earlier, four more make five, and the last is refused.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(verify(sideBySide[size_t(i)]), i < 4 ? 200 : 404);
    EXPECT_EQ(begin(Id()).error, "daily_limit");
    // An ad for cards can still begin although the wheel has reached its limit for the day.
    const AdReply late = phone.Ask<AdReply>("ads_begin", AdRequest{"cards", "android", "app", Id()});
    now += 600;
    EXPECT_EQ(phone.Ask<AdReply>("ads_status", AdTicketCall{late.ticket->id}).ticket->status, "expired");
    EXPECT_EQ(verify(late.ticket->id), 404);
}
