#pragma once
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Lets the camera beside it come closer for a goal. Anywhere else it stands still: fingers aim better, and a picture
/// that changes little costs little. Calm for who asked for less motion or no shaking.
class CameraBreath : public Component {
public:
    float goalCloseness = 1.07f;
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
