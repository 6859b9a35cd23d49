// A proxy between one phone and its server that behaves like a bad mobile connection:
//
//     weak-line SERVER_PORT SEED SECONDS
//
// It prints the port on which it listens, and forwards everything until the phone joins a match. From then on it delays
// data and sends it in bursts, drops what one or both sides send, or disconnects and stays unreachable for a moment.
// SEED decides the order of these faults. The program ends after SECONDS.

#include <boost/asio.hpp>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <random>
#include <set>
#include <string_view>

namespace {

namespace asio = boost::asio;
using asio::awaitable;
using asio::use_awaitable;
using Tcp = asio::ip::tcp;

// Searched for as plain text in the passing bytes; the proxy doesn't parse messages.
constexpr std::string_view MatchStart = R"("op":101)";

struct Connection {
    // The parameter has been moved from by the time the server socket is made, hence this->phone.
    // It also requires phone to be declared before server.
    explicit Connection(Tcp::socket phone) : phone(std::move(phone)), server(this->phone.get_executor()) {}
    Tcp::socket phone, server;
    bool dropsUpload = false, dropsDownload = false;

    // Closing both sockets makes the pending reads of both directions fail, which ends their
    // coroutines. The error codes keep a second call from throwing, as each direction calls this
    // when it ends.
    void Close() {
        boost::system::error_code ignored;
        phone.close(ignored);
        server.close(ignored);
    }
};

class Proxy {
public:
    Proxy(asio::io_context& network, Tcp::endpoint server, unsigned seed)
        : network(network), server(server), random(seed) {}

    awaitable<void> Listen(Tcp::acceptor acceptor) {
        for (;;) {
            auto connection = std::make_shared<Connection>(co_await acceptor.async_accept(use_awaitable));
            // Dropping the only pointer closes the phone's socket, so the phone is connected and
            // loses the connection straight away.
            if (unreachable) continue;
            co_await connection->server.async_connect(server, use_awaitable);
            // Without this, the system may hold back small packets, and delays would appear that
            // SEED didn't decide.
            for (Tcp::socket* end : {&connection->phone, &connection->server}) end->set_option(Tcp::no_delay(true));
            connections.insert(connection);
            // The socket and flag references stay valid because each coroutine also holds the
            // shared pointer. The flag is a reference since DropData sets it while the coroutine
            // runs.
            asio::co_spawn(network, Forward(connection, connection->phone, connection->server, connection->dropsUpload),
                           asio::detached);
            asio::co_spawn(network,
                           Forward(connection, connection->server, connection->phone, connection->dropsDownload),
                           asio::detached);
        }
    }

private:
    // Counts in microseconds to keep fractions: 0.02 becomes 20000.
    awaitable<void> Sleep(double seconds) {
        asio::steady_timer timer(network, std::chrono::microseconds(int64_t(seconds * 1e6)));
        co_await timer.async_wait(use_awaitable);
    }

    awaitable<void> Forward(std::shared_ptr<Connection> connection, Tcp::socket& from, Tcp::socket& to,
                            const bool& drops) {
        try {
            std::array<char, 16384> bytes;
            for (;;) {
                // Throws when the sender closes or Close() is called, so the loop needs no other
                // exit.
                const size_t count = co_await from.async_read_some(asio::buffer(bytes), use_awaitable);
                // Either direction may carry the text. The flag belongs to the proxy, not the
                // connection, so a reconnection doesn't start a second series of faults.
                if (!matchStarted && std::string_view(bytes.data(), count).find(MatchStart) != std::string_view::npos) {
                    matchStarted = true;
                    asio::co_spawn(network, CauseFaults(), asio::detached);
                }
                while (stalled) co_await Sleep(0.02);
                // During a stall this chunk waits here and later ones wait in the system's
                // buffers, so they arrive together afterwards and nothing is lost. Dropped data is
                // still read, so the sender notices nothing.
                if (!drops) co_await asio::async_write(to, asio::buffer(bytes, count), use_awaitable);
            }
        } catch (const boost::system::system_error&) {
            connection->Close();
            // The direction that ends second finds nothing left to erase, which does no harm.
            connections.erase(connection);
        }
    }

    awaitable<void> CauseFaults() {
        for (;;) {
            co_await Sleep(Between(3, 9));
            // Of five equal chances, two stall, one disconnects and two drop data. Choices and
            // durations come from the same generator, so a seed repeats the same series.
            switch (std::uniform_int_distribution(0, 4)(random)) {
                case 0:
                case 1: co_await Stall(Between(0.5, 4)); break;
                case 2: co_await Disconnect(Between(0, 3)); break;
                default: DropData(std::uniform_int_distribution(1, 3)(random));
            }
        }
    }

    awaitable<void> Stall(double seconds) {
        std::printf("stalled for %.1f s\n", seconds);
        stalled = true;
        co_await Sleep(seconds);
        stalled = false;
    }
    awaitable<void> Disconnect(double seconds) {
        std::printf("unreachable for %.1f s\n", seconds);
        unreachable = true;
        // The failed reads resume only after this function gives up control, so no coroutine
        // erases from the set during the loop.
        for (const auto& connection : connections) connection->Close();
        co_await Sleep(seconds);
        unreachable = false;
    }
    /// Until the phone reconnects. `directions`: 1 for the upload, 2 for the download, 3 for both.
    void DropData(int directions) {
        std::printf("drops data, directions %d\n", directions);
        for (const auto& connection : connections) {
            // The values are bits, so 3 sets both flags. Nothing clears them: the connection stays
            // open but mute, and only a new one starts with both false.
            if (directions & 1) connection->dropsUpload = true;
            if (directions & 2) connection->dropsDownload = true;
        }
    }

    double Between(double least, double most) { return std::uniform_real_distribution(least, most)(random); }

    asio::io_context& network;
    const Tcp::endpoint server;
    std::mt19937 random;
    std::set<std::shared_ptr<Connection>> connections;
    // Shared by all coroutines without a lock, because a single thread runs them and they switch
    // only at a co_await.
    bool matchStarted = false, stalled = false, unreachable = false;
};

}  // namespace

int main(int count, char** words) {
    if (count != 4) {
        std::fputs("Usage: weak-line SERVER_PORT SEED SECONDS\n", stderr);
        return 2;
    }
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // prints each line at once, even into a pipe
    const auto localhost = asio::ip::address_v4::loopback();
    asio::io_context network(1);
    // Port 0 lets the system choose a free port, which is why the caller has to read it from the
    // output.
    Tcp::acceptor acceptor(network, {localhost, 0});
    std::printf("listens on port %d\n", int(acceptor.local_endpoint().port()));
    Proxy proxy(network, {localhost, uint16_t(std::atoi(words[1]))}, unsigned(std::atoi(words[2])));
    asio::co_spawn(network, proxy.Listen(std::move(acceptor)), asio::detached);
    // Returns after this time even though the coroutines would go on forever.
    network.run_for(std::chrono::seconds(std::atoi(words[3])));
}
