#pragma once
#include <memory>
#include <string>

#include "protocol/ServerTransport.h"

namespace Vorlane {

struct ServerAddress {
    bool secure = false;
    std::string host, port;
};

/// The WebSockets of the live channel, on a thread of their own. Events come on that thread, in order.
class LiveSockets {
public:
    LiveSockets();
    ~LiveSockets();

    std::unique_ptr<LiveLink> Open(const ServerAddress& address, std::string path, std::string token,
                                   LiveEvents events);

private:
    struct Network;
    std::shared_ptr<Network> network;  // every link holds it, too
};

}  // namespace Vorlane
