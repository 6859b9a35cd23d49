#pragma once
// Asynchronous work as a coroutine.
//
//     Task<Outcome> Wallet::Buy(std::string item) {         // a member or free function that returns a Task
//         auto reply = co_await Backend::Call<…>(…);        // runs at once up to its first real wait
//         co_return reply.outcome;                          // later continues on the main thread
//     }
//     Buy("ball_lune");                                     // not awaited: a failure is logged, never a crash
//
// Several coroutines may await the same task; its exception is rethrown in each. Awaiting a finished task doesn't wait.
// TaskTools.h waits for several tasks at once, and cancels them.

#include <concepts>
#include <optional>
#include <string>
#include <type_traits>

#include "base/Failure.h"
#include "engine/Coroutine.h"

namespace Vorlane {

class TaskStateBase : public Coroutine {
public:
    ~TaskStateBase() override;  // logs a failure that nobody read
    bool Cancelled() const { return Done() && cancelled; }
    void Fail(std::exception_ptr why);
    void Cancel() { Fail(std::make_exception_ptr(TaskCancelled())); }

    std::exception_ptr error;
    bool cancelled = false;
    bool handled = false;  // somebody read the result, or awaits only the end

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

/// Handle to a task. Copies refer to the same task; destroying the handle doesn't stop the task.
template <class T = void>
class Task {
public:
    using promise_type = TaskPromise<T>;

    Task() = default;  // no task: not Valid, and must not be awaited
    explicit Task(std::shared_ptr<TaskState<T>> state) : state(std::move(state)) {}

    bool Valid() const { return state != nullptr; }
    bool Done() const { return state && state->Done(); }
    bool Succeeded() const { return Done() && !state->error; }
    bool Failed() const { return Done() && state->error && !state->cancelled; }
    bool Cancelled() const { return state && state->Cancelled(); }
    /// The result of a finished task, or its exception.
    T Result() const {
        if (!Done()) throw std::logic_error("the task is still running");
        state->handled = true;
        if (state->error) std::rethrow_exception(state->error);
        if constexpr (std::copy_constructible<T>)
            return *state->value;
        else if constexpr (!std::is_void_v<T>)
            return std::move(*state->value);
    }
    /// The exception's message; empty without a failure.
    std::string FailureMessage() const { return MessageOf(Error()); }
    std::exception_ptr Error() const {
        if (!state) return {};
        state->handled = true;
        return state->error;
    }
    bool operator==(const Task& other) const { return state == other.state; }

    struct Awaiter {
        Task task;  // keeps the result alive until it is read
        bool await_ready() const { return task.Done(); }
        template <class P>
        void await_suspend(std::coroutine_handle<P> handle) {
            auto& self = *handle.promise().Shared();
            self.Suspended();
            task.state->WakeWhenDone(self);
        }
        T await_resume() { return task.Result(); }
    };
    Awaiter operator co_await() const { return {*this}; }

    /// Waits for the end without rethrowing a failure, which then isn't logged either.
    struct EndAwaiter : Awaiter {
        void await_resume() {}
    };
    EndAwaiter Ended() const {
        state->handled = true;
        return {{*this}};
    }

private:
    std::shared_ptr<TaskState<T>> state;
};

namespace TaskDetail {

// Passes the owner from StartTask to the lambda's own task, which can't see it among its parameters.
const Tracked* TakeNextOwner();
void SetNextOwner(const Tracked* owner);

// A component's method, or a function whose first parameter is a component, ends with that component, so it never
// resumes on a destroyed object. Of a lambda, the first argument is the lambda itself, so the second one counts too.
template <class... Args>
const Tracked* OwnerAmong(Args&... args) {
    const Tracked* owner = nullptr;
    int index = 0;
    [[maybe_unused]] auto look = [&](auto& arg) {
        if constexpr (std::derived_from<std::remove_cvref_t<decltype(arg)>, Tracked>)
            if (!owner && index < 2) owner = &arg;
        ++index;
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
        const Tracked* nextOwner = TaskDetail::TakeNextOwner();
        const Tracked* owner = TaskDetail::OwnerAmong(args...);
        this->SetOwner(owner ? owner : nextOwner);
    }
    Task<T> get_return_object() {
        this->Begin(std::coroutine_handle<TaskPromise>::from_promise(*this));
        return Task<T>(this->state);
    }
    std::suspend_never initial_suspend() noexcept { return {}; }
    void unhandled_exception() { this->state->Fail(std::current_exception()); }
};

/// A task that is completed by hand, for example by a callback. Only the first completion counts. Awaiting coroutines
/// resume later, never inside Complete(). Copies complete the same task; if the last copy is destroyed without a
/// result, the task is cancelled, so that nobody waits for ever.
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

/// Runs a lambda as a task: `StartTask(*this, [this]() -> Task<> { … })`. If it were called directly, its captures
/// would be destroyed at its first wait; here they live as long as the task, which ends with `owner`.
template <class Work>
std::invoke_result_t<Work&> StartTask(const Tracked& owner, Work work) {
    TaskDetail::SetNextOwner(&owner);
    auto task = work();
    TaskDetail::SetNextOwner(nullptr);
    co_return co_await task;
}
template <class Work>
std::invoke_result_t<Work&> StartTask(Work work) {
    co_return co_await work();
}

}  // namespace Vorlane
