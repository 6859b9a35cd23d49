#pragma once
#include <condition_variable>
#include <mutex>
#include <thread>

namespace Vorlane {

class Server;

/// Lets time pass for the matches of a server that stands alone.
class Heartbeat {
public:
    explicit Heartbeat(Server& server);
    ~Heartbeat();

private:
    std::mutex gate;
    std::condition_variable wake;
    bool ending = false;
    std::thread thread;
};

}  // namespace Vorlane
