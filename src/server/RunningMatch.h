#pragma once
// One match on this server. Waits for the expected players, then connects their phones with the referee. It has its own
// mutex and never uses the store.

#include <array>
#include <map>
#include <memory>
#include <mutex>

#include "protocol/MatchSearch.h"
#include "referee/Lobby.h"
#include "referee/Referee.h"
#include "server/LiveChannels.h"
#include "server/RandomSource.h"

namespace Vorlane {

/// What is known of a match before anybody joins.
struct MatchSetup {
    std::string id;
    std::string mode = "ranked";
    OnlineConfig config;
    std::optional<OnlineTournamentInfo> tournament;
    std::optional<CampaignTrial> campaign;
    Lobby::Kind kind = Lobby::Kind::Found;
    std::vector<std::string> expected;          // accounts
    std::map<std::string, std::string> groups;  // by account, of players who searched: see Spoilers
    std::optional<MatchSeat> computer;          // opponent of a single player; none: a random one
};

/// A finished match that has to be saved.
struct MatchRecord {
    std::string id;
    std::array<std::string, 2> accounts;  // by slot; empty for the computer
    MatchTerms terms;
    FinalResult verdict;
    std::vector<LineupMessage> lineups;  // without the computer's
};

class RunningMatch {
public:
    RunningMatch(MatchSetup setup, LiveChannels& live, RandomSource& random, double now);

    const MatchSetup& Setup() const { return setup; }
    /// Whether this account may join.
    bool Expects(const std::string& account) const;

    /// Reconnects an account that has already joined. False for a new one, which needs Join.
    bool Rejoin(const std::string& account, const LiveJoin& request, int channel, double now);
    void Join(const std::string& account, const LiveJoin& request, int channel, MatchSeat seat, double now);
    void Receive(const std::string& account, int channel, OnlineOp op, const std::string& body);
    void Leave(const std::string& account, double now);
    void Decline(double now);
    /// See RunningMatches.
    void ForgetPhone(const std::string& account, const std::string& session);
    /// Does nothing once somebody has joined.
    void CancelIfEmpty(double now);

    /// Call it every 50 ms. Returns the result when it has to be saved, and again every 5 s until Publish.
    std::optional<MatchRecord> Tick(double now);
    /// Who kept two people who had searched from playing: by not coming, not shooting, or leaving early. Returns the
    /// account only once; empty when there is none.
    std::string TakeSpoiler();
    /// Call it once the result is saved: sends the phones their end messages.
    void Publish(std::array<OnlineEndMessage, 2> ends);

    /// Whether the match hasn't started and this account can still join for the first time.
    bool IsWaitingFor(const std::string& account) const;
    /// Whether the account has joined and the match isn't over for it.
    bool IsPlaying(const std::string& account) const;
    /// The same, but on another phone than the one with this session.
    bool IsPlayingElsewhere(const std::string& account, const std::string& session) const;
    /// Whether the account has played and the match is over for it.
    bool IsOverFor(const std::string& account) const;
    /// Whether the account has joined, even if it has left since, and the result isn't published yet.
    bool HasPendingResult(const std::string& account) const;
    /// Whether this is a challenge of `host` that `guest` can still accept.
    bool IsChallenge(const std::string& host, const std::string& guest) const;
    bool IsOf(const std::string& tournament) const { return setup.tournament && setup.tournament->id == tournament; }
    /// Whether its result is saved, if it has one.
    bool IsOver() const;
    /// Whether it ended without a result to save.
    bool WasCancelled() const;
    /// Whether this challenge was withdrawn or declined, not missed.
    bool EndedEarly() const;
    /// Whether it ended so long ago that no phone needs it any more.
    bool CanBeRemoved(double now) const;

private:
    struct Player {
        std::string account, session;  // `session` is that of the phone that plays; empty once it is signed out
        int channel = 0;               // 0: disconnected
        MatchSeat seat;
    };
    Player* Find(const std::string& account);
    const Player* Find(const std::string& account) const { return const_cast<RunningMatch*>(this)->Find(account); }
    int SlotOf(const Player& player) const { return int(&player - players.data()); }
    bool Reconnect(const std::string& account, const LiveJoin& request, int channel, double now);
    void ConfirmJoin(const LiveRequest& request, int channel);
    void NoticeClosedChannels(double now);
    void StartWhenReady(double now);
    void Start(double now);
    void CancelWithoutOpponent(double now);
    std::string Spoiler() const;
    void Send(const Player& player, OnlineOp op, const std::string& body);

    const MatchSetup setup;
    LiveChannels& live;
    RandomSource& random;
    mutable std::mutex mutex;
    Lobby lobby;
    std::vector<Player> players;       // by slot, once the match has started
    std::unique_ptr<Referee> referee;  // null until the match starts
    std::optional<double> endedAt, lastSaveAt;
    bool spoilerTaken = false;
};

}  // namespace Vorlane
