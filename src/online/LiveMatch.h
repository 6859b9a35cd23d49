#pragma once
// The line to the one match on the server that this phone has joined: `The<LiveMatch>()`. It sends, keeps what comes
// until the match's driver takes it, and joins again after the line was cut. A match that has begun is kept on the
// phone until its end, so that a killed game finds back into it. Whether and why a match is joined is OnlinePlay's
// business.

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
    /// Who meets whom; none before the match has begun.
    const std::optional<OnlineStartMessage>& Start() const { return start; }
    float StartedAt() const { return startedAt; }  // real time

    /// Leaves any other match. When this one is left before the answer, the server hears of that, too, and the join
    /// ends as Stale.
    Task<Outcome> Join(std::string match);
    /// After a lost line. What the match sends then lies in the same queue.
    Task<Outcome> Rejoin();
    /// The match that this player was in when the game was killed; empty: none.
    static std::string Unfinished();
    /// Back into that one. It stays unfinished for as long as the server can't be asked.
    Task<Outcome> Resume();
    /// Forgets the match at once; the server is told without waiting. One that is only being resumed stays unfinished:
    /// nobody has given it up.
    void Leave();
    /// For want of a line. It stays unfinished, and `Resume` leads back.
    void PutOff();

    template <class Record>
    void Send(OnlineOp op, const Record& record) {
        Send(op, ToJson(record));
    }
    /// Lost while there is no line.
    void Send(OnlineOp op, std::string body = "{}");
    /// The oldest message for the driver, or none.
    std::optional<Message> Take();

    Event<> Started;
    /// By the server: nobody came, or nobody could play. It is left already; its start, if it had one, is handed on.
    Event<const std::optional<OnlineStartMessage>&> CalledOff;
    Event<> LineLost;
    /// The line was lost, and nobody has joined again since.
    bool Cut() const { return cut; }

private:
    void Hear(std::string_view about, JsonView fields);
    void Receive(Message message);
    void Begin(const std::string& body);
    void Forget();
    Task<Reply<LiveAnswer>> Ask(const std::string& match) const;
    static void KeepUnfinished(const std::string& match);
    static JoinAbout About();

    std::string id;       // joined
    std::string joining;  // not answered yet
    int joins = 0;        // the latest: an older one has no say any more
    std::optional<OnlineStartMessage> start;
    float startedAt = 0;
    bool cut = false;
    std::deque<Message> early;  // came before the join's own answer was heard
    std::deque<Message> messages;
};

}  // namespace Vorlane
