#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <mutex>

namespace Vorlane {

/// Runs the callbacks of the phone's services on the main thread: `The<ServiceCallbacks>()`. The limit per frame keeps
/// a burst from stalling the game.
class ServiceCallbacks {
    struct Queue {
        std::mutex mutex;
        std::deque<std::function<void()>> waiting;
    };

public:
    static constexpr int MostAFrame = 50;

    class Sender {  // other threads keep a copy
    public:
        void Post(std::function<void()> callback) const;

    private:
        friend class ServiceCallbacks;
        explicit Sender(std::shared_ptr<Queue> queue) : queue(std::move(queue)) {}
        std::shared_ptr<Queue> queue;
    };
    Sender GetSender() const { return Sender(queue); }

    /// Call once a frame. If a callback throws, the exception is recorded and the others still run.
    void Run();

private:
    std::shared_ptr<Queue> queue = std::make_shared<Queue>();
};

}  // namespace Vorlane
