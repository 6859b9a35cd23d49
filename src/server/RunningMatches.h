#pragma once
// All matches of this server, and all searches for an opponent. A running match never waits for the store or for
// another match: the store is only used when a player joins and when a match is over.

#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>

#include "protocol/MatchSearch.h"
#include "referee/Matchmaker.h"
#include "server/MatchClock.h"
#include "server/RunningMatch.h"
#include "server/Spoilers.h"
#include "server/Work.h"

namespace Vorlane {

class Server;

class RunningMatches {
public:
    using MatchPtr = std::shared_ptr<RunningMatch>;

    explicit RunningMatches(Server& server);

    /// Call it every 50 ms: advances matches and saves results.
    void Tick();
    /// Whether Tick is needed: there are matches or searches.
    bool IsBusy() const;
    double Now() const { return clock.Now(); }

    /// Creates a match that waits for its expected players. Returns its id.
    std::string Open(MatchSetup setup);

    // These return null when there is no such match.
    MatchPtr Find(const std::string& id) const;
    /// A match of this kind that hasn't started and waits for the account.
    MatchPtr FindWaitingFor(const std::string& account, Lobby::Kind kind) const;
    /// The open challenge of `host` to `guest`.
    MatchPtr FindChallenge(const std::string& host, const std::string& guest) const;
    /// The match that the account has joined, until it is over for the account.
    MatchPtr FindPlayedBy(const std::string& account) const;
    bool IsPlaying(const std::string& account) const { return FindPlayedBy(account) != nullptr; }
    bool IsSearching(const std::string& account) const;
    /// Whether another phone of the account than the one with this session plays a match. Ask it before every way into
    /// a match, which would end that one, or take it over if it is the same; the player may confirm that.
    bool IsPlayingElsewhere(const std::string& account, const std::string& session) const;
    /// The phone with this session is signed out, so any phone of the account may continue its match. Without
    /// `session`, all of them are.
    void ForgetPhone(const std::string& account, const std::string& session);
    /// Whether the account has joined a match whose result isn't published yet, even if the player has left it.
    bool HasPendingResult(const std::string& account) const;
    /// Whether any match of this tournament is open or waits to be saved.
    bool IsPlayed(const std::string& tournament) const;

    /// Ends the account's searches and leaves its match, unless that is `exceptMatch`: an account plays one match at a
    /// time.
    void Quit(const std::string& account, const std::string& exceptMatch = {});
    void StopSearching(const std::string& account);
    /// For a player who can't come any more: the challengers needn't wait.
    void DeclineChallengesTo(const std::string& account);

private:
    void HandleSearch(const LiveMessage& message);
    void HandleStopSearch(const LiveMessage& message);
    void HandleJoin(const LiveMessage& message);
    void HandleLeave(const LiveMessage& message);
    void HandleSend(const LiveMessage& message);
    void Search(Work& work, const std::string& account, int channel, const LiveSearch& search);
    void Join(Work& work, const MatchPtr& match, const std::string& account, int channel, const LiveJoin& join);
    void SendStoredEnd(Work& work, const std::string& account, int channel, const LiveJoin& join);
    void Refuse(int channel, int64_t request, const std::string& error);
    std::string SessionOf(const LiveMessage& message) const;

    /// Tells both phones, or keeps the search for later ones.
    void FindOpponent(const Matchmaker::Ticket& ticket);
    void JudgePlayers(RunningMatch& match);
    MatchPtr Create(MatchSetup setup) const;
    void Remove(const RunningMatch& match);
    void Save(const MatchPtr& match, MatchRecord record);
    std::vector<MatchPtr> All() const;

    Server& server;
    MatchClock clock;
    mutable std::mutex mutex;                           // guards the members below; never held while a match works
    std::unordered_map<std::string, MatchPtr> matches;  // by id
    std::unordered_map<std::string, std::string> joinedMatch;    // account → the match that it joined last
    std::unordered_map<std::string, std::string> computerMatch;  // account → its latest match against the computer
    Matchmaker searches;
    Spoilers spoilers;
};

}  // namespace Vorlane
