#pragma once
// Records this phone's shot for the other phone: ten frames a second with every position, and the impacts in between.
// The other phone moves everything straight from frame to frame. So that it doesn't move the ball before it is hit, an
// impact sends a frame early, and frames have the positions of the picture before.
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
    /// Sends a frame with the positions of this very moment.
    void Capture();

private:
    bool Records() const;
    void Remember();
    void Send();

    MatchRunner& runner;
    float sinceFrame = 0;
    TurnFrame last;                    // time and positions of the last picture
    std::vector<FrameImpact> impacts;  // since the last frame
};

}  // namespace Vorlane::Match::Runtime
