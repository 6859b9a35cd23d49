/*
 * Passes calls and live connections on to the wrapped transport until a script disconnects it;
 * from then on, calls get an empty answer at once and live connections close.
 */
#include "app/InterruptibleTransport.h"

namespace Vorlane {

void InterruptibleTransport::Disconnect() {
    disconnected = true;
    const auto channel = latest.lock();
    if (!channel || !channel->link) return;
    channel->link.reset();  // reports nothing more, so call `closed` here
    channel->closed("disconnected by the script");
}

void InterruptibleTransport::Call(ServerCall call, std::function<void(ServerAnswer)> answered) {
    if (disconnected) return answered({});
    transport->Call(std::move(call), std::move(answered));
}

std::unique_ptr<LiveLink> InterruptibleTransport::OpenLive(std::string token, LiveEvents events) {
    auto channel = std::make_shared<Channel>();
    // Copied before `events` is moved into the transport, since `Disconnect` needs it later.
    channel->closed = events.closed;
    latest = channel;
    // The caller still gets a link, but one without a connection behind it, so `Send` does
    // nothing.
    if (disconnected)
        channel->closed("disconnected by the script");
    else
        channel->link = transport->OpenLive(std::move(token), std::move(events));
    return std::make_unique<Link>(std::move(channel));
}

}  // namespace Vorlane
