#pragma once
#include <string>

#include "base/Random.h"
#include "engine/Audio.h"
#include "engine/Routine.h"
#include "match/MatchSimulation.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
struct MatchImpact;

/// Plays a match's sounds: countdown, whistles, turns, flicks, contacts and goals, with crowd and music in the
/// background.
class MatchAudioBridge : public Component {
public:
    Ref<MatchRunner> runner;  // if empty, the one on the same object
    std::string matchMusic = "ambiance";
    float musicFade = 1.2f;
    float warningSeconds = 5;       // the turn's last ones tick
    float impactThreshold = 0.12f;  // softer contacts are silent
    float impactSpacing = 0.06f;    // real seconds between two contacts heard

private:
    void OnStarted() override;
    void OnFrame() override;
    Routine Prepare();
    bool CountsDown() const;
    Routine Countdown();
    Routine EndJingle(bool won);
    void PhaseChanges(MatchPhase phase);
    void TurnBegins(int slot);
    void UpdateCrowdNoise();
    void ShotBegins(const ShotCommand& shot);
    void PlayImpact(const MatchImpact& impact);
    void GoalScored(int slot);
    void MatchEnds(const MatchOutcome& outcome);
    MatchPhase Phase() const;

    Random pitches{1};  // separate, so that sounds don't change the computer's random choices
    Ref<AudioSource> stands;
    float excitement = 0;  // of the crowd: 1 after a goal, then falling
    float lastImpactAt = -1;
    float musicPace = 1;
    int lastWarningSecond = -1;
};

}  // namespace Vorlane::Match::Runtime
