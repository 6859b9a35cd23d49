#include "app/GameServer.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "app/TunnelTransport.h"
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

EmbeddedServer* scripted = nullptr;
TunnelTransport* tunnel = nullptr;
double scriptStart = FirstNoon;

ServerOptions Prepare(const Options& options) {
    const auto settings = Resources::Text("server.json");
    if (!settings) throw std::runtime_error("server.json is missing");
    ServerOptions server;
    server.settings = ServerSettings::Read(*settings);
    server.file = Resources::DataFolder() / "server.db";
    if (options.script.empty()) return server;
    server.clock = [] { return scriptStart + double(Time::RealNow()); };
    server.durability = Store::Durability::Trial;
    server.seed = options.seed.value_or(1);
    server.faults = true;
    return server;
}

Task<> TickEveryFrame(std::weak_ptr<EmbeddedServer> embedded) {
    for (;;) {
        co_await NextFrame();
        if (const auto open = embedded.lock())
            open->Tick();
        else
            co_return;
    }
}

/// Slows the script down to real time, which a server on the network needs.
Task<> KeepToRealTime() {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    const double first = Time::SinceStart();
    for (;;) {
        co_await NextFrame();
        const std::chrono::duration<double> played(Time::SinceStart() - first);
        std::this_thread::sleep_until(start + std::chrono::duration_cast<Clock::duration>(played));
    }
}

}  // namespace

void GameServer::Open() {
    const bool script = !options.script.empty();
    if (!options.server.empty()) {
        auto network = std::make_shared<HttpTransport>(options.server, std::string(ClientKey));
        if (!script) return Backend::Use(std::move(network));
        const auto way = std::make_shared<TunnelTransport>(std::move(network));
        tunnel = way.get();
        Backend::Use(way);
        KeepToRealTime();
        return;
    }
    if (options.resumption) scriptStart = options.resumption->clock;
    own = std::make_shared<EmbeddedServer>([options = options] { return Prepare(options); },
                                           script ? EmbeddedServer::Pace::SameFrame : EmbeddedServer::Pace::OwnThread);
    Backend::Use(own);
    if (!script) return;
    Calendar::Use(&Now);
    scripted = own.get();
    TickEveryFrame(own);
}

GameServer::~GameServer() {
    scripted = nullptr;
    tunnel = nullptr;
}

EmbeddedServer* GameServer::InScript() {
    return scripted;
}
TunnelTransport* GameServer::Tunnel() {
    return tunnel;
}
double GameServer::Now() {
    return scripted && scripted->Get() ? scripted->Get()->Clock() : scriptStart;
}

}  // namespace Vorlane
