#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/Task.h"

namespace Vorlane {

struct HttpOptions {
    std::string method = "GET", body;
    std::vector<std::string> headers;  // "Content-Type: application/json"
    float timeout = 15;                // real seconds for the whole exchange
    size_t most = 128 << 20;           // bytes: a longer answer ends the request
    /// Receives the answer in place of `HttpReply::body`; removed again unless all of it came.
    std::filesystem::path file;
};

struct HttpReply {
    bool ok = false;        // a status from 200 to 299, and the whole body
    int status = 0;         // 0: no answer
    std::string body;       // of a refusal, too
    std::string error;      // in the network's own words; empty when ok
    bool diskFull = false;  // it couldn't be written into its file
};

/// One web request, under way as soon as it is made. Copies are the same request; it is called off when the last goes.
///
///     HttpReply reply = co_await HttpRequest(url, {.timeout = 8}).Ended();
///
/// A redirection is followed to secure addresses only.
class HttpRequest {
public:
    HttpRequest() = default;  // none: done, and not ok
    explicit HttpRequest(const std::string& url, HttpOptions options = {});

    bool Done() const;
    size_t Received() const;  // bytes of the answer so far
    void Abort();             // ends at once, not ok
    HttpReply Reply() const;  // empty until it is done
    Task<HttpReply> Ended() const;

private:
    struct State;
    std::shared_ptr<State> state;
};

}  // namespace Vorlane
