#pragma once
#include <memory>
#include <mutex>
#include <thread>

#include "engine/World.h"

namespace Vorlane {

/// Runs callbacks from other threads on the main thread, in the owner's world. They are dropped once the owner is
/// destroyed. Create it on the main thread.
template <class Owner>
class MainThreadCallbacks {
    struct State {
        explicit State(Owner* owner) : owner(owner) {}
        std::mutex mutex;
        Owner* owner;
        World& world = World::Current();
        const std::thread::id mainThread = std::this_thread::get_id();
    };

public:
    explicit MainThreadCallbacks(Owner* owner) : state(std::make_shared<State>(owner)) {}
    ~MainThreadCallbacks() {
        const std::lock_guard lock(state->mutex);
        state->owner = nullptr;
    }
    MainThreadCallbacks(const MainThreadCallbacks&) = delete;

    class Sender {  // other threads keep a copy
    public:
        /// Calls `callback` with the owner in the next frame.
        template <class Callback>
        void Post(Callback callback) const {
            const std::lock_guard lock(state->mutex);
            if (state->owner)
                state->world.Post([state = state, callback = std::move(callback)]() mutable { Run(*state, callback); });
        }
        /// The same, but calls it at once if this is the main thread.
        template <class Callback>
        void RunOrPost(Callback callback) const {
            if (std::this_thread::get_id() != state->mainThread) return Post(std::move(callback));
            Run(*state, callback);
        }

    private:
        friend class MainThreadCallbacks;
        explicit Sender(std::shared_ptr<State> state) : state(std::move(state)) {}
        std::shared_ptr<State> state;
    };
    Sender GetSender() const { return Sender(state); }

private:
    template <class Callback>
    static void Run(State& state, Callback& callback) {
        if (!state.owner) return;
        const World::Use here(state.world);
        callback(*state.owner);
    }

    std::shared_ptr<State> state;
};

}  // namespace Vorlane
