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
    size_t maxBytes = 128 << 20;       // a longer response fails the request
    /// The response is written here instead of `HttpReply::body`. The file is deleted if the request fails.
    std::filesystem::path file;
    /// Continues `file` where an interrupted request has left it, and keeps it if this one is interrupted, too.
    bool resumes = false;
};

struct HttpReply {
    bool ok = false;        // a status from 200 to 299, and the whole body
    int status = 0;         // 0: no response
    std::string body;       // also of error responses
    std::string error;      // for the log; empty when ok
    bool diskFull = false;  // `HttpOptions::file` couldn't be written
};

/// One web request, started by its constructor. Copies share the request; it is aborted when the last copy is
/// destroyed.
///
///     HttpReply reply = co_await HttpRequest(url, {.timeout = 8}).Ended();
///
/// Redirects are followed to https addresses only.
class HttpRequest {
public:
    HttpRequest() = default;  // no request: done, and not ok
    explicit HttpRequest(const std::string& url, HttpOptions options = {});

    /// The trusted certificates as a PEM file, from SSL_CERT_FILE; null for the system's own. Android has no such file,
    /// and there OpenSSL ignores the variable, so every connection must load this file by name.
    static const char* CertificateFile();

    bool Done() const;
    size_t Received() const;  // bytes so far, with those that an earlier request had saved
    void Abort();             // ends at once, not ok
    HttpReply Reply() const;  // empty until it is done
    Task<HttpReply> Ended() const;

private:
    struct State;
    std::shared_ptr<State> state;
};

}  // namespace Vorlane
