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

/// An answer, and what follows it from a file: that is read only as fast as the phone takes it.
struct HttpAnswer {
    HttpAnswer(HttpResponse response) : response(std::move(response)) {}

    HttpResponse response;
    std::shared_ptr<std::istream> file;
    uint64_t fileBytes = 0;  // to be sent, from where the file stands
};

/// Decides what an HTTP request gets, from any thread.
class Reception {
public:
    Reception(Server& server, const Files::Path& content, bool limits);

    /// None: the connection just ends, as if nobody had been there.
    std::optional<HttpAnswer> Answer(const HttpRequest& request, const std::string& address);
    /// Nobody else should wait behind these: the first hang as long as Google does.
    static bool AsksGoogle(const HttpRequest& request);
    static bool MakesHashes(const HttpRequest& request);
    static size_t LongestBody(std::string_view target);
    static std::string TokenOf(const HttpRequest& request);
    /// How long a test wants its answer to take; seconds.
    double DelayOf(const HttpRequest& request) const;

    Server& server;
    const bool limits;  // how much phones may ask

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
