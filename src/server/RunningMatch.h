#pragma once
// One match on this server. Waits for the expected players, then connects their phones with the referee. It has its own
// lock and never uses the store.

#include <array>
#include <memory>
#include <mutex>

#include "protocol/MatchSearch.h"
#include "referee/Lobby.h"
#include "referee/Referee.h"
#include "server/Chance.h"
#include "server/LiveChannels.h"

namespace Vorlane {

/// What is known of a match before anybody joins.
struct MatchSetup {
    std::string id;
    std::string mode = "ranked";
    OnlineConfig config;
    std::optional<OnlineTournamentInfo> tournament;
    std::optional<CampaignTrial> campaign;
    Lobby::Kind kind = Lobby::Kind::Found;
    std::vector<std::string> expected;  // accounts
    std::optional<MatchSeat> computer;  // opponent of a single player; none: a random one
};

/// A finished match that has to be saved.
struct MatchRecord {
    std::string id;
    std::array<std::string, 2> accounts;  // by slot; empty for the computer
    MatchTerms terms;
    MatchVerdict verdict;
    std::vector<LineupMessage> lineups;  // without the computer's
};

class RunningMatch {
public:
    RunningMatch(MatchSetup setup, LiveChannels& live, Chance& chance, double now);

    const MatchSetup& Setup() const { return setup; }
    bool Expects(const std::string& account) const;

    /// Reconnects an account that has already joined. False for a new one, which needs Join.
    bool Rejoin(const std::string& account, const LiveJoin& request, int channel, double now);
    void Join(const std::string& account, const LiveJoin& request, int channel, MatchSeat seat, double now);
    void Hear(const std::string& account, int channel, OnlineOp op, const std::string& body);
    void Leave(const std::string& account, double now);
    void Decline(double now);
    /// Ends a match that nobody has joined yet.
    void TakeBack(double now);

    /// Advances the match. Returns the result when it has to be saved, and again every 5 s until Publish.
    std::optional<MatchRecord> Beat(double now);
    void Publish(std::array<OnlineEndMessage, 2> ends);

    /// Whether the account has joined and the match isn't over for it.
    bool Plays(const std::string& account) const;
    /// Whether the account plays it on another phone than the one with this channel.
    bool PlaysElsewhere(const std::string& account, int channel) const;
    /// Whether the account has joined, even if it has left since, and the end isn't published yet.
    bool Holds(const std::string& account) const;
    /// Whether the match hasn't begun and still waits for this account.
    bool Awaits(const std::string& account) const;
    /// Whether this is a challenge of `host` that `guest` can still accept.
    bool IsChallenge(const std::string& host, const std::string& guest) const;
    bool IsForgotten(double now) const;
    /// Whether it ended without a result to save.
    bool WasCancelled() const;
    /// Whether the challenger withdrew the challenge.
    bool WasWithdrawn() const;

private:
    struct Guest {
        std::string account, session;  // `session` is that of the phone that plays
        int channel = 0;
        MatchSeat seat;
    };
    Guest* Find(const std::string& account);
    const Guest* Find(const std::string& account) const { return const_cast<RunningMatch*>(this)->Find(account); }
    int SlotOf(const Guest& guest) const { return int(&guest - guests.data()); }
    bool SitAgain(const std::string& account, const LiveJoin& request, int channel, double now);
    void Welcome(const LiveRequest& request, int channel);
    void WatchLines(double now);
    void Gather(double now);
    void Begin(double now);
    void SendHome(double now);
    void Tell(const Guest& guest, OnlineOp op, const std::string& body);

    const MatchSetup setup;
    LiveChannels& live;
    Chance& chance;
    mutable std::mutex gate;
    Lobby lobby;
    std::vector<Guest> guests;  // by slot, once the match has begun
    std::unique_ptr<Referee> referee;
    std::optional<double> over, saving;  // times of the end and of the last attempt to save
};

}  // namespace Vorlane
