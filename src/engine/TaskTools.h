#pragma once
// Cancelling tasks, and waiting for several at once.

#include "engine/Task.h"

namespace Vorlane {

// --- cancelling ---

/// Tells a task to stop. The task must check the token wherever it can stop cleanly. A default token is never
/// cancelled.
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

/// Waits in real time. When cancelled, it throws TaskCancelled within a frame.
Task<> Delay(float realSeconds, CancelToken cancel = {});

namespace TaskDetail {
template <class T>
Task<> ReportEnd(Task<T> task, TaskCompletion<int> first, int index) {
    co_await task.Ended();
    first.Complete(index);
}
}  // namespace TaskDetail

/// Index of the task that ended first, even by failing: `co_await WhenAny(call, Delay(5)) == 1` is a timeout. The other
/// tasks go on; their failures are ignored.
template <class... T>
Task<int> WhenAny(Task<T>... tasks) {
    TaskCompletion<int> first;
    int index = 0;
    (void(TaskDetail::ReportEnd(tasks, first, index++)), ...);
    return first.GetTask();
}

/// Ends when all tasks have ended, even by failing; never fails itself. Check each task for its result.
template <class... T>
Task<> WhenAll(Task<T>... tasks) {
    (co_await tasks.Ended(), ...);
}

/// A semaphore: lets `permits` tasks in at a time, in the order of their calls. Destroying a Permit releases it.
///
///     auto permit = co_await pictures.Enter(cancel);
class TaskSemaphore {
    struct State;

public:
    explicit TaskSemaphore(int permits = 1);

    class Permit {
    public:
        Permit() = default;
        Permit(Permit&&) noexcept = default;
        ~Permit() { Release(); }
        void Release();

    private:
        friend class TaskSemaphore;
        explicit Permit(std::shared_ptr<State> semaphore) : semaphore(std::move(semaphore)) {}
        std::shared_ptr<State> semaphore;
    };
    Task<Permit> Enter(CancelToken cancel = {});

private:
    std::shared_ptr<State> state;
};

}  // namespace Vorlane
