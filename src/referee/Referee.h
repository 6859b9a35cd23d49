#pragma once
// One match between two phones, from the moment both are there. Messages and time come in, messages go out: it knows
// no store and no socket, so a whole match runs in a test in a millisecond.
//
//     both ready → lineups → turns → the result is saved → the end
//
// Phones may disconnect and reconnect at any time; the match goes on meanwhile, but waits for a player whose only
// opponent is the computer. Not thread-safe: the owner needs a lock.

#include <array>
#include <deque>
#include <optional>

#include "match/EmoteChannel.h"
#include "protocol/MatchEnd.h"
#include "referee/MatchTerms.h"
#include "referee/Turns.h"

namespace Vorlane {

/// The result to save.
struct FinalResult {
    std::string reason;  // "time", "goals", "turns", "forfeit", "cancelled"
    std::array<int, 2> scores{};
    int winner = -1;
    int forfeitSlot = -1;  // also the side that a match was cancelled for
    std::vector<Match::GoalTally> scorers;
    std::array<int, 2> shots{};
    std::array<int, 2> turnsMissed{};  // by each side, since its last shot
    int turns = 0;

    struct Side {
        int goals = 0;                   // without those that a forfeit adds
        std::vector<std::string> cards;  // that played
        std::map<std::string, int> goalsOf;
    };
    std::array<Side, 2> sides;

    bool Cancelled() const { return reason == "cancelled"; }
    /// Whether one side left before the fourth turn, and the other one wasn't leading by goals of its own. Turns in
    /// which nobody shot don't count.
    bool GivenUpEarly() const;
    /// The end message for both phones, without ratings and earnings.
    OnlineEndMessage EndMessage() const;
};

class Referee {
public:
    /// Begins at once and sends both phones the start message. `now` is in seconds, here and below.
    Referee(MatchTerms terms, double now, Phones phones);
    Referee(const Referee&) = delete;

    void Receive(int slot, OnlineOp op, const std::string& body);
    /// The phone's channel has closed.
    void HandleDisconnect(int slot);
    /// The phone has reconnected. `fresh`: the game was restarted and knows nothing of the match.
    void HandleReconnect(int slot, bool fresh = false);
    /// The player leaves. While phones are still loading, this cancels the match; later the other player wins.
    void Leave(int slot);
    void Tick(double now);

    /// None while the match is played.
    const std::optional<FinalResult>& Result() const { return result; }
    /// Call it once the result is saved. Sends each phone its end message, now or when it reconnects.
    void Publish(std::array<OnlineEndMessage, 2> ends);
    bool Published() const { return stage == Stage::Over; }
    /// Whether that player is a person and the match is still undecided.
    bool IsPlaying(int slot) const { return stage < Stage::Settling && IsPerson(slot); }
    const MatchTerms& Terms() const { return terms; }
    /// The lineups sent to both phones, without the computer's.
    std::vector<LineupMessage> CheckedLineups() const;

private:
    using ReportStatus = Turns::ReportStatus;
    enum class Stage { Loading, Lineups, Playing, Settling, Over };
    struct Report {
        OnlineOp op;
        std::string body;
    };
    struct Connection {
        bool open = true;   // the channel
        bool away = false;  // counts as disconnected, and the other phone knows
        bool ready = false;
        bool toldAway = false;   // it was told that the other phone is away, at least once
        double lastMessage = 0;  // time of arrival
        double awaySince = 0;
        double awayBefore = 0;  // seconds of all earlier absences
        int refusals = 0;
        std::deque<Report> queue;  // a shot's end that was reported too early, and all later reports
    };

    // Referee.cpp
    void SendStart(int slot);
    void HandleReady(int slot);
    void AnswerPing(int slot, const PingMessage& ping);
    void HandleLineup(int slot, const std::string& body);
    void BeginTurns();
    void Step(double now);
    void QueueReport(int slot, Report report);
    void HandleQueuedReports(int slot);
    void AnswerReport(int slot, ReportStatus status);
    void RelayEmote(int slot, const std::string& body);
    void Cancel(const std::string& why, int missingSlot);
    int SlotNotReady() const;
    void Forfeit(int slot);
    void EndMatch(const std::string& reason, int forfeitSlot);
    FinalResult::Side SideResult(int slot) const;

    // RefereeAttendance.cpp
    bool StandsStill() const;
    void CheckConnections();
    void MarkAway(int slot);
    void MarkBack(int slot);
    double Grace(int slot) const;
    double AwayLeft(int slot) const;
    void SendAway(int slot);
    void SendMissed(int slot, bool fresh);
    void SendOpponentStatus(int slot);
    bool IsPerson(int slot) const { return terms.seats[size_t(slot)].IsPerson(); }
    bool Absent(int slot) const { return IsPerson(slot) && connections[size_t(slot)].away; }

    MatchTerms terms;
    Phones phones;
    Turns turns;
    Emotes::EmoteChannel emotes;
    std::array<Connection, 2> connections;
    std::array<std::optional<LineupMessage>, 2> lineups;
    std::optional<FinalResult> result;
    std::array<OnlineEndMessage, 2> ends;
    Stage stage = Stage::Loading;
    double now, stageBegan;
    bool settlingSent = false;  // both phones know that the result is being saved
};

}  // namespace Vorlane
