#pragma once
// One match on this server: the way from those who are expected to the referee, and from the referee to the phones.
// It has a lock of its own and never asks the store.

#include <array>
#include <memory>
#include <mutex>

#include "protocol/MatchSearch.h"
#include "referee/Gathering.h"
#include "referee/Referee.h"
#include "server/Chance.h"
#include "server/LiveChannels.h"

namespace Vorlane {

/// How a match is to be, before anybody has come.
struct MatchSetup {
    std::string id;
    std::string mode = "ranked";
    OnlineConfig config;
    std::optional<OnlineTournamentInfo> tournament;
    std::optional<CampaignTrial> campaign;
    Gathering::Kind kind = Gathering::Kind::Found;
    std::vector<std::string> expected;  // accounts
    std::optional<MatchSeat> computer;  // whom a single person meets; without one, somebody is invented
};

/// A match that is over and has to be kept.
struct MatchRecord {
    std::string id;
    std::array<std::string, 2> accounts;  // by slot; empty for the computer
    MatchTerms terms;
    MatchVerdict verdict;
    std::vector<LineupMessage> lineups;  // of persons
};

class MatchTable {
public:
    MatchTable(MatchSetup setup, LiveChannels& live, Chance& chance, double now);

    const MatchSetup& Setup() const { return setup; }
    bool Expects(const std::string& account) const;

    /// For who has a seat here already. False for a newcomer, who needs one first.
    bool Rejoin(const std::string& account, const LiveJoin& request, int channel, double now);
    void Join(const std::string& account, const LiveJoin& request, int channel, MatchSeat seat, double now);
    void Hear(const std::string& account, int channel, OnlineOp op, const std::string& body);
    void Leave(const std::string& account, double now);
    void Decline(double now);
    /// Ends a match that nobody has joined yet.
    void TakeBack(double now);

    /// The match has come to its end: to be saved, once.
    std::optional<MatchRecord> Beat(double now);
    void Publish(std::array<OnlineEndMessage, 2> ends);

    /// It was begun or waits for somebody: that account has a match.
    bool Plays(const std::string& account) const;
    /// On another phone than the one with that channel.
    bool PlaysElsewhere(const std::string& account, int channel) const;
    /// That account is here, even if it has gone already, and the end isn't written down yet.
    bool Holds(const std::string& account) const;
    /// It hasn't begun, and that account hasn't come.
    bool Awaits(const std::string& account) const;
    /// One that can still be accepted.
    bool IsChallenge(const std::string& host, const std::string& guest) const;
    bool IsForgotten(double now) const;
    /// Nothing came of it.
    bool WasCancelled() const;
    /// By who challenged somebody.
    bool WasWithdrawn() const;

private:
    struct Guest {
        std::string account, session;  // the latter of the phone that plays
        int channel = 0;
        MatchSeat seat;
    };
    Guest* Find(const std::string& account);
    const Guest* Find(const std::string& account) const { return const_cast<MatchTable*>(this)->Find(account); }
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
    Gathering gathering;
    std::vector<Guest> guests;  // by slot, once the match has begun
    std::unique_ptr<Referee> referee;
    std::optional<double> over, saving;  // since when
};

}  // namespace Vorlane
