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
    std::string matchMusic = "ambiance";
    float musicFade = 1.2f;
    float warningSeconds = 5;       // at the end of a turn, one tick for each
    float impactThreshold = 0.12f;  // softer contacts are silent
    float impactSpacing = 0.06f;    // least real seconds between two contact sounds

private:
    void OnStarted() override;
    void OnFrame() override;
    Routine Prepare();
    bool CountsDown() const;
    Routine Countdown();
    Routine EndJingle(bool won);
    Routine HandleTurn(int slot);
    void UpdateCrowdNoise();
    Routine HandleShot(ShotCommand shot);
    void PlayImpact(const MatchImpact& impact);
    void HandleGoal(int slot);
    void HandleEnd(const MatchOutcome& outcome);
    MatchPhase Phase() const;

    Random pitches{1};  // separate, so that sounds don't change the computer's random choices
    Ref<MatchRunner> runner;
    Ref<AudioSource> stands;
    float excitement = 0;  // of the crowd: 1 after a goal, then falling
    double lastImpactAt = -1;
    float musicPace = 1;
    int lastWarningSecond = -1;
};

}  // namespace Vorlane::Match::Runtime
