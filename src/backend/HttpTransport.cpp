/*
 * Turns server calls into HTTP requests and opens live links through `LiveSockets`. `Call` builds
 * the address, headers and body and leaves the waiting to `Send`, which hands over the status and
 * body, with status 0 for no usable answer. The constructor reads host and port from the URL once;
 * without them `OpenLive` gives no link.
 */
#include "backend/HttpTransport.h"

#include "base/Log.h"
#include "engine/Http.h"

namespace Vorlane {
namespace {

// 4 × 1,048,576 = 4,194,304 bytes, the limit set for each call, health checks included.
constexpr size_t LargestAnswer = 4 << 20;

std::string WithoutSlash(std::string url) {
    while (url.ends_with('/')) url.pop_back();
    return url;
}

std::optional<ServerAddress> ReadAddress(std::string_view url) {
    const bool secure = url.starts_with("https://");
    if (!secure && !url.starts_with("http://")) return {};
    std::string_view host = url.substr(url.find("//") + 2);
    host = host.substr(0, host.find('/'));
    const size_t colon = host.rfind(':');
    if (colon == host.npos) return ServerAddress{secure, std::string(host), secure ? "443" : "80"};
    return ServerAddress{secure, std::string(host.substr(0, colon)), std::string(host.substr(colon + 1))};
}

// The parameters are taken by value because the coroutine goes on after `Call` has returned.
Task<> Send(std::string url, HttpOptions options, std::function<void(ServerAnswer)> answered) {
    HttpReply reply = co_await HttpRequest(url, std::move(options)).Ended();
    // A 200 that isn't ok becomes 0, while a 404 keeps its status and body.
    const bool truncated = !reply.ok && reply.status < 400;  // counts as no answer
    answered({truncated ? 0 : reply.status, std::move(reply.body)});
}

}  // namespace

// `address` is read from the member, since the parameter has been moved away by then; this needs
// `url` to be declared before it.
HttpTransport::HttpTransport(std::string url, std::string clientKey)
    : url(WithoutSlash(std::move(url))), clientKey(std::move(clientKey)), address(ReadAddress(this->url)) {
    if (!address) LogError("[HttpTransport] Not a server's address: " + this->url);
}

void HttpTransport::Call(ServerCall call, std::function<void(ServerAnswer)> answered) {
    HttpOptions options{.timeout = call.timeout, .maxBytes = LargestAnswer};
    if (call.procedure == "healthcheck") {
        Send(url + "/healthcheck", std::move(options), std::move(answered));
        return;
    }
    options.method = "POST";
    // The content type promises JSON, which an empty body wouldn't be.
    options.body = call.body.empty() ? "{}" : std::move(call.body);
    options.headers = {"Content-Type: application/json", "Call-Id: " + call.callId,
                       call.token.empty() ? "Client-Key: " + clientKey : "Authorization: Bearer " + call.token};
    Send(url + "/v1/" + call.procedure, std::move(options), std::move(answered));
}

std::unique_ptr<LiveLink> HttpTransport::OpenLive(std::string token, LiveEvents events) {
    if (!address) return nullptr;
    return sockets.Open(*address, "/v1/live", std::move(token), std::move(events));
}

}  // namespace Vorlane
