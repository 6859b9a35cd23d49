#pragma once
// How routines work inside; Routine.h tells how to use them.

#include "engine/Task.h"
#include "engine/World.h"

namespace Vorlane {

class RoutineState : public Coroutine {
public:
    void SetOwner(const Component& component);

protected:
    bool MayRun() const override;

private:
    Ref<const SceneObject> object;
    int timesDeactivated = 0;
};

class Routine {
public:
    class promise_type;

    Routine() = default;  // nothing runs
    bool Running() const { return state && !state->Over(); }
    /// Ends it and the routine that it awaits. Destroying the handle doesn't end it.
    void Stop() {
        if (state) std::exchange(state, nullptr)->Stop();
    }

    class Awaiter {
    public:
        explicit Awaiter(std::shared_ptr<RoutineState> inner) : inner(std::move(inner)) {}
        Awaiter(Awaiter&&) = default;
        ~Awaiter() {
            if (waiting) inner->Stop();  // the awaiting routine was ended: end this one too
        }
        bool await_ready() const { return !inner || inner->Over(); }
        template <class P>
        void await_suspend(std::coroutine_handle<P> handle) {
            auto& self = *handle.promise().Shared();
            waiting = true;
            self.Suspended();
            inner->WakeWhenDone(self);
        }
        void await_resume() { waiting = false; }

    private:
        std::shared_ptr<RoutineState> inner;
        bool waiting = false;
    };
    /// Waits until the other routine has ended, for whatever reason.
    Awaiter operator co_await() const { return Awaiter(state); }

private:
    explicit Routine(std::shared_ptr<RoutineState> state) : state(std::move(state)) {}
    std::shared_ptr<RoutineState> state;
};

class Routine::promise_type : public CoroutinePromise<RoutineState> {
public:
    /// The owner is the method's own component, or the first parameter of a free function or lambda.
    template <class... Args>
    explicit promise_type(Args&... args) {
        state->SetOwner(*ComponentAmong(args...));
    }
    Routine get_return_object() {
        Begin(std::coroutine_handle<promise_type>::from_promise(*this));
        return Routine(state);
    }

    struct Start {  // on an inactive object, the routine never starts
        RoutineState& state;
        bool await_ready() const noexcept { return !state.Over(); }
        void await_suspend(std::coroutine_handle<>) noexcept { state.Suspended(); }
        void await_resume() const noexcept {}
    };
    Start initial_suspend() noexcept { return {*state}; }
    void return_void() {}
    void unhandled_exception();

private:
    /// The first or second argument: of a lambda, the first one is the lambda itself.
    template <int Index = 0, class First, class... Rest>
    static const Component* ComponentAmong(First& first, Rest&... rest) {
        if constexpr (std::derived_from<std::remove_cv_t<First>, Component>) {
            return &first;
        } else {
            static_assert(Index == 0 && sizeof...(Rest) > 0,
                          "a routine belongs to a component: make it a method of one");
            return ComponentAmong<Index + 1>(rest...);
        }
    }
};

namespace TaskDetail {
template <class Step>
auto AnimateOn(float TaskRunner::Clock::*delta, float seconds, Step step) {
    if (seconds > 0) step(0.0f);
    return FrameWait([=, passed = 0.0f](const TaskRunner::Clock& clock) mutable {
        passed += clock.*delta;
        const bool over = !(passed < seconds);
        step(over ? 1.0f : passed / seconds);
        return over;
    });
}
}  // namespace TaskDetail

/// Calls `step(k)` now and then once a frame, with k from exactly 0 to exactly 1, over real time.
template <class Step>
auto Animate(float seconds, Step step) {
    return TaskDetail::AnimateOn(&TaskRunner::Clock::realDelta, seconds, std::move(step));
}
/// The same over scaled time.
template <class Step>
auto AnimateScaled(float seconds, Step step) {
    return TaskDetail::AnimateOn(&TaskRunner::Clock::delta, seconds, std::move(step));
}

inline auto operator co_await(SceneLoad load) {
    return Until([load = std::move(load)] { return load.Done(); });
}

}  // namespace Vorlane
