#pragma once
// Which touches a control accepts. By default it ignores them for a moment after it appeared, moved, changed its text
// or was pressed, and after a window over it closed. So the second of two quick taps never presses something that the
// first one brought up.

#include <vector>

#include "base/Math.h"
#include "engine/Component.h"

namespace Vorlane {

/// Add this next to a button for which every quick tap counts, such as a zoom button.
class QuickTaps : public Component {
public:
    /// Whether a touch at this pixel would be accepted now.
    static bool Ready(Vec2 pixel);
    /// The same for a touch of its middle.
    static bool Ready(const Component& control);
};

/// Add this next to a button that costs, deletes, sends or gives something up. After it came to stand there or changed
/// its text, it ignores touches for 1.35 s, or until the fingers have paused for 0.65 s from one touch to the next. So
/// neither taps that hurry an animation press it nor the second of two slow taps on what lay there before, and it is
/// open to everybody who has seen it.
class DeliberateTaps : public Component {
public:
    struct Control {
        Ref<SceneObject> object;
        Area area;     // pixels
        double since;  // when it came to stand there, in real seconds
    };
    /// Whether the fingers have paused since then, so that a touch now doesn't belong to quick taps from before.
    static bool FingersRestedSince(double realSeconds);
    /// For tests: all such controls that a touch would hit now.
    static std::vector<Control> Shown();

private:
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace Vorlane
