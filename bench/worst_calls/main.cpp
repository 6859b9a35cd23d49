// The most expensive requests that a player may send, on a server with many players. First prints for how long each
// one keeps others from the database; no request may take 20 ms. Then attackers send them as fast as they can, and it
// prints how long honest phones wait: 99 % of their answers must come within 100 ms.
//
//     worst-calls [PLAYERS] [ATTACKERS] [SECONDS]

#include <atomic>
#include <cstdio>
#include <thread>

#include "../TrialServer.h"
#include "protocol/Collection.h"
#include "protocol/MatchSearch.h"
#include "protocol/PasswordReset.h"
#include "protocol/Social.h"
#include "protocol/Storage.h"
#include "protocol/Telemetry.h"
#include "protocol/Tournaments.h"
#include "protocol/Wallet.h"
#include "server/Boards.h"
#include "server/Collections.h"
#include "server/Cups.h"
#include "server/Inbox.h"
#include "server/Notices.h"
#include "server/Ratings.h"
#include "server/Wallets.h"

using namespace Vorlane;

namespace {

constexpr double LongestLock = 0.02, LongestWait = 0.1;  // seconds

/// Measures how long others have to wait for the database's lock.
class LockProbe {
public:
    // Calls the server again and again: while a request holds the lock for 5 ms, a call made at
    // its start returns after about 5 ms. The pause of 20 microseconds leaves a small gap between
    // samples.
    explicit LockProbe(const TrialServer& server)
        : thread([this, &server] {
              while (!stopping) {
                  const double start = Now();
                  server->OpenLive("", {});  // refused once it has the lock
                  longest = std::max(longest.load(), Now() - start);
                  std::this_thread::sleep_for(std::chrono::microseconds(20));
              }
          }) {}
    ~LockProbe() {
        stopping = true;
        thread.join();
    }
    // Also starts a new measurement, so each result covers only the time since the previous call.
    double TakeLongest() { return longest.exchange(0); }

private:
    // Members are initialised in this order. The thread must stay last, because it uses the other
    // two as soon as it starts.
    std::atomic<bool> stopping = false;
    std::atomic<double> longest = 0;
    std::thread thread;
};

/// Everybody has won or lost one ranked match today, as after a launch.
void FillBoards(const TrialServer& server) {
    std::vector<std::tuple<std::string>> accounts;
    server->Do([&](Work& work) { accounts = work.store.Rows<std::string>("SELECT id FROM accounts"); });
    // Works in blocks of 1000 accounts, each in its own call of Do: 2500 accounts take three.
    for (size_t done = 0; done < accounts.size(); done += 1000)
        server->Do([&](Work& work) {
            // The loop overwrites work.now, so each time is counted back from this copy. Otherwise
            // the accounts would drift further into the past one after another.
            const int64_t now = work.now;
            for (size_t i = done; i < std::min(accounts.size(), done + 1000); ++i) {
                work.now = now - work.random.Below(GameDay::Seconds);
                Ratings::Set(work, std::get<0>(accounts[i]), {.rating = 984 + 16 * work.random.Below(3), .games = 1});
            }
        });
}

/// A player who has everything, after two years of playing every day.
struct Veteran {
    // Needs filled boards: the friends come from there, and the matches below use friends[0] to
    // friends[99], so at least 100 rows must exist.
    explicit Veteran(const TrialServer& server) : token(server.SignIn()), id(ReadToken(token)->uid) {
        server->Do([&](Work& work) {
            Wallets::Earn(work, id, {1'000'000'000, 1'000'000'000, 1'000'000'000}, "grant", "");
            for (const auto& item : CollectionCatalog::Items()) Collections::Give(work, id, {item->id, 1}, "grant", "");
            Collections::Give(work, id, {"xp_fragment", 1'000'000}, "grant", "");
            for (int i = 0; i < 10'000; ++i) Wallets::Earn(work, id, {.pieces = 100}, "match", std::to_string(i));
            for (int i = 0; i < 700; ++i)
                Inbox::Put(work, id,
                           {.id = std::string(DailyGiftId) + std::to_string(i), .title = "Gift", .pieces = 50});
            for (int i = 0; i < 200; ++i) SendNotice(work, id, NoticeCode::RewardReady, "Gift", "{}");
            // Leaves about 2 MB of old answers under this account.
            for (int i = 0; i < 2'000; ++i)
                work.store.Run("INSERT INTO requests VALUES (?, 'draw', ?, '', ?, ?)", id, NewGuid(),
                               std::string(1000, 'x'), work.now);
            for (const auto& [other] : work.store.Rows<std::string>("SELECT account FROM boards LIMIT 100")) {
                friends.push_back(other);
                // One statement stores the friendship in both directions, and IGNORE skips a pair
                // that exists already.
                work.store.Run("INSERT OR IGNORE INTO friends (account, other, state) VALUES (?1, ?2, 0), (?2, ?1, 0)",
                               id, other);
            }
            for (int i = 0; i < 100; ++i)
                work.store.Run(
                    "INSERT INTO matches (id, mode, first, second, state, result, at, ended) "
                    "VALUES (?, 'ranked', ?, ?, 'ended', ?, ?, ?)",
                    NewGuid(), id, friends[size_t(i)], std::string(8000, 'x'), work.now, work.now);
        });
    }

    // `token` must stay before `id`, which the constructor reads out of it.
    std::string token, id;
    std::vector<std::string> friends;
};

struct Request {
    const char* procedure;
    std::string body;
};

// Fills the text with thousands of tiny arrays, so a parser meets far more values than in one long
// string. The start has 21 characters and each step adds 3, so the loop stops at 16,374. The
// ending makes 16,376, just under 16 KiB.
std::string LongestProfile() {
    std::string profile = R"({"idEquipe":7,"a":[[])";
    while (profile.size() < (16 << 10) - 10) profile += ",[]";
    return profile + "]}";
}

/// `number` is different for each round, for requests that work only once. Makes room for another purchase and spin.
std::vector<Request> WorstRequests(const TrialServer& server, const Veteran& player, int number) {
    constexpr const char* ShopItem = "ball_braise";
    std::string version;
    server->Do([&](Work& work) {
        // The write below has to name the stored version, which changes with each round's write,
        // so it is read anew each time. Without a stored object it is "*".
        version =
            work.store.Value<std::string>("SELECT version FROM objects WHERE account = ?", player.id).value_or("*");
        work.store.Run("DELETE FROM items WHERE account = ? AND item = ?", player.id, ShopItem);
        work.store.Run("INSERT OR REPLACE INTO wheel VALUES (?, ?, ?, 0, '', -1)", player.id, work.Today(),
                       work.settings.wheel.free_a_day);
    });
    const CompatibilityCall client{"999", MatchProtocol};
    // Each round takes the next friend and starts again after the last. The draw, the purchase,
    // the item use and the spin share one new request id.
    const std::string &other = player.friends[size_t(number) % player.friends.size()], request = NewGuid();
    const auto squad = PlayerCollection::Starters().squad;
    StatisticsBatch statistics;
    // Adds events until the JSON reaches 60 KiB, so it may exceed that by less than one event.
    while (ToJson(statistics).size() < (60 << 10)) {
        GameEvent event{.name = "event", .flow = request, .sequence = int64_t(statistics.events.size()) + 1};
        for (int i = 0; i < 20; ++i) event.parameters.push_back({"parameter" + std::to_string(i), i});
        statistics.events.push_back(std::move(event));
    }
    // New random ids, so the deletion looks for 50 notices that do not exist.
    NoticeIds notices;
    for (int i = 0; i < 50; ++i) notices.ids.push_back(NewGuid());
    // The order matters where calls build on each other: friend_remove comes before friend_add for
    // the same player, so it still finds the friendship.
    return {
        {"sign_in_device", ToJson(DeviceSignIn{NewGuid(), true})},
        {"account_read", "{}"},
        {"account_rename", ToJson(RenameCall{"Veteran" + std::to_string(number)})},
        {"avatar_clear", "{}"},
        {"storage_read", ToJson(ObjectKeys{{{"save_data", "SaveData"}, {"save_data", "SaveData"}}})},
        {"storage_write", ToJson(ObjectList{{{"save_data", "SaveData", LongestProfile(), version}}})},
        {"board_list", ToJson(BoardCall{RankedBoard, {}, 100})},
        {"board_list", ToJson(BoardCall{RankedBoard, player.friends})},
        {"ranked_profile", "{}"},
        {"friends_list", "{}"},
        {"friend_remove", ToJson(FriendCall{{other}})},
        {"friend_add", ToJson(FriendCall{{other}})},
        {"notices_list", "{}"},
        {"notices_delete", ToJson(notices)},
        {"wallet_read", "{}"},
        {"wallet_draw", ToJson(DrawRequest{"jetons", 10, request})},
        {"shop_buy", ToJson(BuyRequest{ShopItem, "", request})},
        {"collection_read", "{}"},
        {"collection_use", ToJson(UseRequest{"xp_fragment", 1, squad[0], request})},
        {"squad_set", ToJson(SquadRequest{squad, "2-2"})},
        {"equip_set", ToJson(EquipRequest{"ball", ""})},
        {"rewards_list", "{}"},
        {"rewards_claim", R"({"daily_only":true})"},
        {"lucky_wheel_status", "{}"},
        {"lucky_wheel_spin", ToJson(SpinRequest{request, "billets"})},
        {"monetization_config", "{}"},
        {"tournaments_list", "{}"},
        {"tournament_join", ToJson(TournamentCall{Cups::Id})},
        {"cpu_tournament_play", R"({"client_version":"999","match_protocol":3,"id":")" + std::string(Cups::Id) + "\"}"},
        {"ranked_bot", ToJson(client)},
        {"resource_catalogue", "{}"},
        {"statistics_send", ToJson(statistics)},
    };
}

/// False when a request keeps others waiting for too long, or is refused: then it measures nothing.
bool MeasureLocks(const TrialServer& server) {
    constexpr int Rounds = 11;
    std::vector<std::pair<std::string, std::vector<double>>> times;
    bool good = true;
    LockProbe probe(server);
    // `index` is the place in the list, not the name, because board_list occurs twice with
    // different bodies. New indexes must come in order, since each adds one entry at the end.
    const auto measure = [&](size_t index, const Veteran& player, const Request& request) {
        if (times.size() <= index) times.push_back({request.procedure, {}});
        // Throws away waits from before this request, such as those caused by preparing the round.
        probe.TakeLongest();
        const auto answer = server->Handle({request.procedure, request.body, player.token, NewGuid()});
        // A call can be answered with status 200 and still be refused in its body, so both are
        // checked.
        if (answer.status != 200 || answer.body.find(R"("ok":false)") != answer.body.npos) {
            std::printf("%s was refused: %d %s\n", request.procedure, answer.status,
                        answer.body.substr(0, 100).c_str());
            good = false;
        }
        // The probe records a wait only after its own call returns, so it gets a moment to do so
        // before the result is taken.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        times[index].second.push_back(probe.TakeLongest());
    };
    const Veteran player(server);
    for (int round = 0; round < Rounds; ++round) {
        const auto requests = WorstRequests(server, player, round);
        for (size_t i = 0; i < requests.size(); ++i) measure(i, player, requests[i]);
    }
    // Fixed before the loop, because `times` grows with the first deletion. All three deletions
    // then share one entry.
    const size_t last = times.size();
    for (int round = 0; round < 3; ++round) {
        // Deleting ends the account, so each round needs a new one.
        const Veteran leaving(server);
        std::this_thread::sleep_for(std::chrono::seconds(2));  // until the server has put so many rows in their place
        measure(last, leaving, {"account_delete", ToJson(DeleteAccountRequest{true, leaving.id})});
    }
    // Sorts a copy and takes the middle: index 5 of 11 rounds, index 1 of 3. The list must not be
    // empty.
    const auto median = [](std::vector<double> all) {
        std::ranges::sort(all);
        return all[all.size() / 2];
    };
    for (const auto& [procedure, all] : times) {
        std::printf("%-22s %6.2f ms\n", procedure.c_str(), median(all) * 1000);
        // One slow round does not fail the test: 10, 12 and 50 ms have a median of 12 ms, which is
        // below the limit.
        good = good && median(all) < LongestLock;
    }
    return good;
}

// All phones of one object run on one thread, so `times` and `refused` need no lock. Read them
// only after Run has returned.
class Phones {
public:
    explicit Phones(const TrialServer& server) : server(server) {}
    ~Phones() { Stop(); }

    /// `pause`: seconds between two requests.
    void Add(std::string token, std::string address, std::vector<Request> requests, double pause, bool measured) {
        asio::co_spawn(io, Play(std::move(token), std::move(address), std::move(requests), pause, measured),
                       asio::detached);
    }
    // Blocks the caller for the whole time. Use it once for each object: `io` stays stopped
    // afterwards and would return at once.
    void Run(double seconds) {
        thread = std::thread([this] { io.run(); });
        std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
        Stop();
    }
    std::vector<double> times;
    int refused = 0;

private:
    // Takes its arguments by value, because the coroutine goes on long after Add has returned.
    Awaitable<> Play(std::string token, std::string address, std::vector<Request> requests, double pause,
                     bool measured) {
        CallConnection connection;
        co_await connection.Open(server.Port(), token, address);
        // Starts at a random request, so the phones do not all send the same one in step.
        for (size_t next = size_t(std::rand());; ++next) {
            const Request& request = requests[next % requests.size()];
            const double start = Now();
            const auto response = co_await connection.Call(request.procedure, request.body);
            // Covers the request and its answer, but neither the connection nor the pause. A
            // request still open at the end is not counted.
            if (measured) times.push_back(Now() - start);
            if (measured && response.result() != beast::http::status::ok) ++refused;
            if (pause > 0) co_await Pause(pause);
        }
    }
    // Runs at the end of Run and again in the destructor; the check lets the second call, or one
    // without any Run, pass without a join.
    void Stop() {
        io.stop();
        if (thread.joinable()) thread.join();
    }

    const TrialServer& server;
    asio::io_context io{1};
    std::thread thread;
};

bool MeasureWaits(const TrialServer& server, int attackers, double seconds) {
    constexpr int HonestPhones = 50, ConnectionsOfAttacker = 20;
    const std::vector<Request> home{{"wallet_read", ""},  {"collection_read", ""}, {"rewards_list", ""},
                                    {"friends_list", ""}, {"ranked_profile", ""},  {"tournaments_list", ""},
                                    {"account_read", ""}, {"notices_list", ""}};
    Phones honest(server), hostile(server);
    // Each honest phone has its own account and loopback address, while the 20 connections of one
    // attacker share both.
    for (int i = 0; i < HonestPhones; ++i)
        honest.Add(server.SignIn(), "127.0.1." + std::to_string(i + 1), home, 0.1, true);
    for (int i = 0; i < attackers; ++i) {
        const Veteran attacker(server);
        for (int connection = 0; connection < ConnectionsOfAttacker; ++connection)
            hostile.Add(attacker.token, "127.0.2." + std::to_string(i + 1), WorstRequests(server, attacker, connection),
                        0, false);
    }
    // Run blocks, so the attackers need a second thread to overlap with the honest phones.
    std::thread attack([&] { hostile.Run(seconds); });
    honest.Run(seconds);
    attack.join();
    // Without answers nothing is proved, and the percentile below would have no element to read.
    if (honest.times.empty()) return false;
    std::printf("Honest phones beside %d attackers: %zu answers, %s\n", attackers, honest.times.size(),
                DescribeTimes(honest.times).c_str());
    if (honest.refused) std::printf("%d were refused\n", honest.refused);
    std::ranges::sort(honest.times);
    // Of 1,000 sorted answers this reads index 990, so 990 answers were at least as fast.
    return !honest.refused && honest.times[honest.times.size() * 99 / 100] < LongestWait;
}

}  // namespace

int main(int count, char** words) {
    const int players = Argument(count, words, 1, 100'000), attackers = Argument(count, words, 2, 5);
    const int seconds = Argument(count, words, 3, 20);
    const int64_t end = GameDay::Start(20'528);  // a Monday
    // The server's clock starts two hours before `end` and then runs at normal speed.
    const double clockOffset = double(end) - 7200 - Now();
    const TrialServer server([clockOffset] { return Now() + clockOffset; }, true);
    server->ChangeSettings(R"({"ads":{"analytics_enabled":true}})");
    // The order is fixed: FillBoards rates the accounts that exist by then, and each Veteran takes
    // friends from the boards.
    server.FillLeague(players, end);
    FillBoards(server);
    const bool locksAreShort = MeasureLocks(server);
    // A run without attackers, printed for comparison. Its result does not affect the exit code.
    MeasureWaits(server, 0, 5);
    const bool waitsAreShort = MeasureWaits(server, attackers, seconds);
    return locksAreShort && waitsAreShort ? 0 : 1;
}
