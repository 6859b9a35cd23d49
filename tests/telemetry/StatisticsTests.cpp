/*
 * Covers what the game reports about itself: usage events, match events, handled exceptions,
 * review requests and notes of fatal signals. Most tests replace the delivery function of a
 * service, let game time pass and compare what was delivered, in which order and with which
 * sequence numbers. Events and crash notes wait on the phone until the server allows them, and a
 * second World plays the next start of the game, which finds what the first one stored. The crash
 * tests at the end use a forked process, because the signal has to end it.
 */
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "../backend/BackendFixture.h"
#include "base/Calendar.h"
#include "engine/Preferences.h"
#include "engine/TaskTools.h"
#include "telemetry/CrashTrace.h"
#include "telemetry/GameAnalytics.h"
#include "telemetry/GameCrashReports.h"
#include "telemetry/MatchAnalyticsSession.h"
#include "telemetry/PlayServices.h"
#include "telemetry/ServiceCallbacks.h"

using namespace Vorlane;

namespace {

// Writes "two" with sequence 3 as "two3 ", so that one comparison covers names, order and gaps in
// the numbering.
std::string Names(const std::vector<GameEvent>& events) {
    std::string names;
    for (const GameEvent& event : events) names += event.name + std::to_string(event.sequence) + " ";
    return names;
}

class Statistics : public BackendFixture {
protected:
    // The answer is looked up at each delivery, so a test can change it midway. Events of a
    // refused or failed batch don't count as sent.
    Statistics() {
        Mine().deliver = [this](StatisticsBatch batch) -> Task<Outcome> {
            const Outcome outcome = answer(batch);
            if (outcome) sent += Names(batch.events);
            co_return outcome;
        };
    }
    static GameAnalytics& Mine() { return The<GameAnalytics>(); }
    // Plays a new start on the same phone: the services of the new World have no memory of the old
    // one and know just what was stored. The 40 steps of 0.1 make four seconds, enough for the
    // deliveries the tests expect.
    static std::string ToldByNextStart() {
        World next;
        World::Use there(next);
        std::string told;
        The<GameAnalytics>().deliver = [&](StatisticsBatch batch) -> Task<Outcome> {
            told += Names(batch.events);
            co_return Outcome();
        };
        The<GameAnalytics>().ForgetAccount(true);  // the player signs in
        The<GameAnalytics>().Configure(true);
        for (int i = 0; i < 40; ++i) next.Step(0.1f);
        return told;
    }

    // Members are initialised before the constructor's body runs, so this world is already in use
    // when the body asks for GameAnalytics.
    World::Use here{world};
    std::function<Outcome(const StatisticsBatch&)> answer = [](auto&) { return Outcome(); };
    std::string sent;
};

}  // namespace

TEST(AnalyticsTimeline, KeepsTheOldestEventsAndTheStartupSteps) {
    // The timeline starts at 10 seconds. An event at 9 counts as 0 ms and not as a negative time;
    // one at 10.5 counts as 500 ms.
    AnalyticsTimeline line(10);
    line.Add("early", 10, {});
    EXPECT_EQ(line.Count(), 0u);  // no consent yet
    line.SetConsent(true);
    for (const char* name : {"startup_step", "screen_view", "startup_step_complete"}) line.Add(name, 9, {});
    // Next just looks: the same event comes again until Remove takes it away.
    EXPECT_EQ(line.Next(1)[0].elapsedMs, 0);
    const std::string flow = line.Next(1)[0].flow;
    // With true, the startup steps, the flow and the numbering survive the change of account,
    // while screen_view, number 2, is dropped.
    line.ResetAccount(true);
    line.Add("later", 10.5, {});
    EXPECT_EQ(Names(line.Next(9)), "startup_step1 startup_step_complete3 later4 ");
    EXPECT_EQ(line.Next(9).back().flow, flow);
    EXPECT_EQ(line.Next(9).back().elapsedMs, 500);
    // Three events are waiting and 128 fit, so 125 of the 200 are taken, as numbers 5 to 129. The
    // refused ones use up no number, which is why the next event gets 130.
    for (int i = 0; i < 200; ++i) line.Add("many", 11, {});
    EXPECT_EQ(line.Count(), 128u);
    line.Remove(line.Next(128));
    line.Add("next", 11, {});
    EXPECT_EQ(Names(line.Next(9)), "next130 ");  // 3 before the account change, 126 after it
    // The server's refusal also empties the queue: next130 was still waiting there.
    line.SetServer(false);
    line.Add("refused", 11, {});
    EXPECT_EQ(line.Count(), 0u);
    // With false the account starts afresh: events are taken again, the numbers begin at 1 and the
    // flow is a new one.
    line.ResetAccount(false);
    line.Add("other", 11, {});
    EXPECT_EQ(Names(line.Next(9)), "other1 ");
    EXPECT_NE(line.Next(9)[0].flow, flow);
}

TEST(AnalyticsTimeline, DropsEventsOfEarlierRunsFirst) {
    AnalyticsTimeline earlier(0), line(0);
    for (AnalyticsTimeline* one : {&earlier, &line}) one->SetConsent(true);
    for (int i = 0; i < 128; ++i) earlier.Add("old", 0, {});
    // Restored events keep their old numbers and don't move the numbering of this run. When the
    // 128 places are full, they make way from the oldest on: launch and step push out old1 and
    // old2.
    line.Restore(earlier.Next(128));
    for (const char* name : {"launch", "step"}) line.Add(name, 0, {});
    const auto all = line.Next(200);
    EXPECT_EQ(all.size(), 128u);
    EXPECT_EQ(Names({all[0], all[125], all[126], all[127]}), "old3 old128 launch1 step2 ");
}

TEST_F(Statistics, WaitForTheServersPermission) {
    // Logged before the server has answered, so it waits and goes out later with its number. After
    // a refusal "lost" is dropped instead, and it leaves no gap: the next event is number 4.
    Mine().Log("one");
    Pass(10);
    EXPECT_EQ(sent, "");
    Mine().Configure(true);
    Mine().Log("two");
    Pass(4);
    EXPECT_EQ(sent, "startup_step1 one2 two3 ");
    Mine().Configure(false);
    Mine().Log("lost");
    Mine().Configure(true);
    Mine().Log("four");
    Pass(4);
    EXPECT_EQ(sent, "startup_step1 one2 two3 four4 ");
}

TEST_F(Statistics, DropOnlyRejectedEvents) {
    // Refuses a whole batch for a single bad event. That a2 and b4 still arrive shows that they
    // were delivered again without it; number 3 stays missing.
    answer = [](const StatisticsBatch& batch) {
        for (const GameEvent& event : batch.events)
            if (event.name == "bad") return Outcome::Refusal("too_long");
        return Outcome();
    };
    for (const char* name : {"a", "bad", "b"}) Mine().Log(name);
    Mine().Configure(true);
    Pass(5);
    EXPECT_EQ(sent, "startup_step1 a2 b4 ");

    // Being offline is no rejection: the event stays in the queue and goes out with a later
    // attempt.
    answer = [](auto&) { return Outcome{Outcome::Offline}; };
    Mine().Log("c");
    Pass(10);
    answer = [](auto&) { return Outcome(); };
    Pass(30);
    EXPECT_EQ(sent, "startup_step1 a2 b4 c5 ");
}

TEST_F(Statistics, AreSentByTheNextStartAfterAnOfflineEnd) {
    answer = [](auto&) { return Outcome{Outcome::Offline}; };
    Mine().Configure(true);
    Mine().Log("quit");
    Mine().SendNow();
    Pass(1);
    // The earlier run's events come first, with their own numbers, then the new run's startup
    // step. Once delivered they are gone from the phone, so the second start tells just its own.
    EXPECT_EQ(ToldByNextStart(), "startup_step1 quit2 startup_step1 ");
    EXPECT_EQ(ToldByNextStart(), "startup_step1 ");
}

TEST_F(Statistics, AreNotSentAgainByTheNextStart) {
    Mine().Configure(true);
    Mine().Log("aside");
    Mine().SendNow();
    Pass(1);
    EXPECT_EQ(sent, "startup_step1 aside2 ");
    EXPECT_EQ(ToldByNextStart(), "startup_step1 ");
}

TEST_F(Statistics, AreOnlySentWithThePlayersPermission) {
    Mine().Configure(true);
    Mine().Log("before");
    // Withdrawing the permission also drops what was waiting. The numbers 1 and 2 were already
    // given out, and "after" got none, so the first event after the new permission is number 3.
    Mine().Allow(false);
    Mine().Log("after");
    The<GameCrashReports>().RecordHandled(std::make_exception_ptr(std::runtime_error("x")), "test");
    Pass(10);
    EXPECT_EQ(sent, "");
    EXPECT_TRUE(The<GameCrashReports>().Kept().empty());
    {
        // The new World must find the refusal stored on the phone, without being told again.
        World next;  // the game restarts
        World::Use there(next);
        EXPECT_FALSE(The<GameAnalytics>().Allowed());
    }
    Mine().Allow(true);
    Mine().Log("again");
    Pass(4);
    EXPECT_EQ(sent, "again3 ");
}

TEST_F(Statistics, LogTheStartupOnce) {
    // Known step names become a label with an index, others become unknown and -1, and the
    // negative duration of -4 is reported as 0. Once navigation is ready the startup is complete,
    // so the second call and the interruption add nothing.
    Mine().StartupStepStarted("INIT_SAVE_LAUNCH");
    Mine().StartupStepCompleted("INIT_SAVE_LAUNCH", -4);
    Mine().StartupStepStarted("nothing");
    Mine().StartupRetry(false);
    Mine().NavigationReady();
    Mine().NavigationReady();
    Mine().StartupInterrupted();
    std::string steps;
    answer = [&](const StatisticsBatch& batch) {
        for (const GameEvent& event : batch.events) {
            steps += event.name;
            // A parameter carries a text, a whole number or a fraction; the first one that is set
            // gets written.
            for (const EventParameter& parameter : event.parameters)
                steps += " " + (parameter.text    ? *parameter.text
                                : parameter.whole ? std::to_string(*parameter.whole)
                                                  : std::to_string(int(*parameter.number)));
            steps += "\n";
        }
        return Outcome();
    };
    Mine().Configure(true);
    Pass(4);
    EXPECT_EQ(steps,
              "startup_step launch 0\nstartup_step cloud_save 5\nstartup_step_complete cloud_save 5 0\n"
              "startup_step unknown -1\nstartup_wait unknown -1\nstartup_step navigation_ready 12\nstartup_complete\n");
}

TEST(MatchStatistics, HaveModeOpponentAndOneEnd) {
    using namespace Match;
    struct Case {
        const char* planned;
        OpponentKind kind;
        bool online;
        const char* labels;
    };
    // An empty plan takes its mode from the kind of opponent. A name that isn't known exactly,
    // such as "Ranked" with a capital, is reported as unknown and not passed on.
    for (const Case& one : {Case{"ranked", OpponentKind::Remote, true, "ranked human_remote online"},
                            Case{"ai", OpponentKind::Ai, false, "ai ai offline"},
                            Case{"", OpponentKind::LocalHotSeat, false, "local_multiplayer human_local offline"},
                            Case{"Ranked", OpponentKind::Remote, true, "unknown human_remote online"}}) {
        MatchSimulation match({}, {.localSlot = 1, .opponentKind = one.kind});
        match.externalClock = one.online;
        std::string told;
        double now = 5;
        const auto send = [&](std::string event, std::vector<EventParameter> parameters) {
            // Notes just the first parameter, so send must never come with an empty list.
            told += event + " " + ToJson(parameters.front()) + "\n";
        };
        {
            // The session reports match_exit when it is destroyed, hence the inner scope. The
            // clock goes from 5 to 7 in between, which gives 2000 ms.
            MatchAnalyticsSession session(match, one.planned, send, [&] { return now; });
            EXPECT_EQ(session.Mode() + " " + session.Opponent() + " " + session.Connection(), one.labels);
            EXPECT_EQ(told, "");
            match.StartMatch();
            match.GoalScored(1, 2);
            now = 7;
        }
        EXPECT_EQ(told, "match_start " +
                            ToJson(EventParameter(
                                "match_mode", std::string(one.labels).substr(0, std::string(one.labels).find(' ')))) +
                            "\nmatch_goal {\"name\":\"side\",\"text\":\"local\"}\n"
                            "match_exit {\"name\":\"duration_ms\",\"whole\":2000}\n");
    }
}

TEST_F(Statistics, HandledExceptionsWaitForPermission) {
    auto& reports = The<GameCrashReports>();
    std::vector<std::string> stages;
    reports.deliver = [&](CrashBatch batch) -> Task<Outcome> {
        for (const CrashNote& note : batch.notes) stages.push_back(note.keys.at("handled_stage"));
        co_return Outcome();
    };
    reports.SetScreen("shop");
    // Eight notes fit, and the ninth pushes out the oldest: 2 to 9 remain. The event queue does
    // the opposite within a run, where the newest are refused.
    for (int i = 1; i <= 9; ++i)
        reports.RecordHandled(std::make_exception_ptr(std::runtime_error("secret")), std::to_string(i));
    ASSERT_EQ(reports.Kept().size(), 8u);
    EXPECT_FALSE(reports.Kept()[0].trace.empty());
    EXPECT_EQ(reports.Kept()[0].keys.at("screen"), "shop");
    // The trace and the screen are kept, but the exception's message must not appear in the
    // report.
    EXPECT_EQ(ToJson(reports.Kept()).find("secret"), std::string::npos);
    Mine().Configure(true);
    Pass(1);
    EXPECT_EQ(stages, (std::vector<std::string>{"2", "3", "4", "5", "6", "7", "8", "9"}));
    // After the delivery the stored copy must be gone too, or the next start would send the notes
    // again.
    EXPECT_FALSE(std::filesystem::exists(phone.folder / "crashes.json"));
}

TEST_F(Statistics, CrashNotesWaitWhileTheServerIsBusyButNotForARefusal) {
    auto& reports = The<GameCrashReports>();
    std::string refusal = "too_many";
    reports.deliver = [&](CrashBatch) -> Task<Outcome> { co_return Outcome::Refusal(refusal); };
    reports.RecordHandled(std::make_exception_ptr(std::runtime_error("")), "shop");
    Mine().Configure(true);
    // Each round checks the refusal set before it: first too_many, then retry, and both keep the
    // note. The last one set, too_long, is final, and the note is dropped.
    for (const char* next : {"retry", "too_long"}) {
        Pass(200);
        EXPECT_EQ(reports.Kept().size(), 1u) << refusal;
        refusal = next;
    }
    Pass(200);
    EXPECT_EQ(reports.Kept().size(), 0u);
}

// Four places catch exceptions here: a component's frame, an event's handler, a posted call and a
// task without an awaiter. The component and the handler throw again and again, yet each place
// leaves a single note.
TEST_F(Statistics, ExceptionsCaughtByTheEngineAreRecordedOnce) {
    struct Broken : Component {
        void OnFrame() override { throw std::runtime_error("each time"); }
    };
    auto& reports = The<GameCrashReports>();
    Scenes::NewObject("Broken").Add<Broken>();
    Event<> event;
    event.Add([] { throw std::logic_error("a handler's"); });
    world.Post([] { throw std::logic_error("posted"); });
    StartTask([]() -> Task<> {
        co_await Delay(0.1f);
        throw std::runtime_error("nobody awaits it");
    });
    // The first 0.2 seconds already outlast the task's delay of 0.1, so its exception falls within
    // the loop.
    for (int i = 0; i < 5; ++i) event(), Pass(0.2f);
    std::set<std::string> stages;
    for (const CrashNote& note : reports.Kept()) stages.insert(note.keys.at("handled_stage"));
    EXPECT_EQ(reports.Kept().size(), 4u);
    EXPECT_EQ(stages.size(), 4u) << ToJson(reports.Kept());
}

TEST_F(Statistics, CallbacksFromOtherThreadsAreLimitedPerFrame) {
    auto& callbacks = The<ServiceCallbacks>();
    int heard = 0;
    // One call of Run handles at most 50 callbacks: 120 of them take three calls, and a fourth
    // finds nothing. The exception of number 3 is recorded and doesn't stop the ones behind it,
    // and the null callback is skipped.
    for (int i = 0; i < 120; ++i)
        callbacks.GetSender().Post([&heard, i] {
            ++heard;
            if (i == 3) throw std::runtime_error("its own fault");
        });
    callbacks.GetSender().Post(nullptr);
    for (const int after : {50, 100, 120, 120}) {
        callbacks.Run();
        EXPECT_EQ(heard, after);
    }
    EXPECT_EQ(The<GameCrashReports>().Kept().size(), 1u);
}

TEST_F(Statistics, AReviewIsRequestedOnceAfterTheThirdWin) {
    int asked = 0;
    PlayServices::Platform = [&](PlayServices::Dialog dialog, auto answer) {
        EXPECT_EQ(dialog, PlayServices::Dialog::Review);
        ++asked;
        answer({"failed", "no store"});  // a failed request counts as asked
    };
    const auto home = [](int wins) {
        if (wins > 0) The<PlayReview>().NoteWin(wins);
        The<PlayReview>().TryRequest();
    };
    // A date that can't be read must not block the request: the third win still asks.
    Preferences::Set("play.review.last", "yesterday");
    home(2);
    EXPECT_EQ(asked, 0);
    home(3);
    home(4);
    // No win was noted before this visit, so it doesn't ask. The fourth win didn't either, since
    // the last request was just now.
    home(0);
    EXPECT_EQ(asked, 1);
    // Ninety days are long enough, but a visit without a new win still asks nothing. The fifth win
    // does.
    Preferences::Set("play.review.last", std::to_string(int64_t(Calendar::Now()) - 90 * 24 * 60 * 60));
    home(0);
    EXPECT_EQ(asked, 1);
    home(5);
    EXPECT_EQ(asked, 2);
    // The function is shared by the process and refers to the local counter, so it must not
    // outlive the test.
    PlayServices::Platform = nullptr;
}

namespace {

// Ends the stack for real. The volatile array takes 4096 bytes per call, and the addition after
// the inner call keeps the compiler from turning the recursion into a loop. A stack of 1 MiB is
// used up after fewer than 256 calls.
[[gnu::noinline]] int Overflow(int depth) {
    volatile char room[4096];
    room[0] = char(depth);
    return depth < 0 ? 0 : Overflow(depth + 1) + room[0];
}

}  // namespace

TEST(CrashTrace, ResolvesLibrariesInsideAnAndroidPackage) {
    const EmptyPhone phone;
    // The game's own line comes first and wins: 7000012345 lies 0x12345 into libgame.so. By the
    // system's lines the same address would be base.apk+0x412345, which is 0x2345 into the last
    // range plus its file offset 410000. The second address is found in the system's lines alone.
    const Files::Path note = phone.folder / "note";
    Files::WriteAtomically(note,
                           "b\n0\nbuild\n{}\n7000012345 6000000010 \n"
                           "7000000000-7000900000 r-xp 0 0:0 0 /libgame.so\n"  // added by the game, not by the system
                           "6000000000-6000100000 r-xp 00000000 fd:05 12   /data/app/x/base.apk\n"
                           "7000000000-7000010000 r--p 00400000 fd:05 12   /data/app/x/base.apk\n"
                           "7000010000-7000900000 r-xp 00410000 fd:05 12   /data/app/x/base.apk\n");
    const auto crash = CrashTrace::TakeNote(note);
    ASSERT_TRUE(crash);
    EXPECT_EQ(crash->trace, (std::vector<std::string>{"libgame.so+0x12345", "base.apk+0x10"}));
}

TEST(CrashTrace, RecordsEveryFatalSignal) {
    const EmptyPhone phone;
    const Files::Path note = phone.folder / "note";
    struct Case {
        int signal;
        std::function<void()> die;
    };
    for (const Case& one : {Case{SIGABRT, [] { std::abort(); }}, Case{SIGSEGV, [] { Overflow(1); }},
                            Case{SIGFPE, [] { raise(SIGFPE); }}}) {
        // The limits, the handlers and the crash stay in the child, and the parent reads the note
        // from the file it leaves.
        const pid_t game = fork();
        if (game == 0) {
            CrashTrace::Watch(note);
            CrashTrace::SetContext("{\"screen\":\"shop\"}");
            // No core files, and a stack of 1 MiB so that the overflow comes quickly. A handler
            // can't run on a stack that is full, so this case also needs Watch to provide another
            // one.
            const rlimit none{}, stack{1 << 20, 1 << 20};
            setrlimit(RLIMIT_CORE, &none);
            setrlimit(RLIMIT_STACK, &stack);
            one.die();
            // Reached only if the signal didn't end the child. It leaves at once, so that the
            // child doesn't go on with the parent's tests.
            _exit(0);
        }
        int status = 0;
        waitpid(game, &status, 0);
        EXPECT_NE(status, 0);  // killed by the signal, or ended by a sanitizer
        const auto crash = CrashTrace::TakeNote(note);
        ASSERT_TRUE(crash);
        EXPECT_EQ(crash->signal, one.signal);
        EXPECT_EQ(crash->context, "{\"screen\":\"shop\"}");
        EXPECT_EQ(crash->build, CrashTrace::BuildId());
        ASSERT_GT(crash->trace.size(), 3u);
        EXPECT_NE(ToJson(crash->trace).find("telemetry_tests+0x"), std::string::npos) << ToJson(crash->trace);
        // Taking a note removes it, so the next case can't pass with the note of this one.
        EXPECT_FALSE(CrashTrace::TakeNote(note));
    }
}
