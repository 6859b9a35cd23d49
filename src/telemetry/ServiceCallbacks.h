#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <mutex>

namespace Vorlane {

/// Answers of the phone's own services, which come on threads of theirs, for the main thread:
/// `The<ServiceCallbacks>()`. A burst of them can't hold up a frame.
class ServiceCallbacks {
    struct Queue {
        std::mutex gate;
        std::deque<std::function<void()>> waiting;
    };

public:
    static constexpr int MostAFrame = 50;

    class Sender {  // for the other threads to keep
    public:
        void Post(std::function<void()> act) const;

    private:
        friend class ServiceCallbacks;
        explicit Sender(std::shared_ptr<Queue> queue) : queue(std::move(queue)) {}
        std::shared_ptr<Queue> queue;
    };
    Sender ForOthers() const { return Sender(queue); }

    /// Once a frame. One that fails is noted, and the others run.
    void Run();

private:
    std::shared_ptr<Queue> queue = std::make_shared<Queue>();
};

}  // namespace Vorlane
