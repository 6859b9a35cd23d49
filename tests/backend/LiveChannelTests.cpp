/*
 * Checks how LiveChannel matches answers to requests, and when it opens, replaces or gives up its
 * connection. Signing in makes the first channel, so tests start with one that has not reported
 * itself open. The test then acts as the server by raising events on the newest channel and
 * passing time. A growing channel list shows a reconnect, and the dropped flag shows that the
 * client let go of a link.
 */
#include "backend/LiveChannel.h"

#include "BackendFixture.h"
#include "backend/ServerLink.h"
#include "engine/InputSource.h"
#include "protocol/MatchSearch.h"

namespace Vorlane {
namespace {

LiveStopSearch Search(std::string ticket) {
    return {{}, std::move(ticket)};
}

class LiveChannels : public BackendFixture {
protected:
    LiveChannel& live = The<LiveChannel>();
    // The list keeps every channel alive, so a reference stays valid after newer ones have been
    // added.
    FakeTransport::Channel& Newest() { return *transport->channels.back(); }
    // The extra time lets the event take effect, since it is handled only when the world is
    // stepped.
    void Open() {
        Newest().events.opened();
        Pass(0.1f);
    }
};

TEST_F(LiveChannels, MatchAnswersToRequests) {
    // This request fails without being sent but uses up id 1, which is why the next two have ids 2
    // and 3.
    EXPECT_EQ(Finish(live.Ask("search", Search("early"))).outcome, Outcome{Outcome::Offline});
    Open();
    auto first = live.Ask("search", Search("a")), second = live.Ask("stop_search", Search("b"));
    EXPECT_EQ(Newest().sent, (std::vector<std::string>{R"({"do":"search","id":2,"ticket":"a"})",
                                                       R"({"do":"stop_search","id":3,"ticket":"b"})"}));
    std::string heard;
    live.MessageReceived.Add([&](std::string_view about, JsonView fields) { heard = *fields[about].Text(); });
    // The answers come in reverse order, with junk and an unrelated message between them, so only
    // the id can lead each to its request.
    for (const char* text : {R"({"re":3,"ok":false,"error":"gone"})", "junk", R"({"on":"found","found":"M"})",
                             R"({"re":2,"ok":true,"ticket":"T"})"})
        Newest().events.received(text);
    EXPECT_EQ(Finish(first)->ticket, "T");
    EXPECT_EQ(Finish(second).outcome, Outcome::Refusal("gone"));
    EXPECT_EQ(heard, "M");

    auto lost = live.Ask("search", Search("c"));
    Newest().events.closed("away");
    EXPECT_EQ(Finish(lost).outcome, Outcome{Outcome::Offline});
}

/// An unanswered request fails after 10 s. The channel is replaced too, unless other messages arrived meanwhile.
TEST_F(LiveChannels, ReconnectWhenNothingArrives) {
    Open();
    auto late = live.Ask("search", Search("a"));
    Pass(5);
    Newest().events.received(R"({"on":"notice"})");
    // The request is now 11 s old and has failed, but the notice arrived after 5 s and proves that
    // the channel still works.
    Pass(6);
    EXPECT_EQ(Finish(late).outcome, Outcome{Outcome::Offline});
    EXPECT_TRUE(live.IsOpen());

    auto lost = live.Ask("search", Search("b"));
    // This time nothing arrives for 11 s, so the link is dropped as well and a new one follows
    // within 4.2 s.
    Pass(11);
    EXPECT_EQ(Finish(lost).outcome, Outcome{Outcome::Offline});
    EXPECT_TRUE(transport->channels[0]->dropped);
    Pass(4.2f);
    EXPECT_EQ(transport->channels.size(), 2u);
}

/// Health checks get rarer during an outage, so a match reconnects its channel without waiting for them.
TEST_F(LiveChannels, ReconnectDuringAnOutageOnlyWhenNeeded) {
    Open();
    // Reports an outage directly, without a call. No health check is answered in this test, so the
    // outage lasts.
    The<ServerLink>().Failed("a call", 0);
    Newest().events.closed("away");
    Pass(2);
    EXPECT_EQ(transport->channels.size(), 1u);
    live.ReconnectNow();
    Pass(1);
    EXPECT_EQ(transport->channels.size(), 2u);
}

TEST_F(LiveChannels, ReconnectAndFollowTheAccount) {
    Open();
    auto& first = Newest();
    first.events.closed("away");
    Pass(4.2f);
    ASSERT_EQ(transport->channels.size(), 2u);
    EXPECT_EQ(Newest().token, Token("ada"));
    Open();

    // The old channel is dropped and bob's is requested during the sign-in itself, before any time
    // passes.
    SignIn("bob");
    EXPECT_TRUE(transport->channels[1]->dropped);
    EXPECT_FALSE(live.IsOpen());
    EXPECT_EQ(Newest().token, Token("bob"));
    transport->channels[1]->events.opened();  // a late event of the old account's channel
    Pass(0.1f);
    EXPECT_FALSE(live.IsOpen());
    Open();
    EXPECT_TRUE(live.IsOpen());

    The<BackendSession>().Logout();
    EXPECT_TRUE(Newest().dropped);
    Pass(5);
    // Two channels for ada and one for bob; without an account no fourth is opened.
    EXPECT_EQ(transport->channels.size(), 3u);
}

TEST_F(LiveChannels, RenewASessionThatHasExpired) {
    transport->answers["refresh"] = [](auto&) { return SessionAnswer("ada", "second"); };
    // This reason makes the client refresh its session before reconnecting; the old token would be
    // refused again.
    Newest().events.closed("no_session");
    Pass(4.2f);
    EXPECT_EQ(Newest().token, Token("ada", "second"));
}

/// Another phone of the player has taken the channel over.
TEST_F(LiveChannels, ReturnWhenThisPhoneIsUsedOrTheOtherOneHasGone) {
    // Actions for the table below: one runs just after the takeover and the other 2 s later, so a
    // touch or an absence has a duration.
    const std::function<void()> nothing = [] {},
                                touch =
                                    [] {
                                        InputSource::Touch(1, TouchPhase::Began, {5, 5});
                                    },
                                lift =
                                    [] {
                                        InputSource::Touch(1, TouchPhase::Ended, {5, 5});
                                    },
                                leave = [] { InputSource::Focus(false); }, comeBack = [] { InputSource::Focus(true); };
    // Use of this phone brings the channel back only while the other one is idle. If the other has
    // closed its channel, this phone returns by itself, but not while it is out of focus.
    struct {
        const char* otherPhone;
        std::function<void()> begin, end;
        bool returns;
    } const cases[] = {{R"({"open":true,"busy":false})", nothing, nothing, false},
                       {R"({"open":true,"busy":false})", touch, lift, true},
                       {R"({"open":true,"busy":false})", leave, comeBack, true},
                       {R"({"open":true,"busy":true})", touch, lift, false},
                       {R"({"open":false,"busy":false})", nothing, nothing, true},
                       {R"({"open":false,"busy":false})", leave, nothing, false}};
    for (const auto& [otherPhone, begin, end, returns] : cases) {
        transport->answers["live_state"] = [otherPhone](auto&) { return ServerAnswer{200, otherPhone}; };
        live.Reopen();
        Open();
        const size_t before = transport->channels.size();
        Newest().events.closed("replaced");
        begin();
        Pass(2);
        end();
        Pass(25);
        EXPECT_EQ(transport->channels.size() > before, returns) << otherPhone;
        // The last row leaves the app without focus, which must not carry over into other tests.
        InputSource::Focus(true);
    }
}

/// The connection was lost, and another phone has opened the channel before this one could reconnect.
TEST_F(LiveChannels, StayWithAnotherPhoneAfterALostConnection) {
    transport->answers["live_state"] = [](auto&) { return ServerAnswer{200, R"({"open":true,"busy":true})"}; };
    Open();
    Newest().events.closed("away");
    Pass(60);
    // After "away" the client would normally reconnect within 4.2 s; the other phone's open
    // channel prevents it even for a minute.
    EXPECT_EQ(transport->channels.size(), 1u);
    EXPECT_TRUE(live.IsTakenOver());
    // An explicit request takes the channel back, even from a busy phone.
    live.ReconnectNow();
    Pass(1);
    EXPECT_EQ(transport->channels.size(), 2u);
    Newest().events.closed("away");
    transport->answers.erase("live_state");  // no answer: a request of the player mustn't wait for it
    Pass(5);
    live.ReconnectNow();
    Pass(1);
    EXPECT_EQ(transport->channels.size(), 3u);
}

TEST_F(LiveChannels, ReturnForARequest) {
    transport->answers["live_state"] = [](auto&) { return ServerAnswer{200, R"({"open":true,"busy":true})"}; };
    Open();
    Newest().events.closed("replaced");
    Pass(60);
    ASSERT_EQ(transport->channels.size(), 1u);
    // Asking also takes the channel back. The request is held until the new channel opens and is
    // then sent once, with id 1.
    auto search = live.Ask("search", Search("a"));
    Pass(5);
    ASSERT_EQ(transport->channels.size(), 2u);
    Open();
    ASSERT_EQ(Newest().sent.size(), 1u);
    Newest().events.received(R"({"re":1,"ok":true,"ticket":"T"})");
    EXPECT_EQ(Finish(search)->ticket, "T");
}

}  // namespace
}  // namespace Vorlane
