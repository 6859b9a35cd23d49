#pragma once
// The game between kick-off and final whistle: turns, clocks, and the checks of what phones report. The phone whose
// side plays reports what its shot did; if that is possible, it counts and is passed on to the other phone.
//
//     Shot → (Frame …) → Result → the next turn, or another shot after a pass
//                      → Goal → celebration → the side that conceded

#include <optional>

#include "match/EssenceLedger.h"
#include "match/FrameCodec.h"
#include "protocol/MatchRules.h"
#include "protocol/MatchTimes.h"
#include "referee/LastPositions.h"
#include "referee/Phones.h"

namespace Vorlane {

class Turns {
public:
    using PowerOfPion = std::function<Match::PowerId(int pion)>;

    /// `againstComputer`: slot 0's phone plays both sides, and only that phone knows the powers of slot 1.
    Turns(const OnlineConfig& rules, bool againstComputer, PowerOfPion powerOf, const Phones& phones);

    void Begin(float countdown);
    void Tick(float dt);

    enum class ReportStatus {
        Accepted,
        TooEarly,  // possible, but too soon: nothing has changed, pass it in again later
        Outdated,  // repeated, or overtaken by later events: ignore it
        TooLate,   // honest, but it can't count any more: the phone needs a Sync
        Refused    // impossible: the phone needs a Sync
    };
    ReportStatus Handle(int sender, OnlineOp op, const std::string& body);
    /// The game on that phone was restarted: it can't report the end of its shot any more.
    void HandleRestart(int phone);
    /// Gives the present turn its whole time again, but only once: nobody may keep the ball by leaving again and again.
    void RestartTurnTime();

    OnlineSyncMessage BuildSync(int receiver) const;
    /// For the answer to a ping.
    PongMessage Clocks() const;
    bool Over() const { return match.State().phase == Match::MatchPhase::Finished; }
    std::array<int, 2> Scores() const { return match.State().scores; }
    std::vector<Match::GoalTally> Scorers() const { return match.Scorers(); }
    std::array<int, 2> ShotsTaken() const { return match.ShotsTaken(); }
    int TurnsPlayed() const { return match.State().turnIndex; }
    /// How many turns each side has let pass since its last shot.
    std::array<int, 2> TurnsMissed() const { return turnsMissed; }

private:
    struct Shot {
        Match::ShotCommand command;
        Match::PowerId power = Match::PowerId::None;
        int reporter = 0;                 // slot of the phone that plays it
        bool bonus = false;               // the second shot of a RattanWeave
        bool otherPhoneFinishes = false;  // it also plays the shot to its end
        float age = 0;                    // seconds since it was received, without pauses of the match clock
        float lastFrameTime = 0;          // of the latest frame, in seconds since the shot began
        int walls = 0, shields = 0;       // bit masks: broken in the frames so far
        double receivedAt = 0;
        double ballSeenAt = 0;  // when it was at its last known place
    };

    // Turns.cpp: clocks and the order of turns
    bool HoldsTurnEnd(float dt);
    void CheckShotTime(float dt);
    void CheckGoldenTime(float dt);
    bool IsOverdue() const;
    void ResetPitch(float dt);
    void EndWithLastPositions();
    bool BallIsInHalfOf(int slot) const;
    float EndAttackedBy(int slot) const;
    const char* PhaseWord() const;
    void HandleTurnStarted();
    bool HalfIsOver() const;
    void BeginHalfTime();
    void BeginSecondHalf();
    void SendTurn();
    float TimeLeft() const;

    // TurnsReports.cpp: reports from phones
    ReportStatus HandleShot(int sender, const std::string& body);
    ReportStatus HandleResult(int sender, const std::string& body);
    ReportStatus HandleGoal(int sender, const std::string& body);
    ReportStatus HandleFrame(int sender, const std::string& body);
    ReportStatus HandlePower(int sender, const std::string& body);
    ReportStatus HandlePass(int sender, const std::string& body);
    bool ActsFor(int sender, int slot) const { return slot == sender || againstComputer; }
    bool IsOwn(int pion, int slot) const { return match.GetPionOwner(pion) == slot; }
    std::optional<ReportStatus> CheckReport(int sender, int turn, int shotIndex) const;
    std::optional<ReportStatus> CheckEnding(int sender, int turn, int shotIndex);
    bool EndsTooSoon() const;
    bool CanHaveScored(int slot) const;
    void EndShot(int sender);
    bool IsPossible(const Match::TurnResult& result) const;
    bool IsWholePitch(const std::vector<Match::PiecePose>& poses) const;
    bool IsPossiblePass(const Match::TurnResult& result) const;
    bool IsPossibleFoul(int slot) const;
    void BreakPowers(int walls, int shields);

    static constexpr int SecondHalfKickoff = 1;
    static constexpr float MostFramesAtOnce = 2 * MatchTimes::MostFramesPerSecond;

    const Phones& phones;
    OnlineConfig rules;
    bool againstComputer;
    PowerOfPion powerOf;
    Match::PowerId computerPower = Match::PowerId::None;  // the power that the phone reports for the computer's side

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
    float playbackBudget = 0;

    std::array<int, 2> turnsMissed{};
    int restartedTurn = 0;  // the last one whose time began again
    int half = 1;
    float pause = 0;                       // seconds left of half-time
    float turnEndHeld = 0;                 // seconds for which the end of a turn has been held back
    float pitchResetTime = 0;              // seconds since the celebration of a goal
    std::optional<float> goldenTime;       // seconds left of a match that is decided by goals
    float frameBudget = MostFramesAtOnce;  // frames that may still be passed on
};

}  // namespace Vorlane
