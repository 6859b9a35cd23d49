/*
 * Runs tasks and routines frame by frame and compares a written record of what they did, in order.
 * The coroutines push lines into `events`, a `Guard` adds one when its coroutine's locals are
 * freed, and errors from the log are collected in `errors`. A coroutine starts running inside the
 * call that creates it; one that waits goes on in a later `World::Step`. `Take` empties the
 * record, so each check covers only what happened since the last one.
 */
#include <gtest/gtest.h>

#include "../match/AllocationCount.h"
#include "base/Log.h"
#include "engine/InputSource.h"
#include "engine/Routine.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"

namespace Vorlane {
namespace {

using Events = std::vector<std::string>;

struct Guard {  // records when a coroutine frees its locals
    Events& events;
    std::string name;
    ~Guard() { events.push_back(name + " freed"); }
};

class Panel : public Component {
public:
    explicit Panel(Events& events) : events(events) {}
    Events& events;
    std::string mine = "mine";
    // Kept so that a test can stop or ask the inner routine while `Outer` waits for it.
    Routine inner;

    // The name is taken by value: the coroutine still uses it after the caller's string is gone.
    Routine Count(std::string name, int frames) {
        Guard guard{events, name};
        for (int i = 0; i < frames; ++i) {
            events.push_back(name + std::to_string(i));
            co_await NextFrame();
        }
    }
    Routine Outer() {
        co_await (inner = Count("inner", 9));
        events.push_back("outer goes on");
    }
    Routine EndsItself() {
        Guard guard{events, "self"};
        // Ends the very routine that is running. It must not get past the `co_await` that follows.
        Object().SetActive(false);
        co_await NextFrame();
        events.push_back("never");
    }
    Routine AwaitTask(Task<int> task) { events.push_back(std::to_string(co_await task)); }
    Task<std::string> Refresh(Task<int> call) {
        Guard guard{events, "refresh"};
        co_await call;
        co_return mine;  // must never be read after the screen is destroyed
    }
};

// A routine outside the class has no `this`, so it gets its panel as the first parameter.
Routine Blink(Panel& screen, int) {
    co_await NextFrame();
    screen.events.push_back("blinked");
}

class Tasks : public ::testing::Test {
protected:
    // Declared before `world`: coroutines that end only with the world still write here through
    // their guards.
    Events events, errors;
    World world;
    Panel& screen = Scenes::NewObject("Screen").Add<Panel>(events);
    // Keeps the listener that was there before, which the destructor puts back.
    LogListener before = ListenToLog([this](LogLevel level, std::string_view line) {
        if (level == LogLevel::Error) errors.emplace_back(line);
    });
    ~Tasks() override { ListenToLog(before); }

    void Frames(int count, float seconds = 0.02f) {
        while (count--) world.Step(seconds);
    }
    Events Take() { return std::exchange(events, {}); }
};

TEST_F(Tasks, RunAtOnceAndGoOnAfterTheFirstCompletion) {
    TaskCompletion<int> reply;
    // Runs up to its first `co_await` during the call, which is why "asked" is recorded twice
    // before any frame.
    auto ask = [](Events& events, Task<int> reply) -> Task<int> {
        events.push_back("asked");
        const int value = co_await reply;
        events.push_back("answered");
        co_return value * 2;
    };
    Task<int> first = ask(events, reply.GetTask()), second = ask(events, reply.GetTask());
    EXPECT_EQ(Take(), (Events{"asked", "asked"}));
    EXPECT_TRUE(reply.Complete(21));
    // Only the first completion counts. Later answers and failures are turned away, and the result
    // stays 21.
    EXPECT_FALSE(reply.Complete(99));
    EXPECT_FALSE(reply.Fail(std::runtime_error("late")));
    EXPECT_EQ(Take(), Events{});  // waiting coroutines don't run inside `Complete`
    Frames(1);
    EXPECT_EQ(first.Result(), 42);
    EXPECT_EQ(second.Result(), 42);
    EXPECT_EQ(ask(events, reply.GetTask()).Result(), 42);  // a finished task continues at once
}

TEST_F(Tasks, FailuresReachTheAwaiterOrTheLog) {
    auto fail = [](Task<> wait) -> Task<int> {
        co_await wait;
        throw std::runtime_error("no server");
    };
    auto careful = [](Task<int> call) -> Task<std::string> {
        try {
            co_await call;
        } catch (const std::exception& e) {
            co_return e.what();
        }
        co_return "";
    };
    Task<std::string> heard = careful(fail(Delay(0.01f)));
    // Nobody awaits this one or the next, so both failures go to the log. The next one even throws
    // inside the call, as its wait is already over.
    fail(Delay(0.01f));
    fail(FinishedTask());
    Frames(2);
    EXPECT_EQ(heard.Result(), "no server");
    EXPECT_EQ(errors, (Events{"[Task] no server", "[Task] no server"}));

    errors.clear();
    // `WhenAny` counts as a listener, so this failure stays out of the log. The single line
    // expected below comes from the call that `Refresh` was waiting for.
    WhenAny(fail(Delay(0.01f)), Delay(1));
    screen.Refresh(fail(Delay(0.01f)));
    screen.Object().Destroy();  // nobody is left to hear it
    Frames(2);
    EXPECT_EQ(errors, Events{"[Task] no server"});
}

// Both coroutines would read the panel after their `co_await`. Destroying the object must
// therefore cancel them before the answer can wake them, and without an error.
TEST_F(Tasks, EndWithTheirScreenBeforeItsMemoryIsFreed) {
    TaskCompletion<int> call;
    Task<std::string> refresh = screen.Refresh(call.GetTask());
    // Holds its own copy of `call`, so the completion lives at least as long as the lambda.
    auto lambda = [this, call]() -> Task<> {
        co_await call.GetTask();
        events.push_back(screen.mine);
    };
    Task<> run = StartTask(screen, lambda);
    screen.Object().Destroy();
    call.Complete(1);  // the answer arrives in the frame in which the screen is destroyed
    Frames(1);
    EXPECT_EQ(Take(), Events{"refresh freed"});
    EXPECT_TRUE(refresh.Cancelled());
    EXPECT_TRUE(run.Cancelled());
    EXPECT_TRUE(errors.empty());
}

TEST_F(Tasks, DestroyingTheLastCompletionCancelsTheTask) {
    // The temporary completion is gone at the end of this line, with the task still open.
    Task<int> orphan = TaskCompletion<int>().GetTask();
    EXPECT_TRUE(orphan.Cancelled());
    EXPECT_THROW(orphan.Result(), TaskCancelled);
}

TEST_F(Tasks, WaitForTheFirstOrForAll) {
    CancelSource cancel;
    TaskCompletion<> call;
    Task<int> first = WhenAny(call.GetTask(), Delay(0.05f), Delay(9, cancel.Token()));
    Task<> all = WhenAll(call.GetTask(), Delay(9, cancel.Token()));
    Frames(4);
    EXPECT_TRUE(first.Done());
    // The result is the index of the first to finish, counted from 0. Four frames make 0.08 s,
    // enough for the delay of 0.05.
    EXPECT_EQ(first.Result(), 1);
    call.Fail(std::runtime_error("dropped"));
    Frames(1);
    // One part has failed, but `WhenAll` still waits for the other.
    EXPECT_FALSE(all.Done());
    cancel.Cancel();
    Frames(1);
    // `WhenAll` only waits for the ends: a failed and a cancelled part still let it succeed, and
    // the failure counts as heard.
    EXPECT_TRUE(all.Succeeded());
    EXPECT_TRUE(errors.empty());
}

TEST_F(Tasks, ASemaphoreLetsThemInOneByOne) {
    TaskSemaphore semaphore(1);
    CancelSource impatient;
    auto enter = [](TaskSemaphore semaphore, Events& events, std::string name, CancelToken cancel,
                    Task<> work) -> Task<> {
        // The permit is a local, so it goes back however the coroutine ends: by returning, by an
        // exception or by being cancelled.
        auto permit = co_await semaphore.Enter(cancel);
        events.push_back(name);
        co_await work;
    };
    TaskCompletion<> work;
    Task<> a = enter(semaphore, events, "a", {}, work.GetTask());
    Task<> b = enter(semaphore, events, "b", impatient.Token(), FinishedTask());
    Task<> c = enter(semaphore, events, "c", {}, FinishedTask());
    // Leaves the queue before its turn, so the permit must later pass over b to c.
    impatient.Cancel();
    Frames(2);
    EXPECT_EQ(Take(), Events{"a"});
    EXPECT_TRUE(b.Cancelled());
    work.Fail(std::runtime_error("x"));  // a failed task also returns its permit
    Frames(2);
    EXPECT_EQ(Take(), Events{"c"});
    EXPECT_EQ(a.FailureMessage(), "x");
}

TEST_F(Tasks, RoutinesStepOnceAFrameAndStopWithWhatTheyWaitFor) {
    Routine outer = screen.Outer();
    EXPECT_EQ(Take(), Events{"inner0"});
    Frames(1);
    EXPECT_EQ(Take(), Events{"inner1"});
    // Stopping the outer routine also ends the one it waits for, at once and without another
    // frame.
    outer.Stop();
    EXPECT_EQ(Take(), Events{"inner freed"});
    EXPECT_FALSE(screen.inner.Running());
    Frames(2);
    EXPECT_EQ(Take(), Events{});
}

TEST_F(Tasks, ARoutineGoesOnWhenTheInnerOneEnds) {
    // The handle is dropped, but the routine goes on.
    screen.Outer();
    // An inner routine that is stopped counts as finished: the outer one continues in the next
    // frame.
    screen.inner.Stop();
    Frames(1);
    EXPECT_EQ(Take(), (Events{"inner0", "inner freed", "outer goes on"}));
    screen.AwaitTask(FinishedTask(7));
    Blink(screen, 1);
    Frames(1);
    EXPECT_EQ(Take(), (Events{"7", "blinked"}));
}

TEST_F(Tasks, DeactivatingTheObjectEndsItsRoutines) {
    Routine counting = screen.Count("a", 9);
    screen.Object().SetActive(false);
    screen.Object().SetActive(true);  // switched back on at once, but the routine stays ended
    EXPECT_FALSE(counting.Running());
    Frames(1);
    EXPECT_EQ(Take(), (Events{"a0", "a freed"}));

    // Leaves the object inactive, which the last check of this test needs.
    screen.EndsItself();
    Frames(1);
    EXPECT_EQ(Take(), Events{"self freed"});
    EXPECT_FALSE(screen.Count("b", 1).Running());  // inactive by now: nothing starts
    EXPECT_EQ(Take(), Events{});
}

TEST_F(Tasks, AnimationsRunFromExactly0ToExactly1) {
    std::vector<float> real, scaled;
    // Takes a function and calls it inside the routine, so the animation is created there.
    auto animate = [](Panel&, auto animation) -> Routine { co_await animation(); };
    auto hold = TimeScale::Hold(nullptr, 0.5f);
    animate(screen, [&] { return Animate(0.1f, [&](float k) { real.push_back(k); }); });
    animate(screen, [&] { return AnimateScaled(0.1f, [&](float k) { scaled.push_back(k); }); });
    // Real time gives 0.4, 0.8 and then 1.2, which is cut to exactly 1. At half speed the other
    // one has only reached 0.6.
    Frames(3, 0.04f);
    EXPECT_EQ(real, (std::vector{0.0f, 0.04f / 0.1f, 0.08f / 0.1f, 1.0f}));
    EXPECT_EQ(scaled, (std::vector{0.0f, 0.02f / 0.1f, 0.04f / 0.1f, 0.06f / 0.1f}));
    // Even an animation of length 0 calls its step.
    animate(screen, [] { return Animate(0, [](float) { throw std::runtime_error("in a step"); }); });
    Frames(1);
    EXPECT_EQ(errors, Events{"[Routine] in a step"});
}

TEST_F(Tasks, ASteadyFrameAllocatesNothing) {
    auto breathe = [](Panel& panel, float& size) -> Routine {
        for (;;) {
            // Each round starts new coroutines, so their memory has to be reused for the count to
            // stay the same.
            co_await Animate(0.1f, [&](float k) { size = k; });
            co_await Seconds(0.05f);
            panel.Object().SetActive(true);
        }
    };
    float size = 0;
    breathe(screen, size);
    SceneObject& blinking = Scenes::NewObject("Blinking");
    blinking.Add<Panel>(events);
    auto play = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            InputSource::Touch(1, i % 10 ? TouchPhase::Moved : TouchPhase::Began, Vec2(float(i)));
            if (i % 10 == 9) InputSource::Touch(1, TouchPhase::Ended, Vec2(0));
            blinking.SetActive(i % 2);
            world.Step(0.02f);
        }
    };
    // The first hundred frames let buffers and pools grow to their size. The second hundred do
    // exactly the same and must not allocate at all.
    play(100);
    const size_t before = AllocationCount();
    play(100);
    EXPECT_EQ(AllocationCount(), before);
}

TEST_F(Tasks, DestroyingAWorldFreesItsCoroutines) {
    {
        World other;
        World::Use here(other);
        Panel& there = Scenes::NewObject("There").Add<Panel>(events);
        there.Outer();
        // Started without an owner, so only the end of the world can free it. The delay of 100 s
        // is far from over by then.
        StartTask([this]() -> Task<> {
            Guard guard{events, "free task"};
            co_await Delay(100);
        });
    }
    EXPECT_EQ(Take(), (Events{"inner0", "inner freed", "free task freed"}));
}

}  // namespace
}  // namespace Vorlane
