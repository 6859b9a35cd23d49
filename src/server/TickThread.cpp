/*
 * Runs the server's tick on a thread of its own, which sleeps on a condition variable between
 * ticks so that the destructor can wake it early and join it.
 */
#include "server/TickThread.h"

#include "base/Failure.h"
#include "server/Server.h"

namespace Vorlane {

TickThread::TickThread(Server& server)
    : thread([this, &server] {
          constexpr std::chrono::milliseconds Interval(50);
          auto next = std::chrono::steady_clock::now();
          std::unique_lock lock(mutex);
          // Each deadline is 50 ms after the previous one, not after the tick's end, so a slow
          // tick doesn't shift the schedule.
          while (!wake.wait_until(lock, next += Interval, [this] { return stopping; })) {
              // Unlocked, so that the destructor can set the flag during a tick.
              lock.unlock();
              TryTo("TickThread", [&server] { server.Tick(); });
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
