#include "server_http/HttpListener.h"

#include <netinet/tcp.h>

#include <algorithm>
#include <thread>
#include <vector>

#include "base/Log.h"
#include "base/Text.h"
#include "server/Heartbeat.h"
#include "server_http/Certificate.h"
#include "server_http/LiveSession.h"
#include "server_http/Places.h"

namespace Vorlane {
namespace {

namespace http = beast::http;
constexpr std::chrono::seconds Patience{30};      // to receive a request, to send an answer, between requests
constexpr std::chrono::seconds FilePatience{60};  // without any progress of a download

asio::ip::address ReadAddress(const std::string& text) {
    boost::system::error_code nonsense;
    const auto address = asio::ip::make_address(text, nonsense);
    if (nonsense) throw std::runtime_error("\"" + text + "\" is no address");
    return address;
}

/// The key for limits per address. An IPv6 customer has 2^64 addresses, so only the first 64 bits count; an IPv4
/// address in IPv6 form counts as IPv4.
std::string LineOf(const asio::ip::address& address) {
    if (address.is_v4()) return address.to_string();
    const auto v6 = address.to_v6();
    if (v6.is_v4_mapped()) return asio::ip::make_address_v4(asio::ip::v4_mapped, v6).to_string();
    auto bytes = v6.to_bytes();
    std::fill(bytes.begin() + 8, bytes.end(), 0);
    return asio::ip::make_address_v6(bytes).to_string() + "/64";
}

/// What all connections share.
struct House {
    HttpHandler reception;
    Places places;
    asio::thread_pool workers{64};  // most of them wait for the same disk sync
    asio::thread_pool hashWorkers{16}, googleWorkers{16};

    asio::thread_pool& WorkersFor(const HttpRequest& request) {
        if (HttpHandler::AsksGoogle(request)) return googleWorkers;
        return HttpHandler::MakesHashes(request) ? hashWorkers : workers;
    }
};

/// The other end of a connection.
struct Peer {
    std::string line;
    bool isProxy = false;  // it forwards requests of other clients
    Places::Place place;   // none for a proxy: its clients have their own

    /// Phones can send this header too, so only the last address counts, which the proxy has added.
    std::string LineFor(const HttpRequest& request) const {
        if (!isProxy) return line;
        std::string_view names;
        const auto [first, last] = request.equal_range("X-Forwarded-For");
        for (auto header = first; header != last; ++header) names = {header->value().data(), header->value().size()};
        boost::system::error_code nonsense;
        const auto address = asio::ip::make_address(Trim(names.substr(names.rfind(',') + 1)), nonsense);
        return nonsense ? line : LineOf(address);
    }
};

/// Serves one connection until it ends.
template <class Stream>
class Conversation {
public:
    Conversation(Stream stream, Peer peer, House& house)
        : stream(std::move(stream)), peer(std::move(peer)), house(house), reception(house.reception) {}

    Awaitable<> Run() {
        if constexpr (std::is_same_v<Stream, SecureStream>) {
            beast::get_lowest_layer(stream).expires_after(Patience);
            co_await stream.async_handshake(asio::ssl::stream_base::server, asio::use_awaitable);
        }
        beast::flat_buffer buffer;
        for (;;) {
            beast::get_lowest_layer(stream).expires_after(Patience);
            auto request = co_await Read(buffer);
            if (!request) co_return co_await Write(TooLarge());
            if (beast::websocket::is_upgrade(*request)) co_return co_await GoLive(std::move(*request));

            auto answer = co_await Aside(house.WorkersFor(*request),
                                         [&] { return reception.Answer(*request, peer.LineFor(*request)); });
            if (const double delay = reception.DelayOf(*request)) co_await Pause(delay);
            if (!answer) co_return;
            const bool last = answer->response.need_eof();
            co_await Write(std::move(answer->response));
            if (answer->file && !co_await WriteFile(*answer->file, answer->fileBytes)) co_return;
            if (last) co_return;
        }
    }

private:
    /// None when it is too large.
    Awaitable<std::optional<HttpRequest>> Read(beast::flat_buffer& buffer) {
        http::request_parser<http::string_body> parser;  // takes a megabyte at most
        co_await http::async_read_header(stream, buffer, parser, asio::use_awaitable);
        const auto target = parser.get().target();
        const size_t longest = HttpHandler::LongestBody({target.data(), target.size()});
        if (parser.content_length().value_or(0) > longest) co_return std::nullopt;
        parser.body_limit(longest);
        boost::system::error_code error;
        co_await http::async_read(stream, buffer, parser, asio::redirect_error(asio::use_awaitable, error));
        if (error == http::error::body_limit) co_return std::nullopt;
        if (error) throw boost::system::system_error(error);
        co_return parser.release();
    }

    static HttpResponse TooLarge() {
        HttpResponse response(http::status::payload_too_large, 11);
        response.keep_alive(false);
        response.body() = R"({"error":"too_large"})";
        response.prepare_payload();
        return response;
    }

    Awaitable<> Write(HttpResponse response) {
        beast::get_lowest_layer(stream).expires_after(Patience);
        co_await http::async_write(stream, response, asio::use_awaitable);
    }

    /// Sends the file in parts, with a small send buffer: so a slow phone needs little memory, and its progress shows.
    /// False when the file is shorter than expected.
    Awaitable<bool> WriteFile(std::istream& file, uint64_t left) {
        const int waiting = 32 << 10;
        setsockopt(beast::get_lowest_layer(stream).socket().native_handle(), IPPROTO_TCP, TCP_NOTSENT_LOWAT, &waiting,
                   sizeof waiting);
        std::vector<char> part(64 << 10);
        while (left > 0) {
            const auto size = size_t(co_await Aside(house.workers, [&] {
                return file.read(part.data(), std::streamsize(std::min<uint64_t>(part.size(), left))).gcount();
            }));
            if (size == 0) co_return false;
            left -= size;
            for (asio::const_buffer rest(part.data(), size); rest.size() > 0;) {
                beast::get_lowest_layer(stream).expires_after(FilePatience);
                rest += co_await stream.async_write_some(rest, asio::use_awaitable);
            }
        }
        co_return true;
    }

    Awaitable<> GoLive(HttpRequest request) {
        const TestHooks* faults = reception.server.TestFaults();
        if (request.target() != "/v1/live" || (faults && faults->IsDown())) co_return;
        if (peer.isProxy && !(peer.place = house.places.Take(peer.LineFor(request)))) co_return;
        auto session = std::make_shared<LiveSession<Stream>>(std::move(stream), reception, house.workers);
        co_await session->Run(std::move(request));
    }

    Stream stream;
    Peer peer;
    House& house;
    HttpHandler& reception;
};

template <class Stream>
Awaitable<> Serve(Stream stream, Peer peer, House& house) {
    Conversation<Stream> conversation(std::move(stream), std::move(peer), house);
    try {
        co_await conversation.Run();
    } catch (const boost::system::system_error&) {
        // the phone has disconnected
    }
}

}  // namespace

struct HttpListener::Network {
    Network(Server& server, const Options& options)
        : heartbeat(server),
          house{{server, options.content, options.limits}, Places(options.connectionsPerAddress)},
          proxy(options.proxy.empty() ? asio::ip::address() : ReadAddress(options.proxy)),
          acceptor(io) {
        if (!options.certificate.empty()) certificate.emplace(options.certificate, options.key);
        const Tcp::endpoint here(ReadAddress(options.address), options.port);
        acceptor.open(here.protocol());
        acceptor.set_option(asio::socket_base::reuse_address(true));
        acceptor.bind(here);
        acceptor.listen();
        asio::co_spawn(
            io, [this] { return Accept(); }, asio::detached);
        for (int i = 0; i < Threads; ++i) threads.emplace_back([this] { io.run(); });
    }
    ~Network() {
        io.stop();
        for (std::thread& thread : threads) thread.join();
        house.workers.join();
        house.hashWorkers.join();
        house.googleWorkers.join();
    }

    Awaitable<> Accept() {
        for (;;) {
            boost::system::error_code error;
            Tcp::socket socket =
                co_await acceptor.async_accept(asio::make_strand(io), asio::redirect_error(asio::use_awaitable, error));
            if (!error) Welcome(std::move(socket));
            if (!error || error == asio::error::connection_aborted) continue;
            LogWarning("[HttpListener] " + error.message());
            co_await Pause(0.1);  // too many open files, for example
        }
    }

    void Welcome(Tcp::socket socket) {
        boost::system::error_code gone;
        socket.set_option(Tcp::no_delay(true), gone);
        const auto end = socket.remote_endpoint(gone);
        if (gone) return;
        Peer peer = Meet(end.address());
        if (!peer.isProxy && !peer.place) return;
        const auto executor = socket.get_executor();
        const auto serve = [&](auto stream) {
            asio::co_spawn(executor, Serve(std::move(stream), std::move(peer), house), asio::detached);
        };
        if (certificate)
            serve(SecureStream(PlainStream(std::move(socket)), certificate->Current()));
        else
            serve(PlainStream(std::move(socket)));
    }

    /// A socket that accepts IPv4 and IPv6 reports IPv4 addresses in IPv6 form.
    Peer Meet(asio::ip::address address) {
        if (address.is_v6() && address.to_v6().is_v4_mapped())
            address = asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6());
        const std::string line = LineOf(address);
        if (!proxy.is_unspecified() && address == proxy) return {line, true, nullptr};
        return {line, false, house.places.Take(line)};
    }

    static constexpr int Threads = 2;
    Heartbeat heartbeat;
    House house;
    const asio::ip::address proxy;  // 0.0.0.0: none
    std::optional<Certificate> certificate;
    asio::io_context io;
    Tcp::acceptor acceptor;
    std::vector<std::thread> threads;
};

HttpListener::HttpListener(Server& server, Options options) : network(std::make_unique<Network>(server, options)) {}
HttpListener::~HttpListener() = default;

uint16_t HttpListener::Port() const {
    return network->acceptor.local_endpoint().port();
}

}  // namespace Vorlane
