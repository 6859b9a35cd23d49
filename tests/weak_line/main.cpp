// A proxy between one phone and its server that behaves like a bad mobile connection:
//
//     weak-line SERVER'S-PORT SEED SECONDS
//
// It prints the port on which it listens, and forwards everything until the phone joins a match. From then on it delays
// data and sends it in bursts, drops what one or both sides send, or disconnects and stays unreachable for a moment.
// The seed decides the order of the faults. The program ends by itself after SECONDS.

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

constexpr std::string_view MatchBegins = R"("op":101)";

struct Wire {
    explicit Wire(Tcp::socket phone) : phone(std::move(phone)), server(this->phone.get_executor()) {}
    Tcp::socket phone, server;
    bool swallowsUp = false, swallowsDown = false;

    void Cut() {
        boost::system::error_code ignored;
        phone.close(ignored);
        server.close(ignored);
    }
};

class Weather {
public:
    Weather(asio::io_context& network, Tcp::endpoint server, unsigned seed)
        : network(network), server(server), chance(seed) {}

    awaitable<void> Listen(Tcp::acceptor acceptor) {
        for (;;) {
            auto wire = std::make_shared<Wire>(co_await acceptor.async_accept(use_awaitable));
            if (dead) continue;
            co_await wire->server.async_connect(server, use_awaitable);
            for (Tcp::socket* end : {&wire->phone, &wire->server}) end->set_option(Tcp::no_delay(true));
            wires.insert(wire);
            asio::co_spawn(network, Carry(wire, wire->phone, wire->server, wire->swallowsUp), asio::detached);
            asio::co_spawn(network, Carry(wire, wire->server, wire->phone, wire->swallowsDown), asio::detached);
        }
    }

private:
    awaitable<void> Sleep(double seconds) {
        asio::steady_timer timer(network, std::chrono::microseconds(int64_t(seconds * 1e6)));
        co_await timer.async_wait(use_awaitable);
    }

    awaitable<void> Carry(std::shared_ptr<Wire> wire, Tcp::socket& from, Tcp::socket& to, const bool& swallows) {
        try {
            for (std::array<char, 16384> bytes;;) {
                const size_t count = co_await from.async_read_some(asio::buffer(bytes), use_awaitable);
                if (!begun && std::string_view(bytes.data(), count).find(MatchBegins) != std::string_view::npos) {
                    begun = true;
                    asio::co_spawn(network, Change(), asio::detached);
                }
                while (stalls) co_await Sleep(0.02);
                if (!swallows) co_await asio::async_write(to, asio::buffer(bytes, count), use_awaitable);
            }
        } catch (const boost::system::system_error&) {
            wire->Cut();
            wires.erase(wire);
        }
    }

    awaitable<void> Change() {
        for (;;) {
            co_await Sleep(Between(3, 9));
            switch (std::uniform_int_distribution(0, 4)(chance)) {
                case 0:
                case 1: co_await Stall(Between(0.5, 4)); break;
                case 2: co_await Die(Between(0, 3)); break;
                default: Swallow(std::uniform_int_distribution(1, 3)(chance));
            }
        }
    }

    awaitable<void> Stall(double seconds) {
        Tell("stalls for", seconds);
        stalls = true;
        co_await Sleep(seconds);
        stalls = false;
    }
    awaitable<void> Die(double seconds) {
        Tell("is cut for", seconds);
        dead = true;
        for (const auto& wire : wires) wire->Cut();
        co_await Sleep(seconds);
        dead = false;
    }
    /// Drops data until the phone reconnects.
    void Swallow(int sides) {
        Tell("swallows, on sides", sides);
        for (const auto& wire : wires) {
            wire->swallowsUp = wire->swallowsUp || sides & 1;
            wire->swallowsDown = wire->swallowsDown || sides & 2;
        }
    }

    double Between(double least, double most) { return std::uniform_real_distribution(least, most)(chance); }
    static void Tell(const char* what, double much) {
        std::printf("%s %.1f\n", what, much);
        std::fflush(stdout);
    }

    asio::io_context& network;
    const Tcp::endpoint server;
    std::mt19937 chance;
    std::set<std::shared_ptr<Wire>> wires;
    bool begun = false, stalls = false, dead = false;
};

}  // namespace

int main(int count, char** words) {
    if (count != 4) return std::fputs("weak-line SERVER'S-PORT SEED SECONDS\n", stderr), 2;
    const auto here = asio::ip::address_v4::loopback();
    asio::io_context network(1);
    Tcp::acceptor acceptor(network, {here, 0});
    std::printf("listens on port %d\n", int(acceptor.local_endpoint().port()));
    std::fflush(stdout);
    Weather weather(network, {here, uint16_t(std::atoi(words[1]))}, unsigned(std::atoi(words[2])));
    asio::co_spawn(network, weather.Listen(std::move(acceptor)), asio::detached);
    network.run_for(std::chrono::seconds(std::atoi(words[3])));
}
