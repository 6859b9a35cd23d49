#pragma once
// All matches of this server and everybody who searches for one. Matches never wait for the store or for each other:
// it is asked when somebody joins, and when a match is over.

#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>

#include "protocol/MatchSearch.h"
#include "referee/Matchmaker.h"
#include "server/MatchTable.h"
#include "server/Work.h"

namespace Vorlane {

class Server;

class MatchHall {
public:
    explicit MatchHall(Server& server);

    /// Every 50 ms: clocks, searches, results.
    void Beat();
    /// Whether anybody needs the next beat.
    bool IsBusy() const;
    double Now() const;

    /// Makes a match that waits for those who are expected. Returns its id.
    std::string Open(MatchSetup setup);
    /// One that has been made for that account and still waits for it; null when there is none.
    std::shared_ptr<MatchTable> Waiting(const std::string& account, Gathering::Kind kind) const;
    /// The challenge of `host` to `guest`, for as long as it stands; else null.
    std::shared_ptr<MatchTable> Challenge(const std::string& host, const std::string& guest) const;
    /// Also after it has left: the other one's result needs it until it is saved.
    bool Holds(const std::string& account) const;
    /// The one that this account has joined and that isn't over for it; else null.
    std::shared_ptr<MatchTable> Playing(const std::string& account) const;
    bool Plays(const std::string& account) const { return Playing(account) != nullptr; }
    std::shared_ptr<MatchTable> Find(const std::string& match) const;

    /// Its searches end. Its match, too, unless it is that one: only a phone that was killed plays twice.
    void Quit(const std::string& account, const std::string& butMatch = {});
    void StopSearching(const std::string& account);

private:
    using Table = std::shared_ptr<MatchTable>;

    void HearSearch(const LiveMessage& message);
    void Search(Work& work, const std::string& account, int channel, const LiveSearch& search);
    void HearStop(const LiveMessage& message);
    void HearJoin(const LiveMessage& message);
    void Join(Work& work, const Table& table, const std::string& account, int channel, const LiveJoin& join);
    void TellEnding(Work& work, const std::string& account, int channel, const LiveJoin& join);
    void HearLeave(const LiveMessage& message);
    void HearSend(const LiveMessage& message);
    void Refuse(int channel, int64_t request, const std::string& error);

    void PairUp();
    bool PairingIsDue() const;
    Table Make(MatchSetup setup) const;
    void Save(const Table& table, MatchRecord record);
    std::vector<Table> Tables() const;

    Server& server;
    mutable std::mutex gate;  // of the tables' list and the searches; never held while a table works
    std::unordered_map<std::string, Table> tables;
    std::unordered_map<std::string, std::string> seats;   // the match that an account joined last
    std::unordered_map<std::string, std::string> offers;  // the latest match against the computer made for an account
    Matchmaker searches;
    double paired = 0;  // when
};

}  // namespace Vorlane
