/*
 * Wraps another transport and answers with that transport's address. A live connection sits in a
 * Line that the Link shares, while this class holds it only weakly and so doesn't keep it alive.
 */
#pragma once
#include <memory>

#include "protocol/ServerTransport.h"

namespace Vorlane {

/// The connection to a remote server, with a simulated network loss: between `Enter` and `Leave`, nothing gets through.
class TunnelTransport : public ServerTransport {
public:
    explicit TunnelTransport(std::shared_ptr<ServerTransport> behind) : behind(std::move(behind)) {}

    void Enter();
    void Leave() { inTunnel = false; }
    std::string Address() const override { return behind->Address(); }

private:
    struct Line {
        std::unique_ptr<LiveLink> link;
        std::function<void(std::string)> closed;
    };
    struct Link : LiveLink {
        explicit Link(std::shared_ptr<Line> line) : line(std::move(line)) {}
        void Send(std::string text) override {
            // A Line may outlive its own link. Text sent after that is dropped without an error.
            if (line->link) line->link->Send(std::move(text));
        }
        std::shared_ptr<Line> line;
    };

    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override;
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override;

    std::shared_ptr<ServerTransport> behind;
    std::weak_ptr<Line> line;
    bool inTunnel = false;
};

}  // namespace Vorlane
