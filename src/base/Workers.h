#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace Vorlane {

/// A few threads for what somebody else can't wait for. What was added is done before they end.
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
