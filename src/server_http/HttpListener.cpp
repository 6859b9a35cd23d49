#include "server_http/HttpListener.h"

#include <thread>
#include <vector>

#include "base/Log.h"
#include "server/Heartbeat.h"
#include "server_http/LiveSession.h"
#include "server_http/Places.h"

namespace Vorlane {
namespace {

namespace http = beast::http;
constexpr std::chrono::seconds Patience{30};  // for a request, an answer's way, and the next request

/// Serves one connection until it ends.
template <class Stream>
class Conversation {
public:
    Conversation(Stream stream, std::string address, Reception& reception, asio::thread_pool& workers,
                 asio::thread_pool& slowWorkers)
        : stream(std::move(stream)),
          address(std::move(address)),
          reception(reception),
          workers(workers),
          slowWorkers(slowWorkers) {}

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

            auto response = co_await Aside(Reception::TakesLong(*request) ? slowWorkers : workers,
                                           [&] { return reception.Answer(*request, address); });
            if (const double delay = reception.DelayOf(*request)) co_await Pause(delay);
            if (!response) co_return;
            const bool last = response->need_eof();
            co_await Write(std::move(*response));
            if (last) co_return;
        }
    }

private:
    /// None when it is too large.
    Awaitable<std::optional<HttpRequest>> Read(beast::flat_buffer& buffer) {
        http::request_parser<http::string_body> parser;  // takes a megabyte at most
        co_await http::async_read_header(stream, buffer, parser, asio::use_awaitable);
        const auto target = parser.get().target();
        const size_t longest = Reception::LongestBody({target.data(), target.size()});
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

    Awaitable<> GoLive(HttpRequest request) {
        const Faults* faults = reception.server.TestFaults();
        if (request.target() != "/v1/live" || (faults && faults->IsDown())) co_return;
        auto session = std::make_shared<LiveSession<Stream>>(std::move(stream), reception, workers);
        co_await session->Run(std::move(request));
    }

    Stream stream;
    std::string address;
    Reception& reception;
    asio::thread_pool &workers, &slowWorkers;
};

template <class Stream>
Awaitable<> Serve(Stream stream, std::string address, Reception& reception, asio::thread_pool& workers,
                  asio::thread_pool& slowWorkers, Places::Place) {
    Conversation<Stream> conversation(std::move(stream), std::move(address), reception, workers, slowWorkers);
    try {
        co_await conversation.Run();
    } catch (const boost::system::system_error&) {
        // phones go away in many ways
    }
}

}  // namespace

struct HttpListener::Network {
    Network(Server& server, const Options& options)
        : heartbeat(server),
          reception(server, options.content, options.limits),
          places(options.connectionsPerAddress),
          acceptor(io) {
        if (!options.certificate.empty()) {
            tls.emplace(asio::ssl::context::tls_server);
            tls->set_options(asio::ssl::context::no_tlsv1 | asio::ssl::context::no_tlsv1_1);
            tls->use_certificate_chain_file(options.certificate);
            tls->use_private_key_file(options.key, asio::ssl::context::pem);
        }
        const Tcp::endpoint here(asio::ip::make_address(options.address), options.port);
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
        workers.join();
        slowWorkers.join();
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
        const auto peer = socket.remote_endpoint(gone);
        if (gone) return;
        const std::string address = peer.address().to_string();
        auto place = places.Take(address);
        if (!place) return;
        const auto executor = socket.get_executor();
        const auto serve = [&](auto stream) {
            asio::co_spawn(executor,
                           Serve(std::move(stream), address, reception, workers, slowWorkers, std::move(place)),
                           asio::detached);
        };
        if (tls)
            serve(SecureStream(PlainStream(std::move(socket)), *tls));
        else
            serve(PlainStream(std::move(socket)));
    }

    static constexpr int Threads = 2;
    Heartbeat heartbeat;
    Reception reception;
    std::optional<asio::ssl::context> tls;
    Places places;
    asio::thread_pool workers{64};  // most of them wait for the disk, together
    asio::thread_pool slowWorkers{16};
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
