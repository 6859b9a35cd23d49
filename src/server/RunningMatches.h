#pragma once
// All matches of this server, and all searches for an opponent. A running match never waits for the store or for
// another match: the store is only used when a player joins and when a match is over.

#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>

#include "protocol/MatchSearch.h"
#include "referee/Matchmaker.h"
#include "server/RunningMatch.h"
#include "server/Work.h"

namespace Vorlane {

class Server;

class RunningMatches {
public:
    explicit RunningMatches(Server& server);

    /// Call it every 50 ms: advances matches, pairs up searches and saves results.
    void Beat();
    /// Whether Beat is needed: there are matches or searches.
    bool IsBusy() const;
    double Now() const;

    /// Creates a match that waits for its expected players. Returns its id.
    std::string Open(MatchSetup setup);
    /// A match of this kind that waits for the account to join; null when there is none.
    std::shared_ptr<RunningMatch> Waiting(const std::string& account, Lobby::Kind kind) const;
    /// The open challenge of `host` to `guest`, or null.
    std::shared_ptr<RunningMatch> Challenge(const std::string& host, const std::string& guest) const;
    /// Whether the account has joined a match whose end isn't published yet, even if the player has left it.
    bool Holds(const std::string& account) const;
    /// The match that this account is playing, or null.
    std::shared_ptr<RunningMatch> Playing(const std::string& account) const;
    bool Plays(const std::string& account) const { return Playing(account) != nullptr; }
    std::shared_ptr<RunningMatch> Find(const std::string& match) const;

    /// Ends the account's searches and leaves its match, unless that is `butMatch`: an account plays one match at a
    /// time.
    void Quit(const std::string& account, const std::string& butMatch = {});
    void StopSearching(const std::string& account);

private:
    using MatchPtr = std::shared_ptr<RunningMatch>;

    void HearSearch(const LiveMessage& message);
    void Search(Work& work, const std::string& account, int channel, const LiveSearch& search);
    void HearStop(const LiveMessage& message);
    void HearJoin(const LiveMessage& message);
    void Join(Work& work, const MatchPtr& match, const std::string& account, int channel, const LiveJoin& join);
    void TellEnding(Work& work, const std::string& account, int channel, const LiveJoin& join);
    void HearLeave(const LiveMessage& message);
    void HearSend(const LiveMessage& message);
    void Refuse(int channel, int64_t request, const std::string& error);

    void PairUp();
    bool PairingIsDue() const;
    MatchPtr Make(MatchSetup setup) const;
    void Save(const MatchPtr& match, MatchRecord record);
    std::vector<MatchPtr> Matches() const;

    Server& server;
    mutable std::mutex gate;  // guards the members below; never held while a match works
    std::unordered_map<std::string, MatchPtr> matches;
    std::unordered_map<std::string, std::string> seats;   // the match that an account joined last
    std::unordered_map<std::string, std::string> offers;  // the latest match against the computer made for an account
    Matchmaker searches;
    double paired = 0;  // time of the last pairing
};

}  // namespace Vorlane
