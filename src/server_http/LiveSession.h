#pragma once
#include <deque>
#include <memory>

#include "server_http/HttpHandler.h"
#include "server_http/LiveRate.h"
#include "server_http/Network.h"

namespace Vorlane {

/// One phone's WebSocket. Texts keep their order in each direction. The connection is closed when the phone doesn't
/// answer pings or doesn't read its messages.
template <class Stream>
class LiveSession : public std::enable_shared_from_this<LiveSession<Stream>> {
public:
    LiveSession(Stream stream, HttpHandler& reception, asio::thread_pool& workers)
        : socket(std::move(stream)), reception(reception), workers(workers), wake(socket.get_executor()) {}

    ~LiveSession() {
        if (!ended) reception.server.CloseLive(channel);
    }

    /// Runs until the channel closes. False when the token has no open session: nothing has been sent then.
    Awaitable<bool> Run(HttpRequest request) {
        if (!co_await Open(HttpHandler::TokenOf(request))) co_return false;
        const auto self = this->shared_from_this();
        try {
            beast::get_lowest_layer(socket).expires_never();
            socket.set_option(beast::websocket::stream_base::timeout{std::chrono::seconds(20),
                                                                     beast::websocket::stream_base::none(), false});
            socket.read_message_max(LongestMessage);
            socket.control_callback(
                [this](auto kind, auto) { answered |= kind == beast::websocket::frame_type::pong; });
            co_await socket.async_accept(request, asio::use_awaitable);
            asio::co_spawn(
                socket.get_executor(), [self] { return self->Write(); }, asio::detached);
            asio::co_spawn(
                socket.get_executor(), [self] { return self->Ping(); }, asio::detached);
            co_await Read();
        } catch (const std::exception&) {
            // the phone has disconnected
        }
        End();
        co_return true;
    }

private:
    static constexpr size_t LongestMessage = 256 << 10, MostWaiting = 1 << 20;  // bytes
    static constexpr double PingEvery = 15, PongWithin = 10, CloseWithin = 10;  // seconds

    Awaitable<bool> Open(std::string token) {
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
                    post([why = std::move(why)](LiveSession& session) {
                        session.ending = why;
                        session.Wake();
                        session.EndWithin(CloseWithin);
                    });
                }};
        const auto number = co_await Aside(workers, [&] { return reception.server.OpenLive(token, std::move(peer)); });
        if (number) channel = *number;
        co_return number.has_value();
    }

    Awaitable<> Read() {
        for (;;) {
            beast::flat_buffer buffer;
            co_await socket.async_read(buffer, asio::use_awaitable);
            if (const double delay = Delay()) co_await Pause(delay);
            if (reception.limits && !rate.Allow()) {
                if (rate.IsFlood()) co_return;
                continue;
            }
            reception.server.HearLive(channel, beast::buffers_to_string(buffer.data()));
        }
    }

    Awaitable<> Write() {
        const auto self = this->shared_from_this();
        while (!ended) {
            if (waiting.empty() && !ending.empty()) break;
            if (waiting.empty()) {
                wake.expires_at(asio::steady_timer::time_point::max());
                boost::system::error_code woken;
                co_await wake.async_wait(asio::redirect_error(asio::use_awaitable, woken));
                continue;
            }
            if (const double delay = Delay()) co_await Pause(delay);
            co_await socket.async_write(asio::buffer(waiting.front()), asio::use_awaitable);
            waitingBytes -= waiting.front().size();
            waiting.pop_front();
        }
        if (ended) co_return;
        const beast::websocket::close_reason reason(beast::websocket::close_code::normal, ending);
        co_await socket.async_close(reason, asio::use_awaitable);
    }

    Awaitable<> Ping() {
        const auto self = this->shared_from_this();
        while (!ended) {
            co_await Pause(PingEvery);
            if (ended) co_return;
            answered = false;
            socket.async_ping({}, [self](auto) {});  // not awaited: it never completes if the phone doesn't read
            co_await Pause(PongWithin);
            if (!answered) End();
        }
    }

    void Queue(std::string text) {
        waitingBytes += text.size();
        if (waitingBytes > MostWaiting) return End();
        waiting.push_back(std::move(text));
        Wake();
    }
    void Wake() { wake.cancel(); }
    void EndWithin(double seconds) {
        asio::co_spawn(
            socket.get_executor(),
            [self = this->shared_from_this(), seconds]() -> Awaitable<> {
                co_await Pause(seconds);
                self->End();
            },
            asio::detached);
    }

    void End() {
        if (ended) return;
        ended = true;
        reception.server.CloseLive(channel);
        beast::get_lowest_layer(socket).close();
        Wake();
    }

    double Delay() const {
        const TestHooks* faults = reception.server.TestFaults();
        return faults ? faults->DelayOf("live") : 0;
    }

    beast::websocket::stream<Stream> socket;
    HttpHandler& reception;
    asio::thread_pool& workers;
    asio::steady_timer wake;
    std::deque<std::string> waiting;
    size_t waitingBytes = 0;
    LiveRate rate;
    int channel = 0;
    std::string ending;  // the reason, once it has to close
    bool answered = true, ended = false;
};

}  // namespace Vorlane
