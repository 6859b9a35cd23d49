#pragma once
#include <boost/beast/http.hpp>
#include <istream>
#include <memory>
#include <optional>
#include <string>

#include "server/Server.h"
#include "server_http/LegalPages.h"

namespace Vorlane {

using HttpRequest = boost::beast::http::request<boost::beast::http::string_body>;
using HttpResponse = boost::beast::http::response<boost::beast::http::string_body>;

/// An HTTP response, with a body from a file if there is one. The file is read only as fast as the phone receives it.
struct HttpAnswer {
    HttpAnswer(HttpResponse response) : response(std::move(response)) {}

    HttpResponse response;
    std::shared_ptr<std::istream> file;
    uint64_t fileBytes = 0;  // to be sent, from the file's current position
};

/// Answers HTTP requests. Thread-safe.
class HttpHandler {
public:
    HttpHandler(Server& server, const Files::Path& content, bool limits);

    /// None: close the connection without an answer. Only test hooks cause this.
    std::optional<HttpAnswer> Answer(const HttpRequest& request, const std::string& address);
    /// These requests have their own threads, so that others don't wait for them: the first kind waits for Google.
    static bool AsksGoogle(const HttpRequest& request);
    static bool MakesHashes(const HttpRequest& request);
    static size_t LongestBody(std::string_view target);
    static std::string TokenOf(const HttpRequest& request);
    /// Seconds by which a test delays the answer.
    double DelayOf(const HttpRequest& request) const;

    Server& server;
    const bool limits;  // rate limits for phones

private:
    bool MayCall(const std::string& token, const std::string& address);
    HttpAnswer File(const HttpRequest& request, const std::string& checksum, const std::string& address);
    static void Spoil(HttpAnswer& answer, const std::string& fault);
    std::optional<HttpResponse> Call(const HttpRequest& request, const std::string& procedure,
                                     const std::string& address);

    LegalPages pages;
    Allowances sessions{20, 60};
    Allowances addresses{100, 600};  // many players may share one
};

}  // namespace Vorlane
