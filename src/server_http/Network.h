#pragma once
// Short names and helpers for Boost.Beast with coroutines. The steps of one connection run one after another, on any of
// the network's threads.

#include <utility>  // Asio's coroutines need it but don't include it

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/strand.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <chrono>

#include "base/Failure.h"

namespace Vorlane {

namespace asio = boost::asio;
namespace beast = boost::beast;
using Tcp = asio::ip::tcp;
using PlainStream = beast::tcp_stream;
using SecureStream = beast::ssl_stream<beast::tcp_stream>;

template <class T = void>
using Awaitable = asio::awaitable<T>;

inline Awaitable<> Pause(double seconds) {
    asio::steady_timer timer(co_await asio::this_coro::executor, std::chrono::milliseconds(int64_t(seconds * 1000)));
    co_await timer.async_wait(asio::use_awaitable);
}

/// Runs the callbacks of `io` until it is stopped. An exception in one of them is logged and doesn't end the thread.
inline void RunCallbacks(asio::io_context& io) {
    while (!io.stopped()) TryTo("Network", [&io] { io.run(); });
}

/// Runs blocking work in a thread pool, so that the network's threads stay free, and returns its result.
template <class Work>
auto RunOn(asio::thread_pool& workers, Work work) -> Awaitable<decltype(work())> {
    co_return co_await asio::co_spawn(
        workers, [work = std::move(work)]() mutable -> Awaitable<decltype(work())> { co_return work(); },
        asio::use_awaitable);
}

}  // namespace Vorlane
