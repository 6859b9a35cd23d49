#pragma once
// Records this phone's shot for the other phone: ten frames a second with every position, and the impacts in between.
// Does nothing while nobody listens to the remote side's `LocalFrameCaptured`.

#include <vector>

#include "match/TurnFrame.h"
#include "protocol/MatchTimes.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class ShotRecorder {
public:
    static constexpr int MaxImpactsPerFrame = 32;

    float frameInterval = float(MatchTimes::FrameInterval);

    explicit ShotRecorder(MatchRunner& runner) : runner(runner) {}

    void Begin();
    void Advance(float dt);
    void Record(FrameImpact impact);
    void Capture();

private:
    bool Records() const;

    MatchRunner& runner;
    float sinceFrame = 0;
    std::vector<FrameImpact> impacts;  // since the last frame
};

}  // namespace Vorlane::Match::Runtime
