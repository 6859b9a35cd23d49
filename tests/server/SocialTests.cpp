/*
 * Tests friends, notices, rankings, challenges and version checks between several phones on one
 * server. Phones change something through a call, and the tests then look at it from both sides,
 * because a friendship has a state for each player and a request leaves a notice with the other
 * one. Ratings and some notices are written directly with server->Do, without playing a match.
 * Limits and expiry depend on the fixture's clock, so tests that move it by days sign in again
 * before the next call.
 */
#include "ServerFixture.h"
#include "base/Random.h"
#include "protocol/MatchSearch.h"
#include "protocol/Ranked.h"
#include "protocol/Social.h"
#include "server/Boards.h"
#include "server/Notices.h"
#include "server/Ratings.h"

using namespace Vorlane;

namespace {

class SocialTest : public ServerTest {
protected:
    /// The number of the FriendState, or "none".
    static std::string StateOf(Phone& phone, const Phone& other) {
        // Pending requests are in this list too, in both directions. So "none" means that neither
        // a friendship nor a request is shown to this phone.
        for (const FriendEntry& entry : phone.Ask<FriendList>("friends_list").friends)
            if (entry.user_id == other.id) return std::to_string(int(entry.state));
        return "none";
    }
    // Keeps the order of the server's list, which is newest first.
    static std::vector<NoticeCode> Codes(Phone& phone) {
        std::vector<NoticeCode> codes;
        for (const Notice& notice : phone.Ask<NoticeList>("notices_list").notices)
            codes.push_back(NoticeCode(notice.code));
        return codes;
    }
};

}  // namespace

TEST_F(SocialTest, RequestsInBothDirectionsMakeFriends) {
    Phone one = NewPhone(), two = NewPhone();
    one.Ask<Nothing>("friend_add", FriendCall{{two.id}});
    // Both views side by side: 1 for the player who asked and 2 for the one who was asked. Friends
    // see 0 on both sides.
    EXPECT_EQ(StateOf(one, two) + StateOf(two, one), "12");
    EXPECT_EQ(one.Try("friend_add", FriendCall{{two.id}}), "400 already");
    EXPECT_EQ(Codes(two), std::vector{NoticeCode::FriendRequest});
    // Asking back accepts the waiting request.
    two.Ask<Nothing>("friend_add", FriendCall{{one.id}});
    EXPECT_EQ(StateOf(one, two) + StateOf(two, one), "00");
    EXPECT_TRUE(Codes(two).empty());  // accepting the request removes its notice
    EXPECT_EQ(Codes(one), std::vector{NoticeCode::FriendAccepted});
    one.Ask<Nothing>("friend_remove", FriendCall{{two.id}});
    EXPECT_EQ(StateOf(one, two) + StateOf(two, one), "nonenone");
    EXPECT_EQ(one.Try("friend_add", FriendCall{{one.id}}), "400 self");
    EXPECT_EQ(one.Try("friend_add", FriendCall{{"bot-0123abcd"}}), "404 unknown");
}

TEST_F(SocialTest, NoticesAreKeptForAWeek) {
    Phone phone = NewPhone();
    server->Do([&](Work& work) {
        SendNotice(work, phone.id, NoticeCode::Challenge, "", "{}");
        SendNotice(work, phone.id, NoticeCode::TournamentEnded, "", "{}");
    });
    // Both notices were sent at the same time on the test's clock, and the later one must still
    // come first.
    EXPECT_EQ(Codes(phone), (std::vector{NoticeCode::TournamentEnded, NoticeCode::Challenge}));
    EXPECT_EQ(phone.Ask<NoticeList>("notices_list").notices[0].create_time, "2026-03-14T12:00:00Z");
    // One second short of a week, 604,799 seconds, both notices are still there. The last second
    // is added at the end of the test.
    now += 7 * 86400 - 1;
    SignIn(phone);
    EXPECT_EQ(Codes(phone).size(), 2u);
    EXPECT_EQ(phone.Ask<NoticeList>("notices_list").now, int64_t(now));
    const std::string id = phone.Ask<NoticeList>("notices_list").notices[0].id;
    NewPhone().Ask<Nothing>("notices_delete", NoticeIds{{id}});  // another player's notice: not deleted
    EXPECT_EQ(Codes(phone).size(), 2u);
    phone.Ask<Nothing>("notices_delete", NoticeIds{{id}});
    EXPECT_EQ(Codes(phone), std::vector{NoticeCode::Challenge});
    now += 1;
    EXPECT_TRUE(Codes(phone).empty());
}

TEST_F(SocialTest, EqualScoresAreRankedByTime) {
    std::vector<Phone> phones;
    for (int rating : {1000, 1500, 1200, 1200}) {
        phones.push_back(NewPhone());
        // Gives each rating its own time, so that the two players with 1200 have a clear order.
        now += 1;
        server->Do([&](Work& work) { Ratings::Set(work, phones.back().id, {.rating = rating, .games = 1}); });
    }
    now += 1;
    // The same rating is set again, later. If this renewed the time, phones[2] would fall behind
    // phones[3], who has the same 1200.
    server->Do([&](Work& work) { Ratings::Set(work, phones[2].id, {.rating = 1200, .games = 2}); });

    const auto best = phones[0].Ask<BoardReply>("board_list", BoardCall{.board = "ld_ranked", .limit = 3}).records;
    ASSERT_EQ(best.size(), 3u);
    EXPECT_EQ(best[0].metadata, R"({"team_id":0,"division":"diamant"})");
    for (size_t place : {0, 1, 2}) EXPECT_EQ(best[place].owner_id, phones[place + 1].id);
    const auto own = phones[0].Ask<BoardReply>("board_list", BoardCall{"ld_ranked", {phones[3].id, phones[0].id}});
    ASSERT_EQ(own.owner_records.size(), 2u);
    // Ranks are texts, so this joins "3" and "4": phones[3] is third and phones[0] is last.
    EXPECT_EQ(own.owner_records[0].rank + own.owner_records[1].rank, "34");
    EXPECT_EQ(phones[3].Ask<RankedProfile>("ranked_profile").rank, 3);
    EXPECT_EQ(phones[0].Try("board_delete", BoardCall{"ld_ranked"}), "400 forbidden");
}

TEST_F(SocialTest, RanksMatchTheList) {
    std::vector<Phone> phones;
    for (int i = 0; i < 40; ++i) phones.push_back(NewPhone());
    Random random(3);
    for (int i = 0; i < 200; ++i) {
        // The step can be 0, so two ratings may also share their time.
        now += random.Range(0, 2000);
        server->Do([&](Work& work) {
            // Only five ratings are possible, from 1000 to 1360, which gives many ties among 40
            // players.
            Ratings::Set(work, phones[size_t(random.Range(0, 40))].id,
                         {.rating = 1000 + random.Range(0, 5) * 90, .games = 1});
        });
    }
    // The clock may have moved by days in total, so the two phones that make calls below need new
    // sessions.
    for (size_t i : {0, 7}) SignIn(phones[i]);
    // Removes a player after the ratings are set, so that the list and RankOf must both close the
    // gap.
    phones[7].Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, phones[7].id});
    const auto list = phones[0].Ask<BoardReply>("board_list", BoardCall{.board = "ld_ranked", .limit = 100}).records;
    for (const BoardRecord& record : list)
        server->Do([&](Work& work) {
            // The list gives ranks for many players at once and RankOf for a single one. Both must
            // order ties in the same way.
            EXPECT_EQ(std::to_string(Boards::RankOf(work, "ld_ranked", record.owner_id)), record.rank);
        });
}

TEST_F(SocialTest, RepeatedFriendRequestsAreLimited) {
    Phone one = NewPhone(), two = NewPhone();
    for (int i = 0; i < 20; ++i) {
        one.Try("friend_add", FriendCall{{two.id}});
        // The last round doesn't withdraw its request. If that request had been accepted, its
        // notice would show up below.
        if (i < 19) one.Try("friend_remove", FriendCall{{two.id}});
    }
    EXPECT_TRUE(Codes(two).empty());
    EXPECT_EQ(one.Try("friend_add", FriendCall{{two.id}}), "429 too_many");
    // A day later the limit has ended, and the same request gets through.
    now += 24 * 60 * 60;
    SignIn(one);
    SignIn(two);
    one.Ask<Nothing>("friend_add", FriendCall{{two.id}});
    EXPECT_EQ(Codes(two), std::vector{NoticeCode::FriendRequest});
    // Deleting the account also removes the notice it caused at the other player.
    one.Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, one.id});
    EXPECT_TRUE(Codes(two).empty());
}

TEST_F(SocialTest, ARefusalLasts) {
    Phone one = NewPhone(), two = NewPhone(), three = NewPhone();
    one.Ask<Nothing>("friend_add", FriendCall{{two.id}});
    // Removing a request that one has received is a refusal, and the player who asked is blocked
    // from then on.
    two.Ask<Nothing>("friend_remove", FriendCall{{one.id}});
    EXPECT_EQ(StateOf(one, two) + StateOf(two, one), "nonenone");
    EXPECT_EQ(one.Try("friend_add", FriendCall{{two.id}}), "400 blocked");
    one.Ask<Nothing>("friend_remove", FriendCall{{two.id}});
    EXPECT_EQ(one.Try("friend_add", FriendCall{{two.id}}), "400 blocked") << "it can't remove the refusal";

    // The block works in one direction only: the player who refused can still ask, and the other
    // can accept.
    two.Ask<Nothing>("friend_add", FriendCall{{one.id}});
    one.Ask<Nothing>("friend_add", FriendCall{{two.id}});
    EXPECT_EQ(StateOf(one, two) + StateOf(two, one), "00") << "who refused may change their mind";
    one.Ask<Nothing>("friend_remove", FriendCall{{two.id}});
    EXPECT_EQ(two.Try("friend_add", FriendCall{{one.id}}), "400 blocked") << "the same after a removal";

    // Here the sender takes back the request, which isn't a refusal, so the other player may ask
    // afterwards.
    one.Ask<Nothing>("friend_add", FriendCall{{three.id}});
    one.Ask<Nothing>("friend_remove", FriendCall{{three.id}});
    EXPECT_EQ(three.Try("friend_add", FriendCall{{one.id}}), "200") << "a withdrawn request refuses nobody";
}

TEST_F(SocialTest, ARefusalEndsAfterAWeekAndARemovalNever) {
    Phone one = NewPhone(), refused = NewPhone(), removed = NewPhone();
    for (Phone* other : {&refused, &removed}) other->Ask<Nothing>("friend_add", FriendCall{{one.id}});
    // The two players part in different ways: `refused` has a request turned down, while `removed`
    // is accepted first and then dropped as a friend.
    one.Ask<Nothing>("friend_remove", FriendCall{{refused.id}});
    one.Ask<Nothing>("friend_add", FriendCall{{removed.id}});
    one.Ask<Nothing>("friend_remove", FriendCall{{removed.id}});
    // Signs in first, because days pass between the calls.
    const auto asksAgain = [&](Phone& other) {
        SignIn(other);
        return other.Try("friend_add", FriendCall{{one.id}});
    };
    now += 6 * GameDay::Seconds;
    EXPECT_EQ(asksAgain(refused), "400 blocked");
    EXPECT_EQ(asksAgain(removed), "400 blocked");
    SignIn(one);
    // Six days and one more make the week after which a refusal ends. The removed friend stays
    // blocked.
    now += GameDay::Seconds;
    EXPECT_EQ(asksAgain(refused), "200");
    EXPECT_EQ(asksAgain(removed), "400 blocked");
    SignIn(one);
    EXPECT_EQ(StateOf(one, refused), "2");
}

TEST_F(SocialTest, OnlyFriendsSeeWhoIsOnline) {
    Phone one = NewPhone(), two = NewPhone();
    // An open live connection makes a player count as online. The messages aren't needed here and
    // are dropped.
    server->OpenLive(two.access, {.send = [](std::string) {}, .close = [](std::string) {}});
    // Needs at least one entry in the list, which the pending request already provides.
    const auto seesTwo = [&] { return one.Ask<FriendList>("friends_list").friends.at(0).online; };
    one.Ask<Nothing>("friend_add", FriendCall{{two.id}});
    EXPECT_FALSE(seesTwo());
    two.Ask<Nothing>("friend_add", FriendCall{{one.id}});
    EXPECT_TRUE(seesTwo());
}

/// Many accounts from one address share one limit, so that real friend requests aren't buried.
TEST_F(SocialTest, FriendRequestsFromOneAddressAreLimited) {
    address = "192.0.2.1";
    Phone one = NewPhone();
    // Try and not Ask, because the requests beyond the limit are refused and Ask would fail the
    // test.
    for (int i = 0; i < 60; ++i) NewPhone().Try("friend_add", FriendCall{{one.id}});
    EXPECT_EQ(Codes(one).size(), 40u) << "a whole class";
    // The limit belongs to the sender's address, so a request from another one still arrives.
    address = "192.0.2.2";
    NewPhone().Ask<Nothing>("friend_add", FriendCall{{one.id}});
    EXPECT_EQ(Codes(one).size(), 41u);
}

TEST_F(SocialTest, ChallengesToOneFriendAreLimited) {
    Phone host = NewPhone(), guest = NewPhone();
    host.Ask<Nothing>("friend_add", FriendCall{{guest.id}});
    guest.Ask<Nothing>("friend_add", FriendCall{{host.id}});
    int notices = 0;
    // Counts the challenges that reach the guest's live connection, recognized by their notice
    // code, rather than the host's successful calls.
    const auto count = [&](const std::string& text) { notices += text.find(R"("code":101)") != text.npos; };
    server->OpenLive(guest.access, {.send = count, .close = [](std::string) {}});
    // Each challenge is declined at once, so that no invitation stays open between two rounds.
    const auto challenge = [&] {
        const auto reply = host.Ask<MatchReply>("friend_invite", InviteRequest{{"1.0.0", MatchProtocol}, guest.id});
        guest.Ask<MatchReply>("friend_decline", InviteRequest{{"1.0.0", MatchProtocol}, host.id});
        return reply.error;
    };
    // Thirty attempts, of which only ten may reach the guest. Ten minutes later the host can
    // challenge again.
    for (int i = 0; i < 30; ++i) challenge();
    EXPECT_EQ(notices, 10);
    EXPECT_EQ(challenge(), "too_many");
    now += 10 * 60;
    EXPECT_EQ(challenge(), "");
}

TEST_F(SocialTest, IncomingRequestsDontFillTheFriendList) {
    Phone one = NewPhone(), two = NewPhone();
    // More requests than the 100 entries that friends_list returns, to show that they neither stop
    // `one` from asking someone nor push a friend out of the list.
    for (int i = 0; i < 120; ++i) NewPhone().Ask<Nothing>("friend_add", FriendCall{{one.id}});
    one.Ask<Nothing>("friend_add", FriendCall{{two.id}});
    EXPECT_EQ(StateOf(one, two), "1");
    two.Ask<Nothing>("friend_add", FriendCall{{one.id}});
    const auto list = one.Ask<FriendList>("friends_list").friends;
    ASSERT_EQ(list.size(), 100u);
    EXPECT_EQ(list[0].user_id, two.id) << "friends come before requests";
}

TEST_F(SocialTest, OldVersionsAreIncompatible) {
    Phone phone = NewPhone();
    const auto fits = [&](const std::string& version, int protocol = MatchProtocol) {
        return phone.Ask<Compatibility>("client_compatibility", CompatibilityCall{version, protocol}).compatible;
    };
    // Missing parts count as zero, so "1" is as good as "1.0.0". Parts are compared as numbers, so
    // 10.0 is newer than 1.0.0.
    EXPECT_TRUE(fits("1.0.0") && fits("1") && fits("1.0.10") && fits("10.0"));
    // With ||, each of the three must be refused: an older version, an empty one and an older
    // protocol.
    EXPECT_FALSE(fits("0.9.12") || fits("") || fits("1.0.0", MatchProtocol - 1));
}
