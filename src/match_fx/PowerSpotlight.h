#pragma once
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// The moment a power is used belongs to it alone: the picture darkens for a blink, and everybody hears which one it
/// is.
class PowerSpotlight : public Component {
private:
    void OnStarted() override;
    void OnLateFrame() override;
    void OnDisabled() override { Tint(1); }
    void Tint(float light);

    Ref<Camera> camera;
    float age = 10;  // real seconds since the last power
};

}  // namespace Vorlane::Match::Runtime
