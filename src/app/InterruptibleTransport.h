/*
 * Lets a script cut the network under a running game. The game holds a `Link`, whose `Channel` is
 * shared with the transport, so the real connection can be taken away while the game's link stays
 * valid.
 */
#pragma once
#include <memory>

#include "protocol/ServerTransport.h"

namespace Vorlane {

/// A connection that scripts can interrupt: after `Disconnect`, nothing new gets through until `Reconnect`.
class InterruptibleTransport : public ServerTransport {
public:
    explicit InterruptibleTransport(std::shared_ptr<ServerTransport> transport) : transport(std::move(transport)) {}

    void Disconnect();
    void Reconnect() { disconnected = false; }
    std::string Address() const override { return transport->Address(); }

private:
    struct Channel {
        std::unique_ptr<LiveLink> link;  // null once disconnected
        std::function<void(std::string)> closed;
    };
    struct Link : LiveLink {
        explicit Link(std::shared_ptr<Channel> channel) : channel(std::move(channel)) {}
        void Send(std::string text) override {
            if (channel->link) channel->link->Send(std::move(text));
        }
        std::shared_ptr<Channel> channel;
    };

    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override;
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override;

    std::shared_ptr<ServerTransport> transport;
    // Weak, so that a connection the game has given up isn't kept open. Only the one opened last
    // can be cut.
    std::weak_ptr<Channel> latest;
    // `Reconnect` merely clears this: a link that was cut stays dead, and the game has to open a
    // new one.
    bool disconnected = false;
};

}  // namespace Vorlane
