/*
 * Runs WebSocket connections on one network thread. A `Link` is the owner's handle and only posts
 * work to its `Channel`, which goes through lookup, connect, TLS if needed and WebSocket
 * handshake, and then reads message after message. Pending operations hold the channel, so it
 * outlives its link until they are through. An error in any step leads to `End`, which reports the
 * close and silences the `Listener`; dropping the link silences it at once. Events are raised on
 * the network thread, so receivers have to change threads themselves.
 */
#include "backend/LiveSockets.h"

#include <boost/asio/ssl.hpp>
#include <boost/asio/strand.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <chrono>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

#include "engine/Http.h"

namespace Vorlane {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using boost::system::error_code;
using Tcp = asio::ip::tcp;
using Plain = beast::tcp_stream;
using Secure = beast::ssl_stream<beast::tcp_stream>;

constexpr std::chrono::seconds ConnectTimeout{10};
constexpr std::chrono::seconds IdleTimeout{30};  // ping after half of it, closed when nothing comes back
// 262,144 bytes; a longer message ends the connection with an error.
constexpr size_t LongestMessage = 256 * 1024;

/// Passes on the channel's events until the link is dropped.
class Listener {
public:
    explicit Listener(LiveEvents events) : events(std::move(events)) {}
    template <class Raise>
    void Notify(Raise raise) {
        // Held while the handler runs: a `Stop` from another thread returns only when that handler
        // has finished, and no event follows it.
        const std::lock_guard lock(mutex);
        if (events) raise(*events);
    }
    void Stop() {
        const std::lock_guard lock(mutex);
        events.reset();
    }

private:
    std::recursive_mutex mutex;  // an event handler may drop the link
    std::optional<LiveEvents> events;
};

/// One WebSocket connection, kept alive by its pending operations. Everything runs on the network thread.
template <class Stream>
class Channel : public std::enable_shared_from_this<Channel<Stream>> {
public:
    /// `tls` is the TLS context of an encrypted stream.
    template <class... Tls>
    Channel(ServerAddress address, std::string path, std::string token, LiveEvents events, asio::io_context& network,
            Tls&... tls)
        : listener(std::move(events)),
          address(std::move(address)),
          path(std::move(path)),
          token(std::move(token)),
          resolver(network),
          stream(network, tls...) {}

    Listener listener;

    // Not part of the constructor, because `Next` needs a `shared_ptr` that already owns this
    // channel.
    void Connect() {
        resolver.async_resolve(address.host, address.port, Next([this](Tcp::resolver::results_type found) {
                                   // One limit for the connect and the TLS handshake together; it
                                   // runs until `StartWebSocket` lifts it.
                                   Socket().expires_after(ConnectTimeout);
                                   Socket().async_connect(found, Next([this](const Tcp::endpoint&) { StartTls(); }));
                               }));
    }
    void Send(std::string text) {
        outgoing.push_back(std::move(text));
        // The stream allows one write at a time, and the front of the queue is the text being
        // written. If B comes while A is under way, the size is 2 and B waits for `Write` to go
        // on. Texts from before the opening wait as well.
        if (open && outgoing.size() == 1) Write();
    }
    void Close() {
        resolver.cancel();
        // Before the handshake is through there is no WebSocket to say goodbye on, so the socket
        // is just closed and the pending step fails.
        if (!open) return Socket().close();
        open = false;
        // The captured `self` keeps the channel alive until the goodbye is sent and answered, or
        // has failed.
        stream.async_close(websocket::close_code::normal, [self = this->shared_from_this()](error_code) {});
    }

private:
    Plain& Socket() { return beast::get_lowest_layer(stream); }

    /// Callback for an asynchronous operation: runs `step`, or ends the channel on an error.
    template <class Step>
    auto Next(Step step) {
        // `self` keeps the channel alive while the operation is pending. `results` takes whatever
        // the operation delivers besides its error, such as an endpoint or a byte count.
        return [self = this->shared_from_this(), step = std::move(step)](error_code error,
                                                                         auto... results) mutable -> void {
            if (error) return self->End(error);
            step(std::move(results)...);
        };
    }
    void End(error_code error) {
        open = false;
        // The server's own reason goes first, since `LiveChannel` acts on words such as
        // "replaced"; the error's text is the fallback.
        std::string reason(stream.reason().reason.c_str());  // sent by the server
        // A refused handshake has no close reason, only the HTTP status 401 in `answer`.
        if (answer.result() == beast::http::status::unauthorized) reason = "no_session";
        listener.Notify([&](LiveEvents& events) {
            if (events.closed) events.closed(reason.empty() ? error.message() : reason);
        });
        // A read and a write may both fail on the same lost connection; only the first is
        // reported.
        listener.Stop();
    }

    void StartTls() {
        // Has to be decided at compile time, because a plain stream has no TLS layer to call.
        if constexpr (std::is_same_v<Stream, Secure>) {
            auto& secure = stream.next_layer();
            // Tells the server which host is meant, so that one with several certificates can
            // choose the right one.
            SSL_set_tlsext_host_name(secure.native_handle(), address.host.c_str());
            secure.set_verify_mode(asio::ssl::verify_peer);
            // `verify_peer` alone accepts a valid certificate of any host; this ties it to the one
            // asked for. Both must be set before the handshake.
            secure.set_verify_callback(asio::ssl::host_name_verification(address.host));
            secure.async_handshake(asio::ssl::stream_base::client, Next([this] { StartWebSocket(); }));
        } else {
            StartWebSocket();
        }
    }
    void StartWebSocket() {
        // The WebSocket stream has timeouts of its own from here on, and the socket's timer would
        // cut off a healthy connection after 10 s.
        Socket().expires_never();
        stream.set_option(websocket::stream_base::timeout{ConnectTimeout, IdleTimeout, true});
        // Adds the token to the handshake request. It is copied because the stream keeps this
        // function.
        stream.set_option(websocket::stream_base::decorator([token = token](websocket::request_type& request) {
            request.set(beast::http::field::authorization, "Bearer " + token);
        }));
        stream.read_message_max(LongestMessage);
        // The server's reply is kept in `answer`, where `End` looks up why it refused.
        stream.async_handshake(answer, address.host + ":" + address.port, path, Next([this] {
                                   open = true;
                                   listener.Notify([](LiveEvents& events) {
                                       if (events.opened) events.opened();
                                   });
                                   // Sends what was queued during the connect; `Send` didn't start
                                   // a write for it.
                                   if (!outgoing.empty()) Write();
                                   Read();
                               }));
    }
    void Read() {
        stream.async_read(incoming, Next([this](size_t) {
                              listener.Notify([&](LiveEvents& events) {
                                  if (events.received) events.received(beast::buffers_to_string(incoming.data()));
                              });
                              // A read appends to the buffer, so without this the next message
                              // would begin with the previous one.
                              incoming.clear();
                              Read();
                          }));
    }
    void Write() {
        // The buffer only points to the text, which therefore stays in the queue until it is
        // written. Adding to the end of a deque doesn't move it.
        stream.async_write(asio::buffer(outgoing.front()), Next([this](size_t) {
                               outgoing.pop_front();
                               if (!outgoing.empty()) Write();
                           }));
    }

    const ServerAddress address;
    const std::string path, token;
    Tcp::resolver resolver;
    websocket::stream<Stream> stream;
    websocket::response_type answer;  // to the handshake
    beast::flat_buffer incoming;
    std::deque<std::string> outgoing;
    bool open = false;
};

template <class Stream>
class Link : public LiveLink {
public:
    Link(std::shared_ptr<void> network, asio::io_context& context, std::shared_ptr<Channel<Stream>> channel)
        : network(std::move(network)), context(context), channel(std::move(channel)) {
        // Posted, as a channel may be touched only on the network thread.
        asio::post(context, [channel = this->channel] { channel->Connect(); });
    }
    ~Link() override {
        // Silenced right here rather than in the posted step, so that no event reaches the owner
        // once the link is gone.
        channel->listener.Stop();
        asio::post(context, [channel = std::move(channel)] { channel->Close(); });
    }
    void Send(std::string text) override {
        asio::post(context, [channel = channel, text = std::move(text)]() mutable { channel->Send(std::move(text)); });
    }

private:
    std::shared_ptr<void> network;  // destroyed last
    // Belongs to `network`, which this link keeps alive.
    asio::io_context& context;
    std::shared_ptr<Channel<Stream>> channel;
};

}  // namespace

struct LiveSockets::Network {
    asio::io_context context{1};
    asio::executor_work_guard<asio::io_context::executor_type> work{context.get_executor()};  // keeps `run` running
    asio::ssl::context tls{asio::ssl::context::tls_client};
    // Declared last, so that it starts when the context, its work and the TLS settings exist.
    std::thread thread{[this] { context.run(); }};

    Network() {
        // Without a certificate file from the HTTP side, the system's usual places are used.
        if (const char* certificates = HttpRequest::CertificateFile())
            tls.load_verify_file(certificates);
        else
            tls.set_default_verify_paths();
    }
    ~Network() {
        // Ends `run` despite the work guard and pending operations. The thread must be joined
        // then, as destroying a running one ends the program.
        context.stop();
        thread.join();
    }
};

LiveSockets::LiveSockets() : network(std::make_shared<Network>()) {}
// Links share the network, so its thread runs on until the last of them is gone too.
LiveSockets::~LiveSockets() = default;

std::unique_ptr<LiveLink> LiveSockets::Open(const ServerAddress& address, std::string path, std::string token,
                                            LiveEvents events) {
    asio::io_context& context = network->context;
    // The lambda finds `Stream` from the channel, so that both kinds end up behind the same
    // `LiveLink`.
    const auto link = [&]<class Stream>(std::shared_ptr<Channel<Stream>> channel) -> std::unique_ptr<LiveLink> {
        return std::make_unique<Link<Stream>>(network, context, std::move(channel));
    };
    if (address.secure)
        return link(std::make_shared<Channel<Secure>>(address, std::move(path), std::move(token), std::move(events),
                                                      context, network->tls));
    return link(
        std::make_shared<Channel<Plain>>(address, std::move(path), std::move(token), std::move(events), context));
}

}  // namespace Vorlane
