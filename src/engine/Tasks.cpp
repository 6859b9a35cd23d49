/*
 * Resumes a world's coroutines once a frame and ends those that were stopped or may no longer run.
 * A coroutine enters the runner's list in Begin() and goes on either because something it awaited
 * put it into `ready`, or because its question in `waits` was answered with true. Both ways lead
 * through Resume(). Finish() and Free() both take it out through Remove(), which clears `frame`,
 * so a null `frame` marks a coroutine that can't be resumed any more.
 */
#include "engine/Routine.h"
#include "engine/TaskTools.h"
#include "engine/WorldState.h"

#include <algorithm>
#include <deque>

namespace Vorlane {

// --- coroutines ---

void Coroutine::Begin(std::coroutine_handle<> handle) {
    frame = handle;
    runner = &TaskRunner::Current();
    index = runner->coroutines.size();
    runner->coroutines.push_back(shared_from_this());
}

void Coroutine::Stop() {
    if (done) return;
    stopped = true;
    // A running coroutine is still on the call stack, so its frame can't be destroyed here; the
    // flag makes the runner free it later.
    if (frame && !running) runner->Free(*this);
}

void Coroutine::Finish() {
    done = true;
    if (frame) runner->Remove(*this);
    // Waiters are queued, not resumed, so none of their code runs inside Finish().
    for (auto& waiting : std::exchange(waiters, {}))
        if (waiting->frame) waiting->runner->Wake(waiting);
}

// --- the runner ---

TaskRunner& TaskRunner::Current() {
    return World::Current().Internals().tasks;
}

void TaskRunner::Wake(std::shared_ptr<Coroutine> coroutine) {
    ready.push_back(std::move(coroutine));
}

void TaskRunner::WakeWhen(Coroutine& coroutine, bool (*isReady)(void*, const Clock&), void* context) {
    waits.push_back({coroutine.shared_from_this(), isReady, context, clock.frame});
}

void TaskRunner::Run() {
    FreeStopped();
    WakeReady();
    CheckWaits();
    // Coroutines that ended in CheckWaits() may have woken others, which thus go on in the same
    // frame.
    WakeReady();
}

void TaskRunner::WakeReady() {
    for (size_t i = 0; i < ready.size(); ++i) {  // those woken meanwhile join the queue
        // Moved out first, since Wake() may reallocate `ready` while this coroutine runs.
        auto coroutine = std::move(ready[i]);
        Resume(*coroutine);
    }
    ready.clear();
}

void TaskRunner::CheckWaits() {
    const size_t count = waits.size();
    size_t kept = 0;
    for (size_t i = 0; i < count; ++i) {
        Wait wait = std::move(waits[i]);
        Coroutine& coroutine = *wait.coroutine;
        // `context` lies in the coroutine's frame, so it must not be asked once that is gone.
        if (!coroutine.frame || coroutine.Over()) continue;
        bool over = false;
        // A wait begun in this frame is kept unasked, or NextFrame() could go on at once.
        if (wait.since != clock.frame) {
            coroutine.running = true;  // `ready()` may stop this coroutine: free it only afterwards
            over = wait.ready(wait.context, clock);
            coroutine.running = false;
            if (coroutine.stopped) {
                Free(coroutine);
                continue;
            }
        }
        if (over)
            Resume(coroutine);
        else
            waits[kept++] = std::move(wait);
    }
    // Resumed coroutines append new waits behind `count`. With three waits, of which the second
    // ends and waits again, `kept` is 2 and index 2 is erased; the new one moves up from 3.
    waits.erase(waits.begin() + ptrdiff_t(kept), waits.begin() + ptrdiff_t(count));
}

void TaskRunner::Resume(Coroutine& coroutine) {
    if (!coroutine.frame || coroutine.Over()) return;
    coroutine.running = true;
    coroutine.frame.resume();
    if (coroutine.frame && coroutine.stopped) Free(coroutine);  // it was stopped while it ran
}

void TaskRunner::Remove(Coroutine& coroutine) {
    const size_t index = coroutine.index;
    coroutine.frame = nullptr;
    // The last entry fills the gap, so its index must change with it.
    coroutines.back()->index = index;
    std::swap(coroutines[index], coroutines.back());
    coroutines.pop_back();
}

void TaskRunner::Free(Coroutine& coroutine) {
    auto alive = coroutine.shared_from_this();
    auto frame = coroutine.frame;
    // Comes before destroy(), so that a Stop() or Finish() during the destruction finds no frame
    // to free again.
    Remove(coroutine);
    frame.destroy();
}

void TaskRunner::FreeStopped() {
    for (size_t i = 0; i < coroutines.size();) {
        Coroutine& coroutine = *coroutines[i];
        if (coroutine.running || !coroutine.Over()) {
            ++i;
        } else {
            Free(coroutine);  // may free or start others: search again
            i = 0;
        }
    }
}

void TaskRunner::FreeAll() {
    while (!coroutines.empty()) Free(*coroutines.back());
    // Cleared last, because freeing a coroutine can still wake its waiters.
    ready.clear();
    waits.clear();
}

// --- tasks ---

TaskStateBase::~TaskStateBase() {
    if (error && !cancelled && !handled) ReportFailure("Task", error);
}

void TaskStateBase::Fail(std::exception_ptr why) {
    error = std::move(why);
    try {
        std::rethrow_exception(error);
    } catch (const TaskCancelled&) {
        cancelled = true;
    } catch (...) {
    }
}

namespace TaskDetail {
namespace {
const Tracked* nextOwner = nullptr;
}
const Tracked* TakeNextOwner() {
    // Emptied on reading, so that one task at most adopts this owner.
    return std::exchange(nextOwner, nullptr);
}
void SetNextOwner(const Tracked* owner) {
    nextOwner = owner;
}
}  // namespace TaskDetail

Task<> Delay(float realSeconds, CancelToken cancel) {
    const double due = TaskRunner::Current().clock.realNow + realSeconds;
    co_await FrameWait([&](const TaskRunner::Clock& clock) { return clock.realNow >= due || cancel.Cancelled(); });
    cancel.ThrowIfCancelled();
}

// --- semaphores ---

struct TaskSemaphore::State {
    explicit State(int permits) : permits(permits) {}
    int permits;
    std::deque<int> queue;  // tickets
    int lastTicket = 0;
};

TaskSemaphore::TaskSemaphore(int permits) : state(std::make_shared<State>(permits)) {}

void TaskSemaphore::Permit::Release() {
    // Emptying `semaphore` keeps a second Release() from returning the permit twice.
    if (auto open = std::exchange(semaphore, nullptr)) ++open->permits;
}

Task<TaskSemaphore::Permit> TaskSemaphore::Enter(CancelToken cancel) {
    struct Place {  // the destructor leaves the queue even if the waiting task is ended
        std::shared_ptr<State> state;
        int ticket;
        bool First() const { return state->permits > 0 && state->queue.front() == ticket; }
        ~Place() { std::erase(state->queue, ticket); }
    } place{state, ++state->lastTicket};
    place.state->queue.push_back(place.ticket);
    // With one permit taken, tickets 2 and 3 wait; once it is back, 3 still fails First() until 2
    // has left the queue.
    if (!place.First()) co_await Until([&] { return place.First() || cancel.Cancelled(); });
    // Throws before a permit is taken, so none has to be given back.
    cancel.ThrowIfCancelled();
    --place.state->permits;
    co_return Permit(place.state);
}

// --- routines ---

void RoutineState::SetOwner(const Component& component) {
    owner = Ref<const Tracked>(component);
    hasOwner = true;
    const SceneObject& home = component.Object();  // not a Ref, which would be empty if it was destroyed
    timesDeactivated = home.TimesDeactivated();
    // On an inactive object `object` isn't set, and MayRun() refuses.
    if (home.Active()) object = home;
}

bool RoutineState::MayRun() const {
    // Comparing counts also ends a routine whose object is active again: begun at 2, it is over at
    // 3.
    return owner && object && object->TimesDeactivated() == timesDeactivated;
}

void Routine::promise_type::unhandled_exception() {
    try {
        throw;
    } catch (const TaskCancelled&) {
    } catch (...) {
        ReportFailure("Routine", std::current_exception());
    }
}

}  // namespace Vorlane
