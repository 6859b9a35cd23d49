#pragma once
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

/// When a power is used, darkens the picture briefly and plays the power's own sound.
class PowerSpotlight : public Component {
private:
    void OnStarted() override;
    void OnLateFrame() override;
    void Tint(float light);

    Ref<Camera> camera;
    float age = 10;  // real seconds since the last power
};

}  // namespace Vorlane::Match::Runtime
