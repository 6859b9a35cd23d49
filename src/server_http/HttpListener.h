#pragma once
#include <memory>
#include <string>

#include "base/Files.h"

namespace Vorlane {

class Server;

/// Brings the network's calls to a server: POST /v1/<procedure>, the live channel as a WebSocket at /v1/live,
/// /healthcheck, and the legal pages. Works on threads of its own from the constructor to the destructor.
class HttpListener {
public:
    struct Options {
        uint16_t port = 8710;          // 0: any free one
        std::string certificate, key;  // files, read again when they change; without them, no TLS
        Files::Path content;           // what the game was built with: texts of the legal pages
        bool limits = true;            // how often phones may call
        std::string address = "0.0.0.0";
        std::string proxy = "";            // its address: it says in X-Forwarded-For for whom it asks
        int connectionsPerAddress = 5000;  // a whole mobile network may have one
    };

    /// Throws when the port is taken or a file can't be used.
    HttpListener(Server& server, Options options);
    ~HttpListener();

    uint16_t Port() const;

private:
    struct Network;
    std::unique_ptr<Network> network;
};

}  // namespace Vorlane
