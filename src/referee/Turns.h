#pragma once
// The game between kick-off and final whistle: turns, clocks, and the checks of what phones report. The phone whose
// side plays reports what its shot did; if that is possible, it counts and is passed on to the other phone.
//
//     Shot → (Frame …) → Result → the next turn, or another shot after a pass
//                      → Goal → celebration → the side that conceded

#include <map>
#include <optional>

#include "match/EssenceLedger.h"
#include "match/FrameCodec.h"
#include "protocol/MatchRules.h"
#include "referee/LastPositions.h"
#include "referee/Phones.h"

namespace Vorlane {

class Turns {
public:
    using Carried = std::function<Match::PowerId(int pion)>;

    /// `solo`: slot 0's phone plays both sides, and only that phone knows the powers of slot 1.
    Turns(const OnlineConfig& rules, bool solo, Carried carried, const Phones& phones);

    void Begin(float countdown);
    void Tick(float dt);

    enum class Verdict {
        Fine,
        Early,   // possible, but too soon: nothing has changed, pass it in again later
        Late,    // repeated or outdated: ignore it
        Missed,  // not cheating, but its turn was over: the phone needs a Sync
        Refused
    };
    /// The game on that phone was restarted: it can't report the end of its shot any more.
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
        int reporter = 0;             // slot of the phone that plays it
        bool bonus = false;           // the second shot of a RattanWeave
        bool takenOver = false;       // the other phone also plays it to its end
        float age = 0, pictured = 0;  // seconds; `pictured`: the latest frame's time within the shot
        int walls = 0, shields = 0;   // bit masks: broken in the frames so far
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

    // TurnReports.cpp: reports from phones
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
    Match::PowerId claimed = Match::PowerId::None;  // the power that the phone reports for the computer's side

    Match::MatchSimulation match;
    Match::EssenceLedger essence;
    Match::FrameDecoder frames;
    std::optional<Shot> shot;
    std::pair<int, int> lastShot{0, 0};  // turn and number of the last accepted shot
    /// The same for each phone, to recognise repeated shots.
    std::array<std::pair<int, int>, 2> lastShotOf;
    /// By phone: a shot whose end the other phone reported first.
    std::array<std::pair<int, int>, 2> overruled;
    Match::PowerCommand armed;  // waits for its caster's shot
    std::string lastPower;      // as received, to recognise a repeated message
    LastPositions pitch;

    double now = 0, kickedOffAt = 0;  // seconds of real time, also while the match clocks stand still
    /// Seconds of frames that may still be sent to the other phone. They grow with real time, so that the other phone
    /// doesn't still show a shot while its own turn time runs.
    float showTime = 0;

    int half = 1;
    float pause = 0;                  // seconds left of half-time
    float held = 0;                   // seconds for which the end of a turn has been held back
    float inOrder = 0;                // seconds since the celebration
    std::optional<float> goldenTime;  // seconds left of a match that is decided by goals
    float frameBudget = 2 * FramesPerSecond;
};

}  // namespace Vorlane
