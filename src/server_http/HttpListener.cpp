#include "server_http/HttpListener.h"

#include <netinet/tcp.h>
#include <sys/resource.h>

#include <algorithm>
#include <atomic>
#include <limits>
#include <thread>
#include <vector>

#include "base/Log.h"
#include "base/Text.h"
#include "server/TickThread.h"
#include "server_http/Certificate.h"
#include "server_http/ConnectionLimit.h"
#include "server_http/LiveSession.h"
#include "server_http/Strangers.h"

namespace Vorlane {
namespace {

namespace http = beast::http;
constexpr std::chrono::seconds Timeout{30};          // to receive a request, to send an answer, between requests
constexpr std::chrono::seconds StrangerTimeout{20};  // for TLS and the first request: phones don't wait longer either
constexpr std::chrono::seconds DownloadTimeout{60};  // without any progress

asio::ip::address ReadAddress(const std::string& text) {
    boost::system::error_code invalid;
    const auto address = asio::ip::make_address(text, invalid);
    if (invalid) throw std::runtime_error("\"" + text + "\" isn't an IP address");
    return address;
}

/// A socket that accepts IPv4 and IPv6 reports IPv4 addresses in IPv6 form.
asio::ip::address WithoutIpv6Form(const asio::ip::address& address) {
    const bool mapped = address.is_v6() && address.to_v6().is_v4_mapped();
    return mapped ? asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6()) : address;
}

/// The key for limits per address. A home line may have 2^72 IPv6 addresses, so only their first 56 bits count.
std::string LimitKey(const asio::ip::address& given) {
    const asio::ip::address address = WithoutIpv6Form(given);
    if (address.is_v4()) return address.to_string();
    auto bytes = address.to_v6().to_bytes();
    std::fill(bytes.begin() + 7, bytes.end(), 0);
    return asio::ip::make_address_v6(bytes).to_string() + "/56";
}

/// What all connections share.
struct Shared {
    HttpHandler handler;
    ConnectionLimit connections;
    Strangers strangers;
    // A phone keeps up to seven connections open. Many players may share an address.
    // Most threads wait for the same disk sync. Strangers leave room for the players at their address.
    FairWorkers workers{64, {2, 20, 0.05, 0.5}, {8, 5000, 0.5, 5}, {4, 5000, 0.25, 2.5}};
    // A hash takes a tenth of a second, so these shares also limit how fast an address can guess: after the first
    // hundred tries, 1,800 passwords and 720 calls about mailed codes an hour. Phones have a session, and don't wait
    // for others.
    FairWorkers passwordWorkers{16, {1, 5, 0.01, 1}, {4, 100, 0.05, 10}, {2, 100, 0.01, 3}};
    FairWorkers codeWorkers{4, {1, 5, 0.01, 1}, {4, 100, 0.02, 10}, {2, 100, 0.005, 3}};
    FairWorkers googleWorkers{16, {1, 5, 0.05, 0.5}, {8, 100, 0.2, 6}};
    FairWorkers liveReaders{2, {1, 5, 0.02, 0.2}, {8, 5000, 0.5, 5}};  // live messages never wait for the disk

    FairWorkers& WorkersFor(const HttpRequest& request) {
        if (HttpHandler::AsksGoogle(request)) return googleWorkers;
        if (HttpHandler::HashesCode(request)) return codeWorkers;
        return HttpHandler::HashesPassword(request) ? passwordWorkers : workers;
    }
};

/// The other end of a connection.
struct Peer {
    std::string address;             // as LimitKey
    bool isProxy = false;            // it forwards requests of other clients
    ConnectionLimit::Permit permit;  // none for a proxy: its clients have their own

    /// The address of the client that sent the request, as LimitKey. Clients can send X-Forwarded-For too, so only its
    /// last address counts, which the proxy has added.
    std::string AddressFor(const HttpRequest& request) const {
        if (!isProxy) return address;
        std::string_view forwarded;
        const auto [first, last] = request.equal_range("X-Forwarded-For");
        for (auto header = first; header != last; ++header)
            forwarded = {header->value().data(), header->value().size()};
        boost::system::error_code invalid;
        const auto client = asio::ip::make_address(Trim(forwarded.substr(forwarded.rfind(',') + 1)), invalid);
        return invalid ? address : LimitKey(client);
    }
};

/// Serves one connection until it ends.
template <class Stream>
class Connection : public std::enable_shared_from_this<Connection<Stream>> {
public:
    Connection(Stream stream, Peer peer, Shared& shared)
        : stream(std::move(stream)), peer(std::move(peer)), shared(shared) {}

    Awaitable<> Run() {
        if (!AwaitRequest()) co_return;
        if constexpr (std::is_same_v<Stream, SecureStream>) {
            if (HasLeft()) co_return;
            co_await stream.async_handshake(asio::ssl::stream_base::server, asio::use_awaitable);
        }
        beast::flat_buffer buffer;
        do {
            auto request = co_await Read(buffer);
            place.reset();
            if (!request) co_return co_await Write(TooLarge());
            isKnown = isKnown || !shared.handler.server.AccountOf(HttpHandler::TokenOf(*request)).empty();
            if (beast::websocket::is_upgrade(*request)) co_return co_await RunLiveChannel(std::move(*request));

            const std::string address = peer.AddressFor(*request);
            auto handled = co_await shared.WorkersFor(*request).Run(
                shared.handler.SenderOf(*request, address), [&] { return shared.handler.Handle(*request, address); });
            if (const double delay = shared.handler.DelayOf(*request)) co_await Pause(delay);
            std::optional<HttpAnswer> answer = handled ? std::move(*handled) : HttpHandler::TooMany(*request);
            if (!answer) co_return;
            const bool last = answer->response.need_eof();
            co_await Write(std::move(answer->response));
            if (answer->file && !co_await WriteFile(*answer->file, answer->fileBytes)) co_return;
            if (last) co_return;
        } while (AwaitRequest());
    }

private:
    /// The phone has given up while the server was busy. After a restart, with thousands of phones at once, answering
    /// those would leave no time for the others: TLS costs more than most requests.
    bool HasLeft() {
        tcp_info info{};
        socklen_t size = sizeof(info);
        const int socket = beast::get_lowest_layer(stream).socket().native_handle();
        return getsockopt(socket, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 && info.tcpi_state == TCP_CLOSE_WAIT;
    }

    /// Sets the time for the next request. False when there are too many connections that have shown no session.
    bool AwaitRequest() {
        beast::get_lowest_layer(stream).expires_after(isKnown ? Timeout : StrangerTimeout);
        if (isKnown) return true;
        const auto close = [self = this->weak_from_this(), executor = stream.get_executor()] {
            asio::post(executor, [self] {
                const auto connection = self.lock();
                if (connection && connection->place) beast::get_lowest_layer(connection->stream).close();
            });
        };
        place = shared.strangers.Enter(peer.address, shared.handler.server.SteadyClock(), close);
        return place != nullptr;
    }

    /// None when it is too large.
    Awaitable<std::optional<HttpRequest>> Read(beast::flat_buffer& buffer) {
        http::request_parser<http::string_body> parser;  // above a megabyte, reading the header fails
        co_await http::async_read_header(stream, buffer, parser, asio::use_awaitable);
        const size_t longest = HttpHandler::LongestBody(parser.get());
        if (parser.content_length().value_or(0) > longest) co_return std::nullopt;
        parser.body_limit(longest);
        parser.get().body().reserve(parser.content_length().value_or(0));  // in async_read, bad_alloc ends the process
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
        beast::get_lowest_layer(stream).expires_after(Timeout);
        co_await http::async_write(stream, response, asio::use_awaitable);
    }

    /// Sends the file in parts, with a small send buffer: a slow phone then needs little memory, and the timeout sees
    /// its progress. False when the file is shorter than expected.
    Awaitable<bool> WriteFile(std::istream& file, uint64_t left) {
        const int sendBuffer = 32 << 10;
        setsockopt(beast::get_lowest_layer(stream).socket().native_handle(), IPPROTO_TCP, TCP_NOTSENT_LOWAT,
                   &sendBuffer, sizeof sendBuffer);
        std::vector<char> part(64 << 10);
        while (left > 0) {
            const auto size = size_t(co_await RunOn(shared.workers.threads, [&] {
                return file.read(part.data(), std::streamsize(std::min<uint64_t>(part.size(), left))).gcount();
            }));
            if (size == 0) co_return false;
            left -= size;
            for (asio::const_buffer rest(part.data(), size); rest.size() > 0;) {
                beast::get_lowest_layer(stream).expires_after(DownloadTimeout);
                rest += co_await stream.async_write_some(rest, asio::use_awaitable);
            }
        }
        co_return true;
    }

    Awaitable<> RunLiveChannel(HttpRequest request) {
        const TestHooks* hooks = shared.handler.server.Hooks();
        if (request.target() != "/v1/live" || (hooks && hooks->IsDown())) co_return;
        const std::string address = peer.AddressFor(request);
        if (peer.isProxy && !(peer.permit = shared.connections.Take(address))) co_return;
        auto session =
            std::make_shared<LiveSession<Stream>>(std::move(stream), shared.handler, shared.workers, shared.liveReaders,
                                                  shared.handler.SenderOf(request, address));
        co_await session->Run(std::move(request));
    }

    Stream stream;
    Peer peer;
    Shared& shared;
    bool isKnown = peer.isProxy;  // has shown a session, or is the proxy
    Strangers::Place place;       // while a request is awaited from somebody unknown
};

template <class Stream>
Awaitable<> Serve(Stream stream, Peer peer, Shared& shared) {
    const auto connection = std::make_shared<Connection<Stream>>(std::move(stream), std::move(peer), shared);
    try {
        co_await connection->Run();
    } catch (const boost::system::system_error&) {
        // the phone has disconnected
    } catch (...) {
        LogError("[HttpListener] " + MessageOf(std::current_exception()));
    }
}

}  // namespace

struct HttpListener::Network {
    Network(Server& server, const Options& options)
        : tickThread(server),
          shared{{server, options.content, options.limits},
                 ConnectionLimit(options.connectionsPerAddress),
                 Strangers(MostStrangers(options), std::max<size_t>(1, MostStrangers(options) / 3))},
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
        for (int i = 0; i < Threads; ++i) threads.emplace_back([this] { RunNetwork(); });
    }
    ~Network() {
        io.stop();
        for (std::thread& thread : threads) thread.join();
        for (FairWorkers* workers : {&shared.workers, &shared.passwordWorkers, &shared.codeWorkers,
                                     &shared.googleWorkers, &shared.liveReaders})
            workers->threads.join();
    }

    /// Most files stay free for players and for the database.
    static size_t MostStrangers(const Options& options) {
        rlimit files{};
        getrlimit(RLIMIT_NOFILE, &files);
        return std::min(size_t(options.strangers), size_t(files.rlim_cur / 4));
    }

    /// When memory is short, single connections fail; the others go on.
    void RunNetwork() {
        while (!io.stopped()) {
            try {
                io.run();
            } catch (const std::exception& e) {
                Warn(e.what());
            }
        }
    }

    /// Goes on whatever goes wrong, for example without memory or with too many open files: otherwise the server would
    /// run but answer nobody.
    Awaitable<> Accept() {
        for (bool failed = false;;) {
            try {
                if (std::exchange(failed, false)) {
                    shared.strangers.MakeRoom();
                    co_await Pause(0.1);
                }
                co_await AcceptNext();
            } catch (const std::exception& e) {
                failed = true;
                Warn(e.what());
            }
        }
    }
    Awaitable<> AcceptNext() {
        boost::system::error_code error;
        Tcp::socket socket =
            co_await acceptor.async_accept(asio::make_strand(io), asio::redirect_error(asio::use_awaitable, error));
        if (error == asio::error::connection_aborted) co_return;
        if (error) throw boost::system::system_error(error);
        Start(std::move(socket));
    }

    /// At most once a minute: trouble of this kind comes in thousands.
    void Warn(const char* trouble) noexcept {
        constexpr int64_t Interval = 60;  // seconds
        const auto now = int64_t(shared.handler.server.SteadyClock());
        int64_t last = warnedAt;
        if (now < last + Interval || !warnedAt.compare_exchange_strong(last, now)) return;
        try {
            LogWarning(std::string("[HttpListener] ") + trouble);
        } catch (const std::bad_alloc&) {
            warnedAt = 0;
        }
    }

    /// Serves the connection, unless its address has too many.
    void Start(Tcp::socket socket) {
        boost::system::error_code gone;
        socket.set_option(Tcp::no_delay(true), gone);
        const auto end = socket.remote_endpoint(gone);
        if (gone) return;
        Peer peer{.address = LimitKey(end.address()), .isProxy = IsProxy(end.address())};
        if (!peer.isProxy && !(peer.permit = shared.connections.Take(peer.address))) return;
        const auto executor = socket.get_executor();
        const auto serve = [&](auto stream) {
            asio::co_spawn(executor, Serve(std::move(stream), std::move(peer), shared), asio::detached);
        };
        if (certificate)
            serve(SecureStream(PlainStream(std::move(socket)), certificate->Current()));
        else
            serve(PlainStream(std::move(socket)));
    }

    bool IsProxy(const asio::ip::address& address) const {
        return !proxy.is_unspecified() && WithoutIpv6Form(address) == proxy;
    }

    static constexpr int Threads = 2;
    std::atomic<int64_t> warnedAt = std::numeric_limits<int64_t>::min() / 2;  // by SteadyClock
    TickThread tickThread;
    Shared shared;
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
