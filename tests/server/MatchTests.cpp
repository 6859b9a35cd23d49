// Matches through the whole server, from the search to the payout.

#include <deque>

#include "ServerFixture.h"
#include "protocol/MatchSearch.h"
#include "protocol/Ranked.h"
#include "protocol/Rewards.h"
#include "protocol/Tournaments.h"
#include "protocol/Wallet.h"
#include "server/Cups.h"
#include "server/MatchResults.h"
#include "server/RunningMatches.h"
#include "server/ScriptedOpponent.h"

using namespace Vorlane;

namespace {

// Runs matches in game time, on one thread. The server moves on when a test calls Step, directly
// or through Pass and PassUntil, so minutes of play take no real waiting. Work that the server
// puts off is kept in `later` until the next step, which lets a test check the state in between,
// drop that work or change its order.
class MatchServerTest : public ServerTest {
protected:
    ServerOptions Options() override {
        ServerOptions options = ServerTest::Options();
        options.file = storeFile;
        // Instead of running the work on a thread, it is queued here for Step.
        options.runLater = [this](std::function<void()> act) { later.push_back(std::move(act)); };
        return options;
    }
    void Pass(double seconds) {
        // `until` is fixed at the start, and time goes on in small steps: a single jump would look
        // to the server like a pause of its own, not like time that was played.
        for (const double until = now + seconds; now < until;) Step();
    }
    // Steps until the condition holds or the time is up. It is checked before the first step, so
    // nothing passes if it holds already, and once more at the end for the result. It may
    // therefore run many times, and some callers use that to send a message at each step.
    template <class Test>
    bool PassUntil(Test done, double seconds = 400) {
        for (const double until = now + seconds; now < until && !done();) Step();
        return done();
    }
    void Step() {
        // Twenty steps make a second.
        now += 0.05;
        server->Tick();
        while (!later.empty()) {
            // Taken off the queue before it runs, because it may put more work there. The loop
            // also does that work in the same step.
            const auto act = std::move(later.front());
            later.pop_front();
            act();
        }
    }

    /// A phone's live channel, with all messages that it received.
    struct LiveChannel {
        int number = 0;
        std::vector<std::string> received;

        bool HasReceived(const std::string& part) const {
            return std::ranges::any_of(received, [&](auto& text) { return text.find(part) != text.npos; });
        }
        bool HasReceived(OnlineOp op) const { return HasReceived("\"op\":" + std::to_string(int(op))); }
        bool HasReceived(NoticeCode code) const { return HasReceived("\"code\":" + std::to_string(int(code))); }
        // Returns the first end message. The body of a match message is itself JSON text, so it
        // takes two conversions.
        std::optional<OnlineEndMessage> End() const {
            for (const std::string& text : received)
                if (const auto message = FromJson<LiveMatchMessage>(text); message && message->op == OnlineOp::End)
                    return FromJson<OnlineEndMessage>(message->body);
            return {};
        }
    };
    std::shared_ptr<LiveChannel> OpenLive(const Phone& phone) {
        auto live = std::make_shared<LiveChannel>();
        // The callback shares ownership of the record, so the server can go on writing to it even
        // if the test keeps no handle, as in Join(*OpenLive(phone), match). `address` is where the
        // phone seems to call from.
        live->number = *server->OpenLive(
            phone.access, {[live](std::string text) { live->received.push_back(text); }, [](std::string) {}, address});
        return live;
    }
    /// A scripted player takes over for this phone.
    void Play(const Phone& phone, const std::string& match, const std::string& script) {
        Hook("play", ScriptedOpponent::Call{phone.id, match, script});
    }
    template <class Record>
    void Hook(const char* name, const Record& record) {
        EXPECT_EQ(server->Hooks()->Call(name, ToJson(record)).status, 200);
    }
    std::string AskForBot(Phone& phone) {
        const auto reply = phone.Ask<MatchReply>("ranked_bot", FallbackRequest{{"1.0.0", MatchProtocol}});
        EXPECT_TRUE(reply.ok) << reply.error;
        return reply.match_id;
    }
    template <class Request>
    void Send(const LiveChannel& live, const char* action, Request request) {
        // The request is a copy, so the caller's stays as it was. All get the id 1, which is why
        // tests look for answers with "re":1.
        request.action = action;
        request.id = 1;
        server->ReceiveLive(live.number, ToJson(request));
    }
    // With `fresh`, the phone has lost the state of the match and wants its start sent again. With
    // `abandons`, the player has agreed to take it away from another phone.
    void Join(const LiveChannel& live, const std::string& match, bool fresh = false, bool abandons = false) {
        const JoinAbout about{.client_version = "1.0.0", .match_protocol = std::to_string(MatchProtocol)};
        Send(live, "join", LiveJoin{.match = match, .about = about, .fresh = fresh, .abandons = abandons});
    }
    void Leave(const LiveChannel& live, const std::string& match) { Send(live, "leave", LiveLeave{.match = match}); }
    void Search(const LiveChannel& live, bool abandons = false) {
        const TicketLabels labels{.client_version = "1.0.0", .match_protocol = std::to_string(MatchProtocol)};
        const SearchTicket ticket{.query = "+properties.mode:ranked", .strings = labels};
        Send(live, "search", LiveSearch{.ticket = ticket, .abandons = abandons});
    }
    /// Both search. Returns the match that the first one finds, or nothing.
    std::string FindMatch(LiveChannel& one, LiveChannel& other) {
        // The result is read from the last message, so an older find must not be lying there.
        one.received.clear();
        Search(one);
        Search(other);
        // Two seconds are enough to pair them. If the last message is then something else, such as
        // the answer to the search, no match was found.
        Pass(2);
        const auto found = FromJson<LiveFound>(one.received.back());
        return found ? found->match : "";
    }
    void Befriend(Phone& one, Phone& other) {
        one.Ask<Nothing>("friend_add", FriendCall{.ids = {other.id}});
        other.Ask<Nothing>("friend_add", FriendCall{.ids = {one.id}});
    }
    static int64_t ChallengeNotices(Phone& phone) {
        const auto notices = phone.Ask<NoticeList>("notices_list").notices;
        return std::ranges::count(notices, int(NoticeCode::Challenge), &Notice::code);
    }
    /// Every account has played so many matches to the end.
    void SetPlayed(int matches) {
        // Changes the accounts that exist now. Phones made afterwards start as new players again.
        server->Do([&](Work& work) { work.store.Run("UPDATE accounts SET played = ?", matches); });
    }
    // Opens a match for the two directly, without a search, and lets the loser's script give it
    // up. `setup` chooses the mode; the players and the number of pions are filled in here.
    OnlineEndMessage WinByForfeit(Phone& winner, const Phone& loser, MatchSetup setup = {}) {
        setup.config.pions = 5;
        setup.expected = {winner.id, loser.id};
        const std::string match = server->Matches().Open(std::move(setup));
        const auto live = OpenLive(winner);
        Join(*live, match);
        Play(loser, match, "forfeit");
        EXPECT_TRUE(PassUntil([&] {
            // Sent at every step until the end arrives, as the match may not be ready for it the
            // first time.
            Send(*live, "send", LiveSend{.match = match, .op = OnlineOp::Ready});
            return live->End().has_value();
        }));
        // The default only keeps the test going after the failed check above.
        return live->End().value_or(OnlineEndMessage());
    }
    // Compares for equality, so a match counted twice would not pass for one.
    bool Over(Phone& phone, int games) { return phone.Ask<RankedProfile>("ranked_profile").games == games; }

    std::filesystem::path storeFile;
    std::deque<std::function<void()>> later;
};

}  // namespace

TEST_F(MatchServerTest, PaysForAMatchOnce) {
    Phone phone = NewPhone();
    const auto before = phone.Ask<WalletState>("wallet_read");
    Play(phone, AskForBot(phone), "goal");
    ASSERT_TRUE(PassUntil([&] { return Over(phone, 1); }));
    const auto after = phone.Ask<WalletState>("wallet_read");
    const auto profile = phone.Ask<RankedProfile>("ranked_profile");
    EXPECT_EQ(profile.wins, 1);
    EXPECT_GT(profile.rating, 1000);
    // One win gives 16 points at most, so a result booked twice could go over this line.
    EXPECT_LE(profile.rating, 1016);
    EXPECT_EQ(profile.rank, 1);
    EXPECT_GT(after.pieces, before.pieces + 100);
    // What was gained is also what counts towards the daily limit, since the account had earned
    // nothing before.
    EXPECT_EQ(after.pieces - before.pieces, after.pieces_today);
    EXPECT_EQ(after.billets, before.billets + 5);
    const auto cards = phone.Ask<CollectionReply>("collection_read");
    for (const CardXp& card : *cards.xp) EXPECT_GE(card.xp, 100);
    // Goes on after the match is over, to show that its result isn't paid again.
    Pass(10);
    EXPECT_EQ(phone.Ask<WalletState>("wallet_read").pieces, after.pieces);
    const auto board = phone.Ask<BoardReply>("board_list", BoardCall{.board = GlobalBoard});
    ASSERT_EQ(board.records.size(), 1u);
    EXPECT_EQ(board.records[0].score, "3");
}

/// Match clocks must not depend on the system time: a jump would cancel or freeze the match.
TEST_F(MatchServerTest, IgnoresChangesOfTheSystemClock) {
    Phone phone = NewPhone();
    Play(phone, AskForBot(phone), "shoot");
    for (const char* leap : {R"({"advance":120})", R"({"advance":-1200})"}) {
        Pass(15);
        // Jumps two minutes ahead, and later twenty minutes back, each time after 15 seconds of
        // play.
        server->Hooks()->Call("clock", leap);
    }
    EXPECT_TRUE(PassUntil([&] { return Over(phone, 1); }, 400));
}

TEST_F(MatchServerTest, PairsUpTwoSearches) {
    // Names neither an account nor a match: this scripted player searches for itself and is the
    // second search.
    Hook("play", ScriptedOpponent::Call{.script = "goal"});
    Phone phone = NewPhone();
    const auto live = OpenLive(phone);
    // Written out as text, to check the format a phone sends. It claims a rating of 5000, far
    // outside the 850 to 1150 that it asks for.
    server->ReceiveLive(live->number,
                        R"({"do":"search","id":1,"ticket":{"query":"+properties.mode:ranked +properties.rating:>=850 )"
                        R"(+properties.rating:<=1150","strings":{"mode":"ranked","client_version":"1.0.0",)"
                        R"("match_protocol":")" +
                            std::to_string(MatchProtocol) + R"("},"numbers":{"rating":5000}}})");
    ASSERT_TRUE(PassUntil([&] { return live->HasReceived(R"("on":"found")"); }, 2));
    const std::string match = FromJson<LiveFound>(live->received.back())->match;
    Play(phone, match, "shoot");
    ASSERT_TRUE(PassUntil([&] { return Over(phone, 1); }));
    const auto profile = phone.Ask<RankedProfile>("ranked_profile");
    // Two players with 1000 each play for 16 points. The 5000 from the ticket plays no part.
    EXPECT_EQ(profile.rating, 1000 - 16);
    EXPECT_EQ(profile.losses, 1);
}

/// Cups are played against the computer only; two players could otherwise hand each other the prizes.
TEST_F(MatchServerTest, RefusesSearchesForACup) {
    Phone phone = NewPhone();
    phone.Ask<TournamentReply>("tournament_join", TournamentCall{Cups::Id});
    const auto live = OpenLive(phone);
    const auto search = [&](const std::string& mode) {
        const TicketLabels labels{.mode = mode,
                                  .client_version = "1.0.0",
                                  .match_protocol = std::to_string(MatchProtocol),
                                  .tournament = Cups::Id};
        const std::string query = "+properties.mode:" + mode + " +properties.tournament:" + Cups::Id;
        Send(*live, "search", LiveSearch{.ticket = {.query = query, .strings = labels}});
        // The search is handled in a step, so there is no answer before it.
        Step();
        return FromJson<LiveAnswer>(live->received.back())->error;
    };
    EXPECT_EQ(search("tournament"), "closed");
    // The mode says ranked but the labels name a cup. Such a contradiction is refused as malformed
    // rather than as closed.
    EXPECT_EQ(search("ranked"), "bad_request");
    // The way through a ranked match against the computer is closed as well. Cup matches start
    // with cpu_tournament_play, as further below.
    EXPECT_EQ(phone.Ask<MatchReply>("ranked_bot", FallbackRequest{{"1.0.0", MatchProtocol}, 0, 0, Cups::Id}).error,
              "closed");
}

/// Only three matches a day between the same two players count, so that losing on purpose pays little.
TEST_F(MatchServerTest, CountsThreeMatchesADayBetweenTheSameTwoPlayers) {
    Phone winner = NewPhone(), loser = NewPhone();
    const auto win = [&] {
        // Makes the loser look experienced. Otherwise the separate rule for new players who leave
        // at once might decide, and not the one tested here.
        SetPlayed(5);
        return WinByForfeit(winner, loser);
    };
    const auto xp = [&] { return ToJson(*winner.Ask<CollectionReply>("collection_read").xp); };
    for (int match = 0; match < 3; ++match) {
        const OnlineEndMessage end = win();
        EXPECT_FALSE(end.friendly);
        EXPECT_GT(end.ratings->front().after, 0);
    }
    const auto rating = winner.Ask<RankedProfile>("ranked_profile").rating;
    const std::string learnt = xp();
    const int pieces = winner.Ask<WalletState>("wallet_read").pieces;
    // Three wins at 16 points or a little less each, for example 1046.
    EXPECT_GT(rating, 1030);
    const auto live = OpenLive(winner), other = OpenLive(loser);
    Search(*live);
    Search(*other);
    Pass(3);
    // The search doesn't pair them a fourth time, though nobody else is waiting.
    EXPECT_FALSE(live->HasReceived(R"("on":"found")")) << "they would play for nothing";
    // Opened directly, past the search, a fourth match can still be played. It then counts as
    // friendly and changes neither rating, experience nor money.
    const OnlineEndMessage end = win();
    EXPECT_TRUE(end.friendly);
    EXPECT_FALSE(end.progress);
    for (const OnlineRatingChange& change : *end.ratings) EXPECT_EQ(change.before, change.after);
    EXPECT_EQ(winner.Ask<RankedProfile>("ranked_profile").rating, rating);
    EXPECT_EQ(xp(), learnt);
    EXPECT_EQ(winner.Ask<WalletState>("wallet_read").pieces, pieces);

    // The next day, the count for this pair starts again.
    now += GameDay::Seconds;
    SignIn(winner);
    SignIn(loser);
    EXPECT_FALSE(win().friendly);
}

/// Many new players leave in the first turns; but throwaway accounts could do so all day. Against players who usually
/// play to the end, all wins count.
TEST_F(MatchServerTest, CountsFewWinsAgainstNewPlayersWhoLeaveAtOnce) {
    Phone winner = NewPhone();
    // The second tournament in the list is a league; the first is the cup that other tests join.
    const auto league = [](Phone& phone) { return phone.Ask<TournamentList>("tournaments_list").tournaments.at(1); };
    const std::string id = league(winner).id;
    winner.Ask<TournamentReply>("tournament_join", TournamentCall{id});
    const MatchSetup ranked, ofLeague{.mode = "tournament", .tournament = OnlineTournamentInfo{.id = id}};
    const auto counts = [&](Phone& loser, const MatchSetup& setup) {
        const OnlineEndMessage end = WinByForfeit(winner, loser, setup);
        // The cards gain experience exactly when the win counts, so both signs must agree.
        EXPECT_EQ(end.progress->cards.has_value(), !end.friendly);
        return !end.friendly;
    };
    for (int day = 0; day < 2; ++day) {
        for (int match = 0; match < 5; ++match) {
            Phone loser = NewPhone();
            // A new account loses each time, so the limit of three is on the winner's side and not
            // tied to a pair of players.
            EXPECT_EQ(counts(loser, ranked), match < 3);
            // The loser is charged with the defeat even when the winner gets nothing for it.
            EXPECT_EQ(loser.Ask<RankedProfile>("ranked_profile").losses, 1) << "giving up is never free";
        }
        Phone newcomer = NewPhone(), regular = NewPhone();
        for (Phone* phone : {&newcomer, &regular}) phone->Ask<TournamentReply>("tournament_join", TournamentCall{id});
        // Gives the newcomer five wins without any play. They must not make it count as a player
        // who usually finishes.
        for (int match = 0; match < 5; ++match) WinByForfeit(newcomer, regular, {.mode = "friendly"});
        EXPECT_FALSE(counts(newcomer, ofLeague)) << "it has finished no match";
        for (const MatchSetup& setup : {ranked, ofLeague}) {
            // Needed before each match: giving up spoils the loser's record at once, as the check
            // after this loop shows.
            SetPlayed(5);
            EXPECT_TRUE(counts(regular, setup));
        }
        EXPECT_FALSE(counts(regular, ranked)) << "it has just given up another match";
        // One league match a day is counted, the one against the regular player. The newcomer's
        // was friendly and is left out.
        EXPECT_EQ(league(winner).matches, day + 1);
        now += GameDay::Seconds;
        SignIn(winner);
    }

    const int wins = winner.Ask<RankedProfile>("ranked_profile").wins;
    for (int goals = 1; goals <= 5; ++goals) {
        Phone loser = NewPhone();
        const std::string match = server->Matches().Open({.config = {.pions = 5}, .expected = {winner.id, loser.id}});
        Play(winner, match, "goal");
        // The loser plays first and gives up later, when the winner is ahead. All five wins count
        // then, beyond the three allowed for immediate ends.
        Play(loser, match, "shoot forfeit");
        EXPECT_TRUE(PassUntil([&] { return Over(loser, 1); }, 60));
        EXPECT_EQ(winner.Ask<RankedProfile>("ranked_profile").wins, wins + goals) << "who leads has won";
    }
}

/// Otherwise one account could spoil everybody's matches: it would be the next opponent of each player it let down.
TEST_F(MatchServerTest, GivesPlayersWhoKeepQuittingTheComputer) {
    // One patient opponent for all rounds. It must stay free of blame, or the searches would fail
    // on its account.
    const auto other = OpenLive(NewPhone());
    // Six ways to spoil a match. A new player tries each one three times, then should get no human
    // opponent.
    for (const std::string way : {"leaves", "fails", "doesn't load", "is left", "doesn't join", "doesn't shoot"}) {
        const auto live = OpenLive(NewPhone());
        for (int i = 0; i < 3; ++i) {
            const std::string match = FindMatch(*live, *other);
            ASSERT_NE(match, "") << way;
            Join(*other, match);
            // Searching again returns the match that is still waiting to be joined. A new one
            // would leave this opponent alone and let down the next.
            if (way == "doesn't join") EXPECT_EQ(FindMatch(*live, *live), match) << "it must not spoil another";
            if (way != "doesn't join") Join(*live, match);
            Pass(1);
            const auto sendOp = [&](const LiveChannel& phone, OnlineOp op) {
                Send(phone, "send", LiveSend{.match = match, .op = op});
            };
            sendOp(*other, OnlineOp::Ready);
            if (way == "leaves") Leave(*live, match);
            if (way == "fails") sendOp(*live, OnlineOp::LoadingFailed);
            // Skips the waiting below, because a failed loading must count without any delay.
            if (way == "fails") continue;  // it searches again at once
            if (way == "doesn't shoot") {
                sendOp(*live, OnlineOp::Ready);
                for (int second = 0; second < 80; second += 5) {
                    // Both phones stay in contact for 80 seconds, so it is the missing shots that
                    // count and not silence.
                    for (const auto& phone : {live, other}) sendOp(*phone, OnlineOp::Ping);
                    Pass(5);
                }
                Leave(*other, match);
                Pass(1);
                // These matches have really begun, unlike the others. Left in the store, they
                // would use up the three a day for this pair, and the search would fail for the
                // wrong reason.
                server->Do([](Work& work) { work.store.Run("DELETE FROM matches"); });  // only three a day count
            }
            // Long enough for the server to stop waiting for a player who hasn't joined or loaded.
            // For "is left", the opponent goes just after that.
            Pass(12);
            if (way == "is left") Leave(*other, match);
            Pass(30);
            Leave(*other, match);
        }
        // Nothing is found although the opponent is searching, too.
        EXPECT_EQ(FindMatch(*live, *other), "") << way;
        // After an hour without trouble the player is paired with people again.
        now += 60 * 60;
        EXPECT_NE(FindMatch(*live, *other), "") << way;
        // Nobody joins the match just found. It has to be gone before the patient opponent can
        // search in the next round.
        Pass(61);  // until the match is cancelled
    }
}

/// With many accounts, somebody could go on. But thousands of strangers may share a mobile network's address.
TEST_F(MatchServerTest, GivesNewPlayersTheComputerAtAddressesThatSpoilNearlyAllMatches) {
    const auto newPhone = [&](const std::string& from) {
        // Sets the address right before the phone and its channel are made, so both belong to it.
        address = from;
        return OpenLive(NewPhone());
    };
    int strangers = 0;
    // A new address for each, so that the strangers can't be judged together. The test needs 153,
    // which still fits into the last number.
    const auto stranger = [&] { return newPhone("10.0.1." + std::to_string(++strangers)); };
    const char *mobile = "10.0.0.2", *home = "10.0.0.3";
    // Thirty matches are open at once and nobody has joined yet. Unfinished matches must not be
    // held against the address.
    for (int i = 0; i < 30; ++i)
        EXPECT_NE(FindMatch(*newPhone(mobile), *stranger()), "") << "all begin to play at once";
    for (int i = 0; i < 100; ++i) {
        const auto newcomer = newPhone(mobile), other = stranger();
        const std::string match = FindMatch(*newcomer, *other);
        ASSERT_NE(match, "") << "an ordinary evening";
        for (const auto& live : {newcomer, other}) Join(*live, match);
        Pass(1);
        // Of ten matches, the phone from the mobile network leaves the first four and the stranger
        // the other six. An address that spoils 40 of 100 must still be served.
        Leave(i % 10 < 4 ? *newcomer : *other, match);
    }

    const auto spoilsFromHome = [&] {
        const auto victim = stranger();
        // The phone from home finds a match and never joins it.
        const std::string match = FindMatch(*newPhone(home), *victim);
        Join(*victim, match);
        // The server waits about eight seconds for a missing player; after nine the match counts
        // as spoiled.
        Pass(9);
        Leave(*victim, match);
        return match != "";
    };
    for (int i = 0; i < 20; ++i) EXPECT_TRUE(spoilsFromHome());
    // Twenty spoiled matches in a row were allowed. From then on, a new account at this address
    // finds nobody.
    EXPECT_FALSE(spoilsFromHome());
    const auto regular = newPhone(home);
    // Applies to all accounts, and is taken back below so that the last check is about a new
    // player again.
    SetPlayed(5);
    EXPECT_NE(FindMatch(*regular, *stranger()), "") << "only new players";
    SetPlayed(0);
    now += 60 * 60;
    EXPECT_TRUE(spoilsFromHome()) << "nobody is judged for ever";
}

/// Against the computer, the phone alone reports the goals.
TEST_F(MatchServerTest, PaysForTenGoalsAMatch) {
    Phone phone = NewPhone();
    const std::vector<std::string> squad = *phone.Ask<CollectionReply>("collection_read").squad;
    // Saves a made-up result directly. 180 goals are far more than the limit, and the computer's
    // account is empty.
    MatchRecord match{
        .id = Id(), .accounts = {phone.id, ""}, .verdict = {.reason = "time", .scores = {180, 0}, .winner = 0}};
    match.terms.seats[1].player.bot = true;
    match.verdict.sides[0] = {.goals = 180, .cards = squad, .goalsOf = {{squad[0], 100}, {squad[1], 80}}};
    OnlineProgress progress;
    server->Do([&](Work& work) { progress = *MatchResults::Save(work, match)[0].progress; });
    EXPECT_EQ(progress.pieces->gained, 200);
    int learnt = 0;
    for (const OnlineCardProgress& card : *progress.cards) learnt += card.after - card.before;
    // Each of the five cards gets 100 for the match, and ten goals give 100 each: 1500 in total.
    // Without the limit, 180 goals would make it 18500.
    EXPECT_EQ(learnt, 5 * 100 + 10 * 100);
}

/// The second player never joins, so the computer replaces them.
TEST_F(MatchServerTest, ReplacesAMissingOpponentByTheComputer) {
    Phone first = NewPhone(), second = NewPhone();
    const std::string match = server->Matches().Open({.config = {.pions = 5}, .expected = {first.id, second.id}});
    const auto live = OpenLive(first);
    Join(*live, match);
    // The computer steps in between the seventh and the ninth second. Until then the player waits
    // without a start.
    Pass(7);
    EXPECT_TRUE(live->HasReceived(R"({"re":1,"ok":true)"));
    EXPECT_FALSE(live->HasReceived(OnlineOp::Start));
    Pass(2);
    EXPECT_TRUE(live->HasReceived(OnlineOp::Start));
    // The quotes are escaped because the body is JSON text inside the message.
    EXPECT_TRUE(live->HasReceived(R"(\"bot\":true)"));
}

TEST_F(MatchServerTest, RefusesUninvitedAndOutdatedPhones) {
    Phone first = NewPhone(), stranger = NewPhone();
    const std::string match = AskForBot(first);
    const auto live = OpenLive(stranger);
    const auto join = [&](const std::string& id, const std::string& version) {
        const JoinAbout about{.client_version = version, .match_protocol = std::to_string(MatchProtocol)};
        Send(*live, "join", LiveJoin{.match = id, .about = about});
        Step();
        return FromJson<LiveAnswer>(live->received.back())->error;
    };
    EXPECT_EQ(join(match, "1.0.0"), "not_invited");
    EXPECT_EQ(join("nowhere", "1.0.0"), "match_gone");
    // The stranger's own match this time, so the old version is the one thing left to refuse.
    EXPECT_EQ(join(AskForBot(stranger), "0.1"), "client_update_required");
}

TEST_F(MatchServerTest, LetsFriendsChallengeEachOther) {
    Phone host = NewPhone(), guest = NewPhone();
    const auto invite = [&] {
        return host.Ask<MatchReply>("friend_invite", InviteRequest{{"1.0.0", MatchProtocol}, guest.id});
    };
    EXPECT_EQ(invite().error, "not_friends");
    Befriend(host, guest);
    EXPECT_EQ(invite().error, "offline");

    Play(guest, "", "decline");
    const MatchReply declined = invite();
    // No step has passed since the first invitation, so the scripted guest hasn't declined yet.
    EXPECT_EQ(invite().match_id, declined.match_id) << "the open challenge is returned";
    const auto live = OpenLive(host);
    Join(*live, declined.match_id);
    ASSERT_TRUE(PassUntil([&] { return live->HasReceived(NoticeCode::ChallengeDeclined); }, 1));
    // The host first gets the notice and can show who declined. The match ends a moment later,
    // within the next four seconds.
    EXPECT_FALSE(live->End());
    ASSERT_TRUE(PassUntil([&] { return live->End().has_value(); }, 4));

    Play(guest, "", "shoot");
    Play(host, invite().match_id, "goal");
    ASSERT_TRUE(PassUntil([&] { return server->Matches().IsPlaying(guest.id); }, 3));
    ASSERT_TRUE(PassUntil([&] { return !server->Matches().IsPlaying(guest.id); }));
    // Leaves time for a result to be saved, so that the zeros below mean "not counted" and not
    // "not yet counted".
    Pass(1);
    EXPECT_EQ(host.Ask<RankedProfile>("ranked_profile").games, 0);
    EXPECT_EQ(host.Ask<WalletState>("wallet_read").pieces_today, 0) << "friendly matches pay nothing";
    EXPECT_EQ(ChallengeNotices(guest), 0);
}

TEST_F(MatchServerTest, JoinsTwoChallengesOfTheSameFriends) {
    Phone one = NewPhone(), other = NewPhone();
    Befriend(one, other);
    const auto live = OpenLive(one), others = OpenLive(other);
    const auto ask = [](Phone& from, const Phone& to) {
        return from.Ask<MatchReply>("friend_invite", InviteRequest{{"1.0.0", MatchProtocol}, to.id}).match_id;
    };
    const std::string first = ask(one, other);
    // The friend who challenges back gets the waiting match. Otherwise each would sit alone in a
    // match of their own.
    EXPECT_EQ(ask(other, one), first);
    other.Ask<MatchReply>("friend_decline", InviteRequest{{"1.0.0", MatchProtocol}, one.id});
    EXPECT_NE(ask(other, one), first) << "a declined challenge is over";
}

TEST_F(MatchServerTest, CancelsAnUnansweredChallenge) {
    Phone host = NewPhone(), guest = NewPhone();
    Befriend(host, guest);
    const auto away = OpenLive(guest), live = OpenLive(host);
    const auto reply = host.Ask<MatchReply>("friend_invite", InviteRequest{{"1.0.0", MatchProtocol}, guest.id});
    // The guest is connected, so the notice is there without a step.
    EXPECT_TRUE(away->HasReceived(NoticeCode::Challenge));
    Join(*live, reply.match_id);
    // A challenge is open for about 80 seconds: still waiting after 79, cancelled by 81.
    Pass(79);
    EXPECT_FALSE(live->End());
    Pass(2);
    ASSERT_TRUE(live->End());
    EXPECT_EQ(live->End()->reason, "cancelled");
}

TEST_F(MatchServerTest, EndsAChallengeWhoseGuestCantComeAnyMore) {
    Phone host = NewPhone(), guest = NewPhone(), third = NewPhone();
    Befriend(host, guest);
    Befriend(guest, third);
    const auto live = OpenLive(host), guests = OpenLive(guest), thirds = OpenLive(third);
    const auto challenge = [&](Phone& from, const Phone& to) {
        return from.Ask<MatchReply>("friend_invite", InviteRequest{{"1.0.0", MatchProtocol}, to.id}).match_id;
    };
    const auto waits = [&] {
        // Clears older messages, as End would otherwise find the end of the previous challenge.
        live->received.clear();
        Join(*live, challenge(host, guest));
        Pass(1);
    };
    const auto ends = [&] { return PassUntil([&] { return live->End().has_value(); }, 4); };
    waits();
    const std::string others = challenge(guest, third);
    Join(*guests, others);
    EXPECT_FALSE(ends()) << "the guest may still leave this challenge for the other one";
    Leave(*guests, others);
    // A match against the computer starts once the guest has joined, so unlike an open challenge
    // it really keeps the guest away.
    const std::string match = AskForBot(guest);
    Join(*guests, match);
    EXPECT_TRUE(ends());
    EXPECT_EQ(ChallengeNotices(guest), 0) << "it can't be accepted any more";

    Leave(*guests, match);
    // The result of the match just left has to be saved first. Until then the account can't be
    // deleted further down.
    ASSERT_TRUE(PassUntil([&] { return !server->Matches().HasPendingResult(guest.id); }));
    waits();
    EXPECT_FALSE(ends());
    EXPECT_TRUE(guest.Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, guest.id}).deleted);
    EXPECT_TRUE(ends());
}

/// Repeated invitations must not pile up.
TEST_F(MatchServerTest, KeepsOneChallengeNoticeAtMost) {
    Phone host = NewPhone(), guest = NewPhone();
    Befriend(host, guest);
    const auto away = OpenLive(guest), live = OpenLive(host);
    const auto invite = [&] {
        const auto reply = host.Ask<MatchReply>("friend_invite", InviteRequest{{"1.0.0", MatchProtocol}, guest.id});
        Join(*live, reply.match_id);
        Step();
        return reply.match_id;
    };
    for (int time = 0; time < 5; ++time) {
        const std::string match = invite();
        EXPECT_EQ(ChallengeNotices(guest), 1);
        Leave(*live, match);
        // The first four rounds invite again without a pause. The last one gives the server a
        // moment to withdraw the notice of the challenge that the host has left.
        if (time < 4) continue;  // invite again at once
        Pass(0.2);
        EXPECT_EQ(ChallengeNotices(guest), 0);
    }
    for (int time = 0; time < 2; ++time) {
        invite();
        // Longer than a challenge stays open. After two of them the guest still has one notice,
        // not two.
        Pass(90);
        EXPECT_EQ(ChallengeNotices(guest), 1) << "an expired challenge is shown as missed";
    }
}

/// Requests that need the database may be handled in another order than they were sent.
TEST_F(MatchServerTest, KeepsAMatchThatWasJoinedDuringASearch) {
    Phone phone = NewPhone();
    const std::string match = AskForBot(phone);
    const auto live = OpenLive(phone);
    Search(*live);
    Join(*live, match);
    // Both messages wait in the queue, and now the join is handled before the search. The late
    // search must be refused and must not end the match.
    std::ranges::reverse(later);
    Pass(1);
    EXPECT_TRUE(server->Matches().IsPlaying(phone.id));
    EXPECT_TRUE(live->HasReceived(R"("error":"match_active")"));
}

/// After a crash, asking for the next cup match returns the one that is still running.
TEST_F(MatchServerTest, ReturnsTheRunningMatchOfACup) {
    Phone phone = NewPhone();
    phone.Ask<TournamentReply>("tournament_join", TournamentCall{Cups::Id});
    const auto play = [&] {
        return phone.Ask<MatchReply>("cpu_tournament_play", CpuCupRequest{{"1.0.0", MatchProtocol}, Cups::Id}).match_id;
    };
    const std::string match = play();
    // Keeps no handle on this channel, as if the game had crashed.
    Join(*OpenLive(phone), match);
    ASSERT_TRUE(PassUntil([&] { return server->Matches().IsPlaying(phone.id); }, 3));
    EXPECT_EQ(play(), match);
    const auto live = OpenLive(phone);
    Join(*live, match, true);
    // There was no step since the join, so the start is sent at once. `fresh` asks for it, because
    // the new process knows nothing of the match.
    EXPECT_TRUE(live->HasReceived(OnlineOp::Start));
}

/// Matches in memory are lost on a restart: nothing is paid, and players can start a new one at once.
TEST_F(MatchServerTest, CancelsRunningMatchesOnARestart) {
    storeFile = folder / "server.db";
    // Starts on a file in the test's folder, so that the account outlives the second restart.
    Restart();
    Phone phone = NewPhone();
    const std::string match = AskForBot(phone);
    Play(phone, match, "goal");
    ASSERT_TRUE(PassUntil([&] { return server->Matches().IsPlaying(phone.id); }, 3));
    EXPECT_EQ(phone.Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, phone.id}).error,
              "match_active");
    Pass(60);
    // The waiting work belongs to the server that is about to go and must not run afterwards.
    later.clear();
    Restart();
    EXPECT_EQ(phone.Ask<WalletState>("wallet_read").pieces_today, 0);
    const auto live = OpenLive(phone);
    Join(*live, match);
    Pass(0.1);
    // The account is still there, but its match isn't. The phone is told so and can ask for a new
    // one.
    EXPECT_TRUE(live->HasReceived("match_gone"));
    Play(phone, AskForBot(phone), "goal");
    EXPECT_TRUE(PassUntil([&] { return Over(phone, 1); }));
}

/// A player may give up and delete the account at once; the winner is still paid.
TEST_F(MatchServerTest, PaysTheWinnerEvenIfTheLosersAccountIsDeleted) {
    for (const bool bySupport : {false, true}) {
        Phone winner = NewPhone(), loser = NewPhone();
        const std::string match = server->Matches().Open({.config = {.pions = 5}, .expected = {winner.id, loser.id}});
        Play(winner, match, "shoot");
        Play(loser, match, "shoot");
        // Long enough for a real match, so the win isn't treated like one against a player who
        // leaves at once.
        Pass(70);
        server->Matches().Quit(loser.id);
        const auto remove = [&] {
            return loser.Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, loser.id}).error;
        };
        // No step has passed since the player quit, so the result isn't saved. The account is
        // needed until then.
        EXPECT_EQ(remove(), "match_active");
        // Support can delete the account without waiting. The match must then be settled without
        // the loser's account.
        if (bySupport) server->Hooks()->Call("delete", R"({"user":")" + loser.id + R"("})");
        ASSERT_TRUE(PassUntil([&] { return Over(winner, 1); }, 3));
        EXPECT_EQ(winner.Ask<RankedProfile>("ranked_profile").wins, 1);
        EXPECT_GE(winner.Ask<WalletState>("wallet_read").pieces_today, 100);
        // Once the result is saved, the player's own request succeeds.
        if (!bySupport) EXPECT_EQ(remove(), "");
    }
}

/// A player who starts another match forfeits the older one.
TEST_F(MatchServerTest, ForfeitsTheOlderMatchOfAPlayer) {
    Phone first = NewPhone(), second = NewPhone();
    const std::string match = server->Matches().Open({.config = {.pions = 5}, .expected = {first.id, second.id}});
    Play(first, match, "shoot");
    Play(second, match, "shoot");
    Pass(70);
    // Joining this match gives up the one above, and the opponent gets the win within three
    // seconds instead of waiting for a silent player.
    Play(first, AskForBot(first), "shoot");
    ASSERT_TRUE(PassUntil([&] { return Over(second, 1); }, 3));
    EXPECT_EQ(second.Ask<RankedProfile>("ranked_profile").wins, 1);
}

/// All joins are sent before the first is answered.
TEST_F(MatchServerTest, LetsAnAccountPlayOneMatchOnly) {
    Phone cheat = NewPhone();
    const auto live = OpenLive(cheat);
    std::vector<std::string> matches;
    for (int i = 0; i < 5; ++i) {
        Phone accomplice = NewPhone();
        matches.push_back(server->Matches().Open({.config = {.pions = 5}, .expected = {cheat.id, accomplice.id}}));
        // The other players join beforehand, so each match lacks only this account.
        Play(accomplice, matches.back(), "shoot");
    }
    Pass(1);
    // No step in between, so none of the joins can see the outcome of another when it is sent.
    for (const std::string& match : matches) Join(*live, match);
    Pass(1);
    const auto held = std::ranges::count_if(
        matches, [&](const std::string& match) { return server->Matches().Find(match)->IsPlaying(cheat.id); });
    EXPECT_EQ(held, 1);
    // The last join wins, as with any player who starts another match.
    EXPECT_TRUE(server->Matches().Find(matches.back())->IsPlaying(cheat.id));
}

/// The players' phones can't be heard while the server stands still.
TEST_F(MatchServerTest, TakesItsOwnPauseForNobodysSilence) {
    Phone phone = NewPhone();
    const std::string match = AskForBot(phone);
    Play(phone, match, "idle");
    Pass(15);
    // Time moves without a call to Tick, as if the whole process had been asleep. Had the server
    // counted this minute as the phone's silence, the match would be over.
    now += 60;
    Pass(1);
    EXPECT_TRUE(server->Matches().IsPlaying(phone.id));
}

TEST_F(MatchServerTest, CountsALeaguesLastMatches) {
    Phone first = NewPhone(), second = NewPhone();
    const Tournament league = first.Ask<TournamentList>("tournaments_list").tournaments.at(1);
    for (Phone* phone : {&first, &second}) phone->Ask<TournamentReply>("tournament_join", TournamentCall{league.id});
    const std::string match = server->Matches().Open({.mode = "tournament",
                                                      .config = {.pions = 5},
                                                      .tournament = OnlineTournamentInfo{.id = league.id},
                                                      .expected = {first.id, second.id}});
    // The match was opened before this jump, and it will still be running when the league ends 20
    // seconds from now.
    now = double(league.end) - 20;
    SignIn(first), SignIn(second);
    Play(first, match, "goal");
    Play(second, match, "shoot");
    const auto prize = [&] {
        SignIn(first);
        const auto notices = first.Ask<NoticeList>("notices_list").notices;
        return notices.empty() ? "" : notices[0].content;
    };
    // 20 seconds past the end of the league. The prizes must wait, because this match can still
    // change the table.
    Pass(40);
    ASSERT_TRUE(server->Matches().IsPlaying(first.id));
    EXPECT_EQ(prize(), "");
    ASSERT_TRUE(PassUntil([&] { return !server->Matches().IsPlaying(first.id); }));
    Pass(1);
    // The win after the closing time has decided the first place.
    EXPECT_NE(prize().find(R"("rank":1)"), std::string::npos);
}

TEST_F(MatchServerTest, WarnsBeforeAnythingEndsTheMatchOnAnotherPhone) {
    // The copy is the same account. It becomes another phone when it signs in for a session of its
    // own below.
    Phone phone = NewPhone(), tablet = phone, guest = NewPhone();
    Befriend(phone, guest);
    const auto friends = OpenLive(guest);
    phone.Ask<TournamentReply>("tournament_join", TournamentCall{Cups::Id});
    const std::string match = AskForBot(phone);
    const auto live = OpenLive(phone);
    Join(*live, match);
    Pass(1);
    SignIn(tablet);
    const auto other = OpenLive(tablet);
    Search(*other);
    Pass(0.1);
    EXPECT_TRUE(other->HasReceived(PlaysElsewhere));
    const auto challenge = tablet.Ask<MatchReply>("friend_invite", InviteRequest{{"1.0.0", MatchProtocol}, guest.id});
    const auto cup = tablet.Ask<MatchReply>("cpu_tournament_play", CpuCupRequest{{"1.0.0", MatchProtocol}, Cups::Id});
    EXPECT_EQ(challenge.error, PlaysElsewhere);
    EXPECT_EQ(cup.error, PlaysElsewhere);
    // Removes the earlier warning, which would satisfy the next check.
    other->received.clear();
    // Asking for a match against the computer is allowed and ends nothing. The warning comes when
    // the tablet tries to join it.
    Join(*other, AskForBot(tablet));
    Pass(0.1f);
    EXPECT_TRUE(other->HasReceived(PlaysElsewhere));
    EXPECT_TRUE(server->Matches().IsPlaying(phone.id));
    // The player has agreed to give up the match, so the same search is now accepted and the match
    // on the phone ends.
    Search(*other, true);
    Pass(0.1);
    EXPECT_TRUE(other->HasReceived(R"("ticket":)"));
    EXPECT_FALSE(server->Matches().IsPlaying(phone.id));
}

/// Another phone of the player asks before it takes over the live channel.
TEST_F(MatchServerTest, TellsWhetherTheLiveChannelIsNeeded) {
    Phone phone = NewPhone(), tablet = phone;
    SignIn(tablet);
    const auto state = [&] {
        const auto now = tablet.Ask<LiveState>("live_state");
        return std::pair(now.open, now.busy);
    };
    EXPECT_EQ(state(), std::pair(false, false));
    const auto live = OpenLive(phone);
    EXPECT_EQ(state(), std::pair(true, false));
    // A phone's own channel isn't reported to it, or it would ask the player about itself.
    EXPECT_FALSE(phone.Ask<LiveState>("live_state").open) << "no other phone has it";
    // A search already counts as busy, since taking over the channel would interrupt it.
    Search(*live);
    Pass(0.1);
    EXPECT_EQ(state(), std::pair(true, true));
    Join(*live, AskForBot(phone));
    Pass(0.1);
    EXPECT_EQ(state(), std::pair(true, true));
    server->CloseLive(live->number);
    EXPECT_FALSE(state().first);
}

/// Otherwise both phones would rejoin in turns, each time the other one has disconnected it.
TEST_F(MatchServerTest, LetsThePlayerContinueACupMatchOnAnotherPhone) {
    Phone phone = NewPhone(), tablet = phone;
    phone.Ask<TournamentReply>("tournament_join", TournamentCall{Cups::Id});
    const auto play = [](Phone& device, bool abandons) {
        const CpuCupRequest request{{"1.0.0", MatchProtocol}, Cups::Id, 0, abandons};
        return device.Ask<MatchReply>("cpu_tournament_play", request);
    };
    const std::string match = play(phone, false).match_id;
    Join(*OpenLive(phone), match);
    Pass(1);
    SignIn(tablet);
    EXPECT_EQ(play(tablet, false).error, PlaysElsewhere);
    // For a cup, agreeing doesn't give up the match: the tablet gets the same one to continue.
    EXPECT_EQ(play(tablet, true).match_id, match);
    const auto asked = OpenLive(tablet);
    // The agreement above isn't remembered for the join, which has to say so itself.
    Join(*asked, match, true);
    EXPECT_TRUE(asked->HasReceived(PlaysElsewhere));
    Join(*asked, match, true, true);
    EXPECT_TRUE(asked->HasReceived(OnlineOp::Start));

    const auto loser = OpenLive(phone);
    // The phone comes back by itself and without asking the player, so it is turned away.
    Join(*loser, match);
    EXPECT_TRUE(loser->HasReceived(PlaysElsewhere));
    // A leave from the phone that no longer has the match must not end it for the tablet.
    Leave(*loser, match);
    const auto winner = OpenLive(tablet);
    // The tablet's channel was replaced by the phone's. It may rejoin without another agreement,
    // because the match is still its own.
    Join(*winner, match);
    EXPECT_TRUE(winner->HasReceived(R"("ok":true)"));
    EXPECT_TRUE(server->Matches().IsPlaying(phone.id));
}

/// Its new session isn't another phone.
TEST_F(MatchServerTest, LetsASignedOutPhoneReturnToItsMatch) {
    Phone phone = NewPhone();
    const std::string match = AskForBot(phone);
    Join(*OpenLive(phone), match);
    Pass(1);
    phone.Ask<Nothing>("sign_out", SignOutCall{phone.access, phone.refresh});
    // Signing in gives a new session for the same device. Comparing sessions alone would lock the
    // player out of the match.
    SignIn(phone);
    const auto live = OpenLive(phone);
    Join(*live, match, true);
    EXPECT_TRUE(live->HasReceived(OnlineOp::Start));
}

TEST_F(MatchServerTest, KeepsOneMatchAgainstABotForEachAccount) {
    Phone phone = NewPhone();
    const std::string older = AskForBot(phone), newer = AskForBot(phone);
    Pass(0.2);
    // The older match was never joined, so it is dropped without a result. Otherwise each request
    // would leave one behind.
    EXPECT_FALSE(server->Matches().Find(older));
    ASSERT_TRUE(server->Matches().Find(newer));
    EXPECT_TRUE(server->Matches().Find(newer)->IsWaitingFor(phone.id));
}

TEST_F(MatchServerTest, ContinuesASearchWhenTheBotIsRefused) {
    Phone first = NewPhone(), second = NewPhone();
    const auto live = OpenLive(first), other = OpenLive(second);
    Search(*live);
    Pass(0.1);
    // Refused because of the unknown league. The waiting search must not be cancelled before the
    // request is known to be good.
    EXPECT_FALSE(
        first.Ask<MatchReply>("ranked_bot", FallbackRequest{{"1.0.0", MatchProtocol}, 0, 0, "no such league"}).ok);
    Search(*other);
    Pass(0.1);
    EXPECT_TRUE(live->HasReceived(R"("on":"found")"));
}

/// The loser's game was killed, and asks for the result after the server has removed the match.
TEST_F(MatchServerTest, SendsTheStoredResultOfARemovedMatch) {
    Phone winner = NewPhone(), loser = NewPhone();
    SetPlayed(5);
    const std::string match = server->Matches().Open({.config = {.pions = 5}, .expected = {winner.id, loser.id}});
    Play(winner, match, "goal");
    // This script stands for a game that was killed, so the server ends the match by forfeit.
    Play(loser, match, "gone");
    ASSERT_TRUE(PassUntil([&] { return Over(winner, 1); }));
    // Long enough for the server to forget the match. From here on the answer must come from the
    // store.
    Pass(200);
    ASSERT_FALSE(server->Matches().Find(match));

    const auto live = OpenLive(loser);
    Join(*live, match, true);
    Pass(0.1);
    const auto end = live->End();
    ASSERT_TRUE(end);
    EXPECT_TRUE(end->IsForfeit());
    EXPECT_LT(end->ratings->at(size_t(end->forfeit_slot)).after, 1000);
    // The first message is the answer to the join and the second the start. The restarted game
    // needs the start to know the players before it can show the end.
    const auto start = FromJson<OnlineStartMessage>(FromJson<LiveMatchMessage>(live->received.at(1))->body);
    EXPECT_EQ(start->Player(start->slot)->user_id, loser.id);

    Phone stranger = NewPhone();
    const auto curious = OpenLive(stranger);
    Join(*curious, match);
    Pass(0.1);
    // A stored match is told to its players alone; for others it looks like an unknown one.
    EXPECT_TRUE(curious->HasReceived("match_gone"));
}

TEST_F(MatchServerTest, StopsPayingCoinsAtTheDailyLimit) {
    Phone phone = NewPhone();
    for (int game = 1; game <= 3; ++game) {
        Play(phone, AskForBot(phone), "goal");
        ASSERT_TRUE(PassUntil([&] { return Over(phone, game); }));
    }
    const auto wallet = phone.Ask<WalletState>("wallet_read");
    // Three won matches are enough to reach the 600 coins of a day, so the fourth can't add to
    // them.
    EXPECT_EQ(wallet.pieces_today, 600);
    now -= GameDay::Seconds;  // setting the clock back must not reset the daily limit
    Play(phone, AskForBot(phone), "goal");
    ASSERT_TRUE(PassUntil([&] { return Over(phone, 4); }));
    EXPECT_EQ(phone.Ask<WalletState>("wallet_read").pieces, wallet.pieces);
    EXPECT_EQ(phone.Ask<WalletState>("wallet_read").pieces_today, 600);
    const auto inbox = phone.Ask<RewardsReply>("rewards_list");
    // The limit holds for the coins of matches. The reward for the wins is in the inbox all the
    // same.
    EXPECT_TRUE(std::ranges::any_of(*inbox.entries, [](auto& reward) { return reward.id == "trois_victoires"; }));
}
