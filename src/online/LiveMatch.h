#pragma once
// The connection to the one match on the server that this phone has joined: `The<LiveMatch>()`. It sends messages,
// queues incoming ones for the OnlineDriver, and can rejoin after a lost connection. The id of a match that has begun
// is saved until the match ends, so that a restarted game can resume it. OnlinePlay decides which match to join.

#include <deque>
#include <optional>
#include <string>

#include "backend/LiveChannel.h"
#include "protocol/MatchEnd.h"
#include "protocol/MatchSearch.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

class LiveMatch : public Tracked {
public:
    struct Message {
        OnlineOp op{};
        std::string body;
    };

    LiveMatch();

    bool Joined() const { return !id.empty(); }
    const std::string& Id() const { return id; }
    /// Both players and the rules; none before the match has begun.
    const std::optional<OnlineStartMessage>& Start() const { return start; }
    double StartedAt() const { return startedAt; }  // real time; of the latest match, even if it is left

    /// Leaves any other match first. If `Leave` or another join comes before the answer, the server is told to drop
    /// this one, and the result is Stale. `abandons`: see PlaysElsewhere.
    Task<Outcome> Join(std::string match, bool abandons = false);
    /// Joins the same match again after a lost connection. Messages that are already queued stay.
    Task<Outcome> Rejoin();
    /// Id of the match whose end this phone hasn't shown yet, for example because the game was killed; empty if none.
    static std::string Unfinished();
    /// Whether the server stops the unfinished match until its player is back.
    static bool UnfinishedWaits();
    /// Rejoins the unfinished match. Its id is kept while the server can't be reached.
    Task<Outcome> Resume();
    /// Leaves at once, without waiting for the server. A match that is only being resumed stays saved as unfinished,
    /// because the player hasn't given it up.
    void Leave();
    /// Leaves because the connection is lost, without telling the server. `Resume` can return to the match.
    void Suspend();

    template <class Record>
    void Send(OnlineOp op, const Record& record) {
        Send(op, ToJson(record));
    }
    /// Messages are dropped while there is no connection.
    void Send(OnlineOp op, std::string body = "{}");
    /// Removes and returns the oldest queued message, if any.
    std::optional<Message> Take();

    Event<> Started;
    /// A match that ends without a result. `start` is empty if no opponent had come yet.
    struct CancelledMatch {
        std::optional<OnlineStartMessage> start;
        bool played = false;     // it had been kicked off
        bool elsewhere = false;  // not cancelled: the player continues it on another phone
    };
    /// The server has cancelled the match, for example because a player didn't come. It is already left here.
    Event<const CancelledMatch&> Cancelled;
    CancelledMatch IfCancelled() const { return {start, kickedOff}; }
    Event<> ConnectionLost;
    /// Until this phone has rejoined after a lost connection.
    bool Disconnected() const { return disconnected; }

private:
    void HandleLiveMessage(std::string_view about, JsonView fields);
    void Receive(Message message);
    void Begin(const std::string& body);
    void Reset();
    Task<Reply<LiveAnswer>> RequestJoin(const std::string& match, bool abandons = false) const;
    static void SaveUnfinished(const std::string& match, bool waits = false);

    std::string id;       // of the joined match
    std::string joining;  // the match whose join isn't answered yet
    int latestJoin = 0;   // counts joins and leaves, so that answers to older ones are ignored
    std::optional<OnlineStartMessage> start;
    double startedAt = 0;
    bool kickedOff = false;
    bool disconnected = false;
    std::deque<Message> earlyMessages;  // messages that arrived before the answer to the join
    std::deque<Message> messages;
};

}  // namespace Vorlane
