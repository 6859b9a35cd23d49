/*
 * Keeps the latest picture in `last` and sends copies of it with the impacts gathered since the
 * previous frame. `Advance` sends before it takes the new picture, while `Capture` does the
 * reverse.
 */
#include "match_scene/ShotRecorder.h"

#include <utility>

#include "engine/Time.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane::Match::Runtime {

void ShotRecorder::Begin() {
    sinceFrame = 0;
    impacts.clear();
    Remember();
}

bool ShotRecorder::Records() const {
    return runner.arena && !runner.Remote().PlaysShot() && runner.Remote().LocalFrameCaptured.Any();
}

void ShotRecorder::Advance(float dt) {
    constexpr float AfterImpact = 0.03f;
    sinceFrame += dt;
    // With an impact waiting, 0.03 s since the last frame is enough; if more has already passed,
    // the frame goes out in this call.
    if (sinceFrame >= (impacts.empty() ? frameInterval : AfterImpact)) {
        sinceFrame = 0;
        Send();
    }
    Remember();
}

void ShotRecorder::Capture() {
    const std::vector<PiecePose> before = last.poses;
    Remember();
    if (last.poses != before) last.t += Time::FixedStep;  // goals are found between two pictures
    Send();
}

void ShotRecorder::Remember() {
    if (Records()) last = runner.arena->CaptureFrame(runner.State().turnIndex, runner.Shot().Elapsed());
}

void ShotRecorder::Send() {
    if (!Records()) return;
    TurnFrame frame = last;
    runner.Shot().WriteTo(frame);
    frame.impacts = std::exchange(impacts, {});
    runner.Remote().LocalFrameCaptured(frame);
}

void ShotRecorder::Record(FrameImpact impact) {
    // Further impacts are dropped until `Send` empties the list.
    if (Records() && impacts.size() < MaxImpactsPerFrame) impacts.push_back(impact);
}

}  // namespace Vorlane::Match::Runtime
