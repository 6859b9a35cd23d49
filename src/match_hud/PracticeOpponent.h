#pragma once
#include "engine/Ref.h"
#include "match/TrainingAttempt.h"
#include "match_scene/IShotSource.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PionView;

/// The opponent in a drill: it shoots straight at the ball in defence drills, and otherwise passes its turn after a
/// moment.
class PracticeOpponent : public IShotSource {
public:
    static constexpr float ThinkingSeconds = 0.9f;

    void Begin(MatchRunner& match, PionView& piece, TrainingDrill practised);
    /// Stops it from shooting or passing until the next Begin().
    void Stop() { playing = false; }

    int PlayerSlot() const override { return 1; }
    bool TryTakeShot(ShotCommand& command) override;
    void OnTurnStarted(int turnIndex) override;
    void OnTurnEnded() override { armed = false; }

private:
    bool Attacks() const { return drill == TrainingDrill::Intercept || drill == TrainingDrill::Parry; }

    Ref<MatchRunner> runner;
    Ref<PionView> shooter;
    TrainingDrill drill{};
    bool playing = true;
    int turn = 0;
    float age = 0;  // seconds since its turn began
    bool armed = false;
};

}  // namespace Vorlane::Match::Runtime
