#pragma once
// How much the game may move and flash. Asked at every use, so a change in the menu shows at once.

#include "engine/Preferences.h"

namespace Vorlane {

class UiExperiencePreferences {
public:
    static constexpr const char *ReducedMotionKey = "Vorlane.ReducedMotion",
                                *ScreenFlashesKey = "Vorlane.ScreenFlashes", *CameraShakeKey = "Vorlane.CameraShake";

    static bool ReducedMotion() { return Preferences::Int(ReducedMotionKey, 0) != 0; }
    static bool ScreenFlashes() { return !ReducedMotion() && Preferences::Int(ScreenFlashesKey, 0) != 0; }
    /// Hit-stops count as shakes.
    static bool CameraShake() { return !ReducedMotion() && Preferences::Int(CameraShakeKey, 1) != 0; }
};

}  // namespace Vorlane
