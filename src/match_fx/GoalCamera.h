#pragma once
#include "engine/Renderers.h"
#include "engine/Time.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// After a goal: slow motion, while the camera on this object moves towards the net. The rules' clock stays in real
/// time. Otherwise the camera stands still, which makes aiming easier and rendering cheaper. Off when the player has
/// chosen reduced motion or no shaking.
class GoalCamera : public Component {
public:
    static constexpr float SlowSeconds = 0.5f, BackSeconds = 0.7f;

private:
    void OnStarted() override;
    void OnLateFrame() override;
    void ZoomToGoal(int scoringSlot);

    Ref<Camera> camera;
    Ref<MatchRunner> runner;
    TimeScale::Holder slow;
    float slowLeft = 0;  // real seconds
    float pushLeft = 0;  // likewise; the camera is back when the next turn begins
    float velocity = 0;
};

}  // namespace Vorlane::Match::Runtime
