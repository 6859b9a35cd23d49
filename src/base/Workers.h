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
    void Add(std::function<void()> work);

private:
    void RunWork();

    std::mutex mutex;
    std::condition_variable changed;
    std::deque<std::function<void()>> waiting;
    bool stopping = false;
    std::vector<std::thread> threads;
};

}  // namespace Vorlane
