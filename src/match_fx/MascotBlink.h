#pragma once
#include "engine/SceneObject.h"

namespace Vorlane::Match::Runtime {

/// Closes a mascot's eyes now and then. The lids are a child of the model with that name, with its origin; a model
/// without one never blinks.
class MascotBlink : public Component {
public:
    static constexpr const char* LidsName = "Clignement";

    float duration = 0.16f;     // seconds
    Vec2 interval{2.8f, 5.4f};  // the shortest and longest time between two blinks

private:
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

    float RandomPause() const;
    void SetLids(float share);

    Ref<SceneObject> lids;
    float untilNext = 0;
    float elapsed = -1;  // of this blink; -1 between two
};

}  // namespace Vorlane::Match::Runtime
