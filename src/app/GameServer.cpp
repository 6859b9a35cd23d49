/*
 * Decides which server the game talks to and, in a script, ties that server to the game's time.
 * `Open` either connects over HTTP or creates the embedded server, which has its own thread in
 * normal play but is ticked by a coroutine in each frame of a script. The pointers below let the
 * static functions reach the script's server or connection; they own nothing, and the destructor
 * clears them.
 */
#include "app/GameServer.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "app/InterruptibleTransport.h"
#include "backend/Backend.h"
#include "backend/HttpTransport.h"
#include "base/Calendar.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "server/EmbeddedServer.h"

namespace Vorlane {
namespace {

constexpr double FirstNoon = 1'773'489'600;          // 14 March 2026, UTC
constexpr std::string_view ClientKey = "vorlane-1";  // identifies the build; not secret

// Null outside scripts.
EmbeddedServer* embeddedInScript = nullptr;
InterruptibleTransport* remoteInScript = nullptr;
// The script's time when `Time::RealNow()` is 0. After a restart, it is the clock that the
// previous process handed over.
double scriptStart = FirstNoon;

ServerOptions ReadServerOptions(const Options& options) {
    const auto settings = Resources::Text("server.json");
    if (!settings) throw std::runtime_error("server.json is missing");
    ServerOptions server;
    server.settings = ServerSettings::Read(*settings);
    server.file = Resources::DataFolder() / "server.db";
    if (options.script.empty()) return server;
    // Follows the game's time: 90 s after the start it is 12:01:30. The fixed default seed below
    // makes runs repeatable.
    server.clock = [] { return scriptStart + Time::RealNow(); };
    server.durability = Store::Durability::None;
    server.seed = options.seed.value_or(1);
    server.testHooks = true;
    return server;
}

// Holds the server only weakly, so this loop doesn't keep it alive and ends once its last owner
// lets go.
Task<> TickEveryFrame(std::weak_ptr<EmbeddedServer> embedded) {
    for (;;) {
        co_await NextFrame();
        if (const auto open = embedded.lock())
            open->Tick();
        else
            co_return;
    }
}

/// Slows the script down to real time, because a remote server runs in real time.
Task<> KeepToRealTime() {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    const double gameStart = Time::RealNow();
    for (;;) {
        co_await NextFrame();
        const std::chrono::duration<double> played(Time::RealNow() - gameStart);
        // Measured from the start and not from the last frame, so small delays don't add up. If 2
        // s were played in 1.5 s, it sleeps for 0.5 s; if the game is behind, it returns at once.
        std::this_thread::sleep_until(start + std::chrono::duration_cast<Clock::duration>(played));
    }
}

void UseRemoteServer(const std::string& address, bool script) {
    auto network = std::make_shared<HttpTransport>(address, std::string(ClientKey));
    if (!script) return Backend::Use(std::move(network));
    const auto interruptible = std::make_shared<InterruptibleTransport>(std::move(network));
    remoteInScript = interruptible.get();
    Backend::Use(interruptible);
    KeepToRealTime();
}

}  // namespace

void GameServer::Open() {
    const bool script = !options.script.empty();
    if (!options.server.empty()) return UseRemoteServer(options.server, script);
    // Has to come before the server is created, because its clock starts from this value.
    if (options.restart) scriptStart = options.restart->clock;
    // The lambda gets its own copy of the options, as it may run later and on the server's thread.
    embedded =
        std::make_shared<EmbeddedServer>([options = options] { return ReadServerOptions(options); },
                                         script ? EmbeddedServer::Pace::SameFrame : EmbeddedServer::Pace::OwnThread);
    Backend::Use(embedded);
    if (!script) return;
    Calendar::Use(&Now);
    embeddedInScript = embedded.get();
    TickEveryFrame(embedded);
}

GameServer::~GameServer() {
    embeddedInScript = nullptr;
    remoteInScript = nullptr;
}

EmbeddedServer* GameServer::Embedded() {
    return embeddedInScript;
}
InterruptibleTransport* GameServer::Remote() {
    return remoteInScript;
}
double GameServer::Now() {
    return embeddedInScript && embeddedInScript->Get() ? embeddedInScript->Get()->Clock() : scriptStart;
}

}  // namespace Vorlane
