/*
 * Carries texts between one phone's WebSocket and the server. Run first opens a channel at the
 * server, then accepts the WebSocket and starts three coroutines: one reads, one writes from the
 * queue, one pings. They share the queue and the flags without a lock because they run on the
 * socket's executor, a strand; the server's callbacks post themselves there too. End stops them
 * all. A session must be owned by a shared_ptr.
 */
#pragma once
#include <deque>
#include <memory>

#include "server_http/HttpHandler.h"
#include "server_http/Network.h"

namespace Vorlane {

/// One phone's WebSocket. Texts keep their order in each direction. The connection is closed when the phone doesn't
/// answer pings or doesn't read its messages.
template <class Stream>
class LiveSession : public std::enable_shared_from_this<LiveSession<Stream>> {
public:
    LiveSession(Stream stream, HttpHandler& handler, FairWorkers& workers, FairWorkers& readers, Sender sender)
        : socket(std::move(stream)),
          handler(handler),
          workers(workers),
          readers(readers),
          sender(std::move(sender)),
          wake(socket.get_executor()),
          messages(40, 120, handler.server.SteadyClock()),
          flood(120, 240, handler.server.SteadyClock()) {}

    // Covers sessions that never reach End, such as a refused one, whose channel is still 0.
    ~LiveSession() {
        if (!ended) handler.server.CloseLive(channel);
    }

    /// Runs until the channel closes. Answers 401 when the token has no open session.
    Awaitable<> Run(HttpRequest request) {
        // This comes before the WebSocket handshake, so that a refusal can still be a plain HTTP
        // answer. Texts that the server sends in the meantime wait in the queue.
        if (!co_await Open(HttpHandler::TokenOf(request))) co_return co_await RefuseSession();
        const auto self = this->shared_from_this();
        try {
            // The deadline set while awaiting the request would otherwise cut the channel. From
            // here on the WebSocket has its own: 20 seconds for a handshake, none for silence,
            // which Ping watches instead.
            beast::get_lowest_layer(socket).expires_never();
            socket.set_option(beast::websocket::stream_base::timeout{std::chrono::seconds(20),
                                                                     beast::websocket::stream_base::none(), false});
            socket.read_message_max(LongestMessage);
            // Only `this` is captured: the socket keeps the callback, so a shared pointer would
            // keep the session alive forever. Beast calls it only during a read, so pongs are
            // noticed through Read.
            socket.control_callback(
                [this](auto kind, auto) { pongReceived |= kind == beast::websocket::frame_type::pong; });
            co_await socket.async_accept(request, asio::use_awaitable);
            // Both coroutines hold the session, so it outlives Run until they have noticed the
            // end; Ping may take up to 15 seconds for that.
            asio::co_spawn(
                socket.get_executor(), [self] { return self->Write(); }, asio::detached);
            asio::co_spawn(
                socket.get_executor(), [self] { return self->Ping(); }, asio::detached);
            co_await Read();
        } catch (const std::exception&) {
            // the phone has disconnected
        }
        End();
    }

private:
    static constexpr size_t LongestMessage = 16 << 10, LongestQueue = 1 << 20;       // bytes
    static constexpr double PingInterval = 15, PongTimeout = 10, CloseTimeout = 10;  // seconds

    Awaitable<bool> Open(std::string token) {
        // Weak, so that callbacks kept by the server don't keep the session alive. After its end
        // they do nothing.
        const std::weak_ptr<LiveSession> self = this->weak_from_this();
        const auto executor = socket.get_executor();
        const auto post = [self, executor](auto act) {
            asio::post(executor, [self, act = std::move(act)]() mutable {
                if (const auto session = self.lock()) act(*session);
            });
        };
        LiveChannels::Peer peer{
            .send =
                [post](std::string text) {
                    post([text = std::move(text)](LiveSession& session) mutable { session.Queue(std::move(text)); });
                },
            .close =
                [post](std::string why) {
                    // Write sends what is queued before it closes with the reason. If the phone
                    // doesn't take it in time, EndAfter cuts the connection.
                    post([why = std::move(why)](LiveSession& session) {
                        session.closeReason = why;
                        session.Wake();
                        session.EndAfter(CloseTimeout);
                    });
                },
            .address = sender.address};
        const auto opened =
            co_await workers.Run(sender, [&] { return handler.server.OpenLive(token, std::move(peer)); });
        // The outer value is missing when the workers turn the sender away, the inner one when the
        // server opens no channel. Run answers both in the same way.
        const bool isOpen = opened && *opened;
        if (isOpen) channel = **opened;
        co_return isOpen;
    }

    /// The phone then renews its session.
    Awaitable<> RefuseSession() {
        HttpResponse response(beast::http::status::unauthorized, 11);
        response.keep_alive(false);
        response.body() = R"({"error":"no_session"})";
        response.prepare_payload();
        beast::get_lowest_layer(socket).expires_after(std::chrono::seconds(int(CloseTimeout)));
        // Goes to the layer below the WebSocket, which hasn't been accepted yet.
        co_await beast::http::async_write(socket.next_layer(), response, asio::use_awaitable);
    }

    Awaitable<> Read() {
        for (;;) {
            beast::flat_buffer buffer;
            co_await socket.async_read(buffer, asio::use_awaitable);
            if (const double delay = Delay()) co_await Pause(delay);
            // Flood counts dropped messages too, so it is asked first. Of 200 messages at the same
            // moment, 120 are handled and 80 dropped; the 241st would close the channel.
            if (handler.limits) {
                const double now = handler.server.SteadyClock();
                if (!flood.Take(now)) co_return;
                if (!messages.Take(now)) continue;
            }
            // The readers take in the message, and what is left to do, if anything, runs on the
            // workers. The next message is read only after that, which keeps the order. If either
            // pool turns the sender away, the channel closes.
            const auto job = co_await readers.Run(
                sender, [&] { return handler.server.ReadLive(channel, beast::buffers_to_string(buffer.data())); });
            if (!job || (*job && !co_await workers.Run(sender, [&] { return (*job)(), true; }))) co_return;
        }
    }

    Awaitable<> Write() {
        const auto self = this->shared_from_this();
        while (!ended) {
            if (queue.empty() && !closeReason.empty()) break;
            if (queue.empty()) {
                // The timer never expires by itself and serves as a signal: Wake cancels it, and
                // the loop looks at the state again. No wake-up gets lost, since nothing else runs
                // on the strand between the check and the wait.
                wake.expires_at(asio::steady_timer::time_point::max());
                boost::system::error_code woken;
                co_await wake.async_wait(asio::redirect_error(asio::use_awaitable, woken));
                continue;
            }
            if (const double delay = Delay()) co_await Pause(delay);
            // The text stays in the queue until it is sent, because the buffer only refers to it.
            // Adding to a deque doesn't move its elements.
            co_await socket.async_write(asio::buffer(queue.front()), asio::use_awaitable);
            queuedBytes -= queue.front().size();
            queue.pop_front();
        }
        if (ended) co_return;
        const beast::websocket::close_reason reason(beast::websocket::close_code::normal, closeReason);
        co_await socket.async_close(reason, asio::use_awaitable);
    }

    Awaitable<> Ping() {
        const auto self = this->shared_from_this();
        while (!ended) {
            // Pings are 25 seconds apart, so a phone that vanishes right after a pong is dropped
            // about 35 seconds later.
            co_await Pause(PingInterval);
            if (ended) co_return;
            pongReceived = false;
            socket.async_ping({}, [self](auto) {});  // not awaited: it never completes if the phone doesn't read
            co_await Pause(PongTimeout);
            if (!pongReceived) End();
        }
    }

    void Queue(std::string text) {
        // Includes the text being sent. A phone that lets more than 1,048,576 bytes pile up loses
        // the connection, rather than single texts.
        queuedBytes += text.size();
        if (queuedBytes > LongestQueue) return End();
        queue.push_back(std::move(text));
        Wake();
    }
    void Wake() { wake.cancel(); }
    void EndAfter(double seconds) {
        asio::co_spawn(
            socket.get_executor(),
            [self = this->shared_from_this(), seconds]() -> Awaitable<> {
                co_await Pause(seconds);
                self->End();
            },
            asio::detached);
    }

    // Must run on the socket's executor. The flag makes further calls harmless, as several
    // coroutines may get here. Closing the socket makes pending reads and writes fail, and Wake
    // frees a Write that waits for texts.
    void End() {
        if (ended) return;
        ended = true;
        handler.server.CloseLive(channel);
        beast::get_lowest_layer(socket).close();
        Wake();
    }

    double Delay() const {
        const TestHooks* hooks = handler.server.Hooks();
        return hooks ? hooks->DelayOf("live") : 0;
    }

    beast::websocket::stream<Stream> socket;
    HttpHandler& handler;
    FairWorkers &workers, &readers;
    const Sender sender;
    asio::steady_timer wake;
    std::deque<std::string> queue;  // texts to send
    size_t queuedBytes = 0;
    // Messages above the first limit are dropped: 120 at once after a short outage, then 40 a second. More than 240 at
    // once, then 120 a second, close the channel.
    TokenBucket messages, flood;
    int channel = 0;
    std::string closeReason;  // once the server wants to close the channel
    bool pongReceived = true, ended = false;
};

}  // namespace Vorlane
