#include "engine/Http.h"

#include <cstdlib>

#include "engine/HttpQueue.h"

namespace Vorlane {

/// Shared by the copies of a request. The queue may keep the exchange a little longer than the last copy exists.
struct HttpRequest::State {
    State(const std::string& url, HttpOptions options)
        : queue(HttpQueue::Shared()), exchange(std::make_shared<HttpExchange>(url, std::move(options))) {
        queue->Add(exchange);
    }
    ~State() { Abort(); }
    void Abort() {
        if (exchange->done || exchange->aborted.exchange(true)) return;
        queue->Wake();
    }

    const std::shared_ptr<HttpQueue> queue;
    const std::shared_ptr<HttpExchange> exchange;
};

HttpRequest::HttpRequest(const std::string& url, HttpOptions options)
    : state(std::make_shared<State>(url, std::move(options))) {}

const char* HttpRequest::CertificateFile() {
    return std::getenv("SSL_CERT_FILE");
}

bool HttpRequest::Done() const {
    return !state || state->exchange->done;
}
size_t HttpRequest::Received() const {
    return state ? state->exchange->received.load() : 0;
}
void HttpRequest::Abort() {
    if (state) state->Abort();
}
HttpReply HttpRequest::Reply() const {
    return state && state->exchange->done ? state->exchange->reply : HttpReply{};
}

Task<HttpReply> HttpRequest::Ended() const {
    const HttpRequest kept = *this;  // the caller's may be a temporary
    co_await Until([&] { return kept.Done(); });
    co_return kept.Reply();
}

}  // namespace Vorlane
