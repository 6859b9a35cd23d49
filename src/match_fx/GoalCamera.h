#pragma once
#include "engine/Renderers.h"
#include "engine/Time.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// A goal's great moment: time slows down while the camera beside it pushes towards the net, and flows on when the word
/// comes. Only pictures are slow, the rules' clock isn't. Anywhere else the camera stands still: fingers aim better,
/// and a picture that changes little costs little. Calm for who asked for less motion or no shaking.
class GoalCamera : public Component {
public:
    static constexpr float SlowSeconds = 0.5f, BackSeconds = 0.7f;

    float closeness = 1.3f;
    float slowness = 0.25f;  // what is left of the pace
    float pushTime = 0.22f;  // seconds to get nearly there, and back

private:
    void OnStarted() override;
    void OnLateFrame() override;
    void OnDisabled() override { slow.Release(); }
    void Push(int scoringSlot);

    Ref<Camera> camera;
    Ref<MatchRunner> runner;
    TimeScale::Holder slow;
    float slowLeft = 0;  // real seconds
    float pushLeft = 0;  // likewise; the camera is back when the next turn begins
    float velocity = 0;
};

}  // namespace Vorlane::Match::Runtime
