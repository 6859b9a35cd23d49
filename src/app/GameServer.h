#pragma once
#include <memory>

#include "app/Options.h"

namespace Vorlane {

class EmbeddedDoor;
class TunnelDoor;

/// Selects the game's server: the embedded one, or that of --server. In a script, the embedded server answers within
/// the frame and follows the script's clock, which begins at noon on 14 March 2026.
class GameServer {
public:
    /// It must outlive the world, whose services use the server until their end.
    explicit GameServer(const Options& options) : options(options) {}
    ~GameServer();

    void Open();  // for the current world

    /// The embedded server's door in a script, otherwise null.
    static EmbeddedDoor* InScript();
    /// The door to a remote server in a script, otherwise null.
    static TunnelDoor* Tunnel();
    static double Now();  // Unix seconds, in a script

private:
    const Options& options;
    std::shared_ptr<EmbeddedDoor> own;
};

}  // namespace Vorlane
