#pragma once
#include <memory>

#include "app/Options.h"

namespace Vorlane {

class EmbeddedServer;
class InterruptibleTransport;

/// Connects the game to the embedded server or to that of --server. In a script, the embedded server answers within the
/// frame and follows the script's clock, which begins at noon on 14 March 2026.
class GameServer {
public:
    /// Create it before the world and destroy it after it: the world's services use the server until their end.
    explicit GameServer(const Options& options) : options(options) {}
    ~GameServer();

    void Open();  // for the current world

    // Only in a script, otherwise null.
    static EmbeddedServer* Embedded();
    static InterruptibleTransport* Remote();

    static double Now();  // the script's date and time, in Unix seconds

private:
    const Options& options;
    std::shared_ptr<EmbeddedServer> embedded;
};

}  // namespace Vorlane
