/*
 * Beats the server from a dedicated thread until the destructor, which waits for a running beat to
 * finish.
 */
#include "server/Heartbeat.h"

#include "base/Log.h"
#include "server/Server.h"

namespace Vorlane {

Heartbeat::Heartbeat(Server& server)
    : thread([this, &server] {
          constexpr std::chrono::milliseconds Pace(50);
          auto next = std::chrono::steady_clock::now();
          std::unique_lock lock(gate);
          // Each deadline is counted from the previous deadline, not from the beat's end, so a
          // slow beat doesn't shift the later ones.
          while (!wake.wait_until(lock, next += Pace, [this] { return ending; })) {
              // The destructor can set `ending` while a beat runs.
              lock.unlock();
              try {
                  server.Beat();
              } catch (const std::exception& e) {
                  LogError(std::string("[Heartbeat] ") + e.what());
              }
              lock.lock();
          }
      }) {}

Heartbeat::~Heartbeat() {
    {
        std::lock_guard lock(gate);
        ending = true;
    }
    wake.notify_all();
    thread.join();
}

}  // namespace Vorlane
