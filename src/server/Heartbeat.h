#pragma once
#include <condition_variable>
#include <mutex>
#include <thread>

namespace Vorlane {

class Server;

/// Calls Server::Beat every 50 ms from its own thread, in vorlane-server. Inside the game, EmbeddedServer does it.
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
