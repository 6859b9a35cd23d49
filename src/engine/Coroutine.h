#pragma once
// How tasks and routines run, and what both can wait for. A coroutine's frame belongs to the world that it was started
// in: it goes when the coroutine ends, when its owner is destroyed, or with the world.

#include <coroutine>
#include <exception>
#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/Ref.h"

namespace Vorlane {

class TaskRunner;

/// Thrown to whoever awaits a task that was cancelled. It is no failure and isn't logged.
struct TaskCancelled : std::runtime_error {
    TaskCancelled() : std::runtime_error("cancelled") {}
    using std::runtime_error::runtime_error;
};

/// What task and routine have in common: something that stands still until the runner wakes it.
class Coroutine : public std::enable_shared_from_this<Coroutine> {
public:
    virtual ~Coroutine() = default;

    bool Done() const { return done; }
    /// Done, or sure never to go on.
    bool Over() const { return done || stopped || !MayRun(); }
    /// Ends it where it stands, or at its next wait when it is running right now.
    void Stop();

    // For awaiters only.
    void Suspended() { running = false; }
    void WakeWhenDone(Coroutine& waiting) { waiters.push_back(waiting.shared_from_this()); }
    TaskRunner& Runner() const { return *runner; }

protected:
    friend class TaskRunner;
    template <class>
    friend class CoroutinePromise;

    void Begin(std::coroutine_handle<> handle);
    void Finish();  // wakes who waits for this
    void FrameGone() {
        if (!done) Abandoned(), Finish();
    }
    virtual void Abandoned() {}  // its frame went before it came to an end
    virtual bool MayRun() const { return !hasOwner || owner; }

    Ref<const Tracked> owner;
    bool hasOwner = false;

private:
    std::coroutine_handle<> frame;  // null before and after its life
    TaskRunner* runner = nullptr;
    size_t place = 0;  // in the runner's list
    bool running = true, stopped = false, done = false;
    std::vector<std::shared_ptr<Coroutine>> waiters;
};

/// Wakes the coroutines of one world, in the order in which they began to wait.
class TaskRunner {
public:
    static TaskRunner& Current();
    TaskRunner() = default;
    TaskRunner(const TaskRunner&) = delete;
    ~TaskRunner() { EndAll(); }

    struct Clock {
        int frame = 0;
        double now = 0, realNow = 0;
        float delta = 0, realDelta = 0;
    } clock;

    void Run();  // once a frame
    void Wake(std::shared_ptr<Coroutine> coroutine);
    /// Asks every frame from the next one on, until `ready` says true. `context` lives in the coroutine's frame.
    void WakeWhen(Coroutine& coroutine, bool (*ready)(void* context, const Clock&), void* context);
    /// Frees the frames of those that were stopped or whose owners are gone. To be called before owners lose their
    /// memory.
    void EndOrphans();
    void EndAll();

private:
    friend class Coroutine;
    struct Wait {
        std::shared_ptr<Coroutine> coroutine;
        bool (*ready)(void*, const Clock&);
        void* context;
        int since;
    };
    void Resume(Coroutine& coroutine);
    void Forget(Coroutine& coroutine);
    void Free(Coroutine& coroutine);
    void WakeReady();
    void AskWaits();

    std::vector<std::shared_ptr<Coroutine>> living, ready;
    std::vector<Wait> waits;
};

/// The common half of both promises. `State` is what the coroutine's handles share.
template <class State>
class CoroutinePromise {
public:
    ~CoroutinePromise() { state->FrameGone(); }
    CoroutinePromise(const CoroutinePromise&) = delete;

    const std::shared_ptr<State>& Shared() const { return state; }

    struct End {
        bool await_ready() noexcept { return true; }
        void await_suspend(std::coroutine_handle<>) noexcept {}
        void await_resume() noexcept {}
    };
    End final_suspend() noexcept {
        state->Finish();
        return {};
    }

protected:
    CoroutinePromise() : state(std::make_shared<State>()) {}
    void Begin(std::coroutine_handle<> handle) { state->Begin(handle); }
    void SetOwner(const Tracked* owner) {
        state->owner = Ref<const Tracked>(owner), state->hasOwner = owner != nullptr;
    }

    std::shared_ptr<State> state;
};

// --- awaiting ---

/// Waits for something that is asked once a frame. `Question` is called with the clock and says when it is over.
template <class Question>
class FrameWait {
public:
    explicit FrameWait(Question question) : question(std::move(question)) {}

    bool await_ready() const noexcept { return false; }
    template <class P>
    void await_suspend(std::coroutine_handle<P> handle) {
        auto& self = *handle.promise().Shared();
        self.Suspended();
        self.Runner().WakeWhen(self, &Ask, this);
    }
    void await_resume() {
        if (error) std::rethrow_exception(error);
    }

private:
    static bool Ask(void* context, const TaskRunner::Clock& clock) {
        auto& self = *static_cast<FrameWait*>(context);
        try {
            return self.question(clock);
        } catch (...) {  // belongs to the coroutine that asked, not to the frame loop
            self.error = std::current_exception();
            return true;
        }
    }
    Question question;
    std::exception_ptr error;
};

inline auto NextFrame() {
    return FrameWait([](const TaskRunner::Clock&) { return true; });
}
/// Scaled time; even none costs a frame.
inline auto Seconds(float seconds) {
    return FrameWait([due = TaskRunner::Current().clock.now + seconds](auto& clock) { return clock.now >= due; });
}
inline auto RealSeconds(float seconds) {
    return FrameWait(
        [due = TaskRunner::Current().clock.realNow + seconds](auto& clock) { return clock.realNow >= due; });
}
template <class Condition>
auto Until(Condition condition) {
    return FrameWait(
        [condition = std::move(condition)](const TaskRunner::Clock&) mutable { return bool(condition()); });
}

}  // namespace Vorlane
