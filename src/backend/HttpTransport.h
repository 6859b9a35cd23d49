#pragma once
#include <optional>

#include "backend/LiveSockets.h"

namespace Vorlane {

/// Connects to a server over the network: `Backend::Use(std::make_shared<HttpTransport>("https://play.example", key))`.
/// Call it on the main thread; replies arrive there too.
class HttpTransport : public ServerTransport {
public:
    /// `clientKey` identifies the build in requests without a session.
    HttpTransport(std::string url, std::string clientKey);

    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override;
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override;
    std::string Address() const override { return url; }

private:
    const std::string url, clientKey;  // `url` has no trailing slash
    const std::optional<ServerAddress> address;
    LiveSockets sockets;
};

}  // namespace Vorlane
