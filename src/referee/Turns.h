#pragma once
// The game between kick-off and final whistle: whose turn it is, how long, and what of all that phones report may have
// happened. The phone whose side plays is believed about its shot, within what is possible; the other one is told.
//
//     Shot → (Frame …) → Result → the next turn, or another shot after a pass
//                      → Goal → celebration → the side that conceded

#include <map>
#include <optional>

#include "match/EssenceLedger.h"
#include "match/FrameCodec.h"
#include "protocol/MatchRules.h"
#include "referee/KnownPitch.h"
#include "referee/Phones.h"

namespace Vorlane {

class Turns {
public:
    using Carried = std::function<Match::PowerId(int pion)>;

    /// `solo`: slot 0's phone plays both sides, and what powers slot 1 carries is known there alone.
    Turns(const OnlineConfig& rules, bool solo, Carried carried, const Phones& phones);

    void Begin(float countdown);
    void Tick(float dt);

    enum class Verdict {
        Fine,
        Early,   // may be true, but not so soon: it has changed nothing, and is to be heard again
        Late,    // has been answered already
        Missed,  // honest, but its turn was over: that phone shows something that never happened
        Refused
    };
    /// That phone was killed: it can't say any more what its shot did.
    void Forget(int reporter);
    Verdict Hear(int sender, OnlineOp op, const std::string& body);

    OnlineSyncMessage Describe(int receiver) const;
    bool Over() const { return match.State().phase == Match::MatchPhase::Finished; }
    std::array<int, 2> Scores() const { return match.State().scores; }
    std::vector<Match::GoalTally> Scorers() const { return match.Scorers(); }
    std::array<int, 2> ShotsTaken() const { return match.ShotsTaken(); }
    int Played() const { return match.State().turnIndex; }

private:
    struct Shot {
        Match::ShotCommand command;
        Match::PowerId power = Match::PowerId::None;
        int reporter = 0;             // whose phone plays it
        bool bonus = false;           // the second half of a RattanWeave
        bool takenOver = false;       // the other phone finishes it, too
        float age = 0, pictured = 0;  // seconds; of the latest picture on the shot's own time line
        int walls = 0, shields = 0;   // that frames have shown breaking
        double heardAt = 0;
    };

    // Turns.cpp: clocks and the order of turns
    bool HoldsLastMoment(float dt);
    void WatchShot(float dt);
    void WatchGoldenTime(float dt);
    void PutPitchInOrder(float dt);
    void EndWhereThingsLie();
    bool BallIsBefore(int slot) const;
    const char* PhaseWord() const;
    void TurnBegins();
    bool HalfIsOver() const;
    void BeginHalfTime();
    void KickOffAgain();
    void TellTurn();
    float TimeLeft() const;

    // TurnReports.cpp: what phones say
    Verdict HearShot(int sender, const std::string& body);
    Verdict HearResult(int sender, const std::string& body);
    Verdict HearGoal(int sender, const std::string& body);
    Verdict HearFrame(int sender, const std::string& body);
    Verdict HearPower(int sender, const std::string& body);
    Verdict HearPass(int sender, const std::string& body);
    bool ActsFor(int sender, int slot) const { return slot == sender || solo; }
    bool IsOwn(int pion, int slot) const { return match.GetPionOwner(pion) == slot; }
    std::optional<Verdict> Judge(int sender, int turn, int shotIndex) const;
    std::optional<Verdict> JudgeEnding(int sender, int turn, int shotIndex);
    bool EndsTooSoon() const;
    void EndShot(int sender);
    bool IsPossible(const Match::TurnResult& result) const;
    bool IsWholePitch(const std::vector<Match::PiecePose>& poses) const;
    bool IsPossiblePass(const Match::TurnResult& result) const;
    bool IsPossibleFoul(int slot) const;
    void BreakPowers(int walls, int shields);

    static constexpr int SecondHalfKickoff = 1;
    static constexpr float FramesPerSecond = 12;

    const Phones& phones;
    OnlineConfig rules;
    bool solo;
    Carried carried;
    Match::PowerId claimed = Match::PowerId::None;  // by the computer's side

    Match::MatchSimulation match;
    Match::EssenceLedger essence;
    Match::FrameDecoder frames;
    std::optional<Shot> shot;
    std::pair<int, int> lastShot{0, 0};  // turn and number of the last one that counted
    /// The same by phone: only up to there can it be saying a shot twice.
    std::array<std::pair<int, int>, 2> lastShotOf;
    /// By phone: a shot that the other one has ended first.
    std::array<std::pair<int, int>, 2> overruled;
    Match::PowerCommand armed;  // waits for its caster's shot
    std::string lastPower;      // as it came
    KnownPitch pitch;

    double now = 0, kickedOffAt = 0;  // seconds that have really passed, whichever clock stood still
    /// Seconds of shots that the other phone may still be given to show. They come with real time, so that a phone
    /// can't keep its rival watching while the rival's own clock runs.
    float showTime = 0;

    int half = 1;
    float pause = 0;                  // of half-time, seconds left
    float held = 0;                   // a turn's last moment so far
    float inOrder = 0;                // since the celebration
    std::optional<float> goldenTime;  // left of a match that a goal decides
    float frameBudget = 2 * FramesPerSecond;
};

}  // namespace Vorlane
