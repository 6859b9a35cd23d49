#include "match_scene/ShotRecorder.h"

#include <utility>

#include "match_scene/MatchRunner.h"

namespace Vorlane::Match::Runtime {

void ShotRecorder::Begin() {
    sinceFrame = 0;
    impacts.clear();
}

bool ShotRecorder::Records() const {
    return runner.arena && !runner.Remote().PlaysShot() && runner.Remote().LocalFrameCaptured.Any();
}

void ShotRecorder::Advance(float dt) {
    sinceFrame += dt;
    if (sinceFrame < frameInterval) return;
    sinceFrame = 0;
    Capture();
}

void ShotRecorder::Capture() {
    if (!Records()) return;
    TurnFrame frame = runner.Shot().CaptureFrame();
    frame.impacts = std::exchange(impacts, {});
    runner.Remote().LocalFrameCaptured(frame);
}

void ShotRecorder::Record(FrameImpact impact) {
    if (Records() && impacts.size() < MaxImpactsPerFrame) impacts.push_back(impact);
}

}  // namespace Vorlane::Match::Runtime
