#pragma once
// One match between two phones, from the moment both are there. Messages and time come in, messages go out: it knows
// no store and no socket, so a whole match runs in a test in a millisecond.
//
//     both ready → lineups → turns → the result is saved → the end
//
// Phones may lose their line and come back at any time; the match goes on meanwhile. Nothing here is safe from several
// threads: whoever holds the match has a lock for it.

#include <array>
#include <deque>
#include <optional>

#include "match/EmoteChannel.h"
#include "protocol/MatchEnd.h"
#include "referee/MatchTerms.h"
#include "referee/Turns.h"

namespace Vorlane {

/// What has to be saved.
struct MatchVerdict {
    std::string reason;  // "time", "goals", "turns", "forfeit", "cancelled"
    std::array<int, 2> scores{};
    int winner = -1, forfeitSlot = -1;
    std::vector<Match::GoalTally> scorers;
    std::array<int, 2> shots{};
    int turns = 0;

    struct Side {
        int goals = 0;                   // really shot
        std::vector<std::string> cards;  // that played
        std::map<std::string, int> goalsOf;
    };
    std::array<Side, 2> sides;

    bool Cancelled() const { return reason == "cancelled"; }
    /// As the phones hear it, without what the match has brought each of them.
    OnlineEndMessage Told() const;
};

class Referee {
public:
    /// Begins at once: both phones hear who they meet. `now` is in seconds, here and below.
    Referee(MatchTerms terms, double now, Phones phones);
    Referee(const Referee&) = delete;

    void Hear(int slot, OnlineOp op, const std::string& body);
    /// The phone's channel has closed.
    void Lose(int slot);
    /// It has joined again. `fresh`: the game was killed in between and knows nothing any more.
    void Return(int slot, bool fresh = false);
    /// The player wants to go: before the first turn nobody plays, later the other one wins.
    void Leave(int slot);
    void Tick(double now);

    /// None while it is played.
    const std::optional<MatchVerdict>& Verdict() const { return verdict; }
    /// Once the result is saved: each phone hears its own end, now or when it comes back.
    void Publish(std::array<OnlineEndMessage, 2> ends);
    bool Published() const { return stage == Stage::Over; }
    /// Whether that player still has something to win or lose here.
    bool Holds(int slot) const { return stage < Stage::Settling && terms.seats[size_t(slot)].IsPerson(); }
    const MatchTerms& Terms() const { return terms; }
    /// Of the persons, as both phones were told them.
    std::vector<LineupMessage> CheckedLineups() const;

private:
    enum class Stage { Loading, Lineups, Playing, Settling, Over };
    struct Report {
        OnlineOp op;
        std::string body;
    };
    struct Line {
        bool open = true;   // the channel
        bool away = false;  // the other side knows
        bool ready = false;
        bool toldAway = false;  // it has heard of the other one's absence, once at least
        double heard = 0, awaySince = 0, awayBefore = 0;
        int refusals = 0;
        std::deque<Report> waiting;  // an ending that came too soon, and all that followed it
    };

    // Referee.cpp
    void Start(int slot);
    void GetReady(int slot);
    void TakeLineup(int slot, const std::string& body);
    void BeginTurns();
    void Step(double now);
    void TakeReport(int slot, Report report);
    void HearWaiting(int slot);
    void Judge(int slot, Turns::Verdict heard);
    void ShowEmote(int slot, const std::string& body);
    void Cancel(const std::string& why);
    void Forfeit(int slot);
    void Conclude(const std::string& reason, int forfeitSlot);
    MatchVerdict::Side Record(int slot) const;
    void TellSettling();

    // Attendance.cpp
    void WatchLines();
    void GoAway(int slot);
    void ComeBack(int slot);
    double AwayLeft(int slot) const;
    void TellAway(int slot);
    void CatchUp(int slot, bool fresh);
    void TellOfOther(int slot);
    bool IsPerson(int slot) const { return terms.seats[size_t(slot)].IsPerson(); }
    bool Absent(int slot) const { return IsPerson(slot) && lines[size_t(slot)].away; }

    MatchTerms terms;
    Phones phones;
    Turns turns;
    Emotes::EmoteChannel emotes;
    std::array<Line, 2> lines;
    std::array<std::optional<LineupMessage>, 2> lineups;
    std::optional<MatchVerdict> verdict;
    std::array<OnlineEndMessage, 2> ends;
    Stage stage = Stage::Loading;
    double now, since;  // the stage's beginning
    bool settlingTold = false;
};

}  // namespace Vorlane
