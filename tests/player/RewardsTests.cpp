// Gifts and wheel spins with the real server: each is received exactly once, whatever fails on the way.

#include "ServedFixture.h"
#include "backend/Backend.h"
#include "base/Calendar.h"
#include "player/CollectionService.h"
#include "player/DailyCalendar.h"
#include "player/LuckyWheelService.h"
#include "player/NoticeService.h"
#include "player/RewardService.h"
#include "player/Wallet.h"
#include "protocol/GameDay.h"
#include "protocol/Social.h"

using namespace Vorlane;

namespace {

// Each test plays on one or more Runs against the fixture's server and compares what the player
// owns before and after. Worth and Sum turn belongings and rewards into one number, so a single
// equation shows that a reward arrived exactly once.
class Rewards : public ServedFixture {
protected:
    /// Starts at noon, so that a slow test doesn't reach the next day's gift.
    Rewards() {
        // Game days begin at 23:00 UTC, so 13 hours after the start is noon, with 11 hours left
        // until the next gift. Taking tomorrow's noon means that the server's clock is set forward
        // whatever the hour of the real day.
        const int64_t tomorrow = GameDay::Of(std::time(nullptr)) + 1, noon = GameDay::Start(tomorrow) + 13 * 60 * 60;
        transport->Hook("clock", "{\"set\":" + std::to_string(noon) + "}");
    }
    /// What the player owns as a value in coins, as far as gifts and the wheel can give it.
    static int Worth(Run& phone) {
        // Wallet and collection are read anew before they are added up, so the value doesn't rest
        // on what an earlier claim left in memory.
        phone.Finish(The<Wallet>().ReadAgain());
        phone.Finish(The<CollectionService>().ReadAgain());
        const WalletState& money = The<Wallet>().Current();
        return Sum({.pieces = money.pieces,
                    .billets = money.billets,
                    .jetons = money.jetons,
                    .items = The<CollectionService>().Current().items});
    }
    static int Sum(const Reward& reward) {
        // The weights keep the kinds apart: 70 pieces and 1 jeton make 100,070, which no other
        // small mix gives. This works while pieces stay below 1,000 and billets below 100. An int
        // has room for about 200 items.
        int sum = reward.pieces + 1'000 * reward.billets + 100'000 * reward.jetons;
        for (const ItemCount& item : reward.items) {
            const CollectionItem* known = CollectionCatalog::Find(item.id);
            // The experience is added so that items which give different amounts can't be mistaken
            // for each other. An item that the catalog doesn't know counts as nothing, on both
            // sides of a comparison.
            sum += item.qty * (known ? 10'000'000 + known->GivenXp() : 0);
        }
        return sum;
    }
    // The server lives as long as the test, so a loop needs a new account in each round to find
    // its gifts and its free spin unused. The two refreshes fill the state that the tests read
    // through Current().
    void Begin(Run& phone) {
        EXPECT_TRUE(phone.Finish(The<BackendSession>().BeginNewAccount()));
        EXPECT_TRUE(phone.Finish(The<RewardService>().Refresh()));
        EXPECT_TRUE(phone.Finish(The<LuckyWheelService>().Refresh()));
    }
    // Claims what is pending apart from the daily gift. The refresh comes first because the inbox
    // may have grown on the server since it was last read.
    static void ClaimOthers(Run& phone) {
        auto& inbox = The<RewardService>();
        EXPECT_TRUE(phone.Finish(inbox.Refresh()));
        EXPECT_TRUE(phone.Finish(inbox.ClaimShown(inbox.OtherPending())));
    }
};

}  // namespace

TEST_F(Rewards, AreReceivedOnceWhereverTheNetworkFails) {
    Reward expected;
    // The last two claims capture `expected` by reference, so they ask for the reward chosen in
    // the current round. They must not be called before it is assigned.
    const std::function<Task<ClaimedRewards>()> claims[] = {[] { return The<RewardService>().ClaimDaily(); },
                                                            [&] { return The<RewardService>().ClaimShown({expected}); },
                                                            [&] { return The<RewardService>().ClaimOne(expected.id); }};
    for (size_t i = 0; i < std::size(claims); ++i)
        for (const char* how : {"request_lost", "reply_lost"})
            for (const bool restarted : {false, true}) {
                SCOPED_TRACE(std::to_string(i) + " " + how + (restarted ? ", restarted" : ""));
                auto phone = std::make_unique<Run>(*this);
                Begin(*phone);
                const auto& inbox = The<RewardService>().Current();
                ASSERT_EQ(inbox.pending.size(), 2u);  // the welcome gift and the first daily gift
                const int before = Worth(*phone);
                // Each way of claiming gets a reward that it can handle: the daily gift, one of
                // the others, or simply the first in the inbox.
                expected = i == 0   ? *The<RewardService>().DailyPending()
                           : i == 1 ? The<RewardService>().OtherPending().front()
                                    : inbox.pending.front();
                // Break covers the three attempts of one call, so the first claim ends as Offline
                // and the next one reaches the server again.
                Break("rewards_claim", how);
                EXPECT_EQ(phone->Finish(claims[i]()).outcome.end, Outcome::Offline);
                if (restarted) {
                    // The old run must end before the next begins. A plain assignment would build
                    // the new one first, and the old run's World::Use would then end last.
                    phone.reset();
                    phone = std::make_unique<Run>(*this);
                    // A restarted game has an empty inbox in its new world, and ClaimDaily needs
                    // to know today's gift.
                    phone->Finish(The<RewardService>().Refresh());
                } else {
                    phone->Pass(5);
                }
                // If only the reply was lost, the server has already paid. The repeated claim must
                // then succeed without paying again, which the next check proves.
                EXPECT_TRUE(phone->Finish(claims[i]()));
                EXPECT_EQ(Worth(*phone), before + Sum(expected));
                EXPECT_EQ(The<RewardService>().Current().pending.size(), 1u);
            }
}

// Tries eight combinations: a free or a paid spin, a lost request or a lost reply, with or without
// a restart. The repeated spin must cost its price once and give one prize.
TEST_F(Rewards, OfTheWheelArePaidAndReceivedOnce) {
    for (const SpinPay pay : {SpinPay::Free, SpinPay::Billets})
        for (const char* how : {"request_lost", "reply_lost"})
            for (const bool restarted : {false, true}) {
                SCOPED_TRACE(std::to_string(int(pay)) + " " + how + (restarted ? ", restarted" : ""));
                auto phone = std::make_unique<Run>(*this);
                Begin(*phone);
                // Looks the service up at each call, because it belongs to the world of the
                // current run. A reference kept from here would dangle after the restart.
                auto wheel = []() -> LuckyWheelService& { return The<LuckyWheelService>(); };
                // A paid spin needs billets, which come from the gifts, and the free spin has to
                // be used up first. Its prize is claimed too, since an unclaimed one makes the
                // server refuse a further spin.
                if (pay == SpinPay::Billets) {
                    ClaimOthers(*phone);
                    const auto first = phone->Finish(wheel().Spin(SpinPay::Free));
                    phone->Finish(The<RewardService>().ClaimOne(first->reward->id));
                }
                // Measured after the preparation, so only the spin under test counts. The price of
                // 30 billets is 30,000 in the units of Sum.
                const int before = Worth(*phone), price = pay == SpinPay::Billets ? Sum({.billets = 30}) : 0;
                Break("lucky_wheel_spin", how);
                EXPECT_EQ(phone->Finish(wheel().Spin(pay)).outcome.end, Outcome::Offline);
                if (restarted) {
                    phone.reset();
                    phone = std::make_unique<Run>(*this);
                }
                phone->Pass(5);
                const auto spin = phone->Finish(wheel().Spin(pay));
                ASSERT_TRUE(spin);
                EXPECT_EQ(wheel().Current().segment, spin->segment);
                EXPECT_EQ(phone->Finish(The<RewardService>().ClaimOne(spin->reward->id))->size(), 1u);
                EXPECT_FALSE(wheel().HasPending());
                EXPECT_EQ(Worth(*phone), before - price + Sum(*spin->reward));
            }
}

TEST_F(Rewards, OfALostSpinDontReplaceTheNextDaysSpin) {
    Run phone(*this);
    Begin(phone);
    Break("lucky_wheel_spin", "reply_lost");
    // The server has made this spin, but the phone knows only that the call failed.
    phone.Finish(The<LuckyWheelService>().Spin(SpinPay::Free));
    phone.Pass(7);
    ClaimOthers(phone);  // opened on the home screen, including the prize
    transport->Hook("clock", R"({"advance":86400})");
    const auto spin = phone.Finish(The<LuckyWheelService>().Spin(SpinPay::Free));
    ASSERT_TRUE(spin);
    // The prize of the lost spin was already claimed through the inbox. Asking again a day later
    // must therefore give a new spin and not repeat the old result.
    EXPECT_FALSE(spin->replayed);
    EXPECT_TRUE(The<LuckyWheelService>().HasPending());
}

TEST_F(Rewards, AllowOneSpinAtATime) {
    Run phone(*this);
    Begin(phone);
    transport->Hook("delay", R"({"seconds":0.3})");
    // Both spins start before any frame passes, and the delay of 0.3 seconds, about six frames,
    // keeps the first one under way. The second must be refused and not queued.
    auto first = The<LuckyWheelService>().Spin(SpinPay::Free), second = The<LuckyWheelService>().Spin(SpinPay::Free);
    EXPECT_EQ(phone.Finish(second).outcome, Outcome::Refusal("busy"));
    EXPECT_TRUE(phone.Finish(first));
    transport->Hook("delay", R"({"seconds":0})");
    EXPECT_EQ(phone.Finish(The<LuckyWheelService>().Spin(SpinPay::Free)).outcome, Outcome::Refusal("claim_pending"));
}

TEST_F(Rewards, FollowTheServersClock) {
    Run phone(*this);
    Begin(phone);
    auto& gifts = The<RewardService>();
    phone.Finish(gifts.ClaimDaily());
    EXPECT_EQ(gifts.Current().daily->received_days, std::vector{1});
    const double left = gifts.SecondsToNextGift();
    EXPECT_GT(left, 0);
    // If the countdown used this clock, it would be off by decades. After the refresh it must
    // still match the earlier value within 5 seconds.
    Calendar::Use([] { return 4e9; });  // the phone's clock is decades ahead
    phone.Finish(gifts.Refresh());
    phone.Finish(The<LuckyWheelService>().Refresh());
    EXPECT_EQ(gifts.Current().daily->day, 1);
    EXPECT_FALSE(gifts.DailyPending());
    EXPECT_NEAR(gifts.SecondsToNextGift(), left, 5);
    EXPECT_NEAR(The<LuckyWheelService>().SecondsToNextSpin(), left, 5);
    Calendar::Use(
        [] { return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count(); });
    // Goes just past the end of the day. With 39,600 seconds left, the clock moves by 39,605, and
    // the following gift is then due in about 86,395 seconds, within the tolerance of 10 below.
    transport->Hook("clock", "{\"advance\":" + std::to_string(int(left) + 5) + "}");
    phone.Finish(gifts.Refresh());
    EXPECT_EQ(gifts.Current().daily->day, 2);
    EXPECT_TRUE(gifts.DailyPending());
    EXPECT_NEAR(gifts.SecondsToNextGift(), 86400, 10);
}

TEST_F(Rewards, WonElsewhereAppearByThemselves) {
    Run phone(*this);
    Begin(phone);
    ClaimOthers(phone);
    const std::string won = R"({"id":"victoires","title":"Ndzima rejoint ton club","pieces":70})";
    for (int i = 0; i < 2; ++i)  // the second time, the reward is already known
        transport->Hook("reward", "{\"user\":\"" + The<BackendSession>().UserId() + "\",\"reward\":" + won + "}");
    // No refresh is requested here: one second of frames must be enough for the reward to reach
    // the inbox.
    phone.Pass(1);
    ASSERT_EQ(The<RewardService>().OtherPending().size(), 1u);
    EXPECT_EQ(The<RewardService>().OtherPending()[0].pieces, 70);
    const auto notices = phone.Finish(Backend::Call<NoticeList>("notices_list", NoticesCall()));
    ASSERT_EQ(notices->notices.size(), 1u);
    EXPECT_EQ(notices->notices[0].subject, "Ndzima rejoint ton club");
    EXPECT_EQ(notices->notices[0].content, R"({"billets":0,"pieces":70,"title_key":""})");

    EXPECT_EQ(The<NoticeService>().Current().notices.size(), 1u);
    // Claiming the reward also settles its notice, both on the phone and in the server's list.
    ClaimOthers(phone);
    EXPECT_TRUE(The<NoticeService>().Current().notices.empty()) << "it waits no more";
    EXPECT_TRUE(phone.Finish(Backend::Call<NoticeList>("notices_list", NoticesCall()))->notices.empty());
}

TEST(DailyCalendarOfOlderServers, IsDerivedFromTheInbox) {
    const int64_t noon = 1'773'489'600;  // 14 March 2026, UTC
    const std::vector<Reward> pending{{.id = "quotidien_2026-03-14"}, {.id = "quotidien_2026-03-12"}, {.id = "other"}};
    DailyStatus status{.day = 3, .next_at = noon + 11 * 3600};
    // Day 3 is 14 March, so the ids are counted back from there. The gift of 12 March is day 1 and
    // still waits; 13 March has none pending, so day 2 was received. The id without a date is
    // ignored.
    DailyCalendar::FillDays(status, pending);
    EXPECT_EQ(status.available_days, (std::vector{1, 3}));
    EXPECT_EQ(status.received_days, std::vector{2});
    EXPECT_FALSE(DailyCalendar::IsComplete(status));

    // Here the day is the position of today's date in the list: 14 March comes second. The gift of
    // 12 March lies before the first date and is left out. If today isn't listed, the day is 0.
    const auto known = DailyCalendar::OfOlderServer({{"2026-03-13", 4}, {"2026-03-14", 9}}, pending, noon);
    EXPECT_EQ(known.day, 2);
    EXPECT_EQ(known.available_days, std::vector{2});
    EXPECT_EQ(known.next_at, noon + 11 * 3600);
    EXPECT_EQ(DailyCalendar::OfOlderServer({{"2026-03-13", 4}}, pending, noon).day, 0);
}

TEST(RewardsTogether, AddUp) {
    // Items with the same id are merged in the order of their first appearance, here 1 + 2 small
    // ones. The entry with an empty id is dropped.
    const Reward sum = RewardService::SummarizeForDisplay(
        std::vector<Reward>{{.pieces = 50, .items = {{"xp_small", 1}}},
                            {.pieces = 20, .jetons = 1, .items = {{"xp_small", 2}, {"", 4}, {"ball_lune", 1}}}});
    EXPECT_EQ(sum, (Reward{.pieces = 70, .jetons = 1, .items = {{"xp_small", 3}, {"ball_lune", 1}}}));
}
