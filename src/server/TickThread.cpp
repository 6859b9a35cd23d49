#include "server/TickThread.h"

#include "base/Log.h"
#include "server/Server.h"

namespace Vorlane {

TickThread::TickThread(Server& server)
    : thread([this, &server] {
          constexpr std::chrono::milliseconds Interval(50);
          auto next = std::chrono::steady_clock::now();
          std::unique_lock lock(mutex);
          while (!wake.wait_until(lock, next += Interval, [this] { return stopping; })) {
              lock.unlock();
              try {
                  server.Tick();
              } catch (const std::exception& e) {
                  LogError(std::string("[Server] tick: ") + e.what());
              }
              lock.lock();
          }
      }) {}

TickThread::~TickThread() {
    {
        std::lock_guard lock(mutex);
        stopping = true;
    }
    wake.notify_all();
    thread.join();
}

}  // namespace Vorlane
