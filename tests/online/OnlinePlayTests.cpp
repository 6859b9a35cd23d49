// Searches, challenges and joins against a fake server whose answers come late, twice or never.

#include "../backend/BackendFixture.h"
#include "backend/LiveChannel.h"
#include "base/Calendar.h"
#include "base/Texts.h"
#include "engine/InputSource.h"
#include "engine/Preferences.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/Matches.h"
#include "online/MatchQuery.h"
#include "online/OnlinePlay.h"
#include "online/OnlinePoster.h"
#include "online/OnlineRoom.h"
#include "online/SearchWindow.h"
#include "online/VersionCheck.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

using State = OnlinePlay::State;

struct AnyPage : Window {
    Frame GetFrame() const override { return {.form = Form::Page}; }
    void Build(Rect&) override {}
};

class OnlinePlays : public BackendFixture {
protected:
    OnlinePlays() {
        Answer("client_compatibility",
               R"({"ok":true,"compatible":true,"match_protocol":)" + std::to_string(MatchProtocol) + "}");
        Open();
    }

    void Answer(const std::string& procedure, const std::string& body) {
        transport->answers[procedure] = [body](auto&) { return ServerAnswer{200, body}; };
    }
    FakeTransport::Channel& Live() { return *transport->channels.back(); }
    void Open() {
        Live().events.opened();
        Pass(0.1f);
    }
    void OpenHome() {
        InstallOnlinePlay();
        Scenes::Register("Navigation", [](Scene&) {});
        Scenes::Load("Navigation");
        Windows::Register<AnyPage>("ranked");
        Pass(0.1f);
    }
    void Receive(const std::string& text) {
        Live().events.received(text);
        Pass(0.1f);
    }
    void ReceiveFromMatch(const std::string& id, OnlineOp op, const std::string& body) {
        Receive(ToJson(LiveMatchMessage{.match = id, .op = op, .body = body}));
    }

    int Count(const std::string& action) {
        return int(std::ranges::count_if(Live().sent, [&](const std::string& text) { return Is(text, action); }));
    }
    /// The latest message of that kind, decoded.
    template <class Message>
    Message Sent(const std::string& action) {
        for (auto text = Live().sent.rbegin(); text != Live().sent.rend(); ++text)
            if (Is(*text, action)) return FromJson<Message>(*text).value();
        ADD_FAILURE() << "no " << action;
        return {};
    }
    std::string AnswerTo(const std::string& action, const std::string& fields) {
        return "{\"re\":" + std::to_string(Sent<LiveRequest>(action).id) + "," + fields + "}";
    }
    void Reply(const std::string& action, const std::string& fields) { Receive(AnswerTo(action, fields)); }
    void Search(const std::string& tournament = "") {
        play.Search(tournament);
        Pass(0.1f);
    }
    void PlaceTicket(const std::string& id = "T") { Reply("search", R"("ok":true,"ticket":")" + id + "\""); }
    void Begin(const std::string& match) { ReceiveFromMatch(match, OnlineOp::Start, R"({"slot":1,"mode":"ranked"})"); }

    OnlinePlay& play = The<OnlinePlay>();
    LiveMatch& live = The<LiveMatch>();

private:
    static bool Is(const std::string& text, const std::string& action) {
        return text.starts_with("{\"do\":\"" + action + "\"");
    }
};

TEST(MatchQueries, AskForASimilarRating) {
    EXPECT_EQ(MatchQuery(1000, 150), "+properties.mode:ranked +properties.rating:>=850 +properties.rating:<=1150");
    EXPECT_EQ(MatchQuery(100, 150, "ligue_2026_11"),
              "+properties.mode:tournament +properties.tournament:ligue_2026_11 +properties.rating:>=-50 "
              "+properties.rating:<=250");
    EXPECT_EQ(MatchQuery(7, -1), "+properties.mode:ranked +properties.rating:>=7 +properties.rating:<=7");
}

TEST(Poster, NamesTheLengthOfAMatch) {
    for (auto [seconds, length] :
         {std::pair{180.0f, "3 minutes"}, {60, "1 minute"}, {150, "2 min 30"}, {25, "0 min 25"}})
        EXPECT_EQ(OnlinePoster::RulesOf({.match_duration = seconds}), length);
}

TEST_F(OnlinePlays, FindAnOpponentAndBegin) {
    std::vector<State> states;
    play.Changed.Add([&] {
        states.push_back(play.Now());
        EXPECT_EQ(play.Tournament(), "ligue_2026_11");  // the search screen reads it in this event
    });
    play.Search("ligue_2026_11");
    play.Search("ligue_2026_11");  // a double tap
    Pass(0.1f);
    PlaceTicket();
    EXPECT_EQ(Count("search"), 1);
    Receive(R"({"on":"found","ticket":"somebody else's","match":"X"})");
    EXPECT_EQ(play.Now(), State::Searching);
    Receive(R"({"on":"found","ticket":"T","match":"M"})");
    Reply("join", R"("ok":true,"match":"M")");
    Begin("X");
    EXPECT_EQ(play.Now(), State::Joining);
    Begin("M");
    EXPECT_EQ(states, (std::vector{State::Connecting, State::Searching, State::Joining, State::Found}));
    EXPECT_EQ(live.Start()->slot, 1);
}

/// Several messages may arrive within one frame.
TEST_F(OnlinePlays, HandleMessagesOfOneFrameInOrder) {
    Search();
    Live().events.received(AnswerTo("search", R"("ok":true,"ticket":"T")"));
    Receive(R"({"on":"found","ticket":"T","match":"M"})");
    Live().events.received(AnswerTo("join", R"("ok":true,"match":"M")"));
    Live().events.received(ToJson(LiveMatchMessage{.match = "M", .op = OnlineOp::Start, .body = R"({"slot":1})"}));
    ReceiveFromMatch("M", OnlineOp::Kickoff, "{}");
    EXPECT_EQ(play.Now(), State::Found);
    EXPECT_EQ(live.Take().value().op, OnlineOp::Kickoff);
    EXPECT_FALSE(live.Take());
}

TEST_F(OnlinePlays, WidenTheSearchThenAskForABot) {
    Answer("ranked_bot", R"({"ok":true,"match_id":"B"})");
    Search();
    PlaceTicket("narrow");
    Pass(4.5f);
    EXPECT_EQ(Count("search"), 1);
    Pass(0.8f);
    EXPECT_EQ(Sent<LiveStopSearch>("stop_search").ticket, "narrow");
    EXPECT_NE(Sent<LiveSearch>("search").ticket.query.find(">=700"), std::string::npos);
    PlaceTicket("wide");
    Pass(4);
    EXPECT_EQ(transport->Count("ranked_bot"), 0u);
    Pass(1);
    EXPECT_EQ(Sent<LiveStopSearch>("stop_search").ticket, "wide");
    Reply("join", R"("ok":true,"match":"B")");
    Begin("B");
    EXPECT_EQ(play.Now(), State::Found);
}

/// Without a ticket, no opponent can be found and the search would never end.
TEST_F(OnlinePlays, NeverSearchWithoutATicket) {
    Answer("ranked_bot", R"({"ok":false,"error":"none"})");
    Search();
    PlaceTicket();
    Pass(5.2f);
    for (int i = 0; i < 3; ++i) {
        Reply("search", R"("ok":true)");  // without a ticket
        Pass(1.2f);
    }
    Pass(5);
    EXPECT_EQ(transport->Count("ranked_bot"), 1u);
    PlaceTicket("late");
    Pass(9);
    EXPECT_EQ(play.Now(), State::Searching);
    EXPECT_EQ(transport->Count("ranked_bot"), 2u) << "the server may have one now";
    Receive(R"({"on":"found","ticket":"late","match":"M"})");
    EXPECT_EQ(play.Now(), State::Joining);
}

/// The phone slept while the opponent was found: meanwhile, the server has given the match to somebody else.
TEST_F(OnlinePlays, SearchOnWhenTheOpponentHasGone) {
    Search();
    PlaceTicket();
    Receive(R"({"on":"found","ticket":"T","match":"M"})");
    Reply("join", R"("ok":false,"error":"match_gone")");
    Pass(0.1f);
    EXPECT_EQ(Count("search"), 2);
    PlaceTicket("U");
    EXPECT_EQ(play.Now(), State::Searching);
    Receive(R"({"on":"found","ticket":"U","match":"N"})");
    Live().events.closed("away");
    Pass(1.5f);
    EXPECT_EQ(play.Now(), State::Joining);
    Open();
    EXPECT_EQ(Sent<LiveJoin>("join").match, "N") << "the opponent still waits there";
    Reply("join", R"("ok":true,"match":"N")");
    Begin("N");
    EXPECT_TRUE(play.InMatch());
}

/// The search may not take the connection back: the player uses the other phone now.
TEST_F(OnlinePlays, EndASearchWhenTheGameIsOpenedOnAnotherPhone) {
    Search();
    PlaceTicket();
    Live().events.closed("replaced");
    Pass(0.1f);
    EXPECT_EQ(play.Now(), State::Failed);
    EXPECT_NE(play.Failure().find("ouvert sur un autre téléphone"), std::string::npos) << play.Failure();
    EXPECT_FALSE(play.FailedByConnection());
    play.Search();
    Pass(2);
    Open();
    play.Stop();

    Answer("friend_invite", R"({"ok":true,"match_id":"F"})");
    play.Challenge("bob", "Bob");
    Pass(0.1f);
    Reply("join", R"("ok":true,"match":"F")");
    Live().events.closed("replaced");
    Pass(1);
    Open();
    Reply("join", R"("ok":false,"error":"match_gone")");
    EXPECT_NE(play.Failure().find("autre téléphone"), std::string::npos) << "not that the friend hasn't answered";
}

/// As when the phone sleeps, or changes to its mobile network.
TEST_F(OnlinePlays, SearchOnAfterALostConnection) {
    Search();
    PlaceTicket();
    Live().events.closed("away");
    Pass(1.5f);
    Open();
    EXPECT_EQ(Count("search"), 1);
    Receive(R"({"on":"found","ticket":"U","match":"M"})");  // overtakes the ticket
    PlaceTicket("U");
    EXPECT_EQ(play.Now(), State::Joining);
    EXPECT_EQ(Count("join"), 1);
    EXPECT_EQ(Count("leave"), 0);
    Reply("join", R"("ok":false,"error":"match_gone")");
    Pass(0.1f);
    PlaceTicket("V");
    EXPECT_EQ(play.Now(), State::Searching);
    Live().events.closed("away");
    Pass(11);
    EXPECT_EQ(play.Now(), State::Failed);
    EXPECT_TRUE(play.FailedByConnection());
    Open();
    Search();
    EXPECT_EQ(Count("search"), 1);
}

/// The player may not expect a match any more. One that was found meanwhile is left at once.
TEST_F(OnlinePlays, EndASearchAfterALongAbsence) {
    for (const auto& [seconds, ends] : {std::pair{50.0f, false}, {70.0f, true}}) {
        SCOPED_TRACE(seconds);
        Search();
        PlaceTicket();
        InputSource::Focus(false);
        Pass(0.1f);
        Live().events.received(R"({"on":"found","ticket":"T","match":"M"})");
        InputSource::Focus(true);
        world.Step(seconds);  // no frames in the background
        Pass(0.1f);
        EXPECT_EQ(play.Now(), ends ? State::Failed : State::Joining);
        EXPECT_EQ(Count("leave"), ends ? 1 : 0);
        if (ends) continue;
        Reply("join", R"("ok":false,"error":"match_gone")");
        EXPECT_TRUE(play.Waiting());
        play.Stop();
    }
    EXPECT_NE(play.Failure().find("absence"), std::string::npos);
}

/// A friend's challenge is open: only a person's match may take the player away from it.
TEST_F(OnlinePlays, AskForNoBotWhileAChallengeIsOpen) {
    Windows::Register<AnyPage>("challenge");
    Search();
    PlaceTicket();
    Window* challenge = Windows::Open("challenge");
    Pass(9);
    EXPECT_EQ(Count("search"), 1);
    challenge->Close();
    Pass(5.1f);
    PlaceTicket("wide");
    EXPECT_EQ(transport->Count("ranked_bot"), 0u);
    Pass(5);
    EXPECT_EQ(transport->Count("ranked_bot"), 1u);
}

/// The server refuses a running search: it ends, and the player is told why.
TEST_F(OnlinePlays, EndASearchThatIsRefusedMeanwhile) {
    Answer("ranked_bot", R"({"ok":false,"error":"closed"})");
    for (const auto& [refusedAfter, error, why] :
         {std::tuple{5.2f, UpdateRequired, VersionCheck::UpdateRequiredText()},
          {10.2f, "closed", Texts::Get("Tournament_Closed", "Ce tournoi n'est pas ouvert.")}}) {
        Search("ligue");
        PlaceTicket("narrow");
        Pass(5.2f);
        if (refusedAfter > 6) PlaceTicket("wide"), Pass(5);
        Reply("search", R"("ok":false,"error":")" + std::string(error) + "\"");
        EXPECT_EQ(play.Now(), State::Failed) << error;
        EXPECT_EQ(play.Failure(), why);
    }
}

/// Searching again gives up the match on the other phone, which then replaces this phone's channel one last time.
TEST_F(OnlinePlays, WarnOfAMatchOnAnotherPhone) {
    Search();
    EXPECT_FALSE(Sent<LiveSearch>("search").abandons);
    Reply("search", R"("ok":false,"error":"match_elsewhere")");
    EXPECT_EQ(play.Now(), State::Failed);
    EXPECT_NE(play.Failure().find("autre téléphone"), std::string::npos);

    Pass(21);
    Search();
    EXPECT_FALSE(Sent<LiveSearch>("search").abandons) << "the other phone may be in a later match now";
    Reply("search", R"("ok":false,"error":"match_elsewhere")");

    Answer("friend_invite", R"({"ok":false,"error":"match_elsewhere"})");
    play.Challenge("bob", "Bob");
    Pass(0.1f);
    EXPECT_FALSE(FromJson<InviteRequest>(transport->asked.back().body)->abandons) << "the warning was about a search";

    for (int time = 0; time < 2; ++time) {
        Search();
        EXPECT_EQ(Sent<LiveSearch>("search").abandons, time == 1);
        if (time == 0) Reply("search", R"("ok":false,"error":"match_elsewhere")");
    }
    PlaceTicket();
    Live().events.closed("replaced");
    Pass(1.5f);
    Open();
    Pass(0.1f);
    EXPECT_EQ(play.Now(), State::Searching);
    EXPECT_FALSE(Sent<LiveSearch>("search").abandons);
    PlaceTicket("U");
    Live().events.closed("replaced");
    Pass(0.1f);
    EXPECT_EQ(play.Now(), State::Failed) << "two phones that search would take it in turns for ever";
}

/// Starting a new match would make the server end the unfinished one.
TEST_F(OnlinePlays, ResumeAnUnfinishedMatchFirst) {
    Preferences::Set("match.unfinished." + The<BackendSession>().UserId(), std::string("U"));
    Answer("friend_invite", R"({"ok":true,"match_id":"F"})");
    using Attempt = std::function<void()>;
    for (const Attempt& attempt :
         {Attempt([this] { play.Search(); }), Attempt([this] { play.Challenge("bob", "Bob"); }),
          Attempt([this] { play.Accept({.match_id = "F", .from_id = "bob"}); }),
          Attempt([this] { play.PlayCup("coupe"); }), Attempt([this] { play.Resume(); })}) {
        attempt();
        Pass(0.1f);
        EXPECT_EQ(Sent<LiveJoin>("join").match, "U");
        attempt();  // a double tap
        play.Stop();
        EXPECT_EQ(Count("leave"), 0) << "nobody has given it up";
        EXPECT_EQ(play.Now(), State::Idle);
    }
    EXPECT_EQ(Count("search"), 0);

    Search();
    Reply("join", R"("ok":true,"match":"U")");
    Begin("U");
    EXPECT_EQ(play.Now(), State::Found);
    EXPECT_TRUE(play.Resumed());
    play.Search();
    EXPECT_EQ(play.Now(), State::Found);
    play.Leave();

    Preferences::Set("match.unfinished." + The<BackendSession>().UserId(), std::string("U"));
    Search();
    Reply("join", R"("ok":false,"error":"match_gone")");
    EXPECT_EQ(Count("search"), 1);
    EXPECT_EQ(LiveMatch::Unfinished(), "");
}

/// The player may be buying something at home when the line returns. Another person wouldn't wait for that.
TEST_F(OnlinePlays, LetAWaitingMatchWaitForTheHomeScreen) {
    OpenHome();
    Windows::Register<AnyPage>("shop");
    int joins = 0;
    for (const bool computer : {true, false}) {
        SCOPED_TRACE(computer);
        Search();
        PlaceTicket();
        Receive(R"({"on":"found","ticket":"T","match":"M"})");
        Reply("join", R"("ok":true,"match":"M")");
        ReceiveFromMatch("M", OnlineOp::Start,
                         ToJson(OnlineStartMessage{.players = {{.slot = 0}, {.slot = 1, .bot = computer}}}));
        ++joins;
        Windows::Open("shop");
        live.Suspend();  // the line was lost for long
        Pass(1);
        EXPECT_EQ(Count("join"), joins + (computer ? 0 : 1));
        Windows::CloseAll();
        Pass(1);
        EXPECT_EQ(Count("join"), ++joins);
        Reply("join", R"("ok":false,"error":"match_gone")");
        Windows::CloseAll();
        Pass(0.5f);
    }
}

/// The connection breaks in the frame in which a restarted game gets the result.
TEST_F(OnlinePlays, ShowTheResultAfterAll) {
    Preferences::Set("match.unfinished." + The<BackendSession>().UserId(), std::string("U"));
    for (const bool breaks : {true, false}) {
        play.Resume();
        Pass(0.1f);
        Live().events.received(AnswerTo("join", R"("ok":true,"match":"U")"));
        for (const auto& [op, body] : {std::pair{OnlineOp::Start, R"({"slot":1,"mode":"ranked"})"},
                                       {OnlineOp::End, R"({"scores":[1,0],"reason":"time"})"}})
            Live().events.received(ToJson(LiveMatchMessage{.match = "U", .op = op, .body = body}));
        if (breaks) Live().events.closed("away");
        Pass(1.5f);
        EXPECT_EQ(play.InMatch(), !breaks);
        EXPECT_EQ(LiveMatch::Unfinished(), "U") << "until the result was shown";
        if (breaks) Open();
    }
    play.Leave();
    EXPECT_EQ(LiveMatch::Unfinished(), "");
}

/// The pitch gives the match up by itself when it can't reconnect.
TEST_F(OnlinePlays, SearchAgainAfterALostMatch) {
    Search();
    PlaceTicket();
    Receive(R"({"on":"found","ticket":"T","match":"M"})");
    Reply("join", R"("ok":true,"match":"M")");
    Begin("M");
    EXPECT_TRUE(play.InMatch());
    live.Suspend();
    EXPECT_EQ(play.Now(), State::Idle);
    EXPECT_EQ(LiveMatch::Unfinished(), "M");
    play.Resume();
    Pass(0.1f);
    Reply("join", R"("ok":false,"error":"match_gone")");
    Search();
    EXPECT_EQ(Count("search"), 2);
}

/// The server keeps results for a week. Later, nobody knows whether the match was cancelled or lost.
TEST_F(OnlinePlays, CallNoOldMatchCancelled) {
    int cancelled = 0;
    play.Cancelled.Add([&](auto&) { ++cancelled; });
    for (const int days : {6, 8}) {
        const std::string key = "match.unfinished." + The<BackendSession>().UserId();
        Preferences::Set(key, std::string("U"));
        Preferences::Set(key + ".since", int(Calendar::Now() / 3600) - 24 * days);
        play.Resume();
        Pass(0.1f);
        Reply("join", R"("ok":false,"error":"match_gone")");
        EXPECT_EQ(cancelled, 1) << days;
    }
}

/// Cancelled because this phone couldn't show the match in time; the server hasn't cancelled it.
TEST_F(OnlinePlays, TellWhichKindOfMatchWasCancelled) {
    std::vector<bool> ranked;
    play.Cancelled.Add([&](auto& match) { ranked.push_back(OnlineResult{*match.start, {}}.Ranked()); });
    for (const char* mode : {"friendly", "ranked"}) {
        const auto accepted = play.Accept({.match_id = "F", .from_id = "bob"});
        Pass(0.1f);
        Reply("join", R"("ok":true,"match":"F")");
        ReceiveFromMatch("F", OnlineOp::Start, R"({"slot":1,"mode":")" + std::string(mode) + "\"}");
        play.ReportLoadingFailed(0.1f);
        Pass(0.3f);
    }
    EXPECT_EQ(ranked, (std::vector{false, true}));
}

TEST_F(OnlinePlays, StopAtAnyMoment) {
    Search();
    play.Stop();
    PlaceTicket("late");  // it was already on its way
    EXPECT_EQ(Sent<LiveStopSearch>("stop_search").ticket, "late");
    EXPECT_EQ(play.Now(), State::Idle);

    Search();
    PlaceTicket();
    Receive(R"({"on":"found","ticket":"T","match":"M"})");
    play.Stop();
    Reply("join", R"("ok":true,"match":"M")");
    EXPECT_EQ(Sent<LiveLeave>("leave").match, "M");
    Begin("M");
    EXPECT_EQ(play.Now(), State::Idle);
    EXPECT_FALSE(live.Joined());
}

TEST_F(OnlinePlays, TellWhenAnUpdateIsNeeded) {
    std::string minimum = "not asked";
    The<VersionCheck>().UpdateNeeded.Add([&](const std::string& least) { minimum = least; });
    for (auto [answer, demanded] :
         {std::pair{R"({"ok":true,"compatible":true,"match_protocol":)" + std::to_string(MatchProtocol + 1) + "}",
                    "not asked"},
          {R"({"ok":true,"error":"client_update_required","minimum_version":"2.0"})", "2.0"}}) {
        Answer("client_compatibility", answer);
        Search();
        EXPECT_EQ(play.Now(), State::Failed);
        EXPECT_EQ(minimum, demanded);
    }
    EXPECT_FALSE(The<VersionCheck>().DemandsUpdate("CLIENT_UPDATE_REQUIRED"));
    EXPECT_TRUE(The<VersionCheck>().DemandsUpdate("join refused: client_update_required (1.0)"));
}

TEST_F(OnlinePlays, WaitForAChallengedFriend) {
    InstallOnlinePlay();
    const auto shown = [](const char* words) {
        return std::ranges::any_of(Scenes::FindAll<Label>(),
                                   [&](Label* label) { return label->Text().find(words) != std::string::npos; });
    };
    play.Challenge("bob", "Bob");
    Pass(0.5f);
    EXPECT_TRUE(shown("Connexion au serveur…"));
    EXPECT_FALSE(shown("Défi envoyé")) << "the server hasn't answered yet";
    play.Stop();

    Answer("friend_invite", R"({"ok":true,"match_id":"F"})");
    const auto challenge = [this] {
        auto asked = play.Challenge("bob", "Bob");
        Pass(0.1f);
        Reply("join", R"("ok":true,"match":"F")");
        EXPECT_TRUE(Finish(asked));
        EXPECT_EQ(play.Now(), State::Searching);
    };
    const auto declined = [](const std::string& by) {
        const FriendInviteMessage content{.match_id = "F", .from_id = by, .from = "Bob"};
        return ToJson(LiveNotice{.notice = {.code = int(NoticeCode::ChallengeDeclined), .content = ToJson(content)}});
    };
    challenge();
    Receive(declined("eve"));
    EXPECT_EQ(play.Now(), State::Searching);
    Receive(declined("bob"));
    EXPECT_EQ(play.Now(), State::Failed);
    EXPECT_NE(play.Failure().find("Bob"), std::string::npos);

    challenge();
    ReceiveFromMatch("F", OnlineOp::End, R"({"reason":"cancelled"})");  // the challenge expired
    EXPECT_EQ(play.Now(), State::Failed);

    challenge();
    play.Stop();
    EXPECT_EQ(Sent<LiveLeave>("leave").match, "F");

    challenge();
    EXPECT_TRUE(shown("Défi envoyé"));
    Begin("F");
    EXPECT_EQ(play.Now(), State::Found);
    EXPECT_TRUE(shown("ADVERSAIRE TROUVÉ !"));
    EXPECT_FALSE(shown("Défi envoyé")) << "nobody is awaited any more";
}

/// The match already exists on the server, although nobody has joined it.
TEST_F(OnlinePlays, CancelAChallengeBeforeItsAnswer) {
    auto asked = play.Challenge("bob", "Bob");
    Pass(0.1f);
    play.Stop();
    ASSERT_EQ(transport->open.size(), 1u);
    transport->Answer(200, R"({"ok":true,"match_id":"F"})");
    EXPECT_EQ(Finish(asked).end, Outcome::Stale);
    EXPECT_EQ(Sent<LiveLeave>("leave").match, "F");
    EXPECT_EQ(Count("join"), 0);
    Search();
    EXPECT_EQ(Count("search"), 1);
}

/// The friend already waits in the match.
TEST_F(OnlinePlays, JoinAFriendAgainAfterALostConnection) {
    const auto accepted = play.Accept({.match_id = "F", .from_id = "bob"});
    Pass(0.1f);
    Reply("join", R"("ok":true,"match":"F")");
    Live().events.closed("away");
    Pass(1.5f);
    EXPECT_TRUE(play.Waiting());
    Open();
    Reply("join", R"("ok":true,"match":"F")");
    Pass(14);  // neither a start nor a cancellation: the connection is dead
    Open();
    Reply("join", R"("ok":true,"match":"F")");
    Begin("F");
    EXPECT_TRUE(play.InMatch());
}

TEST_F(OnlinePlays, LeaveASearchForAFriendsChallenge) {
    Search();
    PlaceTicket();
    auto accepted = play.Accept({.match_id = "F", .from_id = "bob"});
    Pass(0.1f);
    EXPECT_EQ(Sent<LiveStopSearch>("stop_search").ticket, "T");
    Receive(R"({"on":"found","ticket":"T","match":"M"})");
    EXPECT_EQ(Sent<LiveJoin>("join").match, "F");
    Reply("join", R"("ok":false,"error":"match_gone")");
    EXPECT_EQ(Finish(accepted), Outcome::Refusal("match_gone"));
    EXPECT_EQ(play.Now(), State::Failed);
}

TEST_F(OnlinePlays, StopTheSearchBeforeLogout) {
    Search();
    PlaceTicket();
    auto& channel = Live();
    The<BackendSession>().Logout();
    EXPECT_NE(channel.sent.back().find("stop_search"), std::string::npos);
    EXPECT_EQ(play.Now(), State::Idle);
}

/// The search lies over the home pages, so its cancellation is shown there at once, without a loading screen.
TEST_F(OnlinePlays, ShowACancelledMatchAtOnce) {
    OpenHome();
    Windows::Open("ranked");
    Search();
    PlaceTicket();
    Receive(R"({"on":"found","ticket":"T","match":"M"})");
    Reply("join", R"("ok":true,"match":"M")");
    Begin("M");
    ReceiveFromMatch("M", OnlineOp::End, R"({"reason":"cancelled"})");
    Pass(0.5f);
    ASSERT_TRUE(Windows::Top());
    EXPECT_EQ(Windows::Top()->Name(), "match-cancelled");
    EXPECT_EQ(Windows::Top()->Subject(), "ranked");
    EXPECT_TRUE(Windows::Find("ranked"));
    EXPECT_FALSE(Windows::Find("search"));
    EXPECT_FALSE(Vorlane::Match::Runtime::LoadingCurtain::IsVisible());
}

/// An accepted challenge opens its match even while the search window is still fading out.
TEST_F(OnlinePlays, EnterTheMatchWhileTheSearchWindowCloses) {
    OpenHome();
    Window* search = Windows::Open("search");  // as after a match: the window starts the search itself
    Pass(0.1f);
    EXPECT_EQ(Windows::Top(), search);
    EXPECT_EQ(Scenes::FindAll<SearchWindow>().size(), 1u);
    PlaceTicket();
    play.Stop();
    play.Search();  // the old window is still closing
    Pass(0.5f);
    EXPECT_TRUE(Windows::Find("search"));
    PlaceTicket("U");

    const auto accepted = play.Accept({.match_id = "F", .from_id = "bob"});
    Pass(0.05f);
    Live().events.received(AnswerTo("join", R"("ok":true,"match":"F")"));
    Live().events.received(
        ToJson(LiveMatchMessage{.match = "F", .op = OnlineOp::Start, .body = R"({"slot":1,"mode":"friendly"})"}));
    Pass(0.7f);
    EXPECT_EQ(play.Now(), State::Found);
    EXPECT_FALSE(Windows::Find("search"));
    EXPECT_TRUE(Vorlane::Match::Runtime::Matches::Expected());
}

/// The challenge replaces a search that was still connecting.
TEST_F(OnlinePlays, StayAtHomeWhenAChallengeFails) {
    OpenHome();
    transport->answers.erase("client_compatibility");  // no answer yet
    Windows::Open("search");                           // as after a match
    Pass(0.1f);
    EXPECT_EQ(play.Now(), State::Connecting);
    const auto accepted = play.Accept({.match_id = "F", .from_id = "bob"});
    Live().events.closed("away");
    Pass(30);
    EXPECT_EQ(play.Now(), State::Failed);
    EXPECT_FALSE(Windows::Find("search"));
    EXPECT_FALSE(Windows::Find("ranked"));
}

}  // namespace
}  // namespace Vorlane
