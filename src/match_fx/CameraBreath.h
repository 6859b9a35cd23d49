#pragma once
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Lets the camera beside it breathe with the play: a little closer while a shot runs, closer still for a goal, and at
/// rest while somebody aims. Calm for who asked for less motion or no shaking.
class CameraBreath : public Component {
public:
    float shotCloseness = 1.015f, goalCloseness = 1.07f;
    float breathTime = 0.45f;  // seconds to get nearly there

private:
    void OnStarted() override;
    void OnLateFrame() override;
    float Wanted() const;

    Ref<Camera> camera;
    Ref<MatchRunner> runner;
    float velocity = 0;
};

}  // namespace Vorlane::Match::Runtime
