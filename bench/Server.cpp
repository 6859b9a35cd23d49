// How long the server inside the game takes for a call of a player who owns everything. Limit: 5 ms.

#include <benchmark/benchmark.h>

#include <filesystem>

#include "GameSettings.h"
#include "base/Hash.h"
#include "protocol/Collection.h"
#include "protocol/Storage.h"
#include "server/Collections.h"
#include "server/Server.h"
#include "server/Wallets.h"

using namespace Vorlane;

namespace {

class Game {
public:
    // Signs in with the token still empty, then keeps the one it receives for later calls. Money
    // and cards are given directly in the server's work, without a call for each item. The fixed
    // seed makes the server's random choices repeatable.
    Game() {
        server = std::make_unique<Server>(
            ServerOptions{.file = folder / "server.db", .settings = LoadGameSettings(), .seed = 1});
        token = FromJson<SessionTokens>(Ask("sign_in_device", ToJson(DeviceSignIn{NewGuid(), true})))->access;
        server->Do([&](Work& work) {
            const std::string account = ReadToken(token)->uid;
            Wallets::Earn(work, account, {.jetons = 2'000'000'000}, "grant", "");
            for (const auto& item : CollectionCatalog::Items())
                Collections::Give(work, account, {item->id, 1}, "grant", "");
        });
    }
    ~Game() {
        // The database lies in the folder, so the server must close it before the folder is
        // deleted.
        server.reset();
        std::filesystem::remove_all(folder);
    }
    std::string Ask(const std::string& procedure, const std::string& body) {
        const ServerAnswer answer = server->Handle({procedure, body, token, NewGuid()});
        // An error would be timed like a real answer and distort the result, so it ends the
        // program.
        if (answer.status != 200) std::abort();
        return answer.body;
    }

    void Checkpoint() { server->Checkpoint(); }

private:
    // A new name for each game keeps their databases apart.
    const Files::Path folder = std::filesystem::temp_directory_path() / ("vorlane-" + NewGuid());
    std::unique_ptr<Server> server;
    std::string token;
};

// The body is a function because a draw needs a new id for each call. Building it is part of the
// measured time.
void ServerCall(benchmark::State& state, const std::string& procedure, std::function<std::string()> body) {
    Game game;
    double longest = 0;
    // Counting starts at 1, so the first checkpoint comes just before call 100. It happens before
    // start is taken, so it's missing from the longest time too.
    for (int calls = 1; auto _ : state) {
        if (calls++ % 100 == 0) {  // the game does this after a second without calls
            state.PauseTiming();
            game.Checkpoint();
            state.ResumeTiming();
        }
        const auto start = std::chrono::steady_clock::now();
        game.Ask(procedure, body());
        longest = std::max(longest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    state.counters["longest_ms"] = longest * 1000;
}

std::string Nothing() {
    return "{}";
}
std::string TenCards() {
    return ToJson(DrawRequest{"jetons", 10, NewGuid()});
}

BENCHMARK_CAPTURE(ServerCall, collection_read, "collection_read", &Nothing)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ServerCall, wallet_read, "wallet_read", &Nothing)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ServerCall, wallet_draw, "wallet_draw", &TenCards)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ServerCall, rewards_list, "rewards_list", &Nothing)->Unit(benchmark::kMillisecond);

}  // namespace
