#pragma once
#include <optional>

#include "backend/LiveSockets.h"

namespace Vorlane {

/// The way to a server on the network: `Backend::Use(std::make_shared<HttpDoor>("https://play.example", key))`.
/// To be called on the main thread, where its answers come, too.
class HttpDoor : public ServerDoor {
public:
    /// `clientKey` tells the server which build asks, where no session does.
    HttpDoor(std::string url, std::string clientKey);

    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override;
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override;
    std::string Address() const override { return url; }

private:
    const std::string url, clientKey;  // without a slash at its end
    const std::optional<ServerAddress> address;
    LiveSockets sockets;
};

}  // namespace Vorlane
