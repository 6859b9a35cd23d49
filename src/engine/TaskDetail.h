#pragma once
// How tasks work inside; Task.h tells how to use them. A coroutine's frame belongs to the world that it was started in:
// it goes when the coroutine ends, when its owner is destroyed, or with the world.

#include <concepts>
#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <type_traits>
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

// --- tasks ---

class TaskStateBase : public Coroutine {
public:
    ~TaskStateBase() override;  // logs a failure that nobody heard of
    bool Cancelled() const { return Done() && cancelled; }
    void Fail(std::exception_ptr why);
    void Cancel() { Fail(std::make_exception_ptr(TaskCancelled())); }

    std::exception_ptr error;
    bool cancelled = false, heard = false;

protected:
    void Abandoned() override { Cancel(); }
};

template <class T>
class TaskState : public TaskStateBase {
public:
    std::optional<T> value;
};
template <>
class TaskState<void> : public TaskStateBase {};

template <class T = void>
class TaskPromise;

/// A handle on work under way: copy it, keep it, await it as often as you like, or let it go.
template <class T = void>
class Task {
public:
    using promise_type = TaskPromise<T>;

    Task() = default;  // no work at all: not Valid, and never to be awaited
    explicit Task(std::shared_ptr<TaskState<T>> state) : state(std::move(state)) {}

    bool Valid() const { return state != nullptr; }
    bool Done() const { return state && state->Done(); }
    bool Succeeded() const { return Done() && !state->error; }
    bool Failed() const { return Done() && state->error && !state->cancelled; }
    bool Cancelled() const { return state && state->Cancelled(); }
    /// The result of a finished task, or its exception.
    T Result() const {
        if (!Done()) throw std::logic_error("the task is still running");
        state->heard = true;
        if (state->error) std::rethrow_exception(state->error);
        if constexpr (std::copy_constructible<T>)
            return *state->value;
        else if constexpr (!std::is_void_v<T>)
            return std::move(*state->value);
    }
    /// What went wrong, in the exception's own words; empty when nothing did.
    std::string FailureMessage() const;
    std::exception_ptr Error() const {
        if (!state) return {};
        state->heard = true;
        return state->error;
    }
    bool operator==(const Task& other) const { return state == other.state; }

    struct Awaiter {
        Task task;  // keeps the result until it is taken
        bool await_ready() const { return task.state->heard = true, task.Done(); }
        template <class P>
        void await_suspend(std::coroutine_handle<P> handle) {
            auto& self = *handle.promise().Shared();
            self.Suspended();
            task.state->WakeWhenDone(self);
        }
        T await_resume() { return task.Result(); }
    };
    Awaiter operator co_await() const { return {*this}; }

    /// Awaits the end, whatever it is; the failure counts as heard.
    struct EndAwaiter : Awaiter {
        void await_resume() {}
    };
    EndAwaiter Ended() const { return {{*this}}; }

private:
    std::shared_ptr<TaskState<T>> state;
};

std::string ErrorMessage(const std::exception_ptr& error);

template <class T>
std::string Task<T>::FailureMessage() const {
    return ErrorMessage(Error());
}

namespace TaskDetail {

/// The owner for the next task that has none of its own; see StartTask.
const Tracked* TakeAdopter();
void SetAdopter(const Tracked* owner);

// A method of a component, or a function whose first parameter is one, belongs to it: what it touches is still there
// whenever it goes on.
template <class... Args>
const Tracked* OwnerAmong(Args&... args) {
    const Tracked* owner = nullptr;
    int place = 0;  // 0: the method's object or the lambda, 1: the first parameter
    [[maybe_unused]] auto look = [&](auto& arg) {
        if constexpr (std::derived_from<std::remove_cvref_t<decltype(arg)>, Tracked>)
            if (!owner && place < 2) owner = &arg;
        ++place;
    };
    (look(args), ...);
    return owner;
}

template <class T>
class ResultPromise : public CoroutinePromise<TaskState<T>> {
public:
    template <class U = T>
    void return_value(U&& value) {
        this->state->value.emplace(std::forward<U>(value));
    }
};
template <>
class ResultPromise<void> : public CoroutinePromise<TaskState<void>> {
public:
    void return_void() {}
};

}  // namespace TaskDetail

template <class T>
class TaskPromise : public TaskDetail::ResultPromise<T> {
public:
    template <class... Args>
    explicit TaskPromise(Args&... args) {
        const Tracked* adopter = TaskDetail::TakeAdopter();
        const Tracked* owner = TaskDetail::OwnerAmong(args...);
        this->SetOwner(owner ? owner : adopter);
    }
    Task<T> get_return_object() {
        this->Begin(std::coroutine_handle<TaskPromise>::from_promise(*this));
        return Task<T>(this->state);
    }
    std::suspend_never initial_suspend() noexcept { return {}; }
    void unhandled_exception() { this->state->Fail(std::current_exception()); }
};

/// A task that is completed by hand: by a callback, a message, another player. The first completion wins; the waiting
/// go on later in the frame, never inside the completer. Copies complete the same task; when the last of them goes
/// without a result, the task is cancelled, so nobody waits for ever.
template <class T = void>
class TaskCompletion {
public:
    Task<T> GetTask() const { return Task<T>(source->state); }
    bool Done() const { return source->state->Done(); }
    template <class... Value>
    bool Complete(Value&&... value) const {
        if (Done()) return false;
        if constexpr (!std::is_void_v<T>) source->state->value.emplace(std::forward<Value>(value)...);
        source->state->End();
        return true;
    }
    bool Fail(std::exception_ptr why) const {
        if (Done()) return false;
        source->state->Fail(std::move(why));
        source->state->End();
        return true;
    }
    template <class E>
    requires std::derived_from<E, std::exception>
    bool Fail(const E& why) const { return Fail(std::make_exception_ptr(why)); }
    bool Cancel() const { return Fail(TaskCancelled()); }

private:
    struct State : TaskState<T> {
        void End() { this->Finish(); }
    };
    struct Source {
        std::shared_ptr<State> state = std::make_shared<State>();
        ~Source() {
            if (!state->Done()) state->Cancel(), state->End();
        }
    };
    std::shared_ptr<Source> source = std::make_shared<Source>();
};

template <class T>
Task<std::decay_t<T>> FinishedTask(T value) {
    co_return std::move(value);
}
inline Task<> FinishedTask() {
    co_return;
}

/// A lambda as a task: `StartTask(*this, [this]() -> Task<> { … })`. Called directly, a lambda that captures is gone at
/// its first wait; here it lives as long as its work, which ends with `owner`.
template <class Work>
std::invoke_result_t<Work&> StartTask(const Tracked& owner, Work work) {
    TaskDetail::SetAdopter(&owner);
    auto task = work();
    TaskDetail::SetAdopter(nullptr);
    co_return co_await task;
}
template <class Work>
std::invoke_result_t<Work&> StartTask(Work work) {
    co_return co_await work();
}

// --- cancelling ---

/// Whether somebody asked to stop. A default one never does. The worker looks at the points where it can stop cleanly.
class CancelToken {
public:
    CancelToken() = default;
    bool Cancelled() const { return flag && *flag; }
    void ThrowIfCancelled() const {
        if (Cancelled()) throw TaskCancelled();
    }

private:
    friend class CancelSource;
    explicit CancelToken(std::shared_ptr<bool> flag) : flag(std::move(flag)) {}
    std::shared_ptr<bool> flag;
};

class CancelSource {
public:
    CancelToken Token() const { return CancelToken(flag); }
    void Cancel() { *flag = true; }
    bool Cancelled() const { return *flag; }

private:
    std::shared_ptr<bool> flag = std::make_shared<bool>(false);
};

// --- several at once ---

/// Real time. Cancelled, it throws TaskCancelled within a frame.
Task<> Delay(float realSeconds, CancelToken cancel = {});

namespace TaskDetail {
template <class T>
Task<> ReportEnd(Task<T> task, TaskCompletion<int> first, int index) {
    co_await task.Ended();
    first.Complete(index);
}
}  // namespace TaskDetail

/// The place of the task that ended first, in whatever way: `if (co_await WhenAny(call, Delay(5)) == 1) …too late`.
/// The others go on; their failures are dropped.
template <class... T>
Task<int> WhenAny(Task<T>... tasks) {
    TaskCompletion<int> first;
    int index = 0;
    (void(TaskDetail::ReportEnd(tasks, first, index++)), ...);
    return first.GetTask();
}
template <class T>
Task<int> WhenAny(std::vector<Task<T>> tasks) {
    TaskCompletion<int> first;
    for (size_t i = 0; i < tasks.size(); ++i) TaskDetail::ReportEnd(tasks[i], first, int(i));
    return first.GetTask();
}

/// Ends when all have, well or not; never fails itself. Ask each task how it went.
template <class... T>
Task<> WhenAll(Task<T>... tasks) {
    (co_await tasks.Ended(), ...);
}
template <class T>
Task<> WhenAll(std::vector<Task<T>> tasks) {
    for (auto& task : tasks) co_await task.Ended();
}

/// Lets `permits` in at a time, first come first served. A permit is given back when it goes, on every path.
///
///     auto permit = co_await pictures.Enter(cancel);
class TaskGate {
    struct State;

public:
    explicit TaskGate(int permits = 1);

    class Permit {
    public:
        Permit() = default;
        Permit(Permit&&) noexcept = default;
        Permit& operator=(Permit&& other) noexcept;
        ~Permit() { Release(); }
        void Release();

    private:
        friend class TaskGate;
        explicit Permit(std::shared_ptr<State> gate) : gate(std::move(gate)) {}
        std::shared_ptr<State> gate;
    };
    Task<Permit> Enter(CancelToken cancel = {});

private:
    std::shared_ptr<State> state;
};

}  // namespace Vorlane
