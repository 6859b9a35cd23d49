/*
 * Passes calls and live links on to another transport until Enter; from then on, calls get an
 * empty answer and links are closed.
 */
#include "app/TunnelTransport.h"

namespace Vorlane {

void TunnelTransport::Enter() {
    inTunnel = true;
    const auto open = line.lock();
    if (!open || !open->link) return;
    open->link.reset();  // its own events stop here
    open->closed("tunnel");
}

void TunnelTransport::Call(ServerCall call, std::function<void(ServerAnswer)> answered) {
    if (inTunnel) return answered({});
    behind->Call(std::move(call), std::move(answered));
}

std::unique_ptr<LiveLink> TunnelTransport::OpenLive(std::string token, LiveEvents events) {
    // The returned Link owns the line; the transport only watches it, so Enter finds nothing once
    // it is gone.
    auto opened = std::make_shared<Line>();
    opened->closed = events.closed;
    line = opened;
    if (inTunnel)
        opened->closed("tunnel");
    else
        opened->link = behind->OpenLive(std::move(token), std::move(events));
    return std::make_unique<Link>(std::move(opened));
}

}  // namespace Vorlane
