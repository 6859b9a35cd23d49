#pragma once
// What tasks and routines share, and what both can await. A coroutine's frame is freed when the coroutine ends, when
// its owner is destroyed, or with the world in which it was started.

#include <coroutine>
#include <exception>
#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/Ref.h"

namespace Vorlane {

class TaskRunner;

/// Thrown by `co_await` when the awaited task was cancelled. Not a failure, so it isn't logged.
struct TaskCancelled : std::runtime_error {
    TaskCancelled() : std::runtime_error("cancelled") {}
};

/// Base of tasks and routines: a coroutine that the TaskRunner resumes.
class Coroutine : public std::enable_shared_from_this<Coroutine> {
public:
    virtual ~Coroutine() = default;

    bool Done() const { return done; }
    /// Done, or will never be resumed.
    bool Over() const { return done || stopped || !MayRun(); }
    /// Ends it now, or at its next wait if it is running right now.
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
    void Finish();  // wakes the coroutines that await this one
    void FrameFreed() {
        if (!done) Abandoned(), Finish();
    }
    virtual void Abandoned() {}  // its frame was freed before it finished
    virtual bool MayRun() const { return !hasOwner || owner; }

    Ref<const Tracked> owner;
    bool hasOwner = false;

private:
    std::coroutine_handle<> frame;  // null before the start and after the end
    TaskRunner* runner = nullptr;
    size_t index = 0;  // index in the runner's `coroutines`
    bool running = true, stopped = false, done = false;
    std::vector<std::shared_ptr<Coroutine>> waiters;
};

/// Resumes the coroutines of one world, in the order in which they began to wait.
class TaskRunner {
public:
    static TaskRunner& Current();
    TaskRunner() = default;
    TaskRunner(const TaskRunner&) = delete;
    ~TaskRunner() { FreeAll(); }

    struct Clock {
        int frame = 0;
        double now = 0, realNow = 0;
        float delta = 0, realDelta = 0;
    } clock;

    void Run();  // once a frame
    void Wake(std::shared_ptr<Coroutine> coroutine);
    /// Calls `ready` once a frame, from the next frame on, and resumes the coroutine when it returns true. `context`
    /// must live in the coroutine's frame.
    void WakeWhen(Coroutine& coroutine, bool (*ready)(void* context, const Clock&), void* context);
    /// Frees coroutines that were stopped or whose owner was destroyed. Call it before the owners' memory is freed.
    void FreeStopped();
    void FreeAll();

private:
    friend class Coroutine;
    struct Wait {
        std::shared_ptr<Coroutine> coroutine;
        bool (*ready)(void*, const Clock&);
        void* context;
        int since;
    };
    void Resume(Coroutine& coroutine);
    void Remove(Coroutine& coroutine);
    void Free(Coroutine& coroutine);
    void WakeReady();
    void CheckWaits();

    std::vector<std::shared_ptr<Coroutine>> coroutines, ready;
    std::vector<Wait> waits;
};

/// Base of both promise types. `State` is shared with the handles (Task or Routine).
template <class State>
class CoroutinePromise {
public:
    ~CoroutinePromise() { state->FrameFreed(); }
    CoroutinePromise(const CoroutinePromise&) = delete;

    const std::shared_ptr<State>& Shared() const { return state; }

    std::suspend_never final_suspend() noexcept {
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

/// Awaits a condition that is checked once a frame: `Condition` gets the clock and returns true to go on.
template <class Condition>
class FrameWait {
public:
    explicit FrameWait(Condition condition) : condition(std::move(condition)) {}

    bool await_ready() const noexcept { return false; }
    template <class P>
    void await_suspend(std::coroutine_handle<P> handle) {
        auto& self = *handle.promise().Shared();
        self.Suspended();
        self.Runner().WakeWhen(self, &Check, this);
    }
    void await_resume() {
        if (error) std::rethrow_exception(error);
    }

private:
    static bool Check(void* context, const TaskRunner::Clock& clock) {
        auto& self = *static_cast<FrameWait*>(context);
        try {
            return self.condition(clock);
        } catch (...) {  // rethrown in the coroutine, not in the frame loop
            self.error = std::current_exception();
            return true;
        }
    }
    Condition condition;
    std::exception_ptr error;
};

inline auto NextFrame() {
    return FrameWait([](const TaskRunner::Clock&) { return true; });
}
/// Scaled time. Even 0 seconds wait for the next frame.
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
