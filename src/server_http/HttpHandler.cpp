/*
 * Turns a parsed HTTP request into an answer. Handle picks the route by path and method: test
 * hooks, procedures, media files, the health check or a page. Procedures go to the server through
 * CallProcedure; SendMedia leaves the body empty and attaches an open file with the number of
 * bytes to send from it. The other public questions, such as SenderOf and LongestBody, look at a
 * request without carrying it out.
 */
#include "server_http/HttpHandler.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "server/DownloadPacks.h"
#include "server_http/ByteRange.h"

namespace Vorlane {
namespace {

namespace http = boost::beast::http;
constexpr std::string_view ProcedurePath = "/v1/", HookPath = "/test/", MediaPath = "/media/";

HttpResponse Respond(const HttpRequest& request, int status, std::string body, const char* type = "application/json") {
    HttpResponse response(http::int_to_status(unsigned(status)), request.version());
    response.set(http::field::content_type, type);
    response.set(http::field::cache_control, "no-store");
    response.set("X-Content-Type-Options", "nosniff");
    response.keep_alive(request.keep_alive());
    response.body() = std::move(body);
    // Computes Content-Length from the body, so it must come after the body is set and before a
    // HEAD answer drops it.
    response.prepare_payload();
    if (request.method() == http::verb::head) response.body().clear();  // the header still tells the length
    return response;
}

// Copies nothing: the result, like that of PathOf, is valid only as long as the request is.
std::string_view View(boost::beast::string_view text) {
    return {text.data(), text.size()};
}

// "/v1/auth_login?x=1" gives "/v1/auth_login". Without a question mark, find returns npos and the
// whole target is kept.
std::string_view PathOf(const HttpRequest& request) {
    const std::string_view target = View(request.target());
    return target.substr(0, target.find('?'));
}

/// Empty when the text has another prefix.
std::string WithoutPrefix(std::string_view text, std::string_view prefix) {
    return text.starts_with(prefix) ? std::string(text.substr(prefix.size())) : std::string();
}

// Compares the whole name, so "auth_login_google" isn't taken for "auth_login". The method of the
// request doesn't matter here.
bool CallsOneOf(const HttpRequest& request, std::initializer_list<std::string_view> procedures) {
    const std::string_view path = PathOf(request);
    return path.starts_with(ProcedurePath) &&
           std::ranges::find(procedures, path.substr(ProcedurePath.size())) != procedures.end();
}

}  // namespace

HttpHandler::HttpHandler(Server& server, const Files::Path& content, bool limits)
    : server(server), limits(limits), pages(content, server.Settings().contact) {}

// None means that the client gets no answer at all: the hooks play a server that is down, or the
// procedure ended without a status that can be sent.
std::optional<HttpAnswer> HttpHandler::Handle(const HttpRequest& request, const std::string& address) {
    TestHooks* hooks = server.Hooks();
    const std::string_view path = PathOf(request);
    const bool post = request.method() == http::verb::post;
    // Comes before the check of IsDown, so hooks can still be called while the server seems to be
    // down.
    if (hooks && post && path.starts_with(HookPath)) {
        const ServerAnswer answer = hooks->Call(WithoutPrefix(path, HookPath), request.body());
        return Respond(request, answer.status, answer.body);
    }
    if (hooks && hooks->IsDown()) return {};
    // Done before the routes, so that a procedure and a media request both see the current packs.
    if (DownloadPacks* packs = server.Packs()) packs->ReloadIfChanged();
    if (post && path.starts_with(ProcedurePath))
        return CallProcedure(request, WithoutPrefix(path, ProcedurePath), address);
    const bool get = request.method() == http::verb::get;
    if (!get && request.method() != http::verb::head) return Respond(request, 404, R"({"error":"unknown"})");
    // For GET only: SendMedia attaches the file without looking at the method, and an answer to
    // HEAD mustn't have a body.
    if (get && path.starts_with(MediaPath)) return SendMedia(request, WithoutPrefix(path, MediaPath));
    if (path == "/healthcheck")
        return server.IsHealthy() ? Respond(request, 200, "{}") : Respond(request, 503, R"({"error":"trouble"})");
    const std::string* page = pages.Find(path, View(request[http::field::accept_language]));
    if (!page) return Respond(request, 404, R"({"error":"unknown"})");
    return Respond(request, 200, *page, "text/html; charset=utf-8");
}

/// Phones may cache the answer for ever: the address contains the file's checksum.
HttpAnswer HttpHandler::SendMedia(const HttpRequest& request, const std::string& checksum) {
    const auto path = server.Packs() ? server.Packs()->Find(checksum) : std::nullopt;
    // Opened at its end, so that tellg gives the size.
    const auto file = std::make_shared<std::ifstream>(path.value_or(""), std::ios::binary | std::ios::ate);
    if (!path || !*file) return Respond(request, 404, R"({"error":"unknown"})");
    const auto size = uint64_t(file->tellg());
    const auto requested = ByteRange::Read(View(request[http::field::range]), size);
    const ByteRange range = requested.value_or(ByteRange{0, size});

    HttpAnswer answer = Respond(request, !requested ? 200 : range.size ? 206 : 416, "", "application/octet-stream");
    HttpResponse& response = answer.response;
    response.set(http::field::accept_ranges, "bytes");
    response.set(http::field::cache_control, "public, max-age=31536000, immutable");
    if (requested) response.set(http::field::content_range, range.Describe(size));
    // Respond has set the length of its empty body, so the real one must be set here.
    response.content_length(range.size);
    // Needed for a whole file too, as it was opened at its end. Damage copies from this position
    // on, so the seek has to come first.
    file->seekg(std::streamoff(range.from));
    answer.file = file;
    answer.fileBytes = range.size;
    if (server.Hooks()) Damage(answer, server.Hooks()->TakeFailure("media"));
    return answer;
}

// Spoils a finished answer in the way a test has ordered. A text other than these two changes
// nothing.
void HttpHandler::Damage(HttpAnswer& answer, const std::string& failure) {
    if (failure == "damaged") {
        std::stringstream bytes;
        bytes << answer.file->rdbuf();
        std::string damaged = bytes.str();
        damaged.front() ^= 1;
        answer.file = std::make_shared<std::istringstream>(damaged);
    }
    if (failure == "cut") {  // the connection ends halfway
        answer.response.keep_alive(false);
        // Content-Length isn't touched: for a part of 1000 bytes the header still promises 1000,
        // but only 500 are to be sent.
        answer.fileBytes /= 2;
    }
}

std::optional<HttpResponse> HttpHandler::CallProcedure(const HttpRequest& request, const std::string& procedure,
                                                       const std::string& address) {
    const ServerAnswer answer = server.Handle(
        {procedure, request.body(), TokenOf(request), std::string(View(request["Call-Id"]))}, limits ? address : "");
    if (answer.status <= 0) return {};
    // The client isn't told about the full disk: it gets an ordinary 500 with a general error.
    if (answer.status == ServerAnswer::DiskFull) return Respond(request, 500, R"({"ok":false,"error":"trouble"})");
    return Respond(request, answer.status, answer.body);
}

// Without limits both texts are empty, and Turns gives such a sender its turn at once.
Sender HttpHandler::SenderOf(const HttpRequest& request, const std::string& address) const {
    return limits ? Sender{server.AccountOf(TokenOf(request)), address} : Sender();
}
HttpResponse HttpHandler::TooMany(const HttpRequest& request) {
    return Respond(request, 429, R"({"error":"too_many"})");
}

bool HttpHandler::AsksGoogle(const HttpRequest& request) {
    return CallsOneOf(request,
                      {"auth_login_google", "sign_in_google", "google_link", "avatar_google", "password_google"});
}
bool HttpHandler::HashesPassword(const HttpRequest& request) {
    return CallsOneOf(request, {"auth_login", "email_link"});
}
bool HttpHandler::HashesCode(const HttpRequest& request) {
    return CallsOneOf(request, {"auth_reset_request", "auth_reset_confirm"});
}

// In bytes: 64 << 10 is 65536. It depends on the path alone, so it can be asked before the body
// has been read.
size_t HttpHandler::LongestBody(const HttpRequest& request) {
    if (CallsOneOf(request, {"statistics_send", "crashes_send"})) return 64 << 10;
    // A saved profile is sent as JSON within a JSON text, where every quotation mark takes two bytes.
    if (CallsOneOf(request, {"storage_write"})) return 40 << 10;
    return 16 << 10;
}

// Empty when the header is missing or doesn't start with "Bearer ".
std::string HttpHandler::TokenOf(const HttpRequest& request) {
    return WithoutPrefix(View(request[http::field::authorization]), "Bearer ");
}

// No delay without hooks. For a path outside "/v1/" the hooks are asked about an empty name.
double HttpHandler::DelayOf(const HttpRequest& request) const {
    const TestHooks* hooks = server.Hooks();
    return hooks ? hooks->DelayOf(WithoutPrefix(PathOf(request), ProcedurePath)) : 0;
}

}  // namespace Vorlane
