#pragma once
#include <memory>
#include <string>

#include "base/Files.h"

namespace Vorlane {

class Server;

/// Connects a server to the network: POST /v1/<procedure>, the live channel as a WebSocket at /v1/live, /healthcheck,
/// downloads at /media/, and the legal pages. Runs on its own threads until it is destroyed.
class HttpListener {
public:
    struct Options {
        uint16_t port = 8710;          // 0: any free one
        std::string certificate, key;  // files, read again when they change; without them, no TLS
        Files::Path content;           // the game's content folder, with the texts of the legal pages
        bool limits = true;            // rate limits for phones
        std::string address = "0.0.0.0";
        std::string proxy = "";            // a reverse proxy's address: its X-Forwarded-For names the client
        int connectionsPerAddress = 5000;  // a whole mobile network may share an address
        int strangers = 3000;              // connections without a session; a third of them for one address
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
