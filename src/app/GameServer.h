#pragma once
#include <memory>

#include "app/Options.h"

namespace Vorlane {

class EmbeddedServer;
class TunnelTransport;

/// Selects the game's server: the embedded one, or that of --server. In a script, the embedded server answers within
/// the frame and follows the script's clock, which begins at noon on 14 March 2026.
class GameServer {
public:
    /// It must outlive the world, whose services use the server until their end.
    explicit GameServer(const Options& options) : options(options) {}
    ~GameServer();

    void Open();  // for the current world

    /// The embedded server in a script, otherwise null.
    static EmbeddedServer* InScript();
    /// The connection to a remote server in a script, otherwise null.
    static TunnelTransport* Tunnel();
    static double Now();  // Unix seconds, in a script

private:
    const Options& options;
    std::shared_ptr<EmbeddedServer> own;
};

}  // namespace Vorlane
