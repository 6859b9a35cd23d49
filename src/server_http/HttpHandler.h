#pragma once
#include <boost/beast/http.hpp>
#include <istream>
#include <memory>
#include <optional>
#include <string>

#include "server/Server.h"
#include "server_http/FairWorkers.h"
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
    std::optional<HttpAnswer> Handle(const HttpRequest& request, const std::string& address);
    /// Whether the request may have to wait for Google, or for hashes of passwords or mailed codes. Such requests have
    /// their own threads, so that others don't wait for them.
    static bool AsksGoogle(const HttpRequest& request);
    static bool HashesPassword(const HttpRequest& request);
    static bool HashesCode(const HttpRequest& request);
    static size_t LongestBody(const HttpRequest& request);  // bytes
    static std::string TokenOf(const HttpRequest& request);
    /// Empty without limits.
    Sender SenderOf(const HttpRequest& request, const std::string& address) const;
    static HttpResponse TooMany(const HttpRequest& request);
    /// Seconds by which a test delays the answer.
    double DelayOf(const HttpRequest& request) const;

    Server& server;
    const bool limits;  // rate limits for phones

private:
    std::optional<HttpResponse> CallProcedure(const HttpRequest& request, const std::string& procedure,
                                              const std::string& address);
    HttpAnswer SendMedia(const HttpRequest& request, const std::string& checksum);
    static void Damage(HttpAnswer& answer, const std::string& failure);

    LegalPages pages;
};

}  // namespace Vorlane
