#pragma once
// The game's backend: accounts, saves, money, cards. It runs inside the game, so that one phone alone has all of it,
// and in vorlane-server for phones that meet. Both bring their calls to Handle and live channels to OpenLive, from any
// thread. Topics (Accounts.cpp, Draws.cpp, …) stand side by side; Topics.h names them all.

#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "base/Workers.h"
#include "protocol/ServerDoor.h"
#include "server/Aftermath.h"
#include "server/Allowances.h"
#include "server/Faults.h"
#include "server/Procedures.h"
#include "server/Tidying.h"

namespace Vorlane {

struct ServerOptions {
    Files::Path file;  // empty: everything goes with the process
    Store::Durability durability = Store::Durability::SurvivesTheProcess;
    ServerSettings settings;
    ServerServices services;
    std::function<double()> clock;        // Unix seconds; empty: the system's
    std::function<double()> steadyClock;  // seconds that nobody sets; empty: `clock`, if there is one
    std::optional<uint64_t> seed;         // the same chances again
    bool forStrangers = false;            // anybody can make accounts: those that nobody plays with may not stay
    bool faults = false;                  // take hooks: tests and scripts alone
    std::function<void(std::function<void()>)> postpone;  // does it soon, on another thread or in a later round
    std::function<void()> diskFailed;  // nothing is known to be safe from now on: only a new start helps
};

class Server {
public:
    /// Throws StoreError when the file can't be used.
    explicit Server(ServerOptions options);
    ~Server();

    /// `address` tells where a call comes from, for limits; the HTTP listener names all addresses of one IPv6 line
    /// alike. Empty inside the game.
    ServerAnswer Handle(const ServerCall& call, const std::string& address = {});

    /// The session that a token of this server names; it may have ended. Empty for an invented one.
    std::string SessionOf(const std::string& token) const;

    /// None when the token opens no session.
    std::optional<int> OpenLive(const std::string& token, LiveChannels::Peer peer);
    /// Never waits for the store.
    void HearLive(int channel, std::string_view text) { live.Receive(channel, text); }
    void CloseLive(int channel) { live.Forget(channel); }

    /// One transaction of the server's own.
    void Do(const std::function<void(Work&)>& work);
    /// The same, for who can't wait: live messages, the clocks of matches. Two of them may change places.
    void DoLater(std::function<void(Work&)> work);

    /// Every 50 ms, while IsBusy: the clocks of matches and searches.
    void Beat();
    bool IsBusy() const;

    /// For a moment when nobody waits for an answer: brings what was committed safely onto the disk.
    void Rest();

    /// Whether the store can write, for whoever watches the server. Asked as often as you like: it tries once a second.
    bool IsHealthy();

    /// Unix seconds, for dates alone: they may jump.
    double Clock() const;
    /// Seconds, for matches and whoever waits.
    double SteadyClock() const { return options.steadyClock(); }
    int64_t Now() const { return int64_t(Clock()); }
    Chance& Chances() { return chance; }
    LiveChannels& Live() { return live; }
    const ServerSettings& Settings() const { return options.settings; }
    PackShelf* Packs() const { return options.services.packs.get(); }
    MatchHall& Matches() { return *matches; }
    /// For tests and scripts: these keys in place of those of the settings, also at later starts on the same store.
    /// Throws SettingsError.
    void ChangeSettings(const std::string& keys);
    /// Null in an ordinary start.
    Faults* TestFaults() { return faults.get(); }

private:
    SlowAnswers NoAnswers() { return {SlowHashes(chance), GoogleTokens(options.services.checkGoogleToken)}; }
    Work MakeWork(SlowAnswers& answers);
    ServerAnswer ServeWhenReady(const Procedures::Procedure& procedure, const ServerCall& call,
                                const std::string& address);
    ServerAnswer Serve(const Procedures::Procedure& procedure, const ServerCall& call, const std::string& address,
                       SlowAnswers& answers);
    ServerAnswer Act(const Procedures::Procedure& procedure, const ServerCall& call, Caller& caller);
    bool LetIn(Procedures::Access access, const std::string& token, Caller& caller);
    bool MayHash(const ServerCall& call, const std::string& address);
    std::string Secret();
    uint64_t CountStart();
    void TakeSettings(const std::string& keys);
    void Sync();
    void Tidy(Work& work);
    bool CanWrite();

    ServerOptions options;
    std::unique_ptr<Faults> faults;
    Chance chance;
    Store store;
    Tokens tokens;
    LiveChannels live;
    std::unique_ptr<MatchHall> matches;
    Attempts attempts;
    DayFiles dayFiles;
    Procedures procedures;
    std::mutex gate;  // one transaction at a time
    Aftermath aftermath;
    Tidying tidying;
    std::mutex healthGate;
    std::optional<std::chrono::steady_clock::time_point> healthTried;
    bool healthy = true;
    Allowances hashesByAddress{2, 60}, hashesByAccount{0.1, 10};
    std::unique_ptr<Workers> workers;  // last, so that they end first
};

}  // namespace Vorlane
