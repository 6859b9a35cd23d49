#pragma once
// The game's backend: accounts, saves, money, cards. It runs inside the game, for playing offline, and in
// vorlane-server, for players who meet online. Both pass calls to Handle and live channels to OpenLive, from any
// thread. Each topic has a file of procedures (Accounts.cpp, Draws.cpp, …); Topics.h lists them.

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "base/Workers.h"
#include "protocol/ServerTransport.h"
#include "server/Cleanup.h"
#include "server/CommitQueue.h"
#include "server/Procedures.h"
#include "server/TestHooks.h"

namespace Vorlane {

struct ServerOptions {
    Files::Path file;  // empty: kept in memory only
    Store::Durability durability = Store::Durability::Checkpoints;
    ServerSettings settings;
    ServerServices services;
    std::function<double()> clock;                        // Unix seconds; empty: the system's
    std::function<double()> steadyClock;                  // seconds that never jump; empty: `clock`, if there is one
    std::optional<uint64_t> seed;                         // makes random numbers repeatable
    bool isPublic = false;                                // delete accounts that nobody uses any more, see Cleanup
    bool testHooks = false;                               // accept test hooks: for tests and scripts only
    std::function<void(std::function<void()>)> runLater;  // runs it soon, on another thread or in a later loop
    std::function<void()> diskFailed;                     // called when a sync fails: the process must restart
};

class Server {
public:
    /// Throws StoreError when the file can't be used.
    explicit Server(ServerOptions options);
    ~Server();

    /// `address` identifies the caller's network for rate limits: for IPv6, its first 56 bits. Empty inside the game.
    ServerAnswer Handle(const ServerCall& call, const std::string& address = {});

    /// The account in an access token, even if its session has ended. Empty for an invalid or expired token.
    std::string AccountOf(const std::string& token) const;

    /// None when the token has no open session.
    std::optional<int> OpenLive(const std::string& token, LiveChannels::Peer peer);
    /// Never waits for the store. Some messages need it: then returns a job that has to run soon, on any thread.
    std::function<void()> ReadLive(int channel, std::string_view text);
    /// The same, with ServerOptions::runLater for the job.
    void ReceiveLive(int channel, std::string_view text);
    void CloseLive(int channel) { live.Remove(channel); }

    /// Runs one transaction of the server itself, and waits for it.
    void Do(const std::function<void(Work&)>& work);
    /// The same without waiting, for the results of matches. Order isn't guaranteed.
    void DoLater(std::function<void(Work&)> work) { options.runLater(JobOf(std::move(work))); }

    /// Call it every 50 ms while IsBusy: advances matches and searches.
    void Tick();
    bool IsBusy() const;

    /// See Store::Checkpoint.
    void Checkpoint() { store.Checkpoint(); }

    /// Whether the store can write, for monitoring. Tries it at most once a second.
    bool IsHealthy();

    /// Unix seconds. Only for dates, since this clock may jump.
    double Clock() const;
    /// Seconds of a clock that doesn't jump, for matches and timeouts.
    double SteadyClock() const { return options.steadyClock(); }
    int64_t Now() const { return int64_t(Clock()); }
    RandomSource& Random() { return random; }
    LiveChannels& Live() { return live; }
    const ServerSettings& Settings() const { return options.settings; }
    DownloadPacks* Packs() const { return options.services.packs.get(); }
    RunningMatches& Matches() { return *matches; }
    /// For tests and scripts: overrides these settings, also at later starts with the same store. Throws SettingsError.
    void ChangeSettings(const std::string& keys);
    /// Null without ServerOptions::testHooks.
    TestHooks* Hooks() { return hooks.get(); }

private:
    SlowResults NoResults() { return {SlowHashes(random), GoogleTokens(options.services.checkGoogleToken)}; }
    Work MakeWork(SlowResults& results);
    ServerAnswer Run(const Procedures::Procedure& procedure, const ServerCall& call, const std::string& address);
    ServerAnswer RunInTransaction(const Procedures::Procedure& procedure, const Procedures::Request& request,
                                  const ServerCall& call, const std::string& address, SlowResults& results);
    ServerAnswer RunOnce(Procedures::Access access, const Procedures::Request& request, const ServerCall& call,
                         Caller& caller);
    bool Authorize(Procedures::Access access, const std::string& token, Caller& caller);
    std::string SigningKey();
    uint64_t CountStart();
    void ApplySettings(const std::string& keys);
    std::function<void()> JobOf(std::function<void(Work&)> work);
    void DeleteRestoredAccounts();
    void Sync();
    void CleanUp(Work& work);
    bool CanWrite();
    void CheckpointOften();

    ServerOptions options;
    std::unique_ptr<TestHooks> hooks;
    RandomSource random;
    Store store;
    Tokens tokens;
    LiveChannels live;
    std::unique_ptr<RunningMatches> matches;
    Attempts attempts;
    DayFiles dayFiles;
    DeletedAccounts deletedAccounts;
    Procedures procedures;
    std::mutex mutex;  // of the store: one transaction at a time
    CommitQueue commits;
    Cleanup cleanup;
    std::function<double()> bootClock;
    std::atomic<bool> checkpointRuns = false;
    double nextCheckpoint = 0;
    std::mutex healthMutex;
    std::optional<std::chrono::steady_clock::time_point> healthCheckedAt;
    bool healthy = true;
    std::unique_ptr<Workers> workers;  // last member, so that its threads end first
};

}  // namespace Vorlane
