#pragma once
// Runs the drills on the pitch. DrillLead adds it to the match, which is restarted for every attempt. Time is paused
// while the panel is open.
//
//     ready --start--> running --success, failure, time--> finished --retry--> running
//                                                                   --next---> ready, with the next drill

#include "engine/Component.h"
#include "engine/Time.h"
#include "match_hud/PracticeOpponent.h"

namespace Vorlane::Match::Runtime {

class TrainingBoard;
class TrainingOverlay;

class TrainingSession : public Component {
public:
    static constexpr float SecondsAnAttempt = 45;

    TrainingDrill first = TrainingDrill::PassAndScore;
    std::string shieldCard;  // its shield is used in one drill; may be empty

    TrainingDrill CurrentDrill() const { return attempt.Drill(); }
    bool IsRunning() const { return running; }
    float RemainingSeconds() const { return remaining; }
    bool Succeeded() const { return attempt.Complete(); }

    void BeginAttempt();
    void Retry();
    void Next();
    void Back();

private:
    void OnStarted() override;
    void OnFrame() override;

    void SubscribeToMatch();
    void Prepare(TrainingDrill drill);
    void HandleGoal(int slot);
    void Finish();
    void ShowTime();

    Ref<MatchRunner> runner;
    Ref<TrainingBoard> board;
    Ref<TrainingOverlay> overlay;
    PracticeOpponent opponent;
    TrainingAttempt attempt{TrainingDrill::PassAndScore};
    TimeScale::Holder pause;
    float remaining = 0;
    int shownSecond = -1;
    bool running = false, leaving = false;
};

}  // namespace Vorlane::Match::Runtime
