#pragma once
#include <condition_variable>
#include <mutex>
#include <thread>

namespace Vorlane {

class Server;

/// Calls Server::Tick every 50 ms from its own thread, in vorlane-server. Inside the game, EmbeddedServer does it.
class TickThread {
public:
    explicit TickThread(Server& server);
    ~TickThread();

private:
    std::mutex mutex;
    std::condition_variable wake;
    bool stopping = false;
    std::thread thread;
};

}  // namespace Vorlane
