#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace Vorlane {

/// A few threads for slow work. The destructor waits until everything that was added is done.
class Workers {
public:
    explicit Workers(int count);
    ~Workers();
    void Add(std::function<void()> act);

private:
    void Work();

    std::mutex gate;
    std::condition_variable wake;
    std::deque<std::function<void()>> waiting;
    bool ending = false;
    std::vector<std::thread> threads;
};

}  // namespace Vorlane
