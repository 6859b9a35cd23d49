#pragma once
#include <memory>

#include "app/Options.h"

namespace Vorlane {

class EmbeddedDoor;
class TunnelDoor;

/// The server that this game speaks to: the one that it carries, or that of --server. In a script the carried one
/// answers at once, on the script's own time: it is noon on 14 March 2026 when the first line is played.
class GameServer {
public:
    /// It must outlive the world, whose services hold on to it until their end.
    explicit GameServer(const Options& options) : options(options) {}
    ~GameServer();

    void Open();  // for the current world

    /// Null when the server is somebody else's, and outside of scripts.
    static EmbeddedDoor* InScript();
    /// The way to a server that is somebody else's; null otherwise.
    static TunnelDoor* Tunnel();
    static double Now();  // Unix seconds, in a script

private:
    const Options& options;
    std::shared_ptr<EmbeddedDoor> own;
};

}  // namespace Vorlane
